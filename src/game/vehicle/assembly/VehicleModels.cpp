/*
 * Turns a car's parts into models in the scene: it works out where each model is stored, copies
 * loaded models into the car, and places and scales them. WheelModelPaths names the wheel models,
 * BuildWheels makes the wheels from the loaded ones, and SetupTransforms then gives them position
 * and size. Body parts first wait as inactive copies in their slot's pending field, while wing and
 * hood setup work on the slot's active one. The wheel lists are also copied to the Vehicle, so
 * both sides have to be filled and cleared together.
 */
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

std::string VehicleVisuals::ModelPath(Row<DPart> part, Row<DCar> body) {
  // An empty path means that there is no model to load.
  if (!part || part->IsNonePart || engine::ToLower(part->en).ends_with("none")) return "";
  // Wings and hoods that differ only in their paint, which follows "#", share a model.
  const bool sharesModel = part->partType == Type::Wing || part->partType == Type::Hood;
  // The id "hood_stock#paint_pattern_carbon" gives "model_hood_stock". Without "#", find returns
  // npos and substr keeps the whole id.
  const std::string model = "model_" + (sharesModel ? part->id.substr(0, part->id.find('#')) : part->id);
  switch (part->partType) {
    case Type::Tyre:
    case Type::None: return ResourceDirectory::vehicleTyres + model;
    case Type::Wing: return ResourceDirectory::vehicleWings + model;
    case Type::Rim: return ResourceDirectory::vehicleRims + model;
    // Other parts are modelled for one car, so their folder is named after the body's id.
    default: return ResourceDirectory::vehicleModel + (body ? body->id : "") + "/" + model;
  }
}

// All classic cars have whitewall tyres, whatever the sheet says.
static Row<DPart> TyreOf(const DCar& car) { return car.carType == eCarType::Classic ? Data_Cars::tyre().tyre07() : car.tyre; }

bool VehicleVisuals::ShouldShowBrakes() const { return hasBrakes && object->Get<Vehicle>()->Allows(&DQuality::discBrakes); }

// The order is rim, tyre, brake, caliper. All four are empty if neither rim nor tyre has changed.
// If one of them has, both are returned, because a wheel is built from the two together.
std::array<std::string, 4> VehicleVisuals::WheelModelPaths() const {
  if (!IsPartDirty(Type::Tyre) && !IsPartDirty(Type::Rim)) return {};
  std::array<std::string, 4> paths{GetPartAssetPath(GetPart(Type::Rim)), GetPartAssetPath(TyreOf(*Body()))};
  if (!ShouldShowBrakes()) return paths;
  if (Body()->usesDrumBrake) paths[2] = ResourceDirectory::vehicleDrumBrakes + "model_drumBrake";
  else {
    paths[2] = ResourceDirectory::vehicleDiscBrakes + "model_discBrake";
    paths[3] = ResourceDirectory::vehicleDiscBrakes + "model_discBrake_caliper";
  }
  return paths;
}

// ---- body parts

static Ref<Transform> AttachTo(SceneObject& object, Ref<SceneObject> parent) {
  // The local pose is overwritten completely, so nothing of the object's earlier position,
  // rotation or scale remains.
  object.SetParent(parent, engine::KeptPose::Local);
  Ref<Transform> transform = object.Transform();
  transform->SetLocalPosition(engine::Vector3Zero);
  transform->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));
  transform->SetLocalScale(engine::Vector3One);
  return transform;
}

// Puts an inactive copy of the model into the slot as pending, so it isn't visible yet. Without a
// model, the slot stays as it was. For a hood with its own paint, a piece called "cover[paint]"
// becomes "cover[paintHood]", which keeps it apart from pieces that use the car's paint. The 7 in
// the replacement is the length of "[paint]".
void VehicleVisuals::InstantiateModel(Type type, Object model, Ref<Transform> parent, const std::string& name) {
  if (!model) return engine::LogInfo("[VehicleVisuals] Failed to load asset: " + GetPartAssetPath(GetPart(type)), object);
  Ref<SceneObject> copy = model->Copy();
  copy->name = name.empty() ? model->name : name;
  copy->SetActive(false);
  SlotOf(type).pending = AttachTo(*copy, parent->object);
  // The id of a part with its own paint contains "#". Its painted pieces get a marker of their own.
  if (GetPart(type)->id.find('#') != std::string::npos)
    for (Ref<Transform> part : copy->All<Transform>(engine::Scope::Descendants, engine::Inactive::Include))
      if (const size_t markerStart = part->object->name.find("[paint]"); markerStart != std::string::npos)
        part->object->name.replace(markerStart, 7, "[paint" + std::string(engine::EnumNames<Type>::Of(type)) + "]");
  VehicleAssetManager::Register(*copy, model);
}

