#pragma once
#include <algorithm>
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

namespace UI {

class HUDWarningSignaler;

// A segment of the HUD's top strip. Its coloured overlay pulses to draw attention, and pulses red while the signaler on the same
// object warns. Widgets within the segment let it pulse with HUDEffects::PulseHeader.
class HUDHeaderSegment : public engine::Component {
 public:
  // The overlay appears and fades out.
  void OverlayPulseOnce(engine::Color color) { InternalOverlayPulse(color, /*fadeCount=*/1, /*minAlpha=*/0); }
  void OverlayPulseIndefinitely(engine::Color color) { InternalOverlayPulse(color, Endless, m_OverlayPulseMinAlpha); }
  void OverlayPulseStop();

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  // Shows the overlay, and fades it out, in, out and so on: pulseCount - 1 times, but at least once.
  void OverlayPulse(engine::Color color, int pulseCount) { InternalOverlayPulse(color, FadeCount(pulseCount), 0); }
  void OverlayPulseForDuration(engine::Color color, float totalDuration);  // s; 0: endless
  void FadeContentIn() { FadeContent(1); }
  void FadeContentOut() { FadeContent(0); }

 private:
  static constexpr int Endless = -1;  // a fadeCount
  static int FadeCount(int pulseCount) { return std::max(pulseCount - 1, 1); }
  // Shows the overlay, and fades it to minAlpha, back to full opacity, and so on. fadeCount: the number of these fades
  void InternalOverlayPulse(engine::Color color, int fadeCount, float minAlpha);
  void FadeContent(float alpha);
  void OnWarningStarted();

  engine::Ref<engine::Graphic> m_Overlay;  // may be absent
  engine::Ref<engine::RectTransform> m_ContentContainer;
  float m_OverlayPulseDuration = .5f;  // s of a single fade
  float m_OverlayPulseMinAlpha = 0;    // opacity at the darkest moment of an endless pulse
  engine::Ref<engine::CanvasGroup> mContentCanvas;
  engine::Ref<HUDWarningSignaler> mWarningSignaler;
  engine::Ref<engine::Tween> mOverlayPulseTween;
  engine::Ref<engine::Tween> mContentFadeTween;
};

// The strip at the top of the HUD, which is shown and hidden as a whole.
class HUDHeader : public engine::Component {
 public:
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Ref<HUDHeaderSegment> SegmentLeft() const { return m_SegmentLeft; }
  engine::Ref<HUDHeaderSegment> SegmentCenter() const { return m_SegmentCenter; }
  engine::Ref<HUDHeaderSegment> SegmentRight() const { return m_SegmentRight; }

 private:
  engine::Ref<HUDHeaderSegment> m_SegmentLeft;
  engine::Ref<HUDHeaderSegment> m_SegmentCenter;
  engine::Ref<HUDHeaderSegment> m_SegmentRight;
};

}  // namespace UI
