#include "game/data/missions/DMissionDialogue.h"
#include "game/data/races/DSeriesRace.h"
#include "game/data/races/DTrainingRace.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/RaceConvoPopup.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DSpecialEvent.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/dialogue/ConversationPopupDarkModule.h"
#include "ui/dialogue/HotTipsCarousel.h"
#include "ui/results/EndResultsModule.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;
using namespace UI::Popups;

namespace UI {

void EndResultsModule::SetupEndRaceDialogue() {
  endRaceDialogue = nullptr;
  endRaceDialogue = CreateEndRaceDialogue();
  if (endRaceDialogue && Storage::User().TutorialData().IsInRestrictedTutorial()) HideResultsBelowPosition();
}

EndResultsModule::Dialogue EndResultsModule::CreateEndRaceDialogue() {
  const UserTutorialData& tutorials = Storage::User().TutorialData();
  const Row<DRace> race = Progress().currentRace;
  if (!race) return nullptr;
  if (tutorials.IsTutorialInProgress(Tutorial::VersusRace1) || tutorials.IsTutorialInProgress(Tutorial::VersusRace2))
    return CreateVersusTutorialDialogue();
  if (tutorials.GetTutorialProgress(Tutorial::EndlessTakedown) == EndlessTakedownStep::DriveRace)
    return CreateTakedownTutorialDialogue();
  if (Progress().currentMission && race->postRaceConvo.empty()) return CreateMissionDialogue();
  if (const auto* seriesRace = dynamic_cast<DSeriesRace*>(race.Get()); seriesRace && seriesRace->dialogueSet)
    return CreateSeriesDialogue(*seriesRace);
  if (const Row<DSpecialEvent> event = dynamic_cast<DSpecialEvent*>(Progress().currentGameMode.Get()))
    return CreateEventDialogue(event);
  if (Progress().eGameMode == eGameMode::Training && race->IsTrainingRace()) return CreateTrainingDialogue(*race);
  return nullptr;
}

EndResultsModule::Dialogue EndResultsModule::CreateTakedownTutorialDialogue() {
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, EndlessTakedownStep::ReturnToEvents);
  ConversationPopupSettings settings;
  settings.BlockClickThrough = true;
  settings.DarkBackground = ConversationDarkenBackground::Off;  // keeps the earnings visible while they are counted
  settings.TutorialSettings = TutorialPopupSettings{.TutorialTarget = &buttonContinue->rect, .ButtonEnabled = true};
  settings.OnClosed = To<&EndResultsModule::OnEndRaceDialogueClosed>(this);
  return Convo::CacheRaceConvoPopup(Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Win(), settings);
}

EndResultsModule::Dialogue EndResultsModule::CreateSeriesDialogue(const DSeriesRace& race) {
  const Row<DDialogue> line =
      LevelGoalCheck::DidWinRace() ? race.dialogueSet->GetWinDialogue() : race.dialogueSet->GetLoseDialogue();
  if (!line) return nullptr;
  ConversationPopupSettings settings;
  settings.IgnoreInput = true;
  settings.BlockClickThrough = true;
  settings.AllowModalClickToClose = false;
  settings.OnClosed = To<&EndResultsModule::OnEndRaceDialogueClosed>(this);
  return Convo::CacheRaceConvoPopup(line, settings);
}

// Shows the line at once, above the buttons.
static Ref<ConversationPopup> ShowRaceEndLine(Row<DConvoData> line) {
  if (!line) return nullptr;
  ConversationPopupSettings settings;
  settings.IgnoreInput = true;
  settings.PanelOffset = {0, 300};
  return ConversationPopup::ShowConversationPopup(line, settings);
}

EndResultsModule::Dialogue EndResultsModule::CreateEventDialogue(Row<DSpecialEvent> event) {
  const Row<DRace> race = Progress().currentRace;
  return ShowRaceEndLine(LevelGoalCheck::DidWinRace() ? event->GetRaceWinDialogue(race) : event->GetRaceLoseDialogue(race));
}

EndResultsModule::Dialogue EndResultsModule::CreateTrainingDialogue(const DRace& race) {
  if (LevelGoalCheck::DidWinRace()) return ShowRaceEndLine(DConvoData::FindConversation(race.postRaceConvo));
  OfferOnlyRetry();
  return ShowRaceEndLine(DConvoData::FindConversation(Data_UI::RaceConvoPopup().Training_TakedownTanker_End_Fail()->id));
}

