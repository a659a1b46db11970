#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

namespace UI {

// The ring that repeatedly spreads from a thumb icon to invite a touch. Runs in real time.
class ThumbPulse {
 public:
  ThumbPulse() = default;
  ThumbPulse(const ThumbPulse&) = delete;
  ThumbPulse& operator=(const ThumbPulse&) = delete;
  ~ThumbPulse() { Kill(sequence); }
  // The ring has to be the same one each time.
  void Start(engine::Ref<engine::Graphic> ring);
  void Stop(engine::Ref<engine::Graphic> ring);         // and hides it
  static void Hide(engine::Ref<engine::Graphic> ring);  // for a ring that doesn't pulse yet

 private:
  engine::Ref<engine::Sequence> sequence;
};

}  // namespace UI