void VehicleVisuals::SetupTransforms() {
  Vehicle& vehicle = *object->Get<Vehicle>();
  vehicle.TransformBody = body;
  vehicle.TransformCollider = collider;
  if (!body) return engine::LogError("[VehicleVisuals] Vehicle has no body transform.", object);
  // This comes before the wheels, because SetupWheel subtracts the collider's position from
  // theirs.
  vehicle.UpdateColliderPosition();
  // Wheels 2 and 3 are the rear ones. With a wheelRadius of .3 and a rearWheelScale of 1.1, they
  // get a radius of .33.
  for (size_t i = 0; i < wheels.size(); ++i)
    SetupWheel(wheels[i], vehicle.LocalWheelPositions()[i], vehicle.Data.wheelRadius * (i > 1 ? vehicle.Data.rearWheelScale : 1));
  for (size_t i = 0; i < cosmeticWheels.size(); ++i) {
    // x, y and z are the position, w is the radius.
    const engine::Vector4 positionAndRadius = vehicle.CosmeticWheelPositions().at(i);
    SetupWheel(cosmeticWheels[i].transform, Vector3(positionAndRadius), positionAndRadius.w);
    cosmeticWheels[i].radius = positionAndRadius.w;
    // Two wheels share an entry: wheels 0 and 1 use entry 0, wheels 2 and 3 use entry 1.
    cosmeticWheels[i].data = vehicle.m_CosmeticWheels[i / 2];
  }
  // SetupWheel has reset the wheels' rotation, so the steering angle must be applied again.
  SetFrontWheelsAngle(frontWheelAngle);
  SetupWing();
  SetupDoors();
}

