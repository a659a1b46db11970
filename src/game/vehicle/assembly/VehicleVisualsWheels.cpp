// The wheels of a car: models, positions and sizes.
#include "core/extensions/SceneExtensions.h"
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
  // i: 0 for the left wheel of the first axle, 1 for the right one, and so on. Cosmetic axles are counted from 0 again, so the
  // first of them has front brakes, too.
  const auto build = [&](const std::string& name, size_t i, const WheelModels& wheelModels) {
    return BuildWheel(name, {.isLeft = i % 2 == 0, .hasFrontBrakes = i < 2}, wheelModels);
  };
  for (size_t i = 0; i < WheelNames.size(); ++i) wheels.push_back(build(WheelNames[i], i, models));
  const auto& cosmeticAxles = vehicle.m_CosmeticWheels;
  for (size_t i = 0; i < cosmeticAxles.size() * 2; ++i) {
    const Ref<CosmeticWheel> axle = cosmeticAxles[i / 2];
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
Ref<SceneObject> VehicleVisuals::AddWheelModel(Ref<SceneObject> model, Ref<SceneObject> parent, Vector3 angles) {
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

// The wheel consists of "spin", which contains the rim and the tyre, and of the brake and its caliper, which don't rotate. The axle
// is the y axis in the models, so they are turned by 90 degrees, with the outer face away from the car.
Ref<Transform> VehicleVisuals::BuildWheel(const std::string& name, WheelPlace place, const WheelModels& models) {
  Ref<SceneObject> wheel = SceneObject::Create(name, collider->object), spin = SceneObject::Create("spin", wheel);
  const Vector3 angles(0, 0, place.isLeft ? 90 : -90);
  const Ref<SceneObject> rim = AddWheelModel(models.rim, spin, angles);
  const Ref<SceneObject> tyre = AddWheelModel(models.tyre, spin, angles);
  if (models.hidesRim) Hide(rim);
  if (models.hidesTyre) Hide(tyre);

  // Turns the brake so that the caliper is on the same side of the axle for left and right wheels.
  const float sideAngle = place.isLeft ? 0 : 180;
  const float brakeAngle = place.hasFrontBrakes ? Body()->frontBrakeAngle : Body()->backBrakeAngle;
  const Vector3 brakeAngles = angles + Vector3(sideAngle + brakeAngle, 0, 0);
  AddWheelModel(models.brake, wheel, brakeAngles);
  if (Body()->usesDrumBrake || !models.caliper) return wheel->Transform();
  constexpr float caliperOffset = .19f;  // m from the axle
  Transform& caliper = *AddWheelModel(models.caliper, wheel, brakeAngles)->Transform();
  caliper.SetLocalPosition(caliper.LocalRotation() * engine::Vector3Right * caliperOffset);
  caliper.SetLocalScale(place.hasFrontBrakes ? Body()->caliperSizeFront : Body()->caliperSizeBack);
  return wheel->Transform();
}

// Sets the wheel's position and size. positionInCar: middle of the wheel, in the car's space; radius: m. All wheel models have the
// same size, so the scale of the tyre also applies to rim and brake. The caliper's size is set by the car's sheet.
void VehicleVisuals::SetupWheel(Ref<Transform> wheel, Vector3 positionInCar, float radius) {
  if (!wheel) return;
  wheel->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));
  wheel->SetLocalPosition(positionInCar - collider->LocalPosition());

  // The wheel may belong to a copied car, so its objects are found by the order in which BuildWheel creates them: "spin", with the
  // rim and the tyre, and then the brake.
  const auto& children = wheel->object->Children();
  if (children.empty()) return;
  SceneObject& spin = *children[0];
  const auto& rimAndTyre = spin.Children();
  if (rimAndTyre.size() < 2) return;  // without a tyre, there is nothing to measure
  const Ref<engine::MeshRenderer> tyre =
      rimAndTyre[1]->Get<engine::MeshRenderer>(engine::Scope::Descendants, engine::Inactive::Include);
  if (!tyre || !tyre->mesh || tyre->mesh->bounds.extents.x <= 0) return;
  const Vector3 scale(radius / tyre->mesh->bounds.extents.x);
  spin.Transform()->SetLocalScale(scale);
  const bool hasBrake = ShouldShowBrakes() && children.size() > 1;
  if (hasBrake) children[1]->Transform()->SetLocalScale(scale);
}

}  // namespace KovraEngine::Vehicles
