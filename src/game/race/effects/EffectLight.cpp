/*
 * Makes a light follow the age of the effect above it, and switches it off when the effect isn't
 * playing.
 */
#include "game/race/effects/EffectLight.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Light.h"
#include "game/race/effects/Effect.h"

REGISTER(EffectLight);

void EffectLight::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(strengthOverAge);
}

void EffectLight::AtCreation() {
  effect = object->Get<Effect>(engine::Scope::Ancestors, engine::Inactive::Include);
  light = object->Get<engine::Light>();
  // Kept because AfterFrame overwrites the light's intensity: with 4 here and a curve value of .5,
  // the light gets 2.
  if (light) fullIntensity = light->intensity;
}

void EffectLight::AfterFrame() {
  if (!light || !effect) return;
  light->intensity = effect->IsPlaying() ? fullIntensity * strengthOverAge.Evaluate(effect->Age()) : 0;
  light->SetEnabled(light->intensity > 0);  // only a limited number of lights can be on at a time
}
