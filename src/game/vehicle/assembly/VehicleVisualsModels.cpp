// Models of a car's parts and wheels.
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Text.h"
#include "engine/render/Quality.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/hood.h"
#include "game/data/sheets/cars/tyre.h"
#include "game/race/effects/FxDoor.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleAssetManager.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Ref, engine::SceneObject, engine::Transform, engine::Vector3;

namespace KovraEngine::Vehicles {

static constexpr float caliperOffset = .19f;  // distance in m from the axle

// ---- model paths

// Some parts share a model, and differ only in their own paint, whose name follows "#" in the id.
static bool HasOwnPaint(const DPart& part) { return part.id.find('#') != std::string::npos; }
static std::string IdWithoutPaint(const DPart& part) { return part.id.substr(0, part.id.find('#')); }

std::string VehicleVisuals::ModelPath(Row<DPart> part, Row<DCar> body) {
  if (!part || part->IsNonePart || engine::ToLower(part->en).ends_with("none")) return "";
  const bool mayShareModel = part->partType == Type::Wing || part->partType == Type::Hood;
  const std::string model = "model_" + (mayShareModel ? IdWithoutPaint(*part) : part->id);
  switch (part->partType) {
    case Type::Tyre:
    case Type::None: return ResourceDirectory::vehicleTyres + model;
    case Type::Wing: return ResourceDirectory::vehicleWings + model;
    case Type::Rim: return ResourceDirectory::vehicleRims + model;
    default: return ResourceDirectory::vehicleModel + (body ? body->id : "") + "/" + model;
  }
}

// Returns the car's tyre. All classic cars have whitewall tyres, whatever the sheet says.
static Row<DPart> TyreOf(const DCar& car) { return car.carType == eCarType::Classic ? Data_Cars::tyre().tyre07() : car.tyre; }

bool VehicleVisuals::ShouldShowBrakes() const { return hasBrakes && object->Get<Vehicle>()->Allows(&DQuality::discBrakes); }

VehicleVisuals::WheelPaths VehicleVisuals::WheelModelPaths() const {
  if (!IsPartDirty(Type::Tyre) && !IsPartDirty(Type::Rim)) return {};
  WheelPaths paths{.rim = GetPartAssetPath(GetPart(Type::Rim)), .tyre = GetPartAssetPath(TyreOf(*Body()))};
  if (!ShouldShowBrakes()) return paths;
  if (Body()->usesDrumBrake) {
    paths.brake = ResourceDirectory::vehicleDrumBrakes + "model_drumBrake";
  } else {
    paths.brake = ResourceDirectory::vehicleDiscBrakes + "model_discBrake";
    paths.caliper = ResourceDirectory::vehicleDiscBrakes + "model_discBrake_caliper";
  }
  return paths;
}

// ---- body parts

static Ref<Transform> AttachTo(SceneObject& object, Ref<SceneObject> parent) {
  object.SetParent(parent, engine::KeptPose::Local);
  Ref<Transform> transform = object.Transform();
  transform->SetLocalPosition(engine::Vector3Zero);
  transform->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));
  transform->SetLocalScale(engine::Vector3One);
  return transform;
}

void VehicleVisuals::AddPendingModel(Type type, Object model, Ref<Transform> parent, const std::string& name) {
  if (!model) return engine::LogInfo("[VehicleVisuals] Failed to load asset: " + GetPartAssetPath(GetPart(type)), object);
  Ref<SceneObject> copy = model->Copy();
  copy->name = name.empty() ? model->name : name;
  copy->SetActive(false);
  SlotOf(type).pending = AttachTo(*copy, parent->object);
  VehicleAssetManager::Register(*copy, model);
  if (!HasOwnPaint(*GetPart(type))) return;

  // VehicleMaterials finds the painted pieces by a marker in their name. Those of this part get their own, such as "[paintHood]".
  static const std::string marker = "[paint]";
  const std::string ownMarker = "[paint" + std::string(engine::EnumNames<Type>::Of(type)) + "]";
  for (Ref<Transform> piece : copy->All<Transform>(engine::Scope::Descendants, engine::Inactive::Include)) {
    std::string& pieceName = piece->object->name;
    if (const size_t start = pieceName.find(marker); start != std::string::npos) pieceName.replace(start, marker.size(), ownMarker);
  }
}

