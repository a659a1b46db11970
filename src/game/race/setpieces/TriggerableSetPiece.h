#pragma once
#include <string>
#include <vector>
#include "engine/core/Transform.h"

class Triggerable;

namespace KovraEngine {

// Something in a level that happens once when its id is triggered, and can be reset: a falling crane, a bursting wall. Subclasses
// define the details. Also triggers and resets all Triggerables below its object.
class TriggerableSetPiece : public engine::Component {
 public:
  std::string triggerID;  // see LevelController::TriggerEventByID
  std::vector<engine::Ref<engine::SceneObject>> hideTransformsOnTrigger;
  std::string audioTriggerEvent;  // name of a sound; empty: none
  bool ShakeCameraOnTrigger = false;
  float CameraShakeAmplitudeBroad = 0;  // see CarCamera::ShakeBroad
  float CameraShakeAmplitudeFine = 0;   // see CarCamera::Rumble

  bool IsTriggered() const { return mTriggered; }
  void Trigger();  // has an effect only once until the next reset
  void Reset();

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

  // ---- not used by the game yet
  bool audioUsePlayerCarObject = false;  // the sound comes from the player's car
  bool audioUseAICarObject = false;      // the sound comes from the first opponent

  // Reset doesn't undo the following effects, which last until the race restarts.
  bool setPlayerInvincible = false;
  bool hideUIOnTrigger = false;
  engine::Ref<engine::Transform> proxyPlayerCarTakeover;  // moves the player's car; null: the player keeps control

 protected:
  virtual void OnTrigger() {}
  virtual void OnReset() {}
  virtual void OnUpdate() {}  // each frame

 private:
  void ShakeCamera() const;
  engine::Ref<engine::SceneObject> SoundSource() const;

  // ---- not used by the game yet
  void TakeOverPlayer();
  void MovePlayer() const;

  std::vector<engine::Ref<Triggerable>> mTriggerables;  // all Triggerables below this object
  bool mTriggered = false;
};

}  // namespace KovraEngine
