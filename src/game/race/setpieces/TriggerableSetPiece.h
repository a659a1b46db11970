#pragma once
#include "engine/core/Transform.h"

class Triggerable;

namespace KovraEngine {

// Something of a level that happens once when its id is triggered, and stands as before after a reset: a falling crane, a wall
// that bursts. What exactly happens, who derives from it says; all triggerables below it go off with it.
class TriggerableSetPiece : public engine::Component {
 public:
  std::string triggerID;
  bool setPlayerInvincible = false;
  bool hideUIOnTrigger = false;
  std::vector<engine::Ref<engine::SceneObject>> hideTransformsOnTrigger;
  engine::Ref<engine::Transform> proxyPlayerCarTakeover;  // takes the player's car along; none: he drives on
  bool ShakeCameraOnTrigger = false;
  float CameraShakeAmplitudeBroad = 0, CameraShakeAmplitudeFine = 0;
  std::string audioTriggerEvent;  // heard from here, unless one of the next two says otherwise
  bool audioUsePlayerCarObject = false, audioUseAICarObject = false;

  bool IsTriggered() const { return mTriggered; }
  void Trigger();  // once until it is reset
  void Reset();

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 protected:
  virtual void OnTrigger() {}
  virtual void OnReset() {}
  virtual void OnUpdate() {}

 private:
  void TakeThePlayer();
  void PlayAudio();
  std::vector<engine::Ref<Triggerable>> mTriggerables;
  bool mTriggered = false;
};

}  // namespace KovraEngine
