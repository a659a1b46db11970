#include "ui/garage/GarageEnviroBase.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/render/Light.h"
#include "engine/storage/Resources.h"
#include "game/race/cameras/CameraFader.h"
#include "game/race/effects/FxLightFlare.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleReflection.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "toolkit/assets/ResourceDirectory.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleReflection;

void GarageEnviroBase::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(wheelStyling);
  FIELD(showReflections);
  FIELD(carLightsEnabled);
  FIELD(reflectionLightIntensity);
}

// The camera stays disabled, since it renders on demand.
void GarageEnviroBase::AtCreation() {
  cam = object->Get<engine::Camera>(Scope::Descendants, Inactive::Include);
  cameraPivot = cam->object->Parent();
  cam->SetEnabled(false);
  cam->cullingMask = LayerMasks::Default | LayerMasks::Vehicle | LayerMasks::GlobalProjectionLayer | LayerMasks::Garage;
  ForceCameraChanged();
}

// ---- the car

// Returns by how many metres the car is longer than the cars that fit into the picture from the default distance.
static float ExcessLength(const KovraEngine::Vehicles::Vehicle& car) {
  constexpr float usualLength = 4;                  // m
  const auto& corners = car.Data.collisionCorners;  // 0: the front left corner, 3: the rear left one
  return std::max(0.f, corners[0].z - corners[3].z - usualLength);
}

void GarageEnviroBase::SetCar(Ref<KovraEngine::Vehicles::Vehicle> car) {
  SetEnabled(bool(car));
  if (!car || car == vehicle) return;
  const bool looksLikePresentCar = vehicle && Descriptor(*vehicle) == Descriptor(*car);
  if (looksLikePresentCar) return car->object->Destroy();

  DestroyVehicle();
  vehicle = car;
  car->object->SetParent(object, KeptPose::Local);
  car->object->Transform()->SetLocalPosition(car->CenterOffset());
  car->object->Transform()->SetLocalRotation(Quaternion());  // not rotated
  SetUpCar(car);
  SetVehicleLayer();
  carSizeScale = ExcessLength(*car);
  ForceCameraChanged();
}

void GarageEnviroBase::SetCar(const Descriptor& descriptor, bool optimize) {
  if (vehicle && Descriptor(*vehicle) == descriptor) return SetEnabled(true);
  KovraEngine::Vehicles::VehicleBuildOptions options;
  options.OptimizeVisuals = optimize;
  SetCar(VehicleBuilder::Build(descriptor, options));
}

void GarageEnviroBase::SetUpCar(Ref<KovraEngine::Vehicles::Vehicle> car) const {
  if (wheelStyling) car->Visuals()->SetStyledFrontWheelsAngle(KovraEngine::Vehicles::WheelPose::Right);
  car->SetLightsCamera(cam);
  car->SetLightsEnabled(carLightsEnabled);
  car->SetLightsIntensityMultiplier(.25f);  // the camera is so close that the lights' full glare would hide lamps and grille
  if (!showReflections) return car->DestroyReflection();
  if (const Ref<VehicleReflection> reflection = car->CreateReflection()) reflection->lampIntensity = reflectionLightIntensity;
}

void GarageEnviroBase::DestroyVehicle() {
  if (vehicle) vehicle->object->Destroy();
  vehicle = nullptr;
}

// ---- layers

void GarageEnviroBase::SetLayer(std::optional<int> backdropLayer, std::optional<int> carLayer) {
  const int enviroLayer = backdropLayer.value_or(Layers::Garage);
  vehicleLayer = carLayer.value_or(Layers::Vehicle);
  cam->cullingMask = LayerMasks::Default | 1 << enviroLayer | 1 << *vehicleLayer;
  if (backdrop) {
    SceneObjectHelpers::SetLayer(backdrop, enviroLayer);
    if (const Ref<Light> light = backdrop->Get<Light>(Scope::Descendants)) light->cullingMask = cam->cullingMask;
  }
  SetVehicleLayer();
}

void GarageEnviroBase::SetVehicleLayer() {
  if (vehicle && vehicleLayer) vehicle->SetLayer(*vehicleLayer);
}

// ---- the picture

