#include "core/DzMath.h"
#include "game/data/dialogue/DConvoData.h"
#include "game/data/events/DChainRace.h"
#include "game/data/races/DSeriesRace.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/RaceDescriptions.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Profile.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/modes/DSpecialEvent.h"
#include "game/race/modes/DTraining.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Shared, StringHelpers::MakeYellow;

// ---- title and description

std::string DRace::GetRaceTitle() {
  if (!gameMode) return "";
  return gameMode == DTraining::Training() ? UICopy::General_Training()->NameSplit() : gameMode->GetRaceTitle(this);
}

// Replaces the placeholders in a text: {0} time limit in s, {1} air time in s, {2} takedowns, {3} opponents, {4} time to survive in
// s, {5} points for destruction, {6} items to collect.
std::string DRace::InsertGoalValues(const std::string& text) const {
  return GetVars(text, timeLimit, requiredAirTime, requiredTakedowns, opponents.size(), survivalTime, destructionTarget,
      requiredItemCollectionCount);
}

std::string DRace::GetRaceDescription() {
  std::string text = gameMode ? gameMode->GetRaceDescription(this) : "";
  if (text.empty()) return text;
  if (gameMode->GameMode() != eGameMode::Mission) return InsertGoalValues(text);
  // The text of an assigned mission contains the amount that this player has to reach.
  for (const Shared<MissionData>& mission : Storage::User().MissionsData().GetMissions())
    if (mission && mission->Mission()->id == gameMode->id)
      text = GetVars(mission->Mission()->DescriptionSplit(), mission->GetRequiredAmountText());
  return text;
}

std::string DRace::GetRaceShortDescription() { return gameMode ? InsertGoalValues(gameMode->GetRaceShortDescription(this)) : ""; }
std::string DRace::GetRaceShortDescription(Row<DRace> race) {
  auto& texts = Data_UI::RaceDescriptions();
  switch (race->raceMode) {
    case eRaceMode::TimeTrial: return race->isMoostMode ? texts.TimeTrialBoost()->copy() : texts.TimeTrial()->copy();
    case eRaceMode::RaceGhost: return texts.Versus()->copy();
    case eRaceMode::RaceAI:
      if (race->isMoostMode) return texts.RaceAIBoost()->copy();
      if (race->requiredPlacement < race->numberOfOpponents) return texts.RaceAI()->copy();  // "FINISH FIRST"
      return texts.RaceAI_AnyPosition()->copy();                                             // "DRIVE TO THE FINISH"
    case eRaceMode::Survival: return texts.Survival()->copy();
    case eRaceMode::Takedown: return texts.Takedown()->Vars(race->requiredTakedowns);
    case eRaceMode::Airtime: return texts.Airtime()->Vars(race->requiredAirTime);
    default: return "";
  }
}

// ---- the objective

// Converts a distance to the player's unit: 1500 m to "1.5".
static std::string InPlayersUnit(float meters) { return StringHelpers::FormatShort(DzMath::MetersToDistance(meters)); }

static std::string ChainDistanceObjective(Row<DRace> race, const ChainEventInfo& chain) {
  constexpr int textWithRecord = 3;  // the part of the race's text that has a placeholder for the record
  const auto record = chain.GetRaceProgress(dynamic_cast<DChainRace*>(race.Get()));
  if (!record || !record->HasPreviousScore()) return race->InGameDisplaySplit();
  const std::string unit = "<size=72%>" + UserSettingsData::DistanceUnitName() + "</size>";
  return DCopy::GetVars(race->GetCopySplit(textWithRecord), MakeYellow(InPlayersUnit(record->BestScore()) + unit));
}

static std::string DistanceObjective(Row<DRace> race) {
  auto& texts = Data_UI::RaceDescriptions();
  if (const auto challenge = Progress().GetChallengeInfo(race->gameMode); challenge && challenge->Score() > 0) {
    const std::string record = InPlayersUnit(float(challenge->Score()));
    return texts.DistanceScored()->Vars(MakeYellow(record), MakeYellow(UserSettingsData::DistanceUnitName()));
  }
  const auto chain = Progress().GetChainEventInfo(race->gameMode);
  return chain ? ChainDistanceObjective(race, *chain) : texts.Distance()->copy();
}

static std::string TakedownObjective(Row<DRace> race) {
  auto& texts = Data_UI::RaceDescriptions();
  const auto challenge = Progress().GetChallengeInfo(race->gameMode);
  if (!challenge || challenge->Score() < 1) return texts.EndlessTakedown()->copy();
  return texts.EndlessTakedownScored()->Vars(MakeYellow(StringHelpers::FormatValueCommas(double(challenge->Score()))));
}

