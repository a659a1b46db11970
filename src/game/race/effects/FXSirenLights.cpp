#include "game/race/effects/FXSirenLights.h"
#include "core/LooksRandom.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"

using engine::Ref, engine::SceneObject, engine::Vector3;

REGISTER(FXSirenLights);
REGISTER(FXWarningLight);

// Distances in m: lamps are off beyond maxDistance, and fully moved towards the viewer from "near" on.
static constexpr float maxDistance = 600, near = 3;
static constexpr float unlitScale = .05f;                    // scale of an unlit lamp
static constexpr float lampOffset = .1f, blueOffset = .33f;  // s by which each further lamp, and all blue lamps, run ahead

static bool IsOn(float seconds) { return int(seconds * 4) % 2 == 1; }
static float RandomTime() { return LooksRandom().Value() * 99.9f; }  // random start, so that sirens don't flash in unison

FlashingLamp::FlashingLamp(Ref<SceneObject> toLamp) : lamp(toLamp), scale(toLamp->Transform()->LocalScale()) {
  const engine::Transform& place = *lamp->Transform();
  lightParent = SceneObject::Create("lightParent", lamp->Parent())->Transform();
  lightParent->SetPositionAndRotation(place.Position(), place.Rotation());
  lamp->SetParent(lightParent->object);
}
void FlashingLamp::Show(bool isLit, float share, Vector3 siren, Vector3 viewer, float projectionDist) {
  if (!lamp) return;
  const Vector3 way = viewer - siren;
  const float squared = engine::SqrMagnitude(way);
  lamp->SetActive(squared <= maxDistance * maxDistance);
  if (!lamp->IsSwitchedOn() || squared <= 0) return;
  engine::Transform& place = *lamp->Transform();
  place.SetLocalScale(engine::Lerp(place.LocalScale(), isLit ? scale : Vector3(unlitScale), share));
  place.SetPosition(lightParent->Position() + engine::Normalized(way) * projectionDist * std::min(1.f, squared / (near * near)));
  place.SetRotation(engine::LookRotation(viewer - place.Position()));
}

// ---- police lights

void FXSirenLights::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(redLights);
  FIELD(blueLights);
  FIELD(projectionDist);
}
void FXSirenLights::AtFirstFrame() {
  _sirenTimer = RandomTime();
  for (auto& light : redLights)
    if (light) red.emplace_back(light);
  for (auto& light : blueLights)
    if (light) blue.emplace_back(light);
}
void FXSirenLights::AfterFrame() {
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!camera) return;
  _sirenTimer += Timers::GameDT();
  const Vector3 viewer = camera->object->Transform()->Position(), siren = object->Transform()->Position();
  const auto show = [&](std::vector<FlashingLamp>& lamps, float later) {
    for (size_t i = 0; i < lamps.size(); ++i)
      lamps[i].Show(IsOn(_sirenTimer + later + float(i) * lampOffset), Timers::Frac20(), siren, viewer, projectionDist);
  };
  show(red, 0);
  show(blue, blueOffset);
}

// ---- warning light

void FXWarningLight::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(light);
  FIELD(projectionDist);
}
void FXWarningLight::AtFirstFrame() {
  if (!light) return SetEnabled(false);
  _sirenTimer = RandomTime();
  lamp.emplace_back(light);
}
void FXWarningLight::AfterFrame() {
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!camera || lamp.empty()) return;
  _sirenTimer += Timers::GameDT() / 2;
  lamp[0].Show(IsOn(_sirenTimer + lampOffset), Timers::Frac10(), object->Transform()->Position(),
      camera->object->Transform()->Position(), projectionDist);
}
