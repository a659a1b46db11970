// The progress in missions: what the player did, and for which missions it counts.
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserMissionsData.h"
#include "game/race/takedowns/TakedownScores.h"

void UserMissionsData::ChangeMissionProgress(ProgressChange type, Goal condition, float amount, MissionProgressData data) {
  data.SetValuesFromCurrentRaceIfRequired();
  for (const Mission& mission : missions) {
    const bool isOpen = mission && !mission->IsComplete();
    if (!isOpen || mission->Mission()->condition != condition || !CanApplyMissionProgress(*mission, data)) continue;

    // Each mission with this goal counts another kind of takedowns.
    const bool countsTakedowns = condition == Goal::TakedownConditional;
    const std::optional<int> points = countsTakedowns ? CountConditionalTakedowns(*mission, data) : int(std::floor(amount));
    if (!points) continue;

    if (prediction) {  // PredictProgress is running, so the mission mustn't change
      AddGain(*prediction, *mission, *points, data.UserCarData);
      continue;
    }
    if (type == ProgressChange::Set) mission->SetProgress(*points);
    else if (*points) mission->IncrementProgress(*points);
    if (data.UserCarData) mission->SetLastCarUsed(data.UserCarData);
    if (!mission->IsClaimed()) OnProgress(mission);
  }
}

engine::Value UserMissionsData::PredictProgress(const std::function<void()>& report) {
  const struct Scope {  // resets the pointer at the end, even if `report` throws
    engine::Value*& prediction;
    ~Scope() { prediction = nullptr; }
  } scope{prediction};
  engine::Value gains;
  prediction = &gains;
  report();
  return gains;
}

void UserMissionsData::AddGain(engine::Value& gains, const MissionData& mission, int points, engine::Shared<::UserCarData> car) {
  points = std::min(points, mission.Required() - mission.Progress());
  const bool isGoalMissed = mission.Mission()->singleRaceGoal && points < mission.Required();  // part of such a goal doesn't count
  if (points < 1 || isGoalMissed) return;
  const std::string slot = std::to_string(mission.Slot() + 1);  // the server counts slots from 1
  engine::Value& gain =
      gains.Set(slot, engine::Value::Map{{"missionID", mission.Mission()->id}, {"seed", mission.Seed()}, {"points", points}});
  if (car) gain.Set("carID", car->GUID());
}

// ---- restrictions

bool UserMissionsData::CanApplyMissionProgress(const MissionData& mission, const MissionProgressData& data) {
  const bool isOutsideRace = !data.Race && !data.Car && !data.GameMode;  // for example an opened case
  if (isOutsideRace) return true;
  const Row<DMissionRace> race = mission.Mission()->race;
  const bool isRightRace = !data.Race || !race || data.Race == race;
  return isRightRace && !ExceededMissionDamageLimit(mission, data) && mission.ValidateCarRestriction(data.Car) &&
      mission.ValidateGameModeRestriction(data.GameMode);
}

bool UserMissionsData::ExceededMissionDamageLimit(const MissionData& mission, const MissionProgressData& data) {
  constexpr float noDamageAllowed = .001f;             // the data sheet's value for no damage at all; 0 means no limit
  const float limit = mission.Mission()->damageLimit;  // 0 to 1
  const float maxDamage = limit > noDamageAllowed ? limit * 100 : 0;  // %
  return limit > 0 && data.DamageReceived > maxDamage;
}

// ---- takedowns

// Returns the type of target that the condition requires, or None if it allows all; nullopt if the sheet has an unknown name.
static std::optional<TakedownTargetType> FindTarget(const DMissionTdCondition& condition) {
  if (condition.targetType.empty()) return TakedownTargetType::None;
  return engine::EnumNames<TakedownTargetType>::Find(condition.targetType);
}

std::optional<int> UserMissionsData::CountConditionalTakedowns(const MissionData& mission, const MissionProgressData& data) {
  if (!data.TakedownScores) return std::nullopt;
  const auto fail = [&](const std::string& problem) {
    engine::LogError("[Mission](" + mission.Mission()->id + ") " + problem);
    return std::nullopt;
  };
  const Row<DMissionTdCondition> condition = mission.Mission()->takedownCondition;
  if (!condition) return fail("TakedownConditional mission with no takedownCondition");
  const std::optional<TakedownTargetType> target = FindTarget(*condition);
  if (!target) return fail("Invalid TakedownTargetType: " + condition->targetType);

  const Row<DTakedown> style = Data_Gameplay::Takedowns().Item(condition->styleType).Get();  // null: any style
  const bool onlyInFury = condition->furyModeRequired;
  const auto count = [&](const TakedownScores::ScoreData& score) { return onlyInFury ? score.FuryCount : score.Count; };
  TakedownScores scores = *data.TakedownScores;  // a copy, since lookups create missing entries

  if (*target == TakedownTargetType::None) {
    if (style) return count(scores.GetStyleScoreData(style));
    if (onlyInFury) return scores.TotalFuryTakedownCount();
    return std::nullopt;  // an empty condition
  }
  TakedownScores::TargetScoreData& targetScores = scores.GetTargetScoreData(*target);
  if (style) return count(targetScores.GetStyleScoreData(style));
  return onlyInFury ? targetScores.FuryCount : targetScores.TotalCount;
}
