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

// Shows a model of the landscape and the player's car on a stage far from the race, optionally with a conversation about the race,
// called dialog below. Ends when the conversation is closed; without one, when the animation triggers its end.
class TrackShowcaseRaceIntro : public RaceIntro {
 public:
  static bool IsHidden();                                   // true if the training or the previous race has shown it already
  void SetVehicle(engine::Ref<Vehicles::Vehicle> vehicle);  // a copy of the player's car; null shows only the track
  bool HasDialog() const { return bool(mDialogPopup); }
  // Plays the end of the animation, which then calls TriggerShowcaseComplete. Does nothing during a conversation.
  void SkipToEnd();

  // ---- called by the animation. No animation uses the first two yet.
  void TriggerDialogShow();
  void TriggerDialogHide() { DestroyDialog(); }
  void TriggerShowcaseComplete();

  // ---- set in the scene
  engine::Ref<engine::Animator> m_Animator;  // has the states "Start" and "Complete"; if null, the animator of this object is used
  engine::Ref<engine::Transform> m_CameraRig;
  engine::Ref<VehicleAnimationSwapper> m_VehicleSwapper;
  // True if the animation opens the conversation. Otherwise it opens half a second after the start.
  bool m_AnimatorTriggersDialog = false;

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
  bool mPlaying = false;                    // false after Reset: a conversation that closes later doesn't complete the intro
  bool mShowcaseCompleteTriggered = false;  // TriggerShowcaseComplete was called; further calls are ignored
  engine::Ref<UIPopupBase> mDialogPopup;
  engine::Ref<engine::Tween> mDialogPopupDelay;
  engine::Ref<Vehicles::Vehicle> mVehicle;
};

}  // namespace KovraEngine