// During a mission, returns the mission's objective, and ignores the given race.
std::string DRace::GetRaceObjectiveText(Row<DRace> race) {
  if (const Shared<MissionData> mission = Progress().currentMission) {
    std::string text = GetVars(mission->Mission()->ObjectiveSplit(), MakeYellow(mission->GetRequiredAmountText()));
    if (text.ends_with('.')) text.pop_back();
    return text;
  }
  if (!race) return "";
  if (auto* seriesRace = dynamic_cast<DSeriesRace*>(race.Get()); seriesRace && !seriesRace->ObjectiveSplit().empty())
    return seriesRace->ObjectiveSplit();
  if (race->IsModeEndlessDistance()) return DistanceObjective(race);
  if (race->IsModeEndlessTakedown()) return TakedownObjective(race);
  if (race == Data_Gameplay::TrainingRaces().Training_FirstRace())
    return Data_UI::TutorialPopup().Tutorial_Takedown_Takner1()->DescriptionSplit();
  return GetRaceShortDescription(race);
}

// ---- characters

Row<DConvoData> DRace::GetPreRaceConvoData(Row<DRace> race) {
  if (!race) return nullptr;
  auto isAtStep = [](Tutorial tutorial, int step) { return Storage::User().TutorialData().GetTutorialProgress(tutorial) == step; };
  auto& steps = Data_UI::TutorialPopup();
  if (race->IsModeDistance() && isAtStep(Tutorial::DailyDistance, DailyDistanceStep::DriveRace))
    return steps.Tutorial_DailyDistance_Start_03();
  if (race->IsModeEndlessTakedown() && isAtStep(Tutorial::EndlessTakedown, EndlessTakedownStep::DriveRace))
    return steps.Tutorial_EndlessTakedown_Start_02();
  if (race->gameMode && race->gameMode->GameMode() == eGameMode::Versus && isAtStep(Tutorial::VersusRace1, VersusStep::DriveRace))
    return steps.Tutorial_VersusInfo();
  if (auto* series = dynamic_cast<DSpecialEvent*>(race->gameMode.Get())) return series->GetRaceStartDialogue(race);
  return DConvoData::FindConversation(race->preRaceConvo);
}

Row<DStoryCharacter> DRace::GetRaceObjectiveCharacter(Row<DRace> race) {
  return GetRaceObjectiveCharacter(race, Data_UI::Character().Char_Wrenna());
}

// Who speaks first before a race, and which shots of the track are shown meanwhile.
struct StartLine {
  Row<DStoryCharacter> character;
  std::string trackShowcase;  // id of the shots; "": those of the race
};
// Looks for the line in the mission, then in the series, then in the race's own conversation.
static std::optional<StartLine> FindStartLine(Row<DRace> race) {
  const Shared<MissionData> mission = Progress().currentMission;
  const auto* seriesRace = dynamic_cast<DSeriesRace*>(race.Get());
  if (!mission && !seriesRace) {
    const Row<DConvoData> line = DRace::GetPreRaceConvoData(race);
    return line ? std::optional(StartLine{line->storyCharacter, line->trackShowcaseOverride}) : std::nullopt;
  }
  Row<DDialogue> line;
  if (mission) line = mission->GetMissionStartDialogue();
  else if (seriesRace->dialogueSet) line = seriesRace->dialogueSet->GetStartDialogue();
  return line ? std::optional(StartLine{line->Character(), line->trackShowcaseOverride}) : std::nullopt;
}

// Returns the id of the character who explains the race's goal. "": none is set, so the first speaker of the dialogue explains it.
static std::string ObjectiveCharacterId(Row<DRace> race) {
  if (const Shared<MissionData> mission = Progress().currentMission) return mission->Mission()->objectiveCharacter;
  return race && !dynamic_cast<DSeriesRace*>(race.Get()) ? race->objectiveCharacter : "";
}

Row<DStoryCharacter> DRace::GetRaceObjectiveCharacter(Row<DRace> race, Row<DStoryCharacter> fallbackCharacter) {
  Row<DStoryCharacter> character;
  if (const std::string id = ObjectiveCharacterId(race); !id.empty()) character = Data_UI::Character().Item(id);
  else if (const auto line = FindStartLine(race)) character = line->character;
  return character ? character : fallbackCharacter;
}

// ---- presentation of the track before the race

bool DRace::TryGetTrackShowcaseTemplateId(Row<DRace> race, std::string& templateId, bool& requiresShowcase) {
  templateId.clear();
  requiresShowcase = false;
  if (!race) return false;
  if (const auto line = FindStartLine(race)) {
    requiresShowcase = true;
    templateId = line->trackShowcase;
  }
  if (templateId.empty()) templateId = race->trackShowcaseOverride;
  return !templateId.empty();
}
