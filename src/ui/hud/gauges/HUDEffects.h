#pragma once
#include "engine/animation/Tween.h"
#include "engine/core/Color.h"
#include "engine/core/Scene.h"

// Feedback effects that HUD widgets share. They run in real time, so that slow motion doesn't affect them.
namespace UI::HUDEffects {

// Jumps to the scale and shrinks back to 1 within the duration in s. Ends all other tweens of the target.
engine::Ref<engine::Tween> Punch(engine::Ref<engine::RectTransform> target, float scale, float duration);
// Punches, unless the last punch is still running. For numbers that count up. tween: the last punch; set to the new one
void PunchIfIdle(engine::Ref<engine::Tween>& tween, engine::Ref<engine::RectTransform> target, float scale);
// Returns the current strength of an endless pulse, from 0 to 1. The rate is in radians per second.
float PulseStrength(float rate);
// Lights up the header segment that contains the widget, if there is one.
void PulseHeader(engine::SceneObject& widget, engine::Color color);
void ShakeHUD(float amplitude);  // units
// Lets a widget tremble by up to a unit until StopTrembling.
engine::Ref<engine::Tween> Tremble(engine::Ref<engine::Transform> widget);
void StopTrembling(engine::Ref<engine::Tween>& tween);  // also returns the widget to its position

}  // namespace UI::HUDEffects
