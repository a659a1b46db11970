#include "ui/garage/GarageCarView.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/meta/events/OpponentData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/vehicle/assembly/VehicleAssetManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarViewCarInfo.h"
#include "ui/garage/GarageLevelUpAnimation.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;

REGISTER(GarageCarView);

Static<Row<DCar>> GarageCarView::_lastCarViewed;

void GarageCarView::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_LoadingGraphic);
  FIELD(m_FaderOverlay);
  FIELD(m_GarageViewTexture);
  FIELD(m_CarInfoRoom);
  FIELD(m_ScrollArrowLeft);
  FIELD(m_ScrollArrowRight);
  FIELD(m_LevelUpSkipButton);
  FIELD(m_CarInfoView);
  FIELD(m_CustomizeView);
  FIELD(m_LevelUpAnimation);
  FIELD(m_CarScrollerSpacing);
  FIELD(m_CarScrollerRotation);
  FIELD(m_CameraPosition);
  FIELD(m_CameraRotation);
}

void GarageCarView::AtCreation() {
  OpponentData::DestroyOpponentAvatarTextures();  // frees memory for the cars; the avatars are loaded again when they are shown
  m_ScrollArrowLeft->onClick.Add<&GarageCarView::OnArrowLeftClick>(this);
  m_ScrollArrowRight->onClick.Add<&GarageCarView::OnArrowRightClick>(this);
  m_LevelUpSkipButton->onClick.Add<&GarageCarView::OnLevelUpSkipClicked>(this);
  m_LevelUpAnimation->OnAnimationCompleted.Add<&GarageCarView::OnLevelUpAnimationCompleted>(this);
  for (Ref<SceneObject> control :
      {m_CustomizeView->object, m_ScrollArrowLeft->object, m_ScrollArrowRight->object, m_LevelUpSkipButton->object})
    control->SetActive(false);
}

// ---- the selected car

// Returns the requested car. Without a request, returns the car viewed last, unless the list lacks that car.
Row<DCar> GarageCarView::FirstCar(const GarageCarViewData& data) const {
  if (data.SelectedCar) return data.SelectedCar;
  const std::vector<Row<DCar>>& list = data.CarList;
  const bool isLastCarInList = std::ranges::find(list, _lastCarViewed) != list.end();
  if (_lastCarViewed && (isLastCarInList || list.empty())) return _lastCarViewed;
  if (!list.empty()) return list.front();
  const Row<DCar> ownedCar = DCar::GetRandomOwnedCar();
  return ownedCar ? ownedCar : DCar::GetRandomPlayableCar();
}

void GarageCarView::OnBinding(Shared<GarageCarViewData> data) {
  Data_Audio::sounds().UIGarageAmbience()->Play();
  m_FaderOverlay->object->SetActive(true);  // the screen stays black until the first car is loaded
  mCarList = data->CarList;
  mViewMode = ValidateViewMode(data->Mode) ? data->Mode : ViewMode::CarInfo;
  const Row<DCar> car = FirstCar(*data);
  if (mCarList.empty()) mCarList = {car};
  SetActiveCar(car);
}

void GarageCarView::OnUnbinding(Shared<GarageCarViewData>) {
  Data_Audio::sounds().UIGarageAmbience()->Stop();
  m_CarInfoView->Unbind();
  m_CustomizeView->Unbind();
  m_LevelUpAnimation->TrySkip();
  mCarList.clear();
  mActiveCarData = nullptr;
  mActiveUserCarData = nullptr;
  UI::RewardCardTextures::UnloadUnused();
  KovraEngine::Vehicles::VehicleAssetManager::UnloadIdle();
}

// Returns the player's own car, or the one on loan from an event, even if the player also owns a car of that model. Returns null if
// the selected race lends the car: it then has only a look (Descriptor).
Shared<UserCarData> GarageCarView::FindUserCar(Row<DCar> car) const {
  const GarageCarOverrides overrides = Data()->GetCarOverrides(car);
  if (overrides.Descriptor || overrides.Lent) return overrides.Lent;
  return Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
}

void GarageCarView::SetActiveCar(Row<DCar> car) {
  mActiveCarData = car;
  _lastCarViewed = car;
  mActiveUserCarData = FindUserCar(car);
  if (mActiveUserCarData) mActiveUserCarData->SetNew(false);
  Analytics::Utilities::SetCar(*car);
  Data_Common::Tracking().Event_Garage()->LogEvent({.action = {"View"}, .label = {car->id}});
  if (mLoadingComplete) BindAndSetupComponents();
}

void GarageCarView::BindAndSetupComponents() {
  m_CarInfoView->Bind(mActiveCarData);
  m_CustomizeView->Bind(Data()->AllowCustomize ? mActiveUserCarData : nullptr);
  UpdateNotDrivableSign();
}

void GarageCarView::UpdateNotDrivableSign() {
  const bool isUndrivable = mViewMode == ViewMode::CarInfo && mActiveUserCarData && !mActiveUserCarData->IsCarDrivable();
  if (mCarSelectView) mCarSelectView->SetCarNotDriveableIndicatorVisible(isUndrivable, Transition::Animated);
}

// ---- starting up and shutting down. Routines are created on lines of their own, to avoid faults of the compiler: see
// docs/engine.md.

