#pragma once
#include "engine/animation/Animator.h"
#include "game/race/session/intros/RaceIntro.h"

namespace engine {
class Tween;
}
class UIPopupBase;

namespace KovraEngine {

class VehicleAnimationSwapper;
namespace Vehicles {
class Vehicle;
}

// A look at the track with the player's car, on a stage of its own far from the race, while somebody may say what it is about.
// With a conversation it lasts until that is closed, else until its animation says so.
class TrackShowcaseRaceIntro : public RaceIntro {
 public:
  static bool IsHidden();  // the training, or the race before, has shown it already
  void SetVehicle(engine::Ref<Vehicles::Vehicle> vehicle);
  bool HasDialog() const { return bool(mDialogPopup); }
  void SkipToEnd();

  // ---- the animation's
  void TriggerDialogShow();
  void TriggerDialogHide() { DestroyDialog(); }
  void TriggerShowcaseComplete();

  // ---- set in the scene
  engine::Ref<engine::Animator> m_Animator;  // with states "Start" and "Complete"; none: the one on this object
  engine::Ref<engine::Transform> m_CameraRig;
  engine::Ref<VehicleAnimationSwapper> m_VehicleSwapper;
  bool m_AnimatorTriggersDialog = false;  // else it comes half a second after the start

  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 protected:
  void OnPlay() override;
  void OnCompleted() override;

 private:
  void OpenDialog();
  void DestroyDialog();
  void ShowRaceCamera(bool show) const;
  bool mPlaying = false, mShowcaseCompleteTriggered = false;
  engine::Ref<UIPopupBase> mDialogPopup;
  engine::Ref<engine::Tween> mDialogPopupDelay;
  engine::Ref<Vehicles::Vehicle> mVehicle;
};

}  // namespace KovraEngine
