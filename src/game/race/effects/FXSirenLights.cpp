#include "game/race/effects/FXSirenLights.h"
#include "core/LooksRandom.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"

using engine::Ref, engine::SceneObject, engine::Vector3;

REGISTER(FXSirenLights);
REGISTER(FXWarningLight);

static constexpr float farthest = 600, near = 3;  // m: beyond it they are off; from here on they are held towards the viewer whole
static constexpr float unlitScale = .05f;         // scale
static constexpr float neighbour = .1f, blueLater = .33f;  // s

static bool IsOn(float seconds) { return int(seconds * 4) % 2 == 1; }
static float AnyTime() { return LooksRandom().Value() * 99.9f; }  // no two sirens together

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
  lamp->SetActive(squared <= farthest * farthest);
  if (!lamp->IsSwitchedOn() || squared <= 0) return;
  engine::Transform& place = *lamp->Transform();
  place.SetLocalScale(engine::Lerp(place.LocalScale(), isLit ? scale : Vector3(unlitScale), share));
  place.SetPosition(lightParent->Position() + engine::Normalized(way) * projectionDist * std::min(1.f, squared / (near * near)));
  place.SetRotation(engine::LookRotation(viewer - place.Position()));
}

// ---- police

void FXSirenLights::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(redLights);
  FIELD(blueLights);
  FIELD(projectionDist);
}
void FXSirenLights::AtFirstFrame() {
  _sirenTimer = AnyTime();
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
      lamps[i].Show(IsOn(_sirenTimer + later + float(i) * neighbour), Timers::Frac20(), siren, viewer, projectionDist);
  };
  show(red, 0);
  show(blue, blueLater);
}

// ---- a beacon

void FXWarningLight::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(light);
  FIELD(projectionDist);
}
void FXWarningLight::AtFirstFrame() {
  if (!light) return SetEnabled(false);
  _sirenTimer = AnyTime();
  lamp.emplace_back(light);
}
void FXWarningLight::AfterFrame() {
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!camera || lamp.empty()) return;
  _sirenTimer += Timers::GameDT() / 2;
  lamp[0].Show(IsOn(_sirenTimer + neighbour), Timers::Frac10(), object->Transform()->Position(),
      camera->object->Transform()->Position(), projectionDist);
}
