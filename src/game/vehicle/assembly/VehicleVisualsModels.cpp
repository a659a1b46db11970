// Models of a car's parts, and their places on the car. VehicleVisualsWheels.cpp builds the wheels.
#include "core/extensions/SceneExtensions.h"
#include "engine/render/Quality.h"
#include "game/data/sheets/cars/hood.h"
#include "game/race/effects/FxDoor.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleAssetManager.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Ref, engine::SceneObject, engine::Transform, engine::Vector3;

namespace KovraEngine::Vehicles {

// ---- model paths

// Some wings and hoods share a model, and differ only in their own paint. The name of this paint follows "#" in the id.
static bool HasOwnPaint(const DPart& part) { return part.id.find('#') != std::string::npos; }
static std::string IdWithoutPaint(const DPart& part) { return part.id.substr(0, part.id.find('#')); }

std::string VehicleVisuals::ModelPath(Row<DPart> part, Row<DCar> body) {
  if (!part || part->IsNonePart) return "";
  const bool mayShareModel = part->partType == Type::Wing || part->partType == Type::Hood;
  const std::string model = "model_" + (mayShareModel ? IdWithoutPaint(*part) : part->id);
  switch (part->partType) {
    case Type::Tyre: return ResourceDirectory::vehicleTyres + model;
    case Type::Wing: return ResourceDirectory::vehicleWings + model;
    case Type::Rim: return ResourceDirectory::vehicleRims + model;
    default: return ResourceDirectory::vehicleModel + (body ? body->id : "") + "/" + model;
  }
}

// ---- body parts

Ref<Transform> VehicleVisuals::AttachTo(SceneObject& object, Ref<SceneObject> parent) {
  object.SetParent(parent, engine::KeptPose::Local);
  Ref<Transform> transform = object.Transform();
  transform->SetLocalPosition(engine::Vector3Zero);
  transform->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));
  transform->SetLocalScale(engine::Vector3One);
  return transform;
}

// VehicleMaterials finds painted pieces by a marker in their name. If a part has its own paint, its pieces get a separate marker.
static void MarkOwnPaint(SceneObject& model, DPart::ePartType type) {
  const std::string marker = "[paint]";
  const std::string ownMarker = "[" + VehicleMaterials::OwnPaintMarker(type) + "]";
  for (Ref<Transform> piece : model.All<Transform>(engine::Scope::Descendants, engine::Inactive::Include)) {
    std::string& name = piece->object->name;
    if (const size_t start = name.find(marker); start != std::string::npos) name.replace(start, marker.size(), ownMarker);
  }
}

// Adds a hidden copy of the model; FinishApply shows it. The body has to be added first, since the other parts are attached to it.
void VehicleVisuals::AddPendingModel(Type type, Model model) {
  if (!model) return engine::LogInfo("[VehicleVisuals] Failed to load asset: " + GetPartAssetPath(GetPart(type)), object);
  const Ref<SceneObject> copy = model->Copy();
  copy->SetActive(false);
  if (type == Type::Car) {
    copy->name = "body";
    SlotOf(type).pending = AttachTo(*copy, collider->object);
  } else {
    copy->name = model->name;
    const Ref<Transform> newBody = SlotOf(Type::Car).pending;
    SlotOf(type).pending = AttachTo(*copy, (newBody ? newBody : body)->object);
  }
  VehicleAssetManager::Register(*copy, model);
  if (HasOwnPaint(*GetPart(type))) MarkOwnPaint(*copy, type);
}

// ---- placing

void VehicleVisuals::SetupTransforms() {
  Vehicle& vehicle = *object->Get<Vehicle>();
  vehicle.TransformBody = body;
  vehicle.TransformCollider = collider;
  if (!body) return engine::LogError("[VehicleVisuals] Vehicle has no body transform.", object);
  vehicle.UpdateColliderPosition();
  PlaceWheels(vehicle);
  SetupWing();
  SetupDoors();
  SetupHood();
}

