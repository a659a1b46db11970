/*
 * Runs the workshop as a small state machine: Open takes over the car and shows the signs, Show
 * switches between the three views, and Close unbinds them and returns to None. Changes of the
 * look arrive as events, which refresh the buttons and the camera. GoBack undoes one step at a
 * time; from the signs it starts Leave, which waits for the save before the garage changes its
 * mode. Saving runs as a routine of its own and may outlast this view.
 */
#include "ui/workshop/GarageCarViewCustomize.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/Copy/FloatingText.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/workshop/GarageCustomizeNodeSelector.h"
#include "ui/workshop/GarageCustomizePartSelector.h"
#include "ui/workshop/GarageCustomizePresetSelector.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor, KovraEngine::Vehicles::VehicleThumbnails;
using UI::Popups::ConversationPopup;

REGISTER(GarageCarViewCustomize);

void GarageCarViewCustomize::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_WholeRoom);
  FIELD(m_RoomBesideList);
  FIELD(m_MainModule);
  FIELD(m_SaveButtonsGroup);
  FIELD(m_NodeSelector);
  FIELD(m_PartSelector);
  FIELD(m_PresetSelector);
  FIELD(m_ButtonBack);
  FIELD(m_ButtonRandomise);
  FIELD(m_ButtonRandomisePart);
  FIELD(m_ButtonPresets);
  FIELD(m_ButtonSavePreset);
  FIELD(m_ButtonReset);
  FIELD(m_SavePresetGroup);
}

void GarageCarViewCustomize::AtCreation() {
  mGarageView = object->Get<GarageCarView>(Scope::Ancestors, Inactive::Include);
  m_ButtonBack->onClick.Add<&GarageCarViewCustomize::GoBack>(this);
  m_ButtonReset->onClick.Add<&GarageCarViewCustomize::OnResetClicked>(this);
  m_ButtonPresets->onClick.Add<&GarageCarViewCustomize::GotoPresetsView>(this);
  m_ButtonRandomise->onClick.Add<&GarageCarViewCustomize::OnRandomizeClicked>(this);
  m_ButtonRandomisePart->onClick.Add<&GarageCarViewCustomize::OnRandomizePartClicked>(this);
  m_ButtonSavePreset->onClick.Add<&GarageCarViewCustomize::TrySavePreset>(this);
  // This event belongs to the class UserCarData, not to one car, so it can also arrive while the
  // workshop is closed. OnCustomizationChanged then does nothing.
  UserCarData::OnCustomisationVisualsChanged.Add<&GarageCarViewCustomize::OnCustomizationChanged>(this);
}

// Returns the workshop's scene, which belongs to the showroom (CarSelectViewManager).
Ref<GarageViewManager> GarageCarViewCustomize::CustomizeGarageView() const {
  return mGarageView && mGarageView->CarView() ? mGarageView->CarView()->CustomizeGarageView() : nullptr;
}

void GarageCarViewCustomize::Open() {
  mCarWasCustomized = false;
  // Close keeps mVehicle and its handler. Without this removal, opening the workshop again with
  // the same car would add the handler a second time.
  if (mVehicle) mVehicle->Visuals()->VisualChangesApplied.Remove<&GarageCarViewCustomize::OnVisualChangesApplied>(this);
  mVehicle = CustomizeGarageView() ? CustomizeGarageView()->Vehicle() : nullptr;
  if (mVehicle) mVehicle->Visuals()->VisualChangesApplied.Add<&GarageCarViewCustomize::OnVisualChangesApplied>(this);
  // Comes after mVehicle is set, because the views may ask for Vehicle() while Show binds them.
  GotoNodeSelectorView();
  CheckMissionsTutorial();
}

void GarageCarViewCustomize::Close() {
  // The cards show the car's look, which has changed.
  if (mCarWasCustomized && Data()) UI::RewardCardTextures::UnloadImmediately(Data()->DCar());
  // Unbinding also takes the views off the events of the workshop; the signs, for instance, stop
  // listening to Drawn.
  for (auto& [state, view] : GetViews()) {
    view->SetActive(false);
    view->Unbind();
  }
  // With None, the next Show places the car at once instead of moving it there.
  mCurrentState = State::None;
  // If a slot is still being bought, the answer will no longer continue with saving a preset.
  mTryingToSavePreset = false;
}

void GarageCarViewCustomize::CheckMissionsTutorial() {
  UserTutorialData& tutorials = Storage::User().TutorialData();
  if (tutorials.IsTutorialCompleted(Tutorial::CustomiseInfo)) return;
  // Marked before the delayed popup appears, so that opening the workshop again in the meantime
  // doesn't request a second one.
  tutorials.SetTutorialComplete(Tutorial::CustomiseInfo);
  UIPopupManager::DelayPopupShow(ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_CustomiseInfo_1()),
      ConversationPopup::PopupShortDelay);
}

