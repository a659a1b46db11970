/*
 * Builds the texts that tell the player what a race is about: its title, its descriptions and its
 * objective. The member functions ask the game mode for a text and fill in this race's own values.
 * The static ones take a row and choose the text themselves. GetRaceObjectiveText goes from the
 * most specific source to the most general: the current mission, the text of a series race, the
 * endless modes with the player's record, the first training race, and last the short description
 * for the race mode. An empty string means that there is nothing to show.
 */
#include "core/DzMath.h"
#include "game/data/events/DChainRace.h"
#include "game/data/races/DSeriesRace.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/RaceDescriptions.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/modes/DTraining.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Shared, StringHelpers::MakeYellow;

// ---- title and description

std::string DRace::GetRaceTitle() {
  if (!gameMode) return "";
  if (gameMode == DTraining::Training()) return UICopy::General_Training()->NameSplit();  // no sheet has a row for this mode
  return gameMode->GetRaceTitle(this);
}

// The texts refer to these values by position, so the order is part of what the sheets rely on. A
// new value has to go at the end, or existing placeholders would show a different number.
std::string DRace::InsertGoalValues(const std::string& text) const {
  return GetVars(text,
      timeLimit,                     // {0} in s
      requiredAirTime,               // {1} in s
      requiredTakedowns,             // {2}
      opponents.size(),              // {3}
      survivalTime,                  // {4} in s
      destructionTarget,             // {5} in points
      requiredItemCollectionCount);  // {6}
}

std::string DRace::GetRaceDescription() {
  std::string text = gameMode ? gameMode->GetRaceDescription(this) : "";
  // This also covers a race without a game mode, whose text is empty, so gameMode can be used
  // below without another check.
  if (text.empty()) return text;
  if (gameMode->GameMode() != eGameMode::Mission) return InsertGoalValues(text);

  // The description of a mission names the amount that the player has to reach, which differs between players.
  for (const Shared<MissionData>& mission : Missions().GetMissions())
    if (mission && mission->Mission()->id == gameMode->id)
      text = GetVars(mission->Mission()->DescriptionSplit(), mission->GetRequiredAmountText());
  // If no mission belongs to this mode, the text from the mode is returned as it is. If several
  // do, the last one decides.
  return text;
}

std::string DRace::GetRaceShortDescription() { return gameMode ? InsertGoalValues(gameMode->GetRaceShortDescription(this)) : ""; }
// Goes by the race's raceMode and not by its gameMode, unlike the member function of the same
// name. The race must not be null; GetRaceObjectiveText checks that before it calls this.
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

// The player's record in a chain event belongs to the single race, so progress is looked up with
// the race as a DChainRace. The text with the record has one placeholder, so number and unit are
// joined first: a record of 1500 m becomes "1.5" with the unit in smaller type behind it, all in
// yellow.
static std::string ChainDistanceObjective(Row<DRace> race, const ChainEventInfo& chain) {
  constexpr int textWithRecord = 3;  // the part of the race's text that has a placeholder for the player's record
  const auto progress = chain.GetRaceProgress(dynamic_cast<DChainRace*>(race.Get()));
  // Without an earlier score there is nothing to put into the placeholder, so the race's ordinary
  // text is used.
  if (!progress || !progress->HasPreviousScore()) return race->InGameDisplaySplit();
  const std::string unit = "<size=72%>" + UserSettingsData::DistanceUnitName() + "</size>";
  return DCopy::GetVars(race->GetCopySplit(textWithRecord), MakeYellow(InPlayersUnit(progress->BestScore()) + unit));
}

// A challenge in which the player has scored comes first, then a chain event, then the general
// text. A challenge with a score of 0 has no record to show and is passed over.
static std::string DistanceObjective(Row<DRace> race) {
  auto& texts = Data_UI::RaceDescriptions();
  if (const auto challenge = Progress().GetChallengeInfo(race->gameMode); challenge && challenge->Score() > 0) {
    const std::string record = InPlayersUnit(float(challenge->Score()));
    // Number and unit are separate placeholders here, so each gets its own colour.
    return texts.DistanceScored()->Vars(MakeYellow(record), MakeYellow(UserSettingsData::DistanceUnitName()));
  }
  const auto chain = Progress().GetChainEventInfo(race->gameMode);
  return chain ? ChainDistanceObjective(race, *chain) : texts.Distance()->copy();
}

// Works like DistanceObjective, but the score is a plain count that needs no unit, and chain
// events play no part.
static std::string TakedownObjective(Row<DRace> race) {
  auto& texts = Data_UI::RaceDescriptions();
  if (const auto challenge = Progress().GetChallengeInfo(race->gameMode); challenge && challenge->Score() > 0) {
    const std::string record = StringHelpers::FormatValueCommas(double(challenge->Score()));
    return texts.EndlessTakedownScored()->Vars(MakeYellow(record));
  }
  return texts.EndlessTakedown()->copy();
}

static std::string MissionObjective(MissionData& mission) {
  std::string text = DCopy::GetVars(mission.Mission()->ObjectiveSplit(), MakeYellow(mission.GetRequiredAmountText()));
  // Removes one full stop at the end, after the amount has been filled in: "Wreck 20 cars."
  // becomes "Wreck 20 cars".
  if (text.ends_with('.')) text.pop_back();
  return text;
}

std::string DRace::GetRaceObjectiveText(Row<DRace> race) {
  // Stands before the null check because a mission's objective doesn't depend on the race: it is
  // returned even if there is none.
  if (const Shared<MissionData> mission = Progress().currentMission) return MissionObjective(*mission);
  if (!race) return "";
  // A series race without a text of its own goes on to the checks below, like any other race.
  if (const auto* seriesRace = dynamic_cast<DSeriesRace*>(race.Get()); seriesRace && !seriesRace->ObjectiveSplit().empty())
    return seriesRace->ObjectiveSplit();
  if (race->IsModeEndlessDistance()) return DistanceObjective(race);
  if (race->IsModeEndlessTakedown()) return TakedownObjective(race);
  if (race == Data_Gameplay::TrainingRaces().Training_FirstRace())
    return Data_UI::TutorialPopup().Tutorial_Takedown_Takner1()->DescriptionSplit();
  return GetRaceShortDescription(race);
}
