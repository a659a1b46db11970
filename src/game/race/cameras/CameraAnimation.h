#pragma once
#include "engine/animation/Animator.h"
#include "engine/animation/VirtualCamera.h"

namespace KovraEngine {

// A camera animation around a place. The first state of the object's animator moves the virtual camera below it. While the
// animation plays, the race shows this camera; afterwards it returns to its own. location: such as the player's car.
class CameraAnimation : public engine::Component {
 public:
  void Play(const engine::Transform& location);
  void Stop();
  bool IsPlaying() const { return playing; }

  void EachFrame() override {
    if (playing && animator->NormalizedTime() >= 1) Stop();
  }
  void AtDisable() override { Stop(); }

 private:
  void Show(engine::Ref<engine::VirtualCamera> camera) const;  // null: the race's own camera
  engine::Ref<engine::Animator> animator;
  bool playing = false;
};

}  // namespace KovraEngine