void VehicleVisuals::SetupTransforms() {
  Vehicle& vehicle = *object->Get<Vehicle>();
  vehicle.TransformBody = body;
  vehicle.TransformCollider = collider;
  if (!body) return engine::LogError("[VehicleVisuals] Vehicle has no body transform.", object);
  vehicle.UpdateColliderPosition();
  for (size_t i = 0; i < wheels.size(); ++i) {
    const bool isRear = i >= 2;
    SetupWheel(wheels[i], vehicle.LocalWheelPositions()[i], vehicle.Data.wheelRadius * (isRear ? vehicle.Data.rearWheelScale : 1));
  }
  for (size_t i = 0; i < cosmeticWheels.size(); ++i) {
    const engine::Vector4 positionAndRadius = vehicle.CosmeticWheelPositions().at(i);
    const size_t axle = i / 2;
    SetupWheel(cosmeticWheels[i].transform, Vector3(positionAndRadius), positionAndRadius.w);
    cosmeticWheels[i].radius = positionAndRadius.w;
    cosmeticWheels[i].data = vehicle.m_CosmeticWheels[axle];
  }
  SetFrontWheelsAngle(frontWheelAngle);
  SetupWing();
  SetupDoors();
}

// Sets up doors and hoods. In races, doors and many hoods come loose in crashes. Elsewhere they are fixed.
void VehicleVisuals::SetupDoors() {
  const Ref<Vehicle> vehicle = object->Get<Vehicle>();
  const bool canSwing = vehicle->IsForRace() && vehicle->Allows(&DQuality::smashWindowsDoors);
  auto setup = [&](Ref<FxDoor> door, DCar::eDoorType type) {
    door->SetVehicle(vehicle);
    door->SetupDoor(type);
  };
  if (IsPartDirty(Type::Car))
    for (Ref<FxDoor> door : body->object->All<FxDoor>(engine::Scope::Descendants, engine::Inactive::Include)) {
      if (canSwing) setup(door, Body()->doorType);
      else door->Destroy();
    }
  const Ref<Transform> hood = SlotOf(Type::Hood).active;
  const Row<Data_CarsTypes::Hood> row = GetPart<Data_CarsTypes::Hood>(Type::Hood);
  if (canSwing && hood && row && row->isCrashable)
    setup(SceneObjectExtensions::GetOrAddComponent<FxDoor>(hood->object), DCar::eDoorType::Normal);
}

// Positions the wing. Wings made for this car keep their modelled position. Universal ones are attached to the car's wing mounts.
void VehicleVisuals::SetupWing() {
  Ref<Transform> wing = SlotOf(Type::Wing).active;
  if (!wing) return;
  AttachTo(*wing->object, wing->object->Parent());
  // With low shadow resolution, the wing's shadow would flicker on the boot.
  if (const Ref<SceneObject> shadow = wing->object->Child("shadowShape")) shadow->SetActive(engine::Quality().level > 2);
  const bool isMadeForCar = GetPart(Type::Wing)->id.find(Body()->id) != std::string::npos;
  if (isMadeForCar) return;
  const VehicleData& data = object->Get<Vehicle>()->Data;
  const Vector3 mountCentre = (data.wingLegPositions[0] + data.wingLegPositions[1]) / 2.f;
  const engine::Matrix4 toBody = glm::inverse(body->LocalToWorld()) * object->Transform()->LocalToWorld();
  wing->SetLocalPosition(Vector3(toBody * engine::Vector4(mountCentre, 1)));
  wing->SetLocalEulerAngles({data.wingAngle, 0, 0});
  wing->SetLocalScale({1, data.wingHeight, 1});
}

// ---- wheels

void VehicleVisuals::DestroyWheels() {
  for (Ref<Transform>& wheel : wheels)
    if (wheel) wheel->object->Destroy();
  for (CosmeticWheelBind& wheel : cosmeticWheels)
    if (wheel.transform) wheel.transform->object->Destroy();
  wheels.clear();
  cosmeticWheels.clear();
  if (Ref<Vehicle> vehicle = object->Get<Vehicle>()) {
    vehicle->WheelTransforms.clear();
    vehicle->CosmeticWheels.clear();
  }
}

void VehicleVisuals::BuildWheels(const WheelModels& models) {
  if (!GetPart(Type::Rim)) return;
  Vehicle& vehicle = *object->Get<Vehicle>();
  // Wheels are numbered from the front to the rear, with the left one of each axle first. Additional axles have their own numbers,
  // so the first of them also gets front brakes.
  const auto build = [&](const std::string& name, size_t i, const WheelModels& wheelModels) {
    return BuildWheel(name, {.isLeft = i % 2 == 0, .hasFrontBrakes = i < 2}, wheelModels);
  };
  for (size_t i = 0; i < WheelNames.size(); ++i) wheels.push_back(build(WheelNames[i], i, models));
  for (size_t i = 0; i < vehicle.m_CosmeticWheels.size() * 2; ++i) {
    const Ref<CosmeticWheel> axle = vehicle.m_CosmeticWheels[i / 2];
    WheelModels axleModels = models;
    if (axle) {
      axleModels.rim = axle->rimOverride.Get(models.rim);
      axleModels.tyre = axle->tyreOverride.Get(models.tyre);
      axleModels.hidesRim = axle->rimOverride.hidden;
      axleModels.hidesTyre = axle->tyreOverride.hidden;
    }
    cosmeticWheels.push_back({build("Wheel_C" + std::to_string(i), i, axleModels)});
  }
  vehicle.WheelTransforms = wheels;
  for (CosmeticWheelBind& wheel : cosmeticWheels) vehicle.CosmeticWheels.push_back(wheel.transform);
}

