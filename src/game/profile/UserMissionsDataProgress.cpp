#include "core/extensions/EnumHelpers.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/takedowns/TakedownScores.h"

void UserMissionsData::IncrementMissionProgress(Goal condition, float amount, const MissionProgressData& data) {
  // ChangeMissionProgress counts the takedowns of the kind that each mission requires.
  const bool ignoresAmount = condition == Goal::TakedownConditional;
  if (amount >= 1 || ignoresAmount) ChangeMissionProgress(ProgressChange::Increment, condition, amount, data);
}

void UserMissionsData::ChangeMissionProgress(ProgressChange type, Goal condition, float amount, MissionProgressData data) {
  data.SetValuesFromCurrentRaceIfRequired();
  for (const Mission& mission : missions) {
    if (!mission || mission->Mission()->condition != condition || mission->IsComplete() || !CanApplyMissionProgress(*mission, data))
      continue;

    int points = int(std::floor(amount));
    if (condition == Goal::TakedownConditional) {
      const std::optional<int> count = CountConditionalTakedowns(*mission, data);
      if (!count) continue;
      points = *count;
    }

    const bool isPredicting = prediction;  // PredictProgress is running: it collects the gains, and no mission may change
    if (isPredicting) {
      AddGain(*prediction, *mission, points, data.UserCarData);
      continue;
    }

    if (type == ProgressChange::Set) mission->SetProgress(points);
    else if (points) mission->IncrementProgress(points);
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

bool UserMissionsData::CanApplyMissionProgress(const MissionData& mission, const MissionProgressData& data) {
  if (!data.Race && !data.Car && !data.GameMode) return true;  // reported outside a race, for example for an opened case
  const Row<DMissionRace> race = mission.Mission()->race;
  return (!data.Race || !race || data.Race == race) && !ExceededMissionDamageLimit(mission, data) &&
      mission.ValidateCarRestriction(data.Car) && mission.ValidateGameModeRestriction(data.GameMode);
}

bool UserMissionsData::ExceededMissionDamageLimit(const MissionData& mission, const MissionProgressData& data) {
  constexpr float noDamageAllowed = .001f;             // the data sheet's value for no damage at all; 0 means no limit
  const float limit = mission.Mission()->damageLimit;  // 0 to 1
  const float maxDamage = limit > noDamageAllowed ? limit * 100 : 0;  // %
  return limit > 0 && data.DamageReceived > maxDamage;
}

// Returns the kind of target that the condition requires, or None if it allows all; nullopt if the sheet has an unknown name.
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
  const bool isAnyTarget = *target == TakedownTargetType::None;
  const bool isEmpty = isAnyTarget && !style && !onlyInFury;
  if (isEmpty) return std::nullopt;

  TakedownScores scores = *data.TakedownScores;  // a copy, since lookups create missing entries
  const auto count = [&](const TakedownScores::ScoreData& score) { return onlyInFury ? score.FuryCount : score.Count; };

  if (isAnyTarget && style) return count(scores.GetStyleScoreData(style));
  if (isAnyTarget) return scores.TotalFuryTakedownCount();  // the condition only requires fury mode

  TakedownScores::TargetScoreData& targetScores = scores.GetTargetScoreData(*target);
  if (style) return count(targetScores.GetStyleScoreData(style));
  return onlyInFury ? targetScores.FuryCount : targetScores.TotalCount;
}