void EndResultsModule::HideResultsBelowPosition() {
  leaderboard->object->SetActive(false);
  for (auto& child : resultsContainer->object->Children())
    if (child.get() != raceResultPosition->object) child->SetActive(false);
  // In versus races, the title tells only a winner's position.
  const bool isPositionInTitle = Progress().eGameMode != eGameMode::Versus || GetOutcomeTitle() == UICopy::GameEnd_You_Won();
  resultsContainer->object->SetActive(!isPositionInTitle);
}

EndResultsModule::Dialogue EndResultsModule::CreateVersusTutorialDialogue() {
  auto& tutorialPopups = Data_UI::TutorialPopup();
  const bool won = LevelGoalCheck::DidWinRace();
  const bool isFirstRace = Storage::User().TutorialData().IsTutorialInProgress(Tutorial::VersusRace1);
  // Second place counts as a win, but not as a victory.
  const bool isVictory = won && GetOutcomeTitle() == UICopy::GameEnd_You_Won();
  Row<DConvoData> line = won ? tutorialPopups.Tutorial_VersusEnd() : tutorialPopups.Tutorial_VersusLose();
  if (isVictory && isFirstRace) line = Data_UI::RaceConvoPopup().Training_Versus1_Win();
  if (!won) OfferOnlyRetry();

  ConversationPopupSettings settings;
  settings.IgnoreInput = true;
  return Convo::ShowConversationPopup(line, settings);
}

static Row<DMissionDialogue> MissionEndLine(const MissionData& mission) {
  // The server may not know about the win yet.
  const bool isWon = LevelGoalCheck::DidWinRace() && mission.Mission()->IsDoneByWinning();
  // A goal that takes several races gets praise for any progress.
  const bool hasProgress = !mission.Mission()->singleRaceGoal && mission.Progress() > 0;
  return isWon || mission.IsComplete() || hasProgress ? mission.GetMissionWinDialogue() : mission.GetMissionLoseDialogue();
}

EndResultsModule::Dialogue EndResultsModule::CreateMissionDialogue() {
  const Shared<MissionData> mission = Progress().currentMission;
  const Row<DMissionDialogue> line = MissionEndLine(*mission);
  if (!line) return nullptr;
  if (!mission->IsComplete() && Storage::User().TutorialData().IsInRestrictedTutorial()) return CreateMissionRetryDialogue(line);
  ConversationPopupSettings settings;
  settings.IgnoreInput = true;
  settings.BlockClickThrough = true;
  settings.AllowModalClickToClose = false;
  settings.PanelOffset = {0, 200};
  settings.OnClosed = To<&EndResultsModule::OnEndRaceDialogueClosed>(this);
  return Convo::CacheRaceConvoPopup({mission, line}, settings);
}

// In the tutorial, the player has to retry until the takedowns are done.
EndResultsModule::Dialogue EndResultsModule::CreateMissionRetryDialogue(Row<DMissionDialogue> line) {
  constexpr int requiredTakedownTutorial = 5;
  const Shared<MissionData> mission = Progress().currentMission;
  OfferOnlyRetry();

  ConversationPopupSettings settings;
  settings.BlockClickThrough = true;
  settings.AllowModalClickToClose = false;
  settings.PanelOffset = {0, 275};
  settings.TutorialSettings = TutorialPopupSettings{.TutorialTarget = &buttonRetry->rect,
      .PointerOffset = {40, 0},
      .ShowPointer = true,
      .ButtonEnabled = true,
      .PointerDelay = .25f,
      .WaitForPointerTrigger = true};
  const int takedowns = LevelGoalCheck::NumTakedowns();
  const int takedownsLeft = requiredTakedownTutorial - mission->LastSeenProgress();
  return Convo::CacheRaceConvoPopup({mission, line}, settings, {std::to_string(takedowns), std::to_string(takedownsLeft)});
}

void EndResultsModule::OfferOnlyRetry() {
  buttonContinue->object->SetActive(false);
  const Ref<Image> buttonImage = buttonRetry->object->Get<Image>();
  buttonImage->SetColor(colors::Accent);
  buttonImage->SetLower(colors::AccentLow);
  buttonRetryLabel->SetColor(colors::Ink);
}

