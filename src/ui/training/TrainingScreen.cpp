/*
 * Runs the screen between the races of the training. An opening compares the stored number of
 * completed races with the one shown before and picks one of three paths: celebrate the race just
 * won, point at the next race, or finish the training. The list is built while the screen is
 * black, in the state before the celebration, and coroutines then animate it to the current one.
 * Finishing reveals a button that leads to the player's first own car, or to the home screen if
 * they already have one or the request fails.
 */
#include "ui/training/TrainingScreen.h"
#include <climits>
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/modes/DTraining.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIExtension.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/garage/CarRevealScreen.h"
#include "ui/home/CriticalNewsPopup.h"

using namespace engine;

namespace UI {

REGISTER(TrainingScreen);

using Popups::ConversationPopup;

// With INT_MAX, the test previousProgress < progress in EnterScreen() fails for any progress.
// EnterScreen() then stores the real number, so that a later opening can notice a win.
Static<int> TrainingScreen::_currentProgress{INT_MAX};  // at the first opening, there is no new result to celebrate
Static<bool> TrainingScreen::HasSeenScreenThisSession{false};

static int RaceCount() { return int(DTraining::Training()->races.size()); }
// The clamp keeps the result within 0 to RaceCount(), both included. RaceCount() itself means that
// all races are completed, so it is not a valid index into the list.
static int Progress() { return std::clamp(Storage::User().TutorialData().GetTutorialProgress(Tutorial::Training), 0, RaceCount()); }

void TrainingScreen::CompletedElements::Declare(Declaration& d) {
  FIELD(Container);
  FIELD(ModalBackground);
  FIELD(ContinueButton);
}

void TrainingScreen::Declare(Declaration& d) {
  UIScreenBase::Declare(d);
  FIELD(m_LayoutRoot);
  FIELD(m_ListLayoutGroup);
  FIELD(m_ProgressBar);
  FIELD(m_TrainingCurrentMissionItem);
  FIELD(m_TrainingMissionItem);
  FIELD(m_HeadlineNormal);
  FIELD(m_HeadlineComplete);
  FIELD(m_ProgressBarCompleteFx);
  FIELD(m_CarName);
  FIELD(m_CarBadge);
  FIELD(m_OnLoanBadge);
  FIELD(bgSceneImage);
  FIELD(conversationPopupPosPortrait);
  FIELD(conversationPopupPosLandscape);
  FIELD(m_CompletedElements);
  CALL(Track_On_Race_Press);
  CALL(OnClickContinueButton);
}

// The card and the template row start hidden: copies of the row are activated one by one, and the
// card appears in ShowCard().
void TrainingScreen::AtCreation() {
  UIScreenBase::AtCreation();
  for (auto& hidden : {m_HeadlineComplete, m_ProgressBarCompleteFx, m_CompletedElements.Container}) hidden->SetActive(false);
  UIExtension::Hide(m_TrainingCurrentMissionItem);
  UIExtension::Hide(m_TrainingMissionItem);
}

// Listens only while enabled, so that a rotation does not reach a disabled screen. Add and Remove
// have to stay a pair.
void TrainingScreen::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&TrainingScreen::TriggerResponse>(this); }
void TrainingScreen::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&TrainingScreen::TriggerResponse>(this); }

void TrainingScreen::AtDestruction() {
  if (mCarEnvironment) mCarEnvironment->object->Destroy();
}

Routine TrainingScreen::OnScreenOpen() {
  KovraAudio::AudioManager::PlayMainMusic();
  co_await UIScreenBase::OnScreenOpen();
  // Is not awaited, so the opening does not wait for the whole entrance. The handle lets
  // OnScreenClose() stop the entrance and LeaveScreen() wait for its end.
  mEnterCoroutine = StartRoutine(EnterScreen(Progress()));
  Data_Common::Tracking().Screen_Training()->LogScreen();
}

Routine TrainingScreen::OnScreenClose() {
  if (mEnterCoroutine) mEnterCoroutine->Stop();
  if (mCarEnvironment) mCarEnvironment->object->Destroy();
  co_await UIScreenBase::OnScreenClose();
}

