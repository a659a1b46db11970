#pragma once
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

// The workshop: signs on the car lead to its parts, which are tried on at once. What the player doesn't own can be looked at, but
// is taken off again before anything is saved. The look goes to the server when the player leaves.
class GarageCarViewCustomize : public DataBinderBehaviour<engine::Shared<UserCarData>> {
 public:
  ENUM_IN_CLASS(State, None = -1, Nodes, Parts, Presets)

  void Open();  // once the car stands in the workshop
  void Close();
  void GoBack();  // to the groups of parts, to the signs, out of the workshop
  // Takes off what isn't owned, and saves a look that has changed. The player is told when that fails; the car keeps the new look,
  // and the next way out saves it.
  engine::Routine SaveChangesIfRequiredAsync();
  engine::Ref<engine::RectTransform> CarRoom() const;  // what the lists leave of the screen

  State CurrentState() const { return mCurrentState; }
  bool CarWasCustomized() const { return mCarWasCustomized; }
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const { return mVehicle; }
  engine::Ref<GarageViewManager> CustomizeGarageView() const;

  // ---- for its three views
  engine::Ref<engine::RectTransform> ButtonsBelow() const { return engine::RectOf(m_MainModule); }  // beside the signs
  void GotoNodeSelectorView();
  void GotoPartSelectorView(engine::Ref<GarageCarNode> node);
  void GotoPresetsView();
  void NotifyCameraChange();  // something about the picture has changed
  void SetPresetSaveEnabled(bool enabled);
  void ShowFavoriteSlotPurchasePopup();
  void DeletePreset(int index);

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnDestroyed() override;
  void OnUnbinding(engine::Shared<UserCarData>) override;

 private:
  void Show(State state);
  void OnVisualChangesApplied(KovraEngine::Vehicles::VehicleVisuals&, PartTypeMask) { NotifyCameraChange(); }
  void OnCustomizationChanged();
  void RefreshPresetSaveAndResetButtons();
  void CheckMissionsTutorial();
  void ShowError(Row<DServerCall> item, int error);

  void OnResetClicked();
  void OnRandomizeClicked();
  void OnRandomisePartClicked();
  void OnSavePresetClicked();
  void TrySavePreset();
  void OnPresetAdded(Row<DServerCall> item, int error);
  void OnPresetSlotPurchased(Row<DServerCall> item, int error);
  void OnPresetDeleted(Row<DServerCall> item, int error);
  engine::Routine Leave();
  engine::Routine SaveChanges();

  engine::Ref<engine::SceneObject> m_MainModule, m_SaveButtonsGroup;
  engine::Ref<engine::RectTransform> m_WholeRoom, m_RoomBesideList;
  engine::Ref<GarageCustomizeNodeSelector> m_NodeSelector;
  engine::Ref<GarageCustomizePartSelector> m_PartSelector;
  engine::Ref<GarageCustomizePresetSelector> m_PresetSelector;
  engine::Ref<KovraButton> m_ButtonBack, m_ButtonRandomise, m_ButtonRandomisePart, m_ButtonPresets, m_ButtonSavePreset,
      m_ButtonReset;
  engine::Ref<engine::CanvasGroup> m_SavePresetGroup;

  engine::Ref<GarageCarView> mGarageView;  // it stands in
  engine::Ref<KovraEngine::Vehicles::Vehicle> mVehicle;
  State mCurrentState = State::None;
  engine::Ref<GarageCarNode> mCurrentNode;  // whose parts are open
  bool mCarWasCustomized = false;           // another look was saved since it was opened
  bool mIsLeaving = false;
  bool mTryingToSavePreset = false;  // goes on once a slot is bought
};
