#pragma once
#include <array>
#include <utility>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "game/vehicle/assembly/PartTypeMask.h"
#include "ui/workshop/GarageCustomizeUIGroup.h"

namespace KovraEngine::Vehicles {
class VehicleVisuals;
}
class GarageCarNode;
class GarageCarView;
class GarageCustomizeNodeSelector;
class GarageCustomizePartSelector;
class GarageCustomizePresetSelector;
class GarageViewManager;
class KovraButton;

// The workshop: signs on the car lead to its parts, which are fitted at once. Parts that the player doesn't own can be tried, but
// are removed before anything is saved. The look is sent to the server when the player leaves.
//   GarageCarViewCustomize.cpp           its three views, and saving
//   GarageCarViewCustomizePresets.cpp    presets: complete looks that the player keeps for later; the profile calls them favourites
class GarageCarViewCustomize : public DataBinderBehaviour<engine::Shared<UserCarData>> {
 public:
  // Which of the three views is open. None: the workshop is closed.
  ENUM_IN_CLASS(State, None = -1, Nodes, Parts, Presets)

  // ---- called by the garage
  void Open();  // has to be called after the car was put into the workshop
  void Close();
  // Removes parts that aren't owned, and saves the look if it has changed. If the server refuses, the player is told. The car keeps
  // the new look, which is sent again when the player next leaves the workshop.
  engine::Routine SaveChangesIfRequiredAsync();
  bool CarWasCustomized() const { return mCarWasCustomized; }  // true if a new look was saved since Open
  engine::Ref<engine::RectTransform> CarArea() const;          // the area that the open view leaves free for the car

  void GoBack();  // goes back one step: from parts to their groups, to the signs, out of the workshop
  State CurrentState() const { return mCurrentState; }

  // ---- used by the three views
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const { return mVehicle; }
  engine::Ref<GarageViewManager> CustomizeGarageView() const;  // the workshop's scene, in which the car stands; may be null
  engine::Ref<engine::RectTransform> ButtonsBelow() const { return engine::RectOf(m_MainModule); }  // signs must not cover them
  void GotoNodeSelectorView();
  void GotoPartSelectorView(engine::Ref<GarageCarNode> node);
  void GotoPresetsView();
  void NotifyCameraChange();  // has to be called when something in the picture has changed
  void SetPresetSaveEnabled(bool enabled);
  void ShowFavoriteSlotPurchasePopup();  // offers to buy a slot for another preset
  void DeletePreset(int index);          // deletes one of the player's own looks, after a confirmation

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnUnbinding(engine::Shared<UserCarData>) override { Close(); }

 private:
  // ---- views
  using Views = std::array<std::pair<State, GarageCustomizeUIGroup*>, 3>;
  Views GetViews() const;
  void Show(State state);
  void CheckMissionsTutorial();  // explains the workshop on the first visit

  // ---- buttons
  void OnResetClicked();
  void OnRandomizeClicked();
  void OnRandomizePartClicked();
  void RefreshPresetSaveAndResetButtons();

  // ---- changes of the car
  void OnCustomizationChanged();
  void OnVisualChangesApplied(KovraEngine::Vehicles::VehicleVisuals&, PartTypeMask) { NotifyCameraChange(); }

  // ---- leaving
  engine::Routine Leave();
  engine::Routine SaveChanges();
  void ShowSavedText();

  // ---- presets
  void TrySavePreset();
  void OnPresetAdded(Row<DServerCall> item, int error);
  void BuyPresetSlot();
  void OnPresetSlotPurchased(Row<DServerCall> item, int error);
  void OnPresetDeleted(Row<DServerCall> item, int error);
  bool IsOver() const { return IsDestroyed() || !Data(); }  // true if the player has left before an answer arrived

  // ---- set by the template
  engine::Ref<engine::SceneObject> m_MainModule;
  engine::Ref<engine::SceneObject> m_SaveButtonsGroup;
  engine::Ref<engine::RectTransform> m_WholeRoom;       // area for the car while the signs are shown
  engine::Ref<engine::RectTransform> m_RoomBesideList;  // area for the car while a list is open
  engine::Ref<GarageCustomizeNodeSelector> m_NodeSelector;
  engine::Ref<GarageCustomizePartSelector> m_PartSelector;
  engine::Ref<GarageCustomizePresetSelector> m_PresetSelector;
  engine::Ref<KovraButton> m_ButtonBack;
  engine::Ref<KovraButton> m_ButtonRandomise;
  engine::Ref<KovraButton> m_ButtonRandomisePart;
  engine::Ref<KovraButton> m_ButtonPresets;
  engine::Ref<KovraButton> m_ButtonSavePreset;
  engine::Ref<KovraButton> m_ButtonReset;
  engine::Ref<engine::CanvasGroup> m_SavePresetGroup;

  // ---- state
  engine::Ref<GarageCarView> mGarageView;  // the view of the garage that contains the workshop
  engine::Ref<KovraEngine::Vehicles::Vehicle> mVehicle;
  State mCurrentState = State::None;
  bool mCarWasCustomized = false;
  engine::Ref<engine::RunningRoutine> leaveRoutine;
  // True until the preset is saved or the player cancels saving. If the player has to buy a slot first, saving continues
  // afterwards.
  bool mTryingToSavePreset = false;
};