Routine TrainingScreen::EnterScreen(int progress) {
  // Stores the new number while reading the old one, so that the same win is not celebrated twice.
  // Example: with 1 stored and 2 completed, hasWonRace is true; the next opening compares 2 with
  // 2, and it is false.
  const int previousProgress = std::exchange(_currentProgress.value, progress);
  const bool hasWonRace = previousProgress < progress;
  const bool hasNextRace = progress < RaceCount();

  Fader::GotoBlack();
  // Has to come first, since ShowProgress() and ShowCard() access the rows created here.
  PopulateMissionItemList(progress);
  // After a win, the old state is shown first, so that the animation has something to change. From
  // 1 to 2, row 1 is still Unlocked and the bar stands at 1.
  ShowProgress(hasWonRace ? previousProgress : progress);
  // After a win, the card has to wait until ExpandRow() has made room for it.
  if (!hasWonRace && hasNextRace) ShowCard();

  DCar::SetTextFieldToCarDisplayName(m_CarName, Data_Cars::car().charger1970());  // the loan car
  m_CarBadge->SetAlpha(0);
  m_OnLoanBadge->SetAlpha(0);
  co_await LoadStage();
  while (Spinner::IsVisible() || Spinner::IsTransitioning()) co_await NextFrame();
  const bool isFirstVisit = !std::exchange(HasSeenScreenThisSession.value, true);
  // Is not awaited, so its initial delay already runs during the fade.
  // PlayMissionCompleteAnimation() waits for the handle instead.
  if (isFirstVisit) mCarAnimationCoroutine = StartRoutine(PlayCarRevealAnimation());
  else PlayCarIdleAnimation();
  co_await Fader::WaitFadeToClear(.2f);

  if (hasWonRace) co_await PlayMissionCompleteAnimation(previousProgress, progress);
  else if (hasNextRace) PointAtNextRace(ConversationPopup::PopupScreenTransitionDelay);
  else co_await CompleteTraining();
}

Routine TrainingScreen::CompleteTraining() {
  // The celebration waits until the news and any other popup are closed, so that it does not run
  // behind them.
  Popups::CriticalNewsPopup::ShowPending(this);  // the home screen holds critical news back during the first tutorials
  while (UIPopupManager::IsAnyPopupOpen()) co_await NextFrame();
  co_await PlayTrainingCompleteAnimation();
}

// ---- the car

Routine TrainingScreen::LoadStage() {
  const auto request =
      Resources::LoadAsync<TrainingBackdropEnvironment>(ResourceDirectory::uiGarageEnviroBackdrop + "Backdrop_TrainingScreen");
  co_await request;
  // Without the stage, the screen still works: mCarEnvironment stays null, and the methods that
  // use it check for that.
  if (!request->Result()) co_return;
  mCarEnvironment = request->Result()->object->Copy()->Get<TrainingBackdropEnvironment>();
  mCarEnvironment->ShowIn(bgSceneImage);
  co_await NextFrame();  // draws the stage for the first time, which takes longer, while the screen is still black
}

// Counted from the start, the car slides in at .25 s, m_CarBadge begins to fade in at 1.05 s and
// m_OnLoanBadge at 1.55 s. The routine ends there, so a caller that awaits it does not wait for
// the last fade of .3 s.
Routine TrainingScreen::PlayCarRevealAnimation() {
  co_await RealSeconds(m_CarRevealDelay);
  if (mCarEnvironment) mCarEnvironment->PlayReveal();
  Data_Audio::sounds().UITrainingCarSlideIn()->Play();
  co_await RealSeconds(.8f);  // the car has almost arrived
  Tween::Fade(m_CarBadge, 1, .3f)->SetUnscaled();
  co_await RealSeconds(.5f);
  Tween::Fade(m_OnLoanBadge, 1, .3f)->SetUnscaled();
}

