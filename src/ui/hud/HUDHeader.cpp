/*
 * Pulses a segment's overlay with one looping fade tween, which the segment keeps in a field so
 * that a new pulse or a stop can end the previous one. The signaler's two events start an endless
 * red pulse and stop it again. Stopping runs a short fade-out that reuses the same field and then
 * hides the overlay. The fades run on unscaled time, so slow motion doesn't stretch them.
 */
#include "ui/hud/HUDHeader.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/UIColors.h"
#include "ui/hud/HUDWarningSignaler.h"

using namespace engine;

namespace UI {

REGISTER(HUDHeader);
REGISTER(HUDHeaderSegment);

void HUDHeaderSegment::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_Overlay);
  FIELD(m_ContentContainer);
  FIELD(m_OverlayPulseDuration);
  FIELD(m_OverlayPulseMinAlpha);
}

void HUDHeaderSegment::AtCreation() {
  if (m_Overlay) m_Overlay->object->SetActive(false);
  mContentCanvas = SceneObjectExtensions::GetOrAddComponent<CanvasGroup>(m_ContentContainer->object);
  mWarningSignaler = SceneObjectExtensions::GetOrAddComponent<HUDWarningSignaler>(object);
  mWarningSignaler->WarningStarted.Add<&HUDHeaderSegment::OnWarningStarted>(this);
  mWarningSignaler->WarningStopped.Add<&HUDHeaderSegment::OverlayPulseStop>(this);
}

void HUDHeaderSegment::OnWarningStarted() { OverlayPulseIndefinitely(UIColors::Font_Red); }

void HUDHeaderSegment::InternalOverlayPulse(Color color, int fadeCount, float minAlpha) {
  if (!m_Overlay) return;
  CompleteAndKill(mOverlayPulseTween);
  // The colour is set before the fade is created, because it brings its own opacity, from which
  // the fade then starts.
  m_Overlay->SetColor(color);
  m_Overlay->object->SetActive(true);
  mOverlayPulseTween = Tween::Fade(m_Overlay, minAlpha, m_OverlayPulseDuration)
                           ->SetEase(Ease::InOutQuad)
                           ->SetLoops(fadeCount, LoopType::Yoyo)
                           ->SetUnscaled();
}

void HUDHeaderSegment::OverlayPulseStop() {
  // This also covers a segment without an overlay, for which InternalOverlayPulse returns before
  // it creates a tween.
  if (!mOverlayPulseTween) return;  // nothing pulses
  mOverlayPulseTween->Kill();
  const Callback<> hide(this, [overlay = m_Overlay] { overlay->object->SetActive(false); });
  mOverlayPulseTween = Tween::Fade(m_Overlay, 0, .2f)->SetEase(Ease::Linear)->SetUnscaled()->OnComplete(hide);
}

void HUDHeader::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_SegmentLeft);
  FIELD(m_SegmentCenter);
  FIELD(m_SegmentRight);
}

// ---- not called by the game yet

void HUDHeaderSegment::OverlayPulseForDuration(Color color, float totalDuration) {
  const int fadeCount = totalDuration > 0 ? FadeCount(int(std::ceil(totalDuration / m_OverlayPulseDuration))) : Endless;
  InternalOverlayPulse(color, fadeCount, m_OverlayPulseMinAlpha);
}

void HUDHeaderSegment::FadeContent(float alpha) {
  // The old fade is killed without being completed, so a reversed fade continues from the opacity
  // reached so far.
  Kill(mContentFadeTween);
  mContentFadeTween = Tween::Fade(mContentCanvas, alpha, .5f)->SetUnscaled();
}

}  // namespace UI
