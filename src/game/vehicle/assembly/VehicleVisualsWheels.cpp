// The wheels of a car: models, positions and sizes.
#include "game/data/sheets/cars/tyre.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleAssetManager.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Ref, engine::SceneObject, engine::Transform, engine::Vector3;

namespace KovraEngine::Vehicles {

// ---- model paths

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

// ---- building

// Returns the rotation in degrees for a model of a wheel or brake. The axle is the model's y axis; it is turned into the car's x
// axis, so that the outer face points away from the car.
static Vector3 WheelModelAngles(bool isLeft) { return {0, 0, isLeft ? 90 : -90}; }

static void Hide(Ref<SceneObject> model) {
  if (!model) return;
  for (Ref<engine::Renderer> renderer : model->All<engine::Renderer>(engine::Scope::Descendants, engine::Inactive::Include))
    renderer->SetEnabled(false);
}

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
  for (size_t i = 0; i < WheelNames.size(); ++i) {
    const bool isLeft = i % 2 == 0, isFront = i < 2;
    wheels.push_back(BuildWheel(WheelNames[i], {.isLeft = isLeft, .hasFrontBrakes = isFront}, models));
  }
  object->Get<Vehicle>()->WheelTransforms = wheels;
  BuildCosmeticWheels(models);
}

// Builds the wheels of additional axles, which can have models of their own.
void VehicleVisuals::BuildCosmeticWheels(const WheelModels& models) {
  Vehicle& vehicle = *object->Get<Vehicle>();
  bool isFirstAxle = true;
  for (Ref<CosmeticWheel> axle : vehicle.m_CosmeticWheels) {
    WheelModels axleModels = models;
    if (axle) {
      axleModels.rim = axle->rimOverride.Get(models.rim);
      axleModels.tyre = axle->tyreOverride.Get(models.tyre);
      axleModels.hidesRim = axle->rimOverride.hidden;
      axleModels.hidesTyre = axle->tyreOverride.hidden;
    }
    for (const bool isLeft : {true, false}) {
      const std::string name = "Wheel_C" + std::to_string(cosmeticWheels.size());
      const Ref<Transform> wheel = BuildWheel(name, {.isLeft = isLeft, .hasFrontBrakes = isFirstAxle}, axleModels);
      cosmeticWheels.push_back({.transform = wheel});
      vehicle.CosmeticWheels.push_back(wheel);
    }
    isFirstAxle = false;
  }
}

// Builds a wheel from "spin", which contains the rim and the tyre, and the brake with its caliper, which don't rotate.
Ref<Transform> VehicleVisuals::BuildWheel(const std::string& name, WheelPlace place, const WheelModels& models) {
  const Ref<SceneObject> wheel = SceneObject::Create(name, collider->object);
  const Ref<SceneObject> spin = SceneObject::Create("spin", wheel);
  const Vector3 angles = WheelModelAngles(place.isLeft);
  const Ref<SceneObject> rim = AddWheelModel(models.rim, spin, angles);
  const Ref<SceneObject> tyre = AddWheelModel(models.tyre, spin, angles);
  if (models.hidesRim) Hide(rim);
  if (models.hidesTyre) Hide(tyre);
  AddBrake(wheel, place, models);
  return wheel->Transform();
}

void VehicleVisuals::AddBrake(Ref<SceneObject> wheel, WheelPlace place, const WheelModels& models) {
  const float mirrorAngle = place.isLeft ? 0 : 180;  // keeps the caliper on the same side of the axle for left and right wheels
  const float brakeAngle = place.hasFrontBrakes ? Body()->frontBrakeAngle : Body()->backBrakeAngle;
  const Vector3 angles = WheelModelAngles(place.isLeft) + Vector3(mirrorAngle + brakeAngle, 0, 0);
  AddWheelModel(models.brake, wheel, angles);

  const Ref<SceneObject> caliper = AddWheelModel(models.caliper, wheel, angles);
  if (!caliper) return;                     // drum brakes have no caliper
  constexpr float distanceFromAxle = .19f;  // m
  Transform& transform = *caliper->Transform();
  transform.SetLocalPosition(transform.LocalRotation() * engine::Vector3Right * distanceFromAxle);
  transform.SetLocalScale(place.hasFrontBrakes ? Body()->caliperSizeFront : Body()->caliperSizeBack);
}

// Adds a copy of the model to the parent. Returns null without a model.
Ref<SceneObject> VehicleVisuals::AddWheelModel(Ref<SceneObject> model, Ref<SceneObject> parent, Vector3 angles) {
  if (!model) return nullptr;
  Ref<SceneObject> copy = model->Copy();
  copy->name = model->name;
  VehicleAssetManager::Register(*copy, model);
  AttachTo(*copy, parent)->SetLocalEulerAngles(angles);
  return copy;
}

// ---- placing

// Returns the radius of the tyre's model in m; 0 without a tyre. The wheel may belong to a copied car, so the tyre is found by the
// order in which BuildWheel creates it: after the rim.
static float RadiusOfTyreModel(const SceneObject& spin) {
  const auto& rimAndTyre = spin.Children();
  if (rimAndTyre.size() < 2) return 0;
  const Ref<engine::MeshRenderer> tyre =
      rimAndTyre[1]->Get<engine::MeshRenderer>(engine::Scope::Descendants, engine::Inactive::Include);
  return tyre && tyre->mesh ? tyre->mesh->bounds.extents.x : 0;
}

// Sets the wheel's position and size. positionInCar: middle of the wheel, in the car's space; radius: m.
void VehicleVisuals::SetupWheel(Ref<Transform> wheel, Vector3 positionInCar, float radius) {
  if (!wheel) return;
  wheel->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));
  wheel->SetLocalPosition(positionInCar - collider->LocalPosition());

  // Rims and brakes are modelled to fit the tyres, so they are scaled like them. The caliper's size is set by the car's sheet.
  const auto& spinAndBrake = wheel->object->Children();
  const float modelRadius = spinAndBrake.empty() ? 0 : RadiusOfTyreModel(*spinAndBrake[0]);
  if (modelRadius <= 0) return;
  const Vector3 scale(radius / modelRadius);
  spinAndBrake[0]->Transform()->SetLocalScale(scale);
  const bool hasBrake = ShouldShowBrakes() && spinAndBrake.size() > 1;
  if (hasBrake) spinAndBrake[1]->Transform()->SetLocalScale(scale);
}

}  // namespace KovraEngine::Vehicles