// Sets at once what PlayCarRevealAnimation() reaches at its end.
void TrainingScreen::PlayCarIdleAnimation() {
  if (mCarEnvironment) mCarEnvironment->PlayIdle();
  m_CarBadge->SetAlpha(1);
  m_OnLoanBadge->SetAlpha(1);
}

// ---- the list. Each race has a row, called "mission item". The next race has a card instead, called "current mission item".

// Called only once for each screen, since each opening creates a new one.
void TrainingScreen::PopulateMissionItemList(int progress) {
  m_ProgressBar->Setup(float(RaceCount()));
  const std::vector<Row<DRace>>& races = DTraining::Training()->races;
  // Adds one row for each race in the same order, so the index of a race is also the index of its
  // row. ShowProgress(), ShowCard() and the animations rely on this.
  for (Row<DRace> race : races) {
    const Ref<TrainingMissionItem> row =
        m_TrainingMissionItem->object->Copy(m_TrainingMissionItem->object->Parent())->Get<TrainingMissionItem>();
    row->object->SetActive(true);
    row->Bind(race);
    mMissionListItems.push_back(row);
  }

  constexpr float offsetWithoutCard = -70;  // units; moves the list down when it is shorter, after the last race
  const bool hasNextRace = progress < RaceCount();
  m_LayoutRoot->SetAnchoredPosition({0, hasNextRace ? 0 : offsetWithoutCard});
  // Without the check, races[progress] would read past the end once all races are completed. The
  // card then stays without a race.
  if (hasNextRace) m_TrainingCurrentMissionItem->Bind(races[size_t(progress)], progress);
}

void TrainingScreen::ShowProgress(int progress) {
  using enum TrainingMissionItem::ViewState;
  // Example with 4 races and progress 2: rows 0 and 1 are Completed, row 2 is Unlocked and row 3
  // is Locked. With progress 4, no row is Unlocked.
  for (int i = 0; i < RaceCount(); ++i) {
    TrainingMissionItem& item = *mMissionListItems[size_t(i)];
    if (i < progress) item.SetState(Completed);
    else item.SetState(i == progress ? Unlocked : Locked);
  }
  m_ProgressBar->SetProgress(float(progress));
}

// Replaces the row of the next race by its card.
void TrainingScreen::ShowCard() {
  const Ref<SceneObject> row = mMissionListItems.at(size_t(m_TrainingCurrentMissionItem->RaceIndex()))->object;
  const Ref<SceneObject> card = m_TrainingCurrentMissionItem->object;
  row->SetActive(false);
  // The card takes the row's place among the siblings, which decides its position in the list. The
  // row's index comes from the card's Bind(), which has to have run before.
  card->SetSiblingIndex(row->SiblingIndex());
  card->SetActive(true);
}

// As indices, from is the race just won and to is the next one. Going from 1 to 2, row 1 gets its
// tick, the bar moves from 1 to 2, and row 2 expands and becomes the card.
Routine TrainingScreen::PlayMissionCompleteAnimation(int from, int to) {
  co_await mCarAnimationCoroutine;  // the car's entrance; null on later visits, when nothing is awaited
  co_await RealSeconds(m_CompletedItemDelay);

  auto& sounds = Data_Audio::sounds();
  sounds.UITrainingMissionComplete()->Play();
  mMissionListItems.at(size_t(from))->PlayCompleteAnimation();
  co_await RealSeconds(m_ProgressBarFillDelay);

  sounds.UITrainingBarFill()->Play();
  m_ProgressBar->AnimateToValue(float(to), m_ProgressBarFillDuration);
  co_await m_ProgressBar->WaitForAnimateToComplete();
  co_await RealSeconds(m_CompletedItemDelay);

  // After the last race, to lies past the end of the list, so there is no row to expand and no
  // card to show.
  if (to == RaceCount()) {
    co_await PlayTrainingCompleteAnimation();
    co_return;
  }
  co_await ExpandRow(to);
  // The row now has the card's height, so swapping them does not make the list jump.
  ShowCard();
  m_TrainingCurrentMissionItem->PlayUnlockedAnimation();
  PointAtNextRace(ConversationPopup::PopupScreenTransitionDelay);
}

