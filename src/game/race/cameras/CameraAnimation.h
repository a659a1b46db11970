#pragma once
#include "engine/animation/Animator.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

// A camera animation around a car. The first state of the object's animator moves the virtual camera below the object. The race
// shows this virtual camera until the animation ends.
class CameraAnimation : public engine::Component {
 public:
  void Play(const engine::Transform& car);
  void Stop();
  bool IsPlaying() const { return playing; }

  void EachFrame() override {
    if (playing && animator->NormalizedTime() >= 1) Stop();
  }
  void AtDisable() override { Stop(); }

 private:
  engine::Ref<engine::Animator> animator;
  bool playing = false;
};

}  // namespace KovraEngine
