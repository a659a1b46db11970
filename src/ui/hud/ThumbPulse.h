#pragma once
#include "engine/animation/Sequence.h"
#include "engine/interface/Graphics.h"

namespace UI {

// The ring that repeatedly spreads from a thumb icon to invite a touch. Runs in real time.
class ThumbPulse {
 public:
  ThumbPulse() = default;
  ThumbPulse(const ThumbPulse&) = delete;
  ThumbPulse& operator=(const ThumbPulse&) = delete;
  ~ThumbPulse() { Kill(sequence); }
  void Start(engine::Ref<engine::Graphic> newRing);     // shows this ring and lets it pulse
  void Stop();                                          // ends the pulse and hides the ring
  static void Hide(engine::Ref<engine::Graphic> ring);  // hides a ring that hasn't pulsed yet

 private:
  engine::Ref<engine::Graphic> ring;  // null until the first start
  engine::Ref<engine::Sequence> sequence;
};

}  // namespace UI
