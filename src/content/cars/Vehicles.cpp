// Vehicle templates with the measures of each car. PartModels.cpp makes the models that are put on them.
#include <map>
#include "content/cars/CarMeshes.h"
#include "content/cars/ModelPieces.h"
#include "content/cars/Tanks.h"
#include "content/cars/VehicleShapes.h"
#include "content/race/TankTurrets.h"
#include "content/tracks/TankerEnd.h"
#include "engine/core/Static.h"
#include "engine/core/Text.h"
#include "engine/render/Projector.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/effects/FxJetstream.h"
#include "game/vehicle/assembly/TankWheels.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/assembly/VehicleShadow.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using namespace KovraEngine::Vehicles;

namespace content {

// ---- from a car's shape to its template
// The shape (Car) has its origin between the axles. The template has it at the car's turning centre, nearer to the front axle.

// Returns z of the wheelbase's middle in the template.
static float WheelbaseMiddleZ(const Car& car) {
  const float wheelbase = car.wheels[Car::FrontLeft].center.z - car.wheels[Car::RearLeft].center.z;
  const float turnCenter = VehicleData().turnCenterZ;  // distance from the front axle, as a share of the wheelbase
  return (turnCenter - .5f) * wheelbase;
}

// Returns a marker's position in the template.
static Vector3 PositionOf(const Marker& marker, const Car& car) { return marker.position + Vector3(0, 0, WheelbaseMiddleZ(car)); }

// Returns z of the middle of the car's length in the template.
static float CarMiddleZ(const Car& car) { return WheelbaseMiddleZ(car) + car.centerZ; }

// ---- measures

// Returns the data of an axle between the front and the rear one. Equal axles share it. wheelbaseFraction: 0 at the front axle, 1
// at the rear one
static CosmeticWheel* SharedAxle(float wheelbaseFraction, float radius) {
  static Static<std::map<std::pair<float, float>, Owned<CosmeticWheel>>> axles;
  Owned<CosmeticWheel>& axle = axles[{wheelbaseFraction, radius}];
  if (axle) return axle.get();
  axle = Owned<CosmeticWheel>(new CosmeticWheel);
  axle->fixedPosition = true;
  axle->fixedRadius = true;
  axle->grounded = true;
  axle->normalizedPosition = wheelbaseFraction;
  axle->radius = radius;
  return axle.get();
}

static void SetWheels(Vehicle& vehicle, const Car& car) {
  const Wheel& frontLeft = car.wheels[Car::FrontLeft];
  const Wheel& frontRight = car.wheels[Car::FrontRight];
  const Wheel& rearLeft = car.wheels[Car::RearLeft];
  const Wheel& rearRight = car.wheels[Car::RearRight];
  VehicleData& data = vehicle.Data;
  data.wheelDistanceZ = frontLeft.center.z - rearLeft.center.z;
  data.wheelDistanceX = 2 * frontRight.center.x;
  data.wheelDistanceRearOffset = rearRight.center.x - frontRight.center.x;
  data.wheelRadius = frontLeft.radius;
  data.rearWheelScale = rearLeft.radius / frontLeft.radius;
  // Further axles have two wheels each; the left one is enough.
  for (size_t i = Car::FurtherWheels; i < car.wheels.size(); i += 2) {
    const Wheel& wheel = car.wheels[i];
    const float wheelbaseFraction = (frontLeft.center.z - wheel.center.z) / data.wheelDistanceZ;
    vehicle.m_CosmeticWheels.push_back(SharedAxle(wheelbaseFraction, wheel.radius));
  }
}

static void SetCollisionBox(VehicleData& data, const Car& car) {
  const float middleZ = CarMiddleZ(car);
  const float front = middleZ + car.length / 2;
  const float rear = middleZ - car.length / 2;
  const float right = car.width / 2;
  data.collisionCorners = {Vector3(-right, 0, front), Vector3(right, 0, front), Vector3(right, 0, rear), Vector3(-right, 0, rear)};
  data.collisionRoof = {0, car.height, middleZ};
}

// Sets where wings that fit any car stand, and how high.
static void SetWingPlace(VehicleData& data, const Car& car) {
  for (const Marker& marker : car.markers) {
    if (!marker.name.starts_with("wingLeg")) continue;
    const size_t side = marker.name.ends_with('R') ? 1 : 0;
    const Vector3 position = PositionOf(marker, car);
    data.wingLegPositions[side] = position;
    const bool isOnRoof = position.y > car.height * .9f;
    if (isOnRoof) data.wingHeight = wingHeightOnRoof;
  }
}

// ---- the air shell, which glows round a fast car

// Adds the shell to its holder, where FxJetstream finds it by its component and by the name "outline".
static void AddAirShell(SceneObject& holder, const Car& car, Vector3 offset) {
  const Ref<SceneObject> shell = SceneObject::Create("outline", &holder);
  const Ref<MeshRenderer> renderer = shell->Add<MeshRenderer>();
  renderer->mesh = KeepMesh(shell, MakeAirShell(car, offset));
  renderer->castsShadow = false;
  holder.Add<FxJetstreamMeta>();
}

// The air shell for vehicles without one (see CarEffects.cpp). The shape of the supra suits most cars.
static const ResourceMaker anyAirShell("Vehicle/FX/jetstreamMeta", [](const std::string& path) {
  Owned<SceneObject> holder = SceneObject::CreateTemplate(BaseName(path));
  const Car& car = ShapeAt(ShapePath("supra"));
  const float nose = car.centerZ + car.length / 2;
  const Vector3 origin(0, .25f, nose - .5f);  // position of the holder, relative to the car: low, just behind the nose
  AddAirShell(*holder, car, -origin);
  return holder;
});

// ---- tanks

static Ref<TankTread> AddTread(SceneObject& wheels, const CarPiece& track, float z) {
  Owned<Mesh> mesh(new Mesh);
  AppendPiece(*mesh, track, glm::translate(Matrix4(1), Vector3(0, 0, z)));
  const Ref<MeshRenderer> renderer = AddPiece(wheels, "track", std::move(mesh));
  renderer->SetSharedMaterial(Resources::Load<Material>("Vehicle/Material/material_track"));
  renderer->object->tag = VehicleMaterials::IGNORE_MATERIAL_TAG;
  const Ref<TankTread> tread = renderer->object->Add<TankTread>();
  tread->treadRenderer = renderer;
  return tread;
}

static const ResourceMaker tankWheels("Vehicle/TankWheels", [](const std::string& path) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(BaseName(path));
  const Ref<TankWheels> wheels = object->Add<TankWheels>();
  const Car tank = MakeTank("");  // all tanks have the same tracks
  wheels->leftTread = AddTread(*object, tank.tracks.at(0), WheelbaseMiddleZ(tank));
  wheels->rightTread = AddTread(*object, tank.tracks.at(1), WheelbaseMiddleZ(tank));
  return object;
});

