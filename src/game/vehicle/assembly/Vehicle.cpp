#include "game/vehicle/assembly/Vehicle.h"
#include "core/Layers.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/physics/PhysicsQueries.h"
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

void VehicleData::Declare(engine::Declaration& d) {
  FIELD(collisionCorners);
  FIELD(collisionRoof);
  FIELD(turnCenterZ);
  FIELD(bodyOffsetYGarage);
  FIELD(bodyOffsetYGame);
  FIELD(wheelDistanceZ);
  FIELD(wheelDistanceX);
  FIELD(wheelDistanceRearOffset);
  FIELD(wheelRadius);
  FIELD(rearWheelScale);
  FIELD(wingLegPositions);
  FIELD(wingAngle);
  OPTIONAL(wingHeight);
}
void Vehicle::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_CarDataId);
  FIELD(Data);
  FIELD(m_CosmeticWheels);
  OPTIONAL(m_WheelsControllerOverride);
}

Ref<VehicleVisuals> Vehicle::Visuals() { return SceneObjectExtensions::GetOrAddComponent<VehicleVisuals>(object); }
Ref<VehicleMaterials> Vehicle::Materials() { return SceneObjectExtensions::GetOrAddComponent<VehicleMaterials>(object); }
Row<DQuality> Vehicle::Quality() const { return options.Quality ? options.Quality : UserSettingsData::Quality(); }
bool Vehicle::Allows(Row<DPurpose> DQuality::*feature) {
  Row<DPurpose> flags = (*Quality()).*feature;
  return flags && flags->GetProperty(options.Purpose);
}

const std::vector<Ref<engine::MeshRenderer>>& Vehicle::MeshRenderers() {
  if (renderers.empty()) RefreshMeshRendererList();
  return renderers;
}
void Vehicle::RefreshMeshRendererList() {
  renderers = object->All<engine::MeshRenderer>(Scope::Descendants, engine::Inactive::Include);
}

// ---- set-up

void Vehicle::AtCreation() {
  if (!CarData) CarData = Data_Cars::car().Item(m_CarDataId).Get();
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

Ref<engine::Transform> Vehicle::GetClosestWheelTransformToPosition(Vector3 position) const {
  auto distance = [&](Ref<engine::Transform> wheel) {
    return wheel ? engine::SqrMagnitude(wheel->Position() - position) : engine::Infinity;
  };
  auto nearest = std::ranges::min_element(WheelTransforms, {}, distance);
  return nearest == WheelTransforms.end() ? nullptr : *nearest;
}

void Vehicle::ApplyMaterials() { Materials()->ApplyMaterials(); }

void Vehicle::SetLayer(int layer) {
  SceneObjectHelpers::SetLayer(object, layer);
  // Templates can give a car a flat shadow, see DriftCar::VerifyShadowLayer.
  if (Ref<SceneObject> dummy = object->Child("Shadow/shadowDummy"))
    SceneObjectHelpers::SetLayer(dummy, Layers::GlobalProjectionLayer);
}

// ---- dimensions

void Vehicle::UpdateLocalWheelPositions() {
  const VehicleData& d = Data;
  const float halfTrack = d.wheelDistanceX / 2, rearHalfTrack = halfTrack + d.wheelDistanceRearOffset;
  const float rearRadius = d.wheelRadius * d.rearWheelScale;
  const float frontZ = d.turnCenterZ * d.wheelDistanceZ, rearZ = frontZ - d.wheelDistanceZ;
  localWheelPositions = {
      Vector3(-halfTrack, d.wheelRadius, frontZ),
      Vector3(halfTrack, d.wheelRadius, frontZ),
      Vector3(-rearHalfTrack, rearRadius, rearZ),
      Vector3(rearHalfTrack, rearRadius, rearZ),
  };
  UpdateCosmeticWheelPositions(rearRadius);
}

// Positions the cosmetic wheels. Axles without a fixed position are evenly spaced between the front and the rear one.
void Vehicle::UpdateCosmeticWheelPositions(float rearRadius) {
  cosmeticWheelPositions.clear();
  const auto isFree = [](Ref<CosmeticWheel> wheel) { return !wheel || !wheel->fixedPosition; };
  const auto freeAxles = std::ranges::count_if(m_CosmeticWheels, isFree);
  const Vector3 spacing(0, 0, Data.wheelDistanceZ / float(freeAxles + 1));
  const float step = freeAxles >= 2 ? 1 / float(freeAxles - 1) : 1;
  float progress = 0;  // position between the first free axle (0) and the last one (1)
  const CosmeticWheel defaultWheel;
  for (Ref<CosmeticWheel> wheel : m_CosmeticWheels) {
    const CosmeticWheel& axle = wheel ? *wheel : defaultWheel;
    for (const bool isRight : {false, true}) {
      const size_t front = isRight, rear = front + 2;
      const CosmeticWheel::MainWheels mainWheels{.front = localWheelPositions[front],
          .rear = localWheelPositions[rear],
          .frontRadius = Data.wheelRadius,
          .rearRadius = rearRadius};
      cosmeticWheelPositions.push_back(axle.GetPositionAndRadius(mainWheels, spacing, /*direction=*/isRight ? 1 : -1, progress));
    }
    if (isFree(wheel)) progress += step;
  }
}

void Vehicle::UpdateColliderPosition() {
  UpdateLocalWheelPositions();
  WheelbaseLength = Data.collisionCorners[0].z - Data.collisionCorners[3].z;
  if (!TransformCollider) return;
  const auto& wheels = localWheelPositions;
  const Vector3 center = (wheels[0] + wheels[1] + wheels[2] + wheels[3]) / 4.f;
  TransformCollider->SetLocalPosition({center.x, Data.wheelRadius - BodyOffsetY(), center.z});
  TransformCollider->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));
}