Routine GarageCarView::Initialize() {
  const UIInputLockScope lock(/*lockInput=*/true);
  m_CarInfoView->object->SetActive(false);
  FadeInLoadingGraphic(/*delay=*/.3f);  // the graphic would only flicker if the car loads quickly

  Routine loadScene = LoadAndSetupResources();
  co_await loadScene;
  PopulateCarSelectView();
  while (mCarSelectView->CarView()->IsLoading()) co_await NextFrame();  // a look that can't be built leaves the showroom empty
  mCarSelectView->SetAutoUpdate(true);                                  // from now on, the showroom moves its camera
  BindAndSetupComponents();

  Tween::KillAll(m_LoadingGraphic);
  if (m_LoadingGraphic->Alpha() > 0) {
    const Ref<Tween> fadeOut = Tween::Fade(m_LoadingGraphic, 0, .25f)->SetEase(Ease::Linear)->SetUnscaled();
    co_await fadeOut;
  }
  m_LoadingGraphic->object->SetActive(false);
  mLoadingComplete = true;

  Routine openMode = GotoViewModeImmediately(mViewMode);
  co_await openMode;
  co_await NextFrame();  // waits until the car is visible
  Routine fadeIn = FadeOverlay(/*alpha=*/0, .25f);
  co_await fadeIn;
}

Routine GarageCarView::Shutdown() {
  if (!mLoadingComplete || mViewMode != ViewMode::Customize) co_return;
  Routine saveChanges = m_CustomizeView->SaveChangesIfRequiredAsync();
  co_await saveChanges;
}

Routine GarageCarView::FadeOverlay(float alpha, float duration) {
  m_FaderOverlay->object->SetActive(true);
  const Ref<Tween> fade = Tween::Fade(m_FaderOverlay, alpha, duration)->SetEase(Ease::InQuad)->SetUnscaled();
  co_await fade;
  if (alpha == 0) m_FaderOverlay->object->SetActive(false);
}

void GarageCarView::FadeInLoadingGraphic(float delay) {
  m_LoadingGraphic->object->SetActive(true);
  m_LoadingGraphic->SetAlpha(0);
  Tween::Fade(m_LoadingGraphic, 1, .1f)->SetEase(Ease::Linear)->SetDelay(delay)->SetUnscaled();
}

// ---- modes

void GarageCarView::GotoViewMode(ViewMode mode) {
  if (mode == mViewMode) return;
  if (!ValidateViewMode(mode))
    return LogError("[GarageCarView] View mode not allowed: " + std::string(EnumNames<ViewMode>::Of(mode)));
  mViewMode = mode;
  lastTransition = StartRoutine(TransitionToView(mode, lastTransition));
}

Routine GarageCarView::TransitionToView(ViewMode mode, Ref<RunningRoutine> previousTransition) {
  constexpr float fadeDuration = .15f;  // s
  while (previousTransition || !mLoadingComplete) co_await NextFrame();
  const UIInputLockScope lock(/*lockInput=*/true);
  m_FaderOverlay->SetAlpha(0);
  Routine fadeOut = FadeOverlay(/*alpha=*/1, fadeDuration);
  co_await fadeOut;

  Routine changeMode = GotoViewModeImmediately(mode);
  co_await changeMode;
  while (mCarSelectView->CarView()->IsLoading()) co_await NextFrame();
  co_await NextFrame();  // waits until the car is visible

  Routine fadeIn = FadeOverlay(/*alpha=*/0, fadeDuration);
  co_await fadeIn;
}

Routine GarageCarView::GotoViewModeImmediately(ViewMode mode) {
  if (mode == ViewMode::CarInfo) co_return GotoCarInfoView();
  Routine openWorkshop = GotoCustomizeView();
  co_await openWorkshop;
}

Routine GarageCarView::GotoCustomizeView() {
  mViewMode = ViewMode::Customize;
  m_LevelUpAnimation->TrySkip();  // otherwise the gains of an upgrade would float over the workshop
  MoveRT();
  m_CarInfoView->object->SetActive(false);
  mCarSelectView->SetScrollButtonVisibleStates(false);
  UpdateNotDrivableSign();

  Routine enterWorkshop = mCarSelectView->EnterCustomizationMode();
  co_await enterWorkshop;
  const bool hasCar = mCarSelectView->IsInCustomizationMode();
  if (!hasCar) co_return GotoCarInfoView();
  m_CustomizeView->object->SetActive(true);
  m_CustomizeView->Open();
  ModeChanged();
}

void GarageCarView::GotoCarInfoView() {
  mViewMode = ViewMode::CarInfo;
  MoveRT();
  if (m_CustomizeView->object->IsSwitchedOn()) {
    m_CustomizeView->Close();
    m_CustomizeView->object->SetActive(false);
  }
  m_CarInfoView->object->SetActive(true);

  // True if the car in the showroom still has its old look.
  const bool hasNewLook = mCarSelectView->IsInCustomizationMode() && mActiveUserCarData &&
      mActiveUserCarData->CarCustomiseData() != *mCarSelectView->CarView()->Data();
  mCarSelectView->ExitCustomizationMode(hasNewLook);

  mCarSelectView->SetScrollButtonVisibleStates(true);
  UpdateNotDrivableSign();
  if (hasNewLook || m_CustomizeView->CarWasCustomized()) m_CarInfoView->RefreshCustomisationVisuals();
  m_CarInfoView->AnimateIn();
  ModeChanged();
}

// ---- after an upgrade

void GarageCarView::PlayLevelUpAnimation(bool canSkip) {
  m_LevelUpSkipButton->object->SetActive(canSkip);
  m_LevelUpAnimation->Play(mActiveUserCarData);
}

void GarageCarView::OnLevelUpAnimationCompleted() { m_LevelUpSkipButton->object->SetActive(false); }

void GarageCarView::OnLevelUpSkipClicked() {
  m_LevelUpAnimation->TrySkip();
  Storage::User().ShowLevelUpIfPending();
}