static void AddTurrets(SceneObject& root, const Car& car) {
  for (const Marker& marker : car.markers)
    if (marker.name == "turret") AddTankTurrets(root, PositionOf(marker, car));
}

// ---- any vehicle

static Owned<SceneObject> MakeVehicle(const std::string& path) {
  const std::string id = BaseName(path);
  if (!Data_Cars::car().Item(id).Get()) throw std::invalid_argument("unknown car: " + id);
  const Car& car = ShapeAt(ShapePath(id));
  Owned<SceneObject> root = SceneObject::CreateTemplate(id);
  const Ref<Vehicle> vehicle = root->Add<Vehicle>();
  vehicle->m_CarDataId = id;
  root->Add<VehicleVisuals>();
  if (IsTank(id)) vehicle->m_WheelsControllerOverride = Resources::Load<CarWheelsController>("Vehicle/TankWheels");
  SetWheels(*vehicle, car);
  SetCollisionBox(vehicle->Data, car);
  SetWingPlace(vehicle->Data, car);
  AddTurrets(*root, car);

  const Vector3 toTemplate(0, 0, WheelbaseMiddleZ(car));
  if (id == "truckTanker") AddTankerBlast(*root, /*carOrigin=*/toTemplate);
  AddAirShell(*SceneObject::Create("jetstream", root.get()), car, toTemplate);
  AddSoftShadow(*root, {car.width, car.length}, CarMiddleZ(car))->object->Add<VehicleShadow>();
  return root;
}

static const ResourceMaker vehicles("Vehicle/Prefab/*", &MakeVehicle,
    ResourceMaker::From<BuiltCar>([](const std::string& path) { return ShapePath(BaseName(path)); }));

}  // namespace content
