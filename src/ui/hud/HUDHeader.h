#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

namespace UI {

class HUDWarningSignaler;

// A segment of the HUD's top strip. Its coloured overlay pulses to draw attention, and pulses red while the signaler on the same
// object warns. A widget finds its segment with object->Get<HUDHeaderSegment>(Scope::Ancestors).
class HUDHeaderSegment : public engine::Component {
 public:
  void OverlayPulse(engine::Color color, int pulseCount) { InternalOverlayPulse(color, pulseCount, 0); }
  void OverlayPulseOnce(engine::Color color) { OverlayPulse(color, 1); }
  void OverlayPulseIndefinitely(engine::Color color) { InternalOverlayPulse(color, Endless, m_OverlayPulseMinAlpha); }
  void OverlayPulseStop();

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void OverlayPulseForDuration(engine::Color color, float totalDuration);  // s; 0: endless
  void FadeContentIn() { FadeContent(1); }
  void FadeContentOut() { FadeContent(0); }

 private:
  static constexpr int Endless = -1;  // as a number of pulses
  void InternalOverlayPulse(engine::Color color, int pulseCount, float minAlpha);
  void FadeContent(float alpha);
  void OnWarningStarted();

  engine::Ref<engine::Graphic> m_Overlay;  // may be absent
  engine::Ref<engine::RectTransform> m_ContentContainer;
  float m_OverlayPulseDuration = .5f;  // s of a single fade
  float m_OverlayPulseMinAlpha = 0;    // opacity to which long pulses fade
  engine::Ref<engine::CanvasGroup> mContentCanvas;
  engine::Ref<HUDWarningSignaler> mWarningSignaler;
  engine::Ref<engine::Tween> mOverlayPulseTween;
  engine::Ref<engine::Tween> mContentFadeTween;
};

// The strip at the top of the HUD.
class HUDHeader : public engine::Component {
 public:
  engine::Ref<HUDHeaderSegment> SegmentLeft() const { return m_SegmentLeft; }
  engine::Ref<HUDHeaderSegment> SegmentCenter() const { return m_SegmentCenter; }
  engine::Ref<HUDHeaderSegment> SegmentRight() const { return m_SegmentRight; }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<HUDHeaderSegment> m_SegmentLeft;
  engine::Ref<HUDHeaderSegment> m_SegmentCenter;
  engine::Ref<HUDHeaderSegment> m_SegmentRight;
};

}  // namespace UI
