#include "engine/interface/Colors.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/dialogue/ConversationPopupDarkModule.h"
#include "ui/dialogue/HotTipsCarousel.h"
#include "ui/results/EndResultsModule.h"
#include "ui/results/GameEndScreen.h"
#include "ui/results/RaceEndDialogue.h"

using namespace engine;
using namespace UI::Popups;

namespace UI {

void EndResultsModule::SetupEndRaceDialogue() {
  const RaceEndDialogue dialogue = CreateRaceEndDialogue({.hasVictoryTitle = GetOutcomeTitle() == UICopy::GameEnd_You_Won(),
      .continueButton = &buttonContinue->rect,
      .retryButton = &buttonRetry->rect,
      .onClosed = To<&EndResultsModule::OnEndRaceDialogueClosed>(this)});
  endRaceDialogue = dialogue.popup;
  if (dialogue.mustRetry) OfferOnlyRetry();
  if (endRaceDialogue && Storage::User().TutorialData().IsInRestrictedTutorial()) HideMostResults();
}

void EndResultsModule::OfferOnlyRetry() {
  buttonContinue->object->SetActive(false);
  const Ref<Image> buttonImage = buttonRetry->object->Get<Image>();
  buttonImage->SetColor(colors::Accent);
  buttonImage->SetLower(colors::AccentLow);
  buttonRetryLabel->SetColor(colors::Ink);
}

// Hides the leaderboard and all results, except the position in a versus race. The position is hidden, too, if the title already
// tells it: "Victory" means the first place.
void EndResultsModule::HideMostResults() {
  leaderboard->object->SetActive(false);
  const bool showsPosition = Progress().eGameMode == eGameMode::Versus && GetOutcomeTitle() != UICopy::GameEnd_You_Won();
  resultsContainer->object->SetActive(showsPosition);
  const SceneObject* position = raceResultPosition->object;
  for (auto& result : resultsContainer->object->Children())
    if (result.get() != position) result->SetActive(false);
}

// Shows tips after a lost race, unless there is a dialogue.
void EndResultsModule::SetupHotTips() {
  const Row<DRace> race = Progress().currentRace;
  const bool isPastTutorials =
      Progress().eGameMode != eGameMode::Training && !Storage::User().TutorialData().IsInRestrictedTutorial();
  const bool hasLostRace = race && !race->IsModeEndless() && !LevelGoalCheck::DidWinRace();
  const bool showsTips = !endRaceDialogue && hasLostRace && isPastTutorials;
  hotTips->object->SetActive(showsTips);
  if (showsTips) hotTips->InitPostRace(GameEndScreen::Player, *GameEndScreen::StatsFromRace, race);
}

// Dialogue and tips would take the space below the title.
bool EndResultsModule::HasRoomOnTheLeft() const {
  return leaderboard->object->IsActive() && !endRaceDialogue && !hotTips->object->IsSwitchedOn();
}

// ---- while the results are shown

bool EndResultsModule::IsRaceEndDialogueMultiPart() const {
  if (!endRaceDialogue) return false;
  const Row<DConvoData> convo = endRaceDialogue->ConvoData();
  if (convo) return !convo->nextConvo.empty();
  const Row<DDialogue> dialogue = endRaceDialogue->MissionDialogueData();
  return dialogue && !dialogue->nextConvo.empty();
}

// Opens the dialogue in place of the results.
void EndResultsModule::ShowEndRaceDialogue() {
  for (const Ref<SceneObject> part : {leaderboard->object, resultsContainer->object, bonusesContainer->object})
    part->SetActive(false);
  RevealDialogue();
}

// Opens the dialogue beside the results.
void EndResultsModule::RevealDialogue() {
  UIPopupManager::Instance()->ActivatePopup(endRaceDialogue);
  UpdateContinueButtonCopy();
  StartRoutine(ShowFittedDialogue());
}

// Hides an open dialogue, for instance behind an offer, or shows it again.
void EndResultsModule::SetDialogueVisible(bool isVisible) {
  if (endRaceDialogue) endRaceDialogue->object->Get<engine::CanvasGroup>()->SetAlpha(isVisible ? 1 : 0);
}

void EndResultsModule::OnContinueButtonPressed() {
  if (!endRaceDialogue) return;
  endRaceDialogue->OnNextPressed();
  UpdateContinueButtonCopy();
}

void EndResultsModule::OnRetryButtonPressed() {
  // Forgets the dialogue first, so that OnEndRaceDialogueClosed doesn't leave the results.
  if (const Dialogue dialogue = std::exchange(endRaceDialogue, nullptr)) dialogue->ClosePopup();
}

void EndResultsModule::OnEndRaceDialogueClosed(Ref<UIPopupBase>) {
  if (!endRaceDialogue) return;  // closed by OnRetryButtonPressed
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
  co_await EndOfFrame();  // the panel's new size applies only after the next layout
  SetDialogueVisible(true);
}

void EndResultsModule::FitDialogue() {
  const Ref<ConversationPopupBaseModule> panel = endRaceDialogue ? endRaceDialogue->currentPanel : nullptr;
  // In portrait, the training's results are short, and its dialogue stays where it has opened.
  const bool hasFixedPosition = Progress().eGameMode == eGameMode::Training && Canvas::shape == eShape::Portrait;
  if (panel && !hasFixedPosition) panel->ChangePanelSize(convoPlace);
}

}  // namespace UI