Ref<Tween> TrainingScreen::ExpandRow(int index) {
  const Ref<LayoutElement> row = mMissionListItems[size_t(index)]->object->Get<LayoutElement>();
  const Ref<LayoutElement> card = m_TrainingCurrentMissionItem->object->Get<LayoutElement>();
  const auto getHeight = [row] { return row->Size().y; };
  // Passes the current width back, so that only the height is animated.
  const auto setHeight = [row](float height) { row->SetSize({row->Size().x, height}); };
  const Ref<Tween> expansion = Tween::Value<float>(row, getHeight, setHeight, card->Size().y, m_ItemExpandDuration);
  return expansion->SetEase(Ease::InExpo)->SetUnscaled();
}

// Shrinks the row towards its right edge, then hides it. delay, duration: in s
static void WipeOutRow(Ref<TrainingMissionItem> row, float delay, float duration) {
  constexpr Vector2 rightEdge{1, .5f};
  engine::RectTransform& rect = row->rect;
  // Moves the pivot to the right edge without moving the row.
  rect.SetAnchoredPosition(rect.AnchoredPosition() + (rightEdge - rect.Pivot()) * rect.Size());
  // The row shrinks towards its pivot, so its right edge now stays in place. Example: a row 400
  // units wide with its pivot at .5 has just been moved by (1 - .5) * 400 = 200 units to make up
  // for the new pivot.
  rect.SetPivot(rightEdge);
  Tween::Size(&rect, {0, rect.SizeDelta().y}, duration)
      ->SetEase(Ease::InExpo)
      ->SetDelay(delay)
      ->SetUnscaled()
      ->OnComplete(To(row.Get(), [row] { row->object->SetActive(false); }));
}

float TrainingScreen::WipeOutRows() {
  m_ListLayoutGroup->SetEnabled(false);  // otherwise it would reset the animated sizes
  // The rows start one after another. With 3 rows, they start at .2, .4 and .6 s, and the last one
  // is gone at .9 s. The result is .8 + .3 = 1.1 s, since delay advances once more after the last
  // row.
  float delay = m_ItemWipeOutDelay;
  for (auto& row : mMissionListItems) {
    WipeOutRow(row, delay, m_ItemWipeOutDuration);
    delay += m_ItemWipeOutInterval;
  }
  return delay + m_ItemWipeOutDuration;
}

void TrainingScreen::ShowFarewellDialogue() {
  Popups::ConversationPopupSettings settings;
  settings.IgnoreInput = true;
  mActivePopup = ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Training_FirstCar(), settings);
  // Makes TriggerResponse() move this dialogue after a rotation instead of reopening the finger.
  isActivePopupFinger = false;
  // TriggerResponse() reacts only to later rotations, so the first place has to be set here.
  PlaceDialogue(ResponsiveOrientationTrigger::currentOrientIsPortrait());
}

Routine TrainingScreen::PlayTrainingCompleteAnimation() {
  m_ProgressBar->BounceIncrement(/*incrementValue=*/0, /*withFlash=*/true);
  m_ProgressBarCompleteFx->SetActive(true);
  m_HeadlineNormal->SetActive(false);
  m_HeadlineComplete->SetActive(true);
  const float wipeOutDuration = WipeOutRows();
  co_await RealSeconds(wipeOutDuration + m_CompletedItemDelay);

  // Is stored only after the rows are gone. If the routine is stopped before, the training does
  // not count as complete yet.
  Storage::User().TutorialData().SetTutorialComplete(Tutorial::Training);
  m_CompletedElements.Container->SetActive(true);
  UIExtension::Hide(m_CompletedElements.ContinueButton);
  m_CompletedElements.ModalBackground->SetAlpha(0);
  Tween::Fade(m_CompletedElements.ModalBackground, .3f, .25f)->SetEase(Ease::Linear)->SetUnscaled();
  ShowFarewellDialogue();
  co_await RealSeconds(1);

  UIExtension::Show(m_CompletedElements.ContinueButton);
  m_CompletedElements.ContinueButton->PlayRevealAnimation();
}

