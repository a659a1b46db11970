/*
 * Builds the shared effects from tweens in unscaled time, the real clock and HUD events.
 */
#include "ui/hud/gauges/HUDEffects.h"
#include "engine/core/Frame.h"
#include "engine/interface/RectTransform.h"
#include "game/race/session/GameEvents.h"
#include "ui/hud/HUDHeader.h"

using namespace engine;

namespace UI::HUDEffects {

Ref<Tween> Punch(Ref<RectTransform> target, float scale, float duration) {
  // A punch that is still running would otherwise go on changing the scale against the new one.
  Tween::KillAll(target);
  target->SetLocalScale(scale);
  return Tween::Scale(target, 1, duration)->SetUnscaled();
}

void PunchIfIdle(Ref<Tween>& tween, Ref<RectTransform> target, float scale) {
  if (!tween) tween = Punch(target, scale, /*duration=*/.1f);
}

// Shifts the sine from -1..1 to 0..1. A rate of 20 gives about three pulses per second.
float PulseStrength(float rate) { return float(std::sin(Clock::realTime * rate) + 1) / 2; }

void PulseHeader(SceneObject& widget, Color color) {
  if (Ref<HUDHeaderSegment> segment = widget.Get<HUDHeaderSegment>(Scope::Ancestors, Inactive::Include))
    segment->OverlayPulseOnce(color);
}

Ref<Tween> Tremble(Ref<Transform> widget) {
  return Tween::ShakePosition(widget, /*strength=*/Vector3(1), /*duration=*/1, {.fadeOut = false})->SetLoops(-1)->SetUnscaled();
}

void StopTrembling(Ref<Tween>& tween) {
  if (!tween) return;
  // Has to come before Kill, which would otherwise leave the widget where the last shake moved it.
  tween->Rewind();
  tween->Kill();
}

void ShakeHUD(float amplitude) { GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::uiShake, .eventParam = amplitude}); }

}  // namespace UI::HUDEffects
