#include "game/vehicle/assembly/Vehicle.h"
#include "core/Layers.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/physics/RigidBody.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/assembly/VehicleReflection.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Scope, engine::Ref, engine::SceneObject, engine::Vector3;

namespace KovraEngine::Vehicles {

REGISTER(Vehicle);

void Vehicle::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_CarDataId);
  FIELD(Data);
  FIELD(m_CosmeticWheels);
  OPTIONAL(m_WheelsControllerOverride);
}

// ---- purpose and quality

Row<DQuality> Vehicle::Quality() const { return options.Quality ? options.Quality : UserSettingsData::Quality(); }

bool Vehicle::Allows(Row<DPurpose> DQuality::*feature) const {
  const Row<DPurpose> purposes = (*Quality()).*feature;
  return purposes && purposes->GetProperty(options.Purpose);
}

// ---- set-up

void Vehicle::AtCreation() {
  CarData = Data_Cars::car().Item(m_CarDataId).Get();
  Visuals()->PartChanged.Add<&Vehicle::OnPartChanged>(this);
}

void Vehicle::PrepareForBuild(const VehicleBuildOptions& to) {
  isPrepared = true;
  options = to;
  options.Quality = Quality();  // the car keeps it if the player changes the setting
}

void Vehicle::AtFirstFrame() {
  if (!isPrepared) StartRoutine(SetUpInScene());
}

// Completes a car that was placed in a scene instead of being built by VehicleBuilder.
engine::Routine Vehicle::SetUpInScene() {
  PrepareForBuild(VehicleBuildOptions::Default());
  if (Visuals()->HasDirtyParts()) Visuals()->ApplyVisuals();
  else ApplyMaterials();
  co_await engine::NextFrame();
  co_await StartupAsync();
}

// ---- changes of parts

void Vehicle::OnPartChanged(DPart::ePartType type, Row<DPart> part, Row<DPart>) {
  if (type != DPart::ePartType::Car) return;
  CarData = dynamic_cast<DCar*>(part.Get());
  m_CarDataId = part ? part->id : "";
}

void Vehicle::OnVisualsApplied(VehicleVisuals&, PartTypeMask) {
  flares = object->All<FxLightFlare>(Scope::Descendants, engine::Inactive::Include);  // the lamps are parts of the bumpers
  SetupLights();
  SetupColliders();
  SetLayer(object->layer);
}

// ---- appearance

Ref<VehicleVisuals> Vehicle::Visuals() { return SceneObjectExtensions::GetOrAddComponent<VehicleVisuals>(object); }
Ref<VehicleMaterials> Vehicle::Materials() { return SceneObjectExtensions::GetOrAddComponent<VehicleMaterials>(object); }
void Vehicle::ApplyMaterials() { Materials()->ApplyMaterials(); }

const std::vector<Ref<engine::MeshRenderer>>& Vehicle::MeshRenderers() {
  if (renderers.empty()) RefreshMeshRendererList();
  return renderers;
}
void Vehicle::RefreshMeshRendererList() {
  renderers = object->All<engine::MeshRenderer>(Scope::Descendants, engine::Inactive::Include);
}

void Vehicle::SetLayer(int layer) {
  SceneObjectHelpers::SetLayer(object, layer);
  // Templates can give a car a flat shadow, see DriftCar::VerifyShadowLayer.
  if (Ref<SceneObject> dummy = object->Child("Shadow/shadowDummy"))
    SceneObjectHelpers::SetLayer(dummy, Layers::GlobalProjectionLayer);
}

Ref<VehicleReflection> Vehicle::CreateReflection() {
  if (!UserSettingsData::Quality()->showroomReflections) DestroyReflection();
  else if (!Reflection) Reflection = VehicleReflection::Create(*this);
  return Reflection;
}
void Vehicle::DestroyReflection() {
  if (Reflection) Reflection->object->Destroy();
}

// ---- wheels

void Vehicle::UpdateLocalWheelPositions() {
  localWheelPositions = Data.WheelPositions();
  UpdateCosmeticWheelPositions();
}

// Positions the wheels of the additional axles. Axles without a fixed position are evenly spaced between the front and the rear
// one.
void Vehicle::UpdateCosmeticWheelPositions() {
  const auto isSpaced = [](Ref<CosmeticWheel> axle) { return !axle || !axle->fixedPosition; };
  const auto spacedAxles = std::ranges::count_if(m_CosmeticWheels, isSpaced);
  const Vector3 spacing(0, 0, Data.wheelDistanceZ / float(spacedAxles + 1));

  const auto& [frontLeft, frontRight, rearLeft, rearRight] = localWheelPositions;
  const float frontRadius = Data.wheelRadius;
  const float rearRadius = Data.RearWheelRadius();
  const CosmeticWheel::MainWheels left{frontLeft, rearLeft, frontRadius, rearRadius};
  const CosmeticWheel::MainWheels right{frontRight, rearRight, frontRadius, rearRadius};

  float progress = 0;  // from 0 for the first spaced axle to 1 for the last one
  const float progressPerAxle = spacedAxles >= 2 ? 1 / float(spacedAxles - 1) : 1;
  const CosmeticWheel defaultAxle;
  cosmeticWheelPositions.clear();
  for (Ref<CosmeticWheel> axle : m_CosmeticWheels) {
    const CosmeticWheel& wheel = axle ? *axle : defaultAxle;
    cosmeticWheelPositions.push_back(wheel.GetPositionAndRadius(left, spacing, /*direction=*/-1, progress));
    cosmeticWheelPositions.push_back(wheel.GetPositionAndRadius(right, spacing, /*direction=*/1, progress));
    if (isSpaced(axle)) progress += progressPerAxle;
  }
}