void VehicleVisuals::PlaceWheels(const Vehicle& vehicle) {
  const float frontRadius = vehicle.Data.wheelRadius;
  const float rearRadius = vehicle.Data.RearWheelRadius();
  const std::array<float, 4> radii{frontRadius, frontRadius, rearRadius, rearRadius};
  for (size_t i = 0; i < wheels.size(); ++i) SetupWheel(wheels[i], vehicle.LocalWheelPositions().at(i), radii.at(i));

  for (size_t i = 0; i < cosmeticWheels.size(); ++i) {
    const engine::Vector4 positionAndRadius = vehicle.CosmeticWheelPositions().at(i);
    CosmeticWheelBind& wheel = cosmeticWheels[i];
    wheel.radius = positionAndRadius.w;
    wheel.data = vehicle.m_CosmeticWheels[i / 2];  // two wheels share an axle
    SetupWheel(wheel.transform, Vector3(positionAndRadius), wheel.radius);
  }
  SetFrontWheelsAngle(frontWheelAngle);
}

// Positions the wing. Wings made for this car keep their modelled position. Universal wings are attached to the car's wing mounts.
void VehicleVisuals::SetupWing() {
  const Ref<Transform> wing = GetPartTransform(Type::Wing);
  if (!wing) return;
  AttachTo(*wing->object, wing->object->Parent());
  // With low shadow resolution, the wing's shadow would flicker on the boot.
  constexpr int highestLowShadowLevel = 2;  // quality levels up to this one have coarse shadows
  if (const Ref<SceneObject> shadow = wing->object->Child("shadowShape"))
    shadow->SetActive(engine::Quality().level > highestLowShadowLevel);

  const bool isMadeForCar = GetPart(Type::Wing)->id.find(Body()->id) != std::string::npos;  // such as "wing-civicSlim"
  if (isMadeForCar) return;
  const VehicleData& data = object->Get<Vehicle>()->Data;
  const Vector3 mountCenter = (data.wingLegPositions[0] + data.wingLegPositions[1]) / 2.f;
  const engine::Matrix4 toBody = glm::inverse(body->LocalToWorld()) * object->Transform()->LocalToWorld();
  wing->SetLocalPosition(Vector3(toBody * engine::Vector4(mountCenter, 1)));
  wing->SetLocalEulerAngles({data.wingAngle, 0, 0});
  wing->SetLocalScale({1, data.wingHeight, 1});
}

// ---- doors and hoods, which can come loose in races

static bool HasLooseDoors(const Vehicle& vehicle) { return vehicle.IsForRace() && vehicle.Allows(&DQuality::smashWindowsDoors); }

static void PrepareDoor(FxDoor& door, Vehicle& vehicle, DCar::eDoorType type) {
  door.SetVehicle(&vehicle);
  door.SetupDoor(type);
}

void VehicleVisuals::SetupDoors() {
  if (!IsPartDirty(Type::Car)) return;  // the doors are pieces of the body
  Vehicle& vehicle = *object->Get<Vehicle>();
  for (Ref<FxDoor> door : body->object->All<FxDoor>(engine::Scope::Descendants, engine::Inactive::Include)) {
    if (HasLooseDoors(vehicle)) PrepareDoor(*door, vehicle, Body()->doorType);
    else door->Destroy();
  }
}

void VehicleVisuals::SetupHood() {
  Vehicle& vehicle = *object->Get<Vehicle>();
  const Ref<Transform> model = GetPartTransform(Type::Hood);
  const Row<Data_CarsTypes::Hood> hood = GetPart<Data_CarsTypes::Hood>(Type::Hood);
  if (!model || !hood || !hood->isCrashable || !HasLooseDoors(vehicle)) return;
  PrepareDoor(*SceneObjectExtensions::GetOrAddComponent<FxDoor>(model->object), vehicle, DCar::eDoorType::Normal);
}

// ---- appearance

VehicleVisuals& VehicleVisuals::SetFrontWheelsAngle(float degrees) {
  frontWheelAngle = degrees;
  for (size_t i = 0; i < wheels.size(); ++i) {
    const bool isFront = i < 2;
    if (wheels[i]) wheels[i]->SetLocalRotation(engine::Euler(0, isFront ? degrees : 0, 0));
  }
  return *this;
}

VehicleVisuals& VehicleVisuals::SetLockedVisuals() {
  Ref<Vehicle> vehicle = object->Get<Vehicle>();
  vehicle->SetLightsEnabled(false);
  vehicle->Materials()->SetMaterialToAllRenderers(ResourceDirectory::vehicleMaterial + "material_locked");
  return *this;
}

}  // namespace KovraEngine::Vehicles