// ---- views

GarageCarViewCustomize::Views GarageCarViewCustomize::GetViews() const {
  return {{{State::Nodes, m_NodeSelector.Get()}, {State::Parts, m_PartSelector.Get()}, {State::Presets, m_PresetSelector.Get()}}};
}

static bool HasList(GarageCarViewCustomize::State state) {
  using enum GarageCarViewCustomize::State;
  return state == Parts || state == Presets;
}

Ref<RectTransform> GarageCarViewCustomize::CarArea() const { return HasList(mCurrentState) ? m_RoomBesideList : m_WholeRoom; }

void GarageCarViewCustomize::Show(State state) {
  // Set first, because MoveRT below depends on CarArea, which reads mCurrentState. The sounds need
  // both states: from Nodes to Parts the panel opens, from Parts to Presets it stays open and
  // neither sound plays.
  const State previousState = std::exchange(mCurrentState, state);
  if (HasList(state) && !HasList(previousState)) Data_Audio::sounds().UIGaragePartsPanelOpen()->Play();
  if (!HasList(state) && HasList(previousState)) Data_Audio::sounds().UIGaragePartsPanelClose()->Play();

  // The new view gets its data before it becomes visible. The others are only hidden and stay
  // bound until Close, so their handlers can still be called.
  for (auto& [viewState, view] : GetViews()) {
    if (viewState == state) view->Bind(Data());
    view->SetActive(viewState == state);
  }
  m_MainModule->SetActive(state == State::Nodes);
  m_SaveButtonsGroup->SetActive(state == State::Nodes);

  // Moves the car to the middle of CarArea.
  mGarageView->MoveRT(previousState == State::None ? Transition::Instant : Transition::Animated);
  NotifyCameraChange();
}

void GarageCarViewCustomize::GotoNodeSelectorView() {
  // Has to be tested before Show, which overwrites the state. Only GotoPartSelectorView sets a
  // focus point, so there is none to remove when coming from the presets.
  if (mCurrentState == State::Parts) CustomizeGarageView()->UnsetFocusPoint();
  Show(State::Nodes);
  m_ButtonReset->object->SetActive(false);  // if the look has changed, the button pops up again
  SetPresetSaveEnabled(true);
  RefreshPresetSaveAndResetButtons();
}

void GarageCarViewCustomize::GotoPartSelectorView(Ref<GarageCarNode> node) {
  Show(State::Parts);
  // Follows Show, which has bound the list to the car, so that the category is applied to the
  // current car.
  m_PartSelector->SetPartsCategory(node->partType);
  CustomizeGarageView()->SetFocusPoint(node);
}

void GarageCarViewCustomize::GotoPresetsView() {
  // The list is already open after a preset was deleted, for example. Then only its content is
  // renewed, without moving the car again.
  if (mCurrentState == State::Presets) m_PresetSelector->RefreshData();
  else Show(State::Presets);
}

void GarageCarViewCustomize::NotifyCameraChange() {
  if (CustomizeGarageView()) CustomizeGarageView()->ForceCameraChanged();
}

// ---- buttons

void GarageCarViewCustomize::GoBack() {
  // Ignores further presses while the look is being saved, so that leaving isn't started twice.
  if (leaveRoutine) return;
  switch (mCurrentState) {
    case State::None: return;
    case State::Nodes: leaveRoutine = StartRoutine(Leave()); return;
    case State::Presets: return GotoNodeSelectorView();
    case State::Parts:
      // A part that is only being tried is removed on each step back, even if the list itself
      // stays open. The list's GoBack returns false when it has no step left, and then the signs
      // return.
      Data()->UndoPreviewPart(mVehicle);
      if (!m_PartSelector->GoBack()) GotoNodeSelectorView();
  }
}

void GarageCarViewCustomize::OnResetClicked() {
  // The data is reset first, since the car is then rebuilt from CarCustomiseData.
  Data()->ResetCarVisuals();
  if (mVehicle) mVehicle->Visuals()->SetFromDescriptor(Data()->CarCustomiseData()).ApplyVisualsAsync();
  SetPresetSaveEnabled(true);
}

void GarageCarViewCustomize::OnRandomizeClicked() {
  if (mVehicle) Data()->RandomiseCar(mVehicle);
}

void GarageCarViewCustomize::OnRandomizePartClicked() {
  if (!mVehicle) return;
  const Ref<PartsBar> bar = m_PartSelector->PartsBar();
  // Removes a tried part before the random choice, which is limited to the bar's category and the
  // parts it offers. The bar then has to refresh its selection, as the part wasn't chosen by a
  // press on it.
  Data()->UndoPreviewPart(mVehicle);
  Data()->RandomiseCar(mVehicle, bar->PartCategory(), bar->PartsForRandomChoice());
  bar->RefreshSelection();
  SetPresetSaveEnabled(true);
}