// Adds a copy of the model to the parent. Returns null without a model.
static Ref<SceneObject> AddModel(Ref<SceneObject> model, Ref<SceneObject> parent, Vector3 angles) {
  if (!model) return nullptr;
  Ref<SceneObject> copy = model->Copy();
  copy->name = model->name;
  VehicleAssetManager::Register(*copy, model);
  AttachTo(*copy, parent)->SetLocalEulerAngles(angles);
  return copy;
}
static void Hide(Ref<SceneObject> model) {
  if (!model) return;
  for (Ref<engine::Renderer> renderer : model->All<engine::Renderer>(engine::Scope::Descendants, engine::Inactive::Include))
    renderer->SetEnabled(false);
}

// The wheel consists of "spin", which contains the rim and the tyre, and of the brake and its caliper, which don't rotate. In the
// models, the axle is the y axis.
Ref<Transform> VehicleVisuals::BuildWheel(const std::string& name, WheelPlace place, const WheelModels& models) {
  Ref<SceneObject> wheel = SceneObject::Create(name, collider->object), spin = SceneObject::Create("spin", wheel);
  const Vector3 angles(0, 0, place.isLeft ? 90 : -90);
  const Ref<SceneObject> rim = AddModel(models.rim, spin, angles), tyre = AddModel(models.tyre, spin, angles);
  if (models.hidesRim) Hide(rim);
  if (models.hidesTyre) Hide(tyre);

  // Turns the brake so that the caliper is on the same side of the axle for left and right wheels.
  const float sideAngle = place.isLeft ? 0 : 180;
  const float brakeAngle = place.hasFrontBrakes ? Body()->frontBrakeAngle : Body()->backBrakeAngle;
  const Vector3 brakeAngles = angles + Vector3(sideAngle + brakeAngle, 0, 0);
  AddModel(models.brake, wheel, brakeAngles);
  if (Body()->usesDrumBrake || !models.caliper) return wheel->Transform();
  Transform& caliper = *AddModel(models.caliper, wheel, brakeAngles)->Transform();
  caliper.SetLocalPosition(caliper.LocalRotation() * engine::Vector3Right * caliperOffset);
  caliper.SetLocalScale(place.hasFrontBrakes ? Body()->caliperSizeFront : Body()->caliperSizeBack);
  return wheel->Transform();
}

// All wheel models have the same size, so the scale of the tyre also applies to rim and brake. localPosition is the outer side of
// the tyre.
void VehicleVisuals::SetupWheel(Ref<Transform> wheel, Vector3 localPosition, float radius) {
  if (!wheel) return;
  wheel->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));
  wheel->SetLocalPosition(localPosition - collider->LocalPosition());

  // See BuildWheel for these objects.
  const auto& children = wheel->object->Children();
  if (children.empty()) return;
  SceneObject& spin = *children[0];
  const auto& rimAndTyre = spin.Children();
  if (rimAndTyre.size() < 2) return;  // there is nothing to measure
  const Ref<engine::MeshRenderer> tyre =
      rimAndTyre[1]->Get<engine::MeshRenderer>(engine::Scope::Descendants, engine::Inactive::Include);
  if (!tyre || !tyre->mesh || tyre->mesh->bounds.extents.x <= 0) return;
  const Vector3 scale(radius / tyre->mesh->bounds.extents.x);
  spin.Transform()->SetLocalScale(scale);
  const bool hasBrake = ShouldShowBrakes() && children.size() > 1;
  if (hasBrake) children[1]->Transform()->SetLocalScale(scale);
}

// ---- appearance

VehicleVisuals& VehicleVisuals::SetFrontWheelsAngle(float angle) {
  frontWheelAngle = angle;
  for (size_t i = 0; i < wheels.size(); ++i)
    if (wheels[i]) wheels[i]->SetLocalRotation(engine::Euler(0, i < 2 ? angle : 0, 0));
  return *this;
}
VehicleVisuals& VehicleVisuals::SetLockedVisuals() {
  Ref<Vehicle> vehicle = object->Get<Vehicle>();
  vehicle->SetLightsEnabled(false);
  vehicle->Materials()->SetMaterialToAllRenderers(ResourceDirectory::vehicleMaterial + "material_locked");
  return *this;
}

}  // namespace KovraEngine::Vehicles
