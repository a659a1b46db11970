#include "game/race/effects/FXSirenLights.h"
#include "core/NonGameplayRandom.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"

using engine::Ref, engine::SceneObject, engine::Vector3;

REGISTER(FXSirenLights);
REGISTER(FXWarningLight);

static constexpr float maxLampDistance = 600;   // m; lamps are off beyond it
static constexpr float fullOffsetDistance = 3;  // distance in m from which on lamps are fully moved towards the viewer
static constexpr float unlitScale = .05f;       // scale of an unlit lamp

// A lamp is off for the first half of each period, and on for the second.
static bool IsLitAt(float seconds, float period) { return int(seconds / period * 2) % 2 == 1; }

// Returns a random start time in s, so that sirens don't flash in unison.
static float RandomTime() { return NonGameplayRandom().Value() * 99.9f; }

FlashingLamp::FlashingLamp(Ref<SceneObject> lampObject) : lamp(lampObject), scale(lampObject->Transform()->LocalScale()) {
  const engine::Transform& transform = *lamp->Transform();
  lightParent = SceneObject::Create("lightParent", lamp->Parent())->Transform();
  lightParent->SetPositionAndRotation(transform.Position(), transform.Rotation());
  lamp->SetParent(lightParent->object);
}
void FlashingLamp::Update(bool isLit, float easing, Vector3 sirenPosition, Vector3 viewerPosition, float projectionDist) {
  if (!lamp) return;
  const Vector3 toViewer = viewerPosition - sirenPosition;
  const float sqrDistance = engine::SqrMagnitude(toViewer);
  lamp->SetActive(sqrDistance <= maxLampDistance * maxLampDistance);
  if (!lamp->IsSwitchedOn() || sqrDistance <= 0) return;
  engine::Transform& transform = *lamp->Transform();
  transform.SetLocalScale(engine::Lerp(transform.LocalScale(), isLit ? scale : Vector3(unlitScale), easing));
  // Grows with the square of the distance, which saves a root. The difference can't be seen.
  const float offsetShare = std::min(1.f, sqrDistance / (fullOffsetDistance * fullOffsetDistance));
  transform.SetPosition(lightParent->Position() + engine::Normalized(toViewer) * projectionDist * offsetShare);
  transform.SetRotation(engine::LookRotation(viewerPosition - transform.Position()));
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
  constexpr float period = .5f;       // s
  constexpr float lampOffset = .1f;   // time in s by which each lamp flashes earlier than the one before
  constexpr float blueOffset = .33f;  // time in s by which blue lamps flash earlier than red ones
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!camera) return;
  _sirenTimer += Timers::GameDT();
  const Vector3 viewerPosition = engine::PositionOf(*camera);
  const Vector3 sirenPosition = engine::PositionOf(*this);
  const float easing = Timers::Frac20();  // 20 % of the change in a frame of 1/60 s
  const auto updateLamps = [&](std::vector<FlashingLamp>& lamps, float timeOffset) {
    for (size_t i = 0; i < lamps.size(); ++i) {
      const bool isLit = IsLitAt(_sirenTimer + timeOffset + float(i) * lampOffset, period);
      lamps[i].Update(isLit, easing, sirenPosition, viewerPosition, projectionDist);
    }
  };
  updateLamps(red, 0);
  updateLamps(blue, blueOffset);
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
  lamp.emplace(light);
}
void FXWarningLight::AfterFrame() {
  constexpr float period = 1;  // s
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!camera || !lamp) return;
  _sirenTimer += Timers::GameDT();
  const float easing = Timers::Frac10();  // 10 % of the change in a frame of 1/60 s
  const bool isLit = IsLitAt(_sirenTimer, period);
  lamp->Update(isLit, easing, engine::PositionOf(*this), engine::PositionOf(*camera), projectionDist);
}
