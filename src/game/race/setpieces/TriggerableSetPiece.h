#pragma once
#include <string>
#include <vector>
#include "engine/core/Transform.h"

class Triggerable;

namespace KovraEngine {

// Something in a level that happens once when its id is triggered, and can be reset: a falling crane, a bursting wall. Subclasses
// define the details. All triggerables below the object are triggered, too.
class TriggerableSetPiece : public engine::Component {
 public:
  std::string triggerID;
  bool setPlayerInvincible = false;
  bool hideUIOnTrigger = false;
  std::vector<engine::Ref<engine::SceneObject>> hideTransformsOnTrigger;
  engine::Ref<engine::Transform> proxyPlayerCarTakeover;  // moves the player's car; null: the player keeps control
  bool ShakeCameraOnTrigger = false;
  float CameraShakeAmplitudeBroad = 0;
  float CameraShakeAmplitudeFine = 0;
  std::string audioTriggerEvent;  // played at this object, unless one of the next two flags is set
  bool audioUsePlayerCarObject = false;
  bool audioUseAICarObject = false;

  bool IsTriggered() const { return mTriggered; }
  void Trigger();  // only once until the next reset
  void Reset();    // the player's car stays invincible, or under the set piece's control, until the race restarts

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 protected:
  virtual void OnTrigger() {}
  virtual void OnReset() {}
  virtual void OnUpdate() {}

 private:
  void TakeOverPlayer();
  void PlayAudio();
  std::vector<engine::Ref<Triggerable>> mTriggerables;
  bool mTriggered = false;
};

}  // namespace KovraEngine