// ---- finger and dialogue

void TrainingScreen::PointAtNextRace(float delay) {
  // The popup is stored at once although it is shown later, so a rotation during the delay is
  // handled too.
  mActivePopup = ConversationPopup::ShowFingerPopup(m_TrainingCurrentMissionItem->RectTransform(),
      {.darkenBG = false, .fingerTarget = m_TrainingCurrentMissionItem->FakeRaceButton()});
  isActivePopupFinger = true;
  UIPopupManager::DelayPopupShow(mActivePopup, delay);
}

void TrainingScreen::PlaceDialogue(bool isPortrait) {
  // Does nothing while the popup has no panel to place.
  if (mActivePopup && mActivePopup->currentPanel)
    mActivePopup->currentPanel->ChangePanelSize(isPortrait ? conversationPopupPosPortrait : conversationPopupPosLandscape);
}

void TrainingScreen::TriggerResponse(bool isPortrait) {
  if (!mActivePopup) return;
  if (!isActivePopupFinger) return PlaceDialogue(isPortrait);
  ConversationPopup::CloseFingerPopup();  // returns the card to the layout, which adapts to the new orientation
  PointAtNextRace(/*delay=*/.1f);
}

void TrainingScreen::Track_On_Race_Press() {
  // Uses the race without a check, so the card has to be bound. It is only shown when it has a
  // race.
  const std::string name = m_TrainingCurrentMissionItem->RaceData()->GetEnglishSplit(/*index=*/0);
  Data_Common::Tracking().Event_Training()->LogEvent({.action = {"Press"}, .label = {name}});
}

// ---- leaving, with the player's first own car

void TrainingScreen::OnClickContinueButton() { StartRoutine(LeaveScreen()); }

Routine TrainingScreen::LeaveScreen() {
  co_await mEnterCoroutine;  // the animation that has revealed the button may still be running
  // Input stays locked during the fade and the server request. RevealCar() and GoHome() both
  // unlock it, so each way out has to end in one of them.
  UIScreenManager::LockUIInput(true);
  co_await Fader::WaitFadeToBlack(.2f);
  // Loaned cars do not count, otherwise a loan could keep the player from getting a car of their
  // own.
  const bool hasCar = Storage::User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Exclude) > 0;
  if (hasCar) GoHome();
  else AddFirstCar();
}

void TrainingScreen::AddFirstCar() {
  Spinner::Show();
  const Row<DCar> firstCar = Data_Cars::car().Item(Data_Cars::Settings().Globals()->defaultCar);
  const delegateLoaded onCarAdded(this, [this, firstCar](Row<DServerCall>, int error) {
    Spinner::Hide();
    if (error == ErrorCode::SUCCESS) RevealCar(firstCar);
    else GoHome();  // the home screen requests the car again
  });
  Storage::User().GarageData().AddCar(firstCar, onCarAdded);
}

void TrainingScreen::RevealCar(Row<DCar> model) {
  UIScreenManager::LockUIInput(false);
  UIScreenManager::ClearScreenHistory();
  // Is looked up only after the server has reported success, since the garage has no such car
  // before.
  const Shared<UserCarData> carInGarage = Storage::User().GarageData().GetTypeOfCarFromGarage(model, LoanedCars::Exclude);
  Garage::CarRevealModule::RegisterRevealCar(carInGarage);
  Garage::CarRevealScreen::OpenCarRevealInstant({.recordScreenHistory = false});
}

void TrainingScreen::GoHome() {
  UIScreenManager::LockUIInput(false);
  // Switches while the screen is black, so that the change itself is not seen.
  UIScreenManager::SwitchScreenInstant(UIScreenType::Home);
  Fader::SetFadeDelay(.01f);  // the screen stays black for the first frame of the home screen
  Fader::FadeToClear(.5f);
}

}  // namespace UI
