#pragma once
#include "engine/animation/Animator.h"
#include "engine/animation/VirtualCamera.h"

namespace KovraEngine {

// A camera move around a place: the first state of its object's animator moves the virtual camera below it. While that
// plays, the race shows what this camera sees; then it goes back to its own.
class CameraAnimation : public engine::Component {
 public:
  void Play(const engine::Transform& place);
  void Stop();
  bool IsPlaying() const { return playing; }

  void EachFrame() override {
    if (playing && animator->NormalizedTime() >= 1) Stop();
  }
  void AtDisable() override { Stop(); }

 private:
  void Show(engine::Ref<engine::VirtualCamera> camera) const;  // none: the race's own
  engine::Ref<engine::Animator> animator;
  bool playing = false;
};

}  // namespace KovraEngine