Ref<engine::Transform> Vehicle::GetClosestWheelTransformToPosition(Vector3 position) const {
  const auto squaredDistance = [&](Ref<engine::Transform> wheel) {
    return wheel ? engine::SqrMagnitude(wheel->Position() - position) : engine::Infinity;
  };
  const auto nearest = std::ranges::min_element(WheelTransforms, {}, squaredDistance);
  return nearest == WheelTransforms.end() ? nullptr : *nearest;
}

// ---- colliders

void Vehicle::UpdateColliderPosition() {
  UpdateLocalWheelPositions();
  if (!TransformCollider) return;
  const auto& [frontLeft, frontRight, rearLeft, rearRight] = localWheelPositions;
  const Vector3 center = (frontLeft + frontRight + rearLeft + rearRight) / 4.f;
  const float bodyOffset = IsForRace() ? Data.bodyOffsetYGame : Data.bodyOffsetYGarage;
  TransformCollider->SetLocalPosition({center.x, Data.wheelRadius - bodyOffset, center.z});
  TransformCollider->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));
}

// Prepares the main collider as a body that only moves together with the car. SetupColliders gives it its shape.
static Ref<engine::MeshCollider> PrepareMainCollider(Ref<SceneObject> hull, float carLength) {
  const auto collider = SceneObjectExtensions::GetOrAddComponent<engine::MeshCollider>(hull);
  collider->SetMesh(nullptr);  // the previous mesh belonged to a body that may have been replaced
  const auto rigidBody = SceneObjectExtensions::GetOrAddComponent<engine::RigidBody>(hull);
  rigidBody->SetKinematic(true);
  constexpr float baseMass = 20, massPerMeter = 5;  // has no effect as long as the body is kinematic
  rigidBody->SetMass(std::max(carLength, 0.f) * massPerMeter + baseMass);
  return collider;
}

// The model of the body contains a collision mesh for races and one for the garage, on objects with the names
// "[collider]_colliderGame" and "[collider]_colliderGarage". Only the meshes are needed, not the objects.
void Vehicle::ProcessColliders() {
  MeshCollider = PrepareMainCollider(TransformCollider->object, WheelbaseLength());
  for (Ref<engine::Transform> node : TransformBody->object->All<engine::Transform>(Scope::Descendants, engine::Inactive::Include)) {
    if (!node) continue;  // destroyed together with its parent
    const std::string name = engine::ToLower(node->object->name);
    const auto contains = [&](const char* text) { return name.find(text) != std::string::npos; };
    if (!contains("[collider]")) continue;
    if (const Ref<engine::MeshRenderer> renderer = node->object->Get<engine::MeshRenderer>()) {
      if (contains("collidergame")) gameMesh = renderer->mesh;
      else if (contains("collidergarage")) garageMesh = renderer->mesh;
    }
    node->object->Destroy();
  }
}

void Vehicle::SetupColliders() {
  if (!MeshCollider) return;  // the car has no body, which was logged
  const bool isGarage = options.Environment == DLevel::eEnvironment::Garage;
  MeshCollider->SetConvex(!isGarage);  // in the garage, touches and lines of sight need the exact shape
  MeshCollider->SetMesh(isGarage ? garageMesh : gameMesh);
}

// ---- crashes

void Vehicle::TriggerCrash() {
  isCrashed = true;
  if (Ref<GameEngine> race = GameEngine::InstanceOrDefault())  // outside races, nothing collides
    for (Ref<engine::Collider> collider : colliders) {
      if (!collider) continue;
      collider->SetEnabled(true);
      if (race->civilianPhysicsMaterial) collider->SetMaterial(race->civilianPhysicsMaterial);
    }
  Materials()->SetWindowCrackedState(true);
  Materials()->SetPaintBurntState(true);
  for (Ref<IFxCar> effect : crashEffects)
    if (effect) effect->TriggerCrash();
}

void Vehicle::ResetCrash() {
  isCrashed = false;
  if (TransformBody) {
    TransformBody->SetLocalPosition(engine::Vector3Zero);
    TransformBody->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));
  }
  if (IsForRace()) Visuals()->ResetWheelRotations();
  Materials()->SetWindowCrackedState(false);
  Materials()->SetPaintBurntState(false);
  for (Ref<IFxCar> effect : crashEffects)
    if (effect) effect->Clear();

  // Only the main collider is in use until the next crash.
  for (Ref<engine::Collider> collider : colliders)
    if (collider) collider->SetEnabled(false);
  if (MeshCollider) MeshCollider->SetEnabled(true);
}

void Vehicle::SetFlappyDoors() {
  for (Ref<IFxCar> effect : crashEffects)
    if (Ref<FxDoor> door = effect.As<FxDoor>()) door->TriggerCrash();
}

}  // namespace KovraEngine::Vehicles
