#pragma once
#include "engine/animation/Tween.h"

// Small answers that many HUD widgets give, all in real time, so that they go on in slow motion.
namespace UI::HUDEffects {

// Jumps to that scale and shrinks back to 1 in so many seconds. Whatever else moved it ends.
engine::Ref<engine::Tween> Punch(engine::Ref<engine::RectTransform> what, float scale, float duration);
// The same, unless the last one still runs: for numbers that count up.
void PunchAgain(engine::Ref<engine::Tween>& last, engine::Ref<engine::RectTransform> what, float scale);
// The part of the header that holds the widget, if one does, lights up once.
void PulseHeader(engine::SceneObject& widget, engine::Colour colour);
void ShakeHUD(float amplitude);  // all of it, units

}  // namespace UI::HUDEffects