// Dims and locks the button but leaves it in place. Whether it is there at all is decided by
// RefreshPresetSaveAndResetButtons.
void GarageCarViewCustomize::SetPresetSaveEnabled(bool enabled) {
  m_SavePresetGroup->SetAlpha(enabled ? 1 : .33f);
  m_ButtonSavePreset->SetInteractable(enabled);
}

static void PopUp(RectTransform& button) {
  // Stops a pop-up that is still running, which would otherwise change the scale at the same time.
  // SetUnscaled keeps the animation independent of the game's time scale.
  Tween::KillAll(&button);
  button.SetLocalScale(0.f);
  Tween::Scale(&button, 1, .4f)->SetEase(Ease::OutBack)->SetUnscaled();
}

void GarageCarViewCustomize::RefreshPresetSaveAndResetButtons() {
  if (!Data()) return;
  m_SavePresetGroup->object->SetActive(Data()->CanSaveFavourite());
  // Read before SetActive, so that the button pops up only when it appears. If a second part is
  // changed while it is visible, it stays still.
  const bool couldReset = m_ButtonReset->object->IsSwitchedOn();
  const bool canReset = Data()->HasCustomiseDataChanged();
  m_ButtonReset->object->SetActive(canReset);
  if (canReset && !couldReset) PopUp(m_ButtonReset->rect);
}

void GarageCarViewCustomize::OnCustomizationChanged() {
  if (mCurrentState == State::None) return;
  NotifyCameraChange();
  RefreshPresetSaveAndResetButtons();
}

// ---- leaving

Routine GarageCarViewCustomize::Leave() {
  // The garage changes its mode only when this has ended, but it does so even if the server has
  // refused the look.
  Routine save = SaveChangesIfRequiredAsync();
  co_await save;
  mGarageView->GotoViewMode(GarageCarView::ViewMode::CarInfo);
}

Routine GarageCarViewCustomize::SaveChangesIfRequiredAsync() {
  if (!Data() || !mVehicle) co_return;
  // Comes before the comparison, so that a tried part neither counts as a change nor gets sent.
  Data()->UndoPreviewPart(mVehicle);
  if (!Data()->HasCustomiseDataChanged()) co_return;
  const Ref<RunningRoutine> saveRoutine = ProfileRoutines::Start(SaveChanges());  // continues even if this view is destroyed
  co_await saveRoutine;
}

Routine GarageCarViewCustomize::SaveChanges() {
  // Shares ownership of the data, which is thus kept if the view disappears while the routine
  // waits. After a co_await, the view's members may be used only through self, once it has been
  // tested.
  const Shared<UserCarData> car = Data();
  const Ref<GarageCarViewCustomize> self = this;  // null once the view is destroyed

  UI::Spinner::Show();
  const Row<DServerCall> saveCall = Data_Common::ServerCalls().carCosmetics();
  co_await Until([saveCall] { return saveCall->CanStartCall(); });  // a previous call may still be saving another look
  // Owned by both the callback and this routine, so it stays valid for whichever of them ends
  // last.
  const auto answer = std::make_shared<std::optional<int>>();       // an ErrorCode; none until the server has answered
  car->SendChangedVisualsToServer(Then([answer](Row<DServerCall>, int error) { *answer = error; }));
  while (!answer->has_value()) co_await NextFrame();
  UI::Spinner::Hide();
  if (answer->value() != ErrorCode::SUCCESS) co_return;  // UserCarData has shown the error

  car->ResetCarVisuals();  // ends editing; the car keeps the new look, which is now the saved one
  // The look is already saved here. Without the view, only the flag, the picture and the text are
  // skipped.
  if (!self) co_return;
  self->mCarWasCustomized = true;
  if (self->mVehicle) car->SaveCurrentThumb(VehicleThumbnails::CaptureFavouriteThumb(self->mVehicle));
  co_await Seconds(.2f);  // the picture takes a long frame, at the end of which a rising text would already be gone
  if (self) self->ShowSavedText();
}

void GarageCarViewCustomize::ShowSavedText() {
  const RectTransform& carArea = *m_WholeRoom;
  // The text starts 22% of the area's height above its centre: 220 units if the area is 1000 high.
  const Vector2 aboveCar = carArea.Rect().Center() + Vector2(0, carArea.Height() * .22f);
  // Attached to the garage's view, not to the workshop, since Leave goes on to the car's info
  // right after this.
  AnimationHelper::AnimateFloatingText(
      "saved", UICopy::FloatingText_Saved()->copy(), Vector2(carArea.ToScreen()(aboveCar)), &RectOf(*mGarageView->object));
}