// Shows tips after a lost race, unless there is a dialogue.
void EndResultsModule::SetupHotTips() {
  const bool isPastTutorials =
      Progress().eGameMode != eGameMode::Training && !Storage::User().TutorialData().IsInRestrictedTutorial();
  const bool showsTips = !endRaceDialogue && !LevelGoalCheck::DidWinRace() && isPastTutorials && Progress().currentRace &&
      !Progress().currentRace->IsModeEndless();
  hotTips->object->SetActive(showsTips);
  if (showsTips) hotTips->InitPostRace(GameEndScreen::Player, *GameEndScreen::StatsFromRace, Progress().currentRace);
}

float EndResultsModule::LowerEdgeOfResults() const {
  constexpr float buttonsTop = 232, gap = 24;  // units
  const auto topWithGap = [](const engine::RectTransform& rectTransform) {
    return rectTransform.OffsetMin().y + rectTransform.Height() + gap;
  };
  if (endRaceDialogue) return topWithGap(*convoPlace);  // even before the dialogue opens, since it would cover the earnings
  return hotTips->object->IsSwitchedOn() ? topWithGap(hotTips->rect) : buttonsTop;
}

bool EndResultsModule::HasRoomOnTheLeft() const {
  return leaderboard->object->IsActive() && !endRaceDialogue && !hotTips->object->IsSwitchedOn();
}

// ---- while the results are shown

bool EndResultsModule::IsRaceEndDialogueMultiPart() const {
  if (!endRaceDialogue) return false;
  const Row<DConvoData> convo = endRaceDialogue->ConvoData();
  const Row<DDialogue> dialogue = endRaceDialogue->MissionDialogueData();
  return convo ? !convo->nextConvo.empty() : dialogue && !dialogue->nextConvo.empty();
}

void EndResultsModule::ShowEndRaceDialogue() {
  for (const Ref<SceneObject> part : {leaderboard->object, resultsContainer->object, bonusesContainer->object})
    part->SetActive(false);
  RevealDialogue();
}
void EndResultsModule::RevealDialogue() {
  UIPopupManager::Instance()->ActivatePopup(endRaceDialogue);
  UpdateContinueButtonCopy();
  StartRoutine(ShowFittedDialogue());
}
void EndResultsModule::SetDialogueVisible(bool isVisible) {
  if (endRaceDialogue) endRaceDialogue->object->Get<engine::CanvasGroup>()->SetAlpha(isVisible ? 1 : 0);
}
void EndResultsModule::OnContinueButtonPressed() {
  if (endRaceDialogue) {
    endRaceDialogue->OnNextPressed();
    UpdateContinueButtonCopy();
  }
}
void EndResultsModule::OnRetryButtonPressed() {
  if (const Ref<Convo> dialogue = std::exchange(endRaceDialogue, nullptr)) dialogue->ClosePopup();
}
void EndResultsModule::OnEndRaceDialogueClosed(Ref<UIPopupBase>) {
  if (!endRaceDialogue) return;  // closed by the retry button
  endRaceDialogue = nullptr;
  if (const Ref<GameEndScreen> screen = IsDestroyed() ? nullptr : object->Get<GameEndScreen>(Scope::Ancestors))
    screen->HandleNextButton();
}

void EndResultsModule::UpdateContinueButtonCopy() {
  const auto dialogue = endRaceDialogue ? endRaceDialogue->GetModuleAs<ConversationPopupDarkModule>() : nullptr;
  const std::string buttonText = dialogue ? dialogue->GetNextButtonCopy() : "";
  buttonContinueLabel->SetText(buttonText.empty() ? UICopy::General_Continue()->copy() : buttonText);
}

// The panel can only be fitted when its layout is known, so the dialogue stays hidden until then.
Routine EndResultsModule::ShowFittedDialogue() {
  SetDialogueVisible(false);
  co_await EndOfFrame();
  FitDialogue();
  co_await EndOfFrame();  // until the panel has been resized
  SetDialogueVisible(true);
}
void EndResultsModule::FitDialogue() {
  const Ref<ConversationPopupBaseModule> panel = endRaceDialogue ? endRaceDialogue->currentPanel : nullptr;
  const bool hasFixedPosition = Progress().eGameMode == eGameMode::Training && Canvas::shape == eShape::Portrait;
  if (panel && !hasFixedPosition) panel->ChangePanelSize(convoPlace);
}

}  // namespace UI