// ---- colliders

// The model of the body contains a collision mesh for races and one for the garage: "[collider]_colliderGame" and
// "[collider]_colliderGarage".
void Vehicle::ProcessColliders() {
  Ref<SceneObject> hull = TransformCollider->object;
  MeshCollider = SceneObjectExtensions::GetOrAddComponent<engine::MeshCollider>(hull);
  MeshCollider->SetConvex(true);
  MeshCollider->SetMesh(nullptr);
  Ref<engine::RigidBody> body = SceneObjectExtensions::GetOrAddComponent<engine::RigidBody>(hull);
  body->SetKinematic(true);
  constexpr float baseMass = 20, massPerMeter = 5;  // has no effect as long as the body is kinematic
  body->SetMass(std::max(WheelbaseLength, 0.f) * massPerMeter + baseMass);
  for (Ref<engine::Transform> part : TransformBody->object->All<engine::Transform>(Scope::Descendants, engine::Inactive::Include)) {
    const std::string name = part ? engine::ToLower(part->object->name) : "";
    if (name.find("[collider]") == name.npos) continue;
    Ref<engine::MeshRenderer> renderer = part->object->Get<engine::MeshRenderer>();
    if (renderer && name.find("collidergame") != name.npos) gameMesh = renderer->mesh;
    else if (renderer && name.find("collidergarage") != name.npos) garageMesh = renderer->mesh;
    part->object->Destroy();
  }
}

void Vehicle::SetupColliders() {
  const bool isGarage = options.Environment == DLevel::eEnvironment::Garage;
  MeshCollider = SceneObjectExtensions::GetOrAddComponent<engine::MeshCollider>(TransformCollider->object);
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
  for (Ref<Component> effect : crashEffects)
    if (effect) dynamic_cast<IFxCar&>(*effect).TriggerCrash();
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
  for (Ref<Component> effect : crashEffects)
    if (effect) dynamic_cast<IFxCar&>(*effect).Clear();
  for (Ref<engine::Collider> collider : colliders)
    if (collider) collider->SetEnabled(false);
  if (MeshCollider) MeshCollider->SetEnabled(true);
}

// Lets the doors swing without a crash.
void Vehicle::SetFlappyDoors() {
  for (Ref<Component> effect : crashEffects)
    if (Ref<FxDoor> door = effect.As<FxDoor>()) door->TriggerCrash();
}

// ---- reflection in the floor

Ref<VehicleReflection> Vehicle::CreateReflection() {
  if (!UserSettingsData::Quality()->showroomReflections) DestroyReflection();
  else if (!Reflection) Reflection = VehicleReflection::Create(*this);
  return Reflection;
}
void Vehicle::DestroyReflection() {
  if (Reflection) Reflection->object->Destroy();
}

// ---- changes of parts

void Vehicle::OnPartChanged(DPart::ePartType type, Row<DPart> part, Row<DPart>) {
  if (type != DPart::ePartType::Car) return;
  CarData = dynamic_cast<DCar*>(part.Get());
  m_CarDataId = part ? part->id : "";
}

void Vehicle::OnVisualsApplied(VehicleVisuals&, PartTypeMask updatedParts) {
  // The lamps are parts of the bumpers.
  if (updatedParts.IsSet(DPart::ePartType::Front) || updatedParts.IsSet(DPart::ePartType::Rear)) {
    flares = object->All<FxLightFlare>(Scope::Descendants, engine::Inactive::Include);
    SetupLights();
  }
  SetupColliders();
  SetLayer(object->layer);
}

}  // namespace KovraEngine::Vehicles
