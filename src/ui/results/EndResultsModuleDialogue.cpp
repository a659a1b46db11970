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
  UserTutorialData& tutorials = Storage::User().TutorialData();
  const bool won = LevelGoalCheck::DidWinRace();
  const Row<DRace> race = Progress().currentRace;
  const Row<DGameMode> mode = Progress().currentGameMode;
  endRaceDialogue = nullptr;
  if (!race) return;

  ConversationPopupSettings settings;
  settings.IgnoreInput = true;
  if (tutorials.IsTutorialInProgress(Tutorial::VersusRace1) || tutorials.IsTutorialInProgress(Tutorial::VersusRace2)) {
    SetupVersusTutorialDialogue();
  } else if (tutorials.GetTutorialProgress(Tutorial::EndlessTakedown) == EndlessTakedownStep::DriveRace) {
    tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, EndlessTakedownStep::ReturnToEvents);
    settings.IgnoreInput = false;
    settings.BlockClickThrough = true;
    settings.DarkBackground = ConversationDarkenBackground::Off;  // keeps the earnings visible while they are counted
    settings.TutorialSettings = TutorialPopupSettings{.TutorialTarget = &buttonContinue->rect, .ButtonEnabled = true};
    settings.OnClosed = To<&EndResultsModule::OnEndRaceDialogueClosed>(this);
    endRaceDialogue = Convo::CacheRaceConvoPopup(Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Win(), settings);
  } else if (Progress().currentMission && race->postRaceConvo.empty()) {
    SetupMissionDialogue();
  } else if (const Row<DSeriesRace> series = dynamic_cast<DSeriesRace*>(race.Get()); series && series->dialogueSet) {
    settings.BlockClickThrough = true;
    settings.AllowModalClickToClose = false;
    settings.OnClosed = To<&EndResultsModule::OnEndRaceDialogueClosed>(this);
    const Row<DDialogue> line = won ? series->dialogueSet->GetWinDialogue() : series->dialogueSet->GetLoseDialogue();
    if (line) endRaceDialogue = Convo::CacheRaceConvoPopup(line, settings);
  } else if (const Row<DSpecialEvent> event = dynamic_cast<DSpecialEvent*>(mode.Get())) {
    settings.PanelOffset = {0, 300};
    const Row<DConvoData> line = won ? event->GetRaceWinDialogue(race) : event->GetRaceLoseDialogue(race);
    if (line) endRaceDialogue = Convo::ShowConversationPopup(line, settings);
  } else if (Progress().eGameMode == eGameMode::Training && race->IsTrainingRace()) {
    settings.PanelOffset = {0, 300};
    const Row<DConvoData> line =
        DConvoData::FindConversation(won ? race->postRaceConvo : Data_UI::RaceConvoPopup().Training_TakedownTanker_End_Fail()->id);
    if (!won) OfferOnlyRetry();
    if (line) endRaceDialogue = Convo::ShowConversationPopup(line, settings);
  }
  if (endRaceDialogue && tutorials.IsInRestrictedTutorial()) HideResultsBelowPosition();
}

void EndResultsModule::HideResultsBelowPosition() {
  leaderboard->object->SetActive(false);
  for (auto& child : resultsContainer->object->Children())
    if (child.get() != raceResultPosition->object) child->SetActive(false);
  // In versus races, the title tells only a winner's position.
  const bool isPositionInTitle = Progress().eGameMode != eGameMode::Versus || GetOutcomeTitle() == UICopy::GameEnd_You_Won();
  resultsContainer->object->SetActive(!isPositionInTitle);
}

void EndResultsModule::SetupVersusTutorialDialogue() {
  auto& tutorialPopups = Data_UI::TutorialPopup();
  const bool won = LevelGoalCheck::DidWinRace();
  const bool isFirstRace = Storage::User().TutorialData().IsTutorialInProgress(Tutorial::VersusRace1);
  const bool isVictory =
      won && GetOutcomeTitle() == UICopy::GameEnd_You_Won();  // second place counts as a win, but not as a victory
  Row<DConvoData> line = won ? tutorialPopups.Tutorial_VersusEnd() : tutorialPopups.Tutorial_VersusLose();
  if (isVictory && isFirstRace)
    line = Data_UI::RaceConvoPopup().Training_Versus1_Win();  // different praise than after the second versus race
  ConversationPopupSettings settings;
  settings.IgnoreInput = true;
  endRaceDialogue = Convo::ShowConversationPopup(line, settings);
  if (!won) OfferOnlyRetry();
}

void EndResultsModule::SetupMissionDialogue() {
  constexpr int requiredTakedownTutorial = 5;
  const Shared<MissionData> mission = Progress().currentMission;
  const bool isWon = LevelGoalCheck::DidWinRace() && mission->Mission()->IsDoneByWinning();  // the server may not know about it yet
  // A goal that takes several races gets praise for any progress.
  const bool isDone = isWon || mission->IsComplete() || (!mission->Mission()->singleRaceGoal && mission->Progress() > 0);
  const Row<DMissionDialogue> line = isDone ? mission->GetMissionWinDialogue() : mission->GetMissionLoseDialogue();
  if (!line) return;
  ConversationPopupSettings settings;
  settings.BlockClickThrough = true;
  settings.AllowModalClickToClose = false;
  if (mission->IsComplete() || !Storage::User().TutorialData().IsInRestrictedTutorial()) {
    settings.IgnoreInput = true;
    settings.PanelOffset = {0, 200};
    settings.OnClosed = To<&EndResultsModule::OnEndRaceDialogueClosed>(this);
    endRaceDialogue = Convo::CacheRaceConvoPopup({mission, line}, settings);
    return;
  }
  // The player has to retry until the takedowns are done.
  settings.PanelOffset = {0, 275};
  settings.TutorialSettings = TutorialPopupSettings{.TutorialTarget = &buttonRetry->rect,
      .PointerOffset = {40, 0},
      .ShowPointer = true,
      .ButtonEnabled = true,
      .PointerDelay = .25f,
      .WaitForPointerTrigger = true};
  endRaceDialogue = Convo::CacheRaceConvoPopup({mission, line}, settings,
      {std::to_string(LevelGoalCheck::NumTakedowns()), std::to_string(requiredTakedownTutorial - mission->LastSeenProgress())});
  OfferOnlyRetry();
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