// In races, doors and many hoods come loose in crashes. Elsewhere they are fixed.
void VehicleVisuals::SetupDoors() {
  const Ref<Vehicle> vehicle = object->Get<Vehicle>();
  const bool canSwing = vehicle->IsForRace() && vehicle->Allows(&DQuality::smashWindowsDoors);
  auto setup = [&](Ref<FxDoor> door, DCar::eDoorType type) {
    door->SetVehicle(vehicle);
    door->SetupDoor(type);
  };
  // The body's doors only need this when the body itself has changed. The hood below is handled on
  // each call.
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

// Wings made for this car keep their modelled position. Universal ones are attached to the car's wing mounts.
void VehicleVisuals::SetupWing() {
  Ref<Transform> wing = SlotOf(Type::Wing).active;
  if (!wing) return;
  // Clears the pose from an earlier setup, so that a wing made for this car ends up exactly where
  // it was modelled.
  AttachTo(*wing->object, wing->object->Parent());
  // With low shadow resolution, its shadow would flicker on the boot.
  if (const Ref<SceneObject> shadow = wing->object->Child("shadowShape")) shadow->SetActive(engine::Quality().level > 2);
  if (GetPart(Type::Wing)->id.find(Body()->id) != std::string::npos) return;
  const VehicleData& data = object->Get<Vehicle>()->Data;
  // The wing is placed midway between its two mounts: with x at -.5 and .5, it is centred at 0.
  const Vector3 mountCentre = (data.wingLegPositions[0] + data.wingLegPositions[1]) / 2.f;
  // The mounts are given relative to the car, but the wing's position is relative to the body. The
  // matrix goes from car to world, then from world to body.
  const engine::Matrix4 toBody = glm::inverse(body->LocalToWorld()) * object->Transform()->LocalToWorld();
  wing->SetLocalPosition(Vector3(toBody * engine::Vector4(mountCentre, 1)));
  wing->SetLocalEulerAngles({data.wingAngle, 0, 0});
  wing->SetLocalScale({1, data.wingHeight, 1});
}

// ---- wheels

void VehicleVisuals::DestroyWheels() {
  // Also empties the vehicle's lists, which would otherwise still refer to destroyed wheels.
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

// Adds to the wheel lists without clearing them, so DestroyWheels has to run before wheels are
// built again.
void VehicleVisuals::BuildWheels(const WheelModels& models) {
  if (!GetPart(Type::Rim)) return;
  Vehicle& vehicle = *object->Get<Vehicle>();
  for (int i = 0; i < 4; ++i) wheels.push_back(BuildWheel(WheelNames[size_t(i)], i, models));
  for (int i = 0; i < int(vehicle.m_CosmeticWheels.size()) * 2; ++i) {
    Ref<CosmeticWheel> axle = vehicle.m_CosmeticWheels[size_t(i) / 2];
    // Each axle starts with a fresh copy of the car's models, so an override on one axle doesn't
    // carry over to the next.
    WheelModels axleModels = models;
    if (axle) {
      axleModels.rim = axle->rimOverride.Get(models.rim);
      axleModels.tyre = axle->tyreOverride.Get(models.tyre);
      axleModels.hidesRim = axle->rimOverride.hidden;
      axleModels.hidesTyre = axle->tyreOverride.hidden;
    }
    // The index starts at 0 again, so the first cosmetic axle gets the front brake angle and
    // caliper size, and later axles get the rear ones.
    cosmeticWheels.push_back({BuildWheel("Wheel_C" + std::to_string(i), i, axleModels)});
  }
  vehicle.WheelTransforms = wheels;
  for (CosmeticWheelBind& wheel : cosmeticWheels) vehicle.CosmeticWheels.push_back(wheel.transform);
}

// Returns the copy, or null without a model.
static Ref<SceneObject> AddModel(Ref<SceneObject> model, Ref<SceneObject> parent, Vector3 angles) {
  if (!model) return nullptr;
  Ref<SceneObject> copy = model->Copy();
  copy->name = model->name;
  VehicleAssetManager::Register(*copy, model);
  AttachTo(*copy, parent)->SetLocalEulerAngles(angles);
  return copy;
}
// Only turns off the renderers. The objects must stay, because SetupWheel expects both rim and
// tyre and measures the tyre's mesh even if it is hidden.
static void Hide(Ref<SceneObject> model) {
  if (!model) return;
  for (Ref<engine::Renderer> renderer : model->All<engine::Renderer>(engine::Scope::Descendants, engine::Inactive::Include))
    renderer->SetEnabled(false);
}

// The models' axles are along the y axis. Wheels with an even index are on the left.
Ref<Transform> VehicleVisuals::BuildWheel(const std::string& name, int index, const WheelModels& models) {
  Ref<SceneObject> wheel = SceneObject::Create(name, collider->object), spin = SceneObject::Create("spin", wheel);
  // Turns the model's y axis sideways, in opposite directions left and right, so that the same
  // model faces outwards on both sides.
  const Vector3 angles(0, 0, index % 2 ? -90 : 90);
  // The rim must be added before the tyre, since SetupWheel takes the second child of "spin" as
  // the tyre.
  const Ref<SceneObject> rim = AddModel(models.rim, spin, angles), tyre = AddModel(models.tyre, spin, angles);
  if (models.hidesRim) Hide(rim);
  if (models.hidesTyre) Hide(tyre);
  const bool isFront = index < 2;
  // With a brake angle of 30, a left brake is rotated by (30, 0, 90) and a right one by (210, 0,
  // -90).
  const float sideAngle = index % 2 ? 180 : 0, brakeAngle = isFront ? Body()->frontBrakeAngle : Body()->backBrakeAngle;
  const Vector3 brakeAngles = angles + Vector3(sideAngle + brakeAngle, 0, 0);
  // The brake is a child of the wheel, not of "spin": it turns with the steering but doesn't roll.
  AddModel(models.brake, wheel, brakeAngles);
  if (Body()->usesDrumBrake || !models.caliper) return wheel->Transform();
  Transform& caliper = *AddModel(models.caliper, wheel, brakeAngles)->Transform();
  // Moves the caliper away from the axle along its own rotated x axis, so its place on the disc
  // follows the brake angle.
  caliper.SetLocalPosition(caliper.LocalRotation() * engine::Vector3Right * caliperOffset);
  caliper.SetLocalScale(isFront ? Body()->caliperSizeFront : Body()->caliperSizeBack);
  return wheel->Transform();
}

// All wheel models have the same size, so the scale of the tyre also applies to rim and brake. localPosition is the outer side of
// the tyre.
void VehicleVisuals::SetupWheel(Ref<Transform> wheel, Vector3 localPosition, float radius) {
  if (!wheel) return;
  wheel->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));
  wheel->SetLocalPosition(localPosition - collider->LocalPosition());
  // See BuildWheel: the wheel's children are the rotating part, with rim and tyre, and the brake.
  const auto& children = wheel->object->Children();
  if (children.empty()) return;
  Transform& spin = *children[0]->Transform();
  if (spin.object->Children().size() < 2) return;  // without rim or tyre, there is nothing to measure
  // A tyre model can consist of several objects. The first mesh found stands for the size of the
  // whole tyre.
  const Ref<engine::MeshRenderer> tyre =
      spin.object->Children()[1]->Get<engine::MeshRenderer>(engine::Scope::Descendants, engine::Inactive::Include);
  // Also prevents a division by zero below.
  if (!tyre || !tyre->mesh || tyre->mesh->bounds.extents.x <= 0) return;
  // Extents are half of the size, so they compare directly with a radius: a radius of .33 and an
  // extent of .3 give a scale of 1.1.
  const Vector3 scale(radius / tyre->mesh->bounds.extents.x);
  spin.SetLocalScale(scale);
  if (ShouldShowBrakes() && children.size() > 1) children[1]->Transform()->SetLocalScale(scale);
}

// ---- appearance

VehicleVisuals& VehicleVisuals::SetFrontWheelsAngle(float angle) {
  // Stored so that SetupTransforms can restore the angle after placing the wheels. Only wheels 0
  // and 1 steer; the cosmetic wheels are left alone.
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