void GarageEnviroBase::AfterFrame() {
  if (framesToDraw == 0 || !cam->target || !cam->object->IsActive()) return;
  // Once nothing moves, the same picture is drawn several times. Each is blended with those before it, which smooths the edges.
  const int picturesToBlendWith = smoothingFrames + 1 - framesToDraw;  // negative while parts of the car may still move
  cam->accumulatedFrames = std::max(0, picturesToBlendWith);
  --framesToDraw;

  UpdateCameraAngle();
  // Lens flares and reflections are normally updated later in the frame: new parts would have no lights at first.
  for (auto& flare : object->All<FxLightFlare>(Scope::Descendants)) flare->AfterFrame();
  for (auto& reflection : object->All<VehicleReflection>(Scope::Descendants)) reflection->AfterFrame();
  cam->Render();
  cam->accumulatedFrames = 0;
  Drawn();
}

// Turns the camera slightly past the car, which then stands beside the centre, by carOffset.
void GarageEnviroBase::UpdateCameraAngle() {
  // 1 m in front of the camera, the picture extends this far upwards and to the right from its centre, in m.
  const float halfHeight = std::tan(cam->fieldOfView / 2 * Deg2Rad);
  const float halfWidth = halfHeight * cam->Aspect();
  const float pitch = std::atan(carOffset.y * halfHeight) * Rad2Deg;
  const float yaw = -std::atan(carOffset.x * halfWidth) * Rad2Deg;
  cam->object->Transform()->SetLocalRotation(Euler(cameraAngle) * Euler({pitch, yaw, 0}));
}

bool GarageEnviroBase::Differ(Vector3 a, Vector3 b, float tolerance) {
  return glm::any(glm::greaterThan(glm::abs(a - b), Vector3(tolerance)));
}

// ---- other backdrops; not used by the game yet

static std::string BackdropPath(const std::string& name) { return ResourceDirectory::uiGarageEnviroBackdrop + name; }

void GarageEnviroBase::LoadBackdrop(const std::string& name, std::optional<int> backdropLayer, std::optional<int> carLayer) {
  ReplaceBackdrop(Resources::Load<SceneObject>(BackdropPath(name)), backdropLayer, carLayer);
}

Routine GarageEnviroBase::LoadBackdropAsync(std::string name, std::optional<int> backdropLayer, std::optional<int> carLayer) {
  const auto request = Resources::LoadAsync<SceneObject>(BackdropPath(name), engine::LoadPriority::Highest);
  co_await request;
  ReplaceBackdrop(request->Result(), backdropLayer, carLayer);
}

void GarageEnviroBase::ReplaceBackdrop(Ref<SceneObject> prefab, std::optional<int> backdropLayer, std::optional<int> carLayer) {
  if (!prefab) return;
  if (backdrop) backdrop->Destroy();
  backdrop = prefab->Copy(object);
  backdrop->SetAsFirstSibling();
  backdrop->Transform()->SetLocalPosition(Vector3Zero);
  if (backdropLayer) SetLayer(backdropLayer, carLayer);
}

// ---- fades of a dark pane in front of the camera; not used by the game yet

void GarageEnviroBase::BeginFade(float alpha, float speed, Callback<> onComplete) {
  fadeTimer = alpha;
  fadeSpeed = speed;
  fadeOutThenIn = false;
  fadeComplete = std::move(onComplete);
  ApplyFade();
}

static float FadeSpeed(float duration) { return 1 / std::max(duration, .001f); }

void GarageEnviroBase::FadeIn(bool instantBlack, float duration, Callback<> onComplete) {
  BeginFade(instantBlack ? 1 : fadeTimer, -FadeSpeed(duration), std::move(onComplete));
}

void GarageEnviroBase::FadeOut(bool instantClear, float duration, Callback<> onComplete) {
  BeginFade(instantClear ? 0 : fadeTimer, FadeSpeed(duration), std::move(onComplete));
}

void GarageEnviroBase::FadeOutThenIn(float duration, Callback<> onComplete) {
  BeginFade(fadeTimer, FadeSpeed(duration), std::move(onComplete));
  fadeOutThenIn = true;
}

void GarageEnviroBase::EachFrame() {
  if (fadeSpeed == 0) return;
  fadeTimer += Timers::UIDT() * fadeSpeed;
  const bool isComplete = fadeSpeed > 0 ? fadeTimer >= 1 : fadeTimer <= 0;
  if (isComplete) {
    fadeTimer = Clamp01(fadeTimer);
    fadeSpeed = fadeOutThenIn ? -fadeSpeed : 0;
    fadeOutThenIn = false;
    const Callback<> callback = std::exchange(fadeComplete, {});
    callback();
  }
  ApplyFade();
}

void GarageEnviroBase::ApplyFade() {
  const auto fader = SceneObjectExtensions::GetOrAddComponent<CameraFader>(cam->object);
  fader->SetAlpha(fadeTimer);
  fader->SetEnabled(fadeTimer > 0);
  ForceCameraChanged();
}
