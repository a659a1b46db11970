#include "ui/results/RaceEndDialogue.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/races/DSeriesRace.h"
#include "game/data/races/DTrainingRace.h"
#include "game/data/sheets/ui/RaceConvoPopup.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DSpecialEvent.h"
#include "game/race/session/LevelGoalCheck.h"

using namespace engine;
using namespace UI::Popups;

namespace UI {

using Options = RaceEndDialogueOptions;

// Units by which panels are raised, so that they don't cover the buttons of the results
constexpr float raceDialogueRise = 300, retryDialogueRise = 275, missionDialogueRise = 200;

// ---- dialogues that open at once

static Ref<ConversationPopup> ShowAboveButtons(Row<DConvoData> line) {
  if (!line) return nullptr;
  const ConversationPopupSettings settings{.PanelOffset = {0, raceDialogueRise}, .IgnoreInput = true};
  return ConversationPopup::ShowConversationPopup(line, settings);
}

static RaceEndDialogue CreateVersusTutorialDialogue(const Options& options) {
  auto& tutorialPopups = Data_UI::TutorialPopup();
  const bool won = LevelGoalCheck::DidWinRace();
  const bool isFirstRace = Storage::User().TutorialData().IsTutorialInProgress(Tutorial::VersusRace1);
  Row<DConvoData> line = won ? tutorialPopups.Tutorial_VersusEnd() : tutorialPopups.Tutorial_VersusLose();
  // Winning the first versus race has a line of its own. A second place, which also counts as a win, gets the usual line.
  if (won && options.hasVictoryTitle && isFirstRace) line = Data_UI::RaceConvoPopup().Training_Versus1_Win();
  const ConversationPopupSettings settings{.IgnoreInput = true};
  return {.popup = ConversationPopup::ShowConversationPopup(line, settings), .mustRetry = !won};
}

static RaceEndDialogue CreateSeriesDialogue(const DSpecialEvent& series) {
  const Row<DRace> race = Progress().currentRace;
  const bool won = LevelGoalCheck::DidWinRace();
  return {.popup = ShowAboveButtons(won ? series.GetRaceWinDialogue(race) : series.GetRaceLoseDialogue())};
}

static RaceEndDialogue CreateTrainingDialogue(const DRace& race) {
  const bool won = LevelGoalCheck::DidWinRace();
  Row<DConvoData> line = Data_UI::RaceConvoPopup().Training_TakedownTanker_End_Fail();
  if (won) line = DConvoData::FindConversation(race.postRaceConvo);
  return {.popup = ShowAboveButtons(line), .mustRetry = !won};
}

// ---- dialogues that follow the results. CacheRaceConvoPopup creates them inactive.

static RaceEndDialogue CreateTakedownTutorialDialogue(const Options& options) {
  const ConversationPopupSettings settings{
      .DarkBackground = ConversationDarkenBackground::Off,  // keeps the earnings visible while they are counted
      .BlockClickThrough = true,
      .OnClosed = options.onClosed,
      .TutorialSettings = TutorialPopupSettings{.TutorialTarget = options.continueButton, .ButtonEnabled = true}};
  return {.popup = ConversationPopup::CacheRaceConvoPopup(Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Win(), settings)};
}

static RaceEndDialogue CreateRaceDialogue(const DSeriesRace& race, const Options& options) {
  const Row<DDialogue> line =
      LevelGoalCheck::DidWinRace() ? race.dialogueSet->GetWinDialogue() : race.dialogueSet->GetLoseDialogue();
  if (!line) return {};
  const ConversationPopupSettings settings{.IgnoreInput = true, .BlockClickThrough = true, .OnClosed = options.onClosed};
  return {.popup = ConversationPopup::CacheRaceConvoPopup(line, settings)};
}

static Row<DMissionDialogue> MissionEndLine(const MissionData& mission) {
  // The mission itself may not be complete yet, since the server may not know about the win.
  const bool isWon = LevelGoalCheck::DidWinRace() && mission.Mission()->IsDoneByWinning();
  // A goal that takes several races gets praise for any progress.
  const bool hasProgress = !mission.Mission()->singleRaceGoal && mission.Progress() > 0;
  return isWon || mission.IsComplete() || hasProgress ? mission.GetMissionWinDialogue() : mission.GetMissionLoseDialogue();
}

// In the tutorial, the player has to retry until the takedowns are done. The dialogue tells how many are still missing.
static RaceEndDialogue CreateMissionRetryDialogue(const ConversationLine& line, const Options& options) {
  const ConversationPopupSettings settings{.PanelOffset = {0, retryDialogueRise},
      .BlockClickThrough = true,
      .TutorialSettings = TutorialPopupSettings{.TutorialTarget = options.retryButton,
          .PointerOffset = {40, 0},
          .ShowPointer = true,
          .ButtonEnabled = true,
          .PointerDelay = .25f,
          .WaitForPointerTrigger = true}};
  const int takedowns = LevelGoalCheck::NumTakedowns();
  // LastSeenProgress includes the takedowns of this race: progress counts as seen as soon as its toast is scheduled.
  const int missingTakedowns = Progress().currentMission->Required() - Progress().currentMission->LastSeenProgress();
  const ConversationPopup::Params params{std::to_string(takedowns), std::to_string(missingTakedowns)};
  return {.popup = ConversationPopup::CacheRaceConvoPopup(line, settings, params), .mustRetry = true};
}

static RaceEndDialogue CreateMissionDialogue(const Options& options) {
  const Shared<MissionData> mission = Progress().currentMission;
  const Row<DMissionDialogue> line = MissionEndLine(*mission);
  if (!line) return {};
  const bool isInTutorial = Storage::User().TutorialData().IsInRestrictedTutorial();
  if (isInTutorial && !mission->IsComplete()) return CreateMissionRetryDialogue({mission, line}, options);
  const ConversationPopupSettings settings{
      .PanelOffset = {0, missionDialogueRise}, .IgnoreInput = true, .BlockClickThrough = true, .OnClosed = options.onClosed};
  return {.popup = ConversationPopup::CacheRaceConvoPopup({mission, line}, settings)};
}

// ---- selection of the dialogue: the first that applies

RaceEndDialogue CreateRaceEndDialogue(const Options& options) {
  UserTutorialData& tutorials = Storage::User().TutorialData();
  const Row<DRace> race = Progress().currentRace;
  if (!race) return {};
  const bool isVersusTutorial =
      tutorials.IsTutorialInProgress(Tutorial::VersusRace1) || tutorials.IsTutorialInProgress(Tutorial::VersusRace2);
  if (isVersusTutorial) return CreateVersusTutorialDialogue(options);
  if (tutorials.GetTutorialProgress(Tutorial::EndlessTakedown) == EndlessTakedownStep::DriveRace) {
    tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, EndlessTakedownStep::ReturnToEvents);  // even after a defeat
    return CreateTakedownTutorialDialogue(options);
  }
  const bool hasTrainingLine = !race->postRaceConvo.empty();  // only races of the training define such a line
  if (Progress().currentMission && !hasTrainingLine) return CreateMissionDialogue(options);
  if (const auto* seriesRace = dynamic_cast<DSeriesRace*>(race.Get()); seriesRace && seriesRace->dialogueSet)
    return CreateRaceDialogue(*seriesRace, options);
  if (const auto* series = dynamic_cast<DSpecialEvent*>(Progress().currentGameMode.Get())) return CreateSeriesDialogue(*series);
  if (Progress().eGameMode == eGameMode::Training && race->IsTrainingRace()) return CreateTrainingDialogue(*race);
  return {};
}

}  // namespace UI
