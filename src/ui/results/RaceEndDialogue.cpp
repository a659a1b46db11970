#include "ui/results/RaceEndDialogue.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/races/DSeriesRace.h"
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

// ---- dialogues that open at once

static Ref<ConversationPopup> ShowAtOnce(Row<DConvoData> line) {
  // Keeps the panel clear of the buttons during the training in portrait. In all other cases, EndResultsModule places the panel.
  constexpr Vector2 aboveButtons{0, 300};  // units
  if (!line) return nullptr;
  const ConversationPopupSettings settings{.PanelOffset = aboveButtons, .IgnoreInput = true};
  return ConversationPopup::ShowConversationPopup(line, settings);
}

static RaceEndDialogue CreateVersusTutorialDialogue(bool hasVictoryTitle) {
  const bool won = LevelGoalCheck::DidWinRace();
  const bool isFirstRace = Storage::User().TutorialData().IsTutorialInProgress(Tutorial::VersusRace1);
  Row<DConvoData> line = Data_UI::TutorialPopup().Tutorial_VersusLose();
  if (won) line = Data_UI::TutorialPopup().Tutorial_VersusEnd();
  // The first victory has a line of its own. A second place, which also counts as a win, gets the usual line.
  if (won && hasVictoryTitle && isFirstRace) line = Data_UI::RaceConvoPopup().Training_Versus1_Win();
  return {.popup = ShowAtOnce(line), .mustRetry = !won};
}

static RaceEndDialogue CreateTrainingDialogue(const DRace& race) {
  const bool won = LevelGoalCheck::DidWinRace();
  Row<DConvoData> line = Data_UI::RaceConvoPopup().Training_TakedownTanker_End_Fail();
  if (won) line = DConvoData::FindConversation(race.postRaceConvo);
  return {.popup = ShowAtOnce(line), .mustRetry = !won};
}

// The character of the series comments on races that have no dialogue of their own.
static RaceEndDialogue CreateSeriesComment(const DSpecialEvent& series) {
  const bool won = LevelGoalCheck::DidWinRace();
  return {.popup = ShowAtOnce(won ? series.GetRaceWinDialogue(Progress().currentRace) : series.GetRaceLoseDialogue())};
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

static RaceEndDialogue CreateInactiveDialogue(const ConversationLine& line, const Options& options) {
  if (!line) return {};
  const ConversationPopupSettings settings{.IgnoreInput = true, .BlockClickThrough = true, .OnClosed = options.onClosed};
  return {.popup = ConversationPopup::CacheRaceConvoPopup(line, settings)};
}

static RaceEndDialogue CreateSeriesRaceDialogue(const DSeriesDialogueSet& lines, const Options& options) {
  const bool won = LevelGoalCheck::DidWinRace();
  return CreateInactiveDialogue(won ? lines.GetWinDialogue() : lines.GetLoseDialogue(), options);
}

static Row<DMissionDialogue> MissionEndLine(const MissionData& mission) {
  // The mission itself may not be complete yet, since the server may not know about the win.
  const bool isWon = LevelGoalCheck::DidWinRace() && mission.Mission()->IsDoneByWinning();
  // A goal that takes several races gets praise for any progress.
  const bool hasProgress = !mission.Mission()->singleRaceGoal && mission.Progress() > 0;
  const bool isPraised = isWon || mission.IsComplete() || hasProgress;
  return isPraised ? mission.GetMissionWinDialogue() : mission.GetMissionLoseDialogue();
}

// In the tutorial, the player has to retry until the takedowns are done. The dialogue tells how many are still missing.
static RaceEndDialogue CreateMissionRetryDialogue(const ConversationLine& line, const Options& options) {
  const MissionData& mission = *line.mission;
  const int takedowns = LevelGoalCheck::NumTakedowns();
  // LastSeenProgress includes the takedowns of this race: progress counts as seen as soon as its toast is scheduled.
  const int missingTakedowns = mission.Required() - mission.LastSeenProgress();

  const TutorialPopupSettings retryButton{.TutorialTarget = options.retryButton,
      .PointerOffset = {40, 0},
      .ShowPointer = true,
      .ButtonEnabled = true,
      .PointerDelay = .25f,
      .WaitForPointerTrigger = true};  // the button appears only after the results
  const ConversationPopupSettings settings{.BlockClickThrough = true, .TutorialSettings = retryButton};
  const ConversationPopup::Params params{std::to_string(takedowns), std::to_string(missingTakedowns)};
  return {.popup = ConversationPopup::CacheRaceConvoPopup(line, settings, params), .mustRetry = true};
}

static RaceEndDialogue CreateMissionDialogue(const Shared<MissionData>& mission, const Options& options) {
  const Row<DMissionDialogue> line = MissionEndLine(*mission);
  const bool mustComplete = Storage::User().TutorialData().IsInRestrictedTutorial() && !mission->IsComplete();
  if (line && mustComplete) return CreateMissionRetryDialogue({mission, line}, options);
  return CreateInactiveDialogue({mission, line}, options);
}

// ---- selection of the dialogue: the first that applies

RaceEndDialogue CreateRaceEndDialogue(const Options& options) {
  const Row<DRace> race = Progress().currentRace;
  if (!race) return {};

  UserTutorialData& tutorials = Storage::User().TutorialData();
  const bool isVersusTutorial =
      tutorials.IsTutorialInProgress(Tutorial::VersusRace1) || tutorials.IsTutorialInProgress(Tutorial::VersusRace2);
  if (isVersusTutorial) return CreateVersusTutorialDialogue(options.hasVictoryTitle);
  if (tutorials.GetTutorialProgress(Tutorial::EndlessTakedown) == EndlessTakedownStep::DriveRace) {
    tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, EndlessTakedownStep::ReturnToEvents);  // even after a defeat
    return CreateTakedownTutorialDialogue(options);
  }

  const bool hasTrainingLine = !race->postRaceConvo.empty();  // only races of the training define such a line
  if (Progress().currentMission && !hasTrainingLine) return CreateMissionDialogue(Progress().currentMission, options);

  const auto* seriesRace = dynamic_cast<DSeriesRace*>(race.Get());
  if (seriesRace && seriesRace->dialogueSet) return CreateSeriesRaceDialogue(*seriesRace->dialogueSet, options);
  if (const auto* series = dynamic_cast<DSpecialEvent*>(Progress().currentGameMode.Get())) return CreateSeriesComment(*series);

  if (Progress().eGameMode == eGameMode::Training && race->IsTrainingRace()) return CreateTrainingDialogue(*race);
  return {};
}

}  // namespace UI
