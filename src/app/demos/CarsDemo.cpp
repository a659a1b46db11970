// Cars as in the garage: ./play --demo cars, or cars:gtx,civic,agera for others.
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Core.h"
#include "engine/render/Camera.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleCameras.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleCameras;

// Places the cars in a row on a polished floor, each with a mirrored copy below it.
static PictureAfter ShowCars(const std::string& choice) {
  constexpr float spacing = 2.7f;  // m from car to car
  constexpr float bend = .7f;      // how much further back each car stands than its inner neighbour, in m
  const std::vector<std::string> ids =
      Norv::Extensions::Split(choice.empty() ? "mini,impala,vipersrt,yambo,skylineR34,gt40,challenger1970" : choice, ',');
  const float count = float(ids.size());
  for (size_t i = 0; i < ids.size(); ++i)
    for (float scaleY : {1.f, -1.f}) {                                   // the car, then its mirrored copy
      const bool isDescription = ids[i].find('=') != std::string::npos;  // such as Car=gtx;Paint=paint_gloss_redatomic
      Ref<Vehicle> car = VehicleBuilder::Build(isDescription ? ids[i] : "Car=" + ids[i]);
      if (!car) throw std::invalid_argument("unknown car: " + ids[i]);
      car->Visuals()->SetStyledFrontWheelsAngle(KovraEngine::Vehicles::WheelPose::Right);
      const float offset = float(i) - (count - 1) / 2;
      car->object->Transform()->SetPositionAndRotation({offset * spacing, 0, std::abs(offset) * bend}, Euler(0, 150, 0));
      car->object->Transform()->SetLocalScale({1, scaleY, 1});
      if (scaleY < 0) car->object->Child("Shadow")->SetActive(false);
    }
  const Ref<Camera> camera = DemoStage(content::Hour::Showroom, DemoStage::Floor::Polished).camera;
  constexpr float degreesPerCar = 2.7f, minFieldOfView = 7;
  camera->fieldOfView = std::max(degreesPerCar * count, minFieldOfView);
  camera->object->Transform()->SetPosition({0, 1.9f, -22});
  camera->object->Transform()->LookAt({0, .45f, 0});
  return PictureAfter{.1f};
}
static const Demo cars("cars", "cars with their parts; cars:gtx,civic chooses them", &ShowCars);

// Shows a car through one of its rig's cameras.
static const Demo singleCar(
    "car", "one car from one side; car:gtx@front, or side, rear, race, wheel", [](const std::string& choice) {
      const auto [id, cameraName] = SplitChoice(choice, "gtx", "front");
      const Ref<Vehicle> car = VehicleBuilder::Build("Car=" + id);
      if (!car) throw std::invalid_argument("unknown car: " + id);
      const DemoStage stage(content::Hour::Showroom, DemoStage::Floor::Solid);
      stage.camera->SetEnabled(false);  // the rig has cameras of its own
      const Ref<VehicleCameras> rig = SceneObject::Create("Cameras")->Add<VehicleCameras>();
      rig->m_CameraSetups = {
          {.Name = "front", .Position = {2.6f, 1.3f, 5}, .Rotation = {8, 207, 0}},
          {.Name = "side", .Position = {6, 1.1f, 0}, .Rotation = {5, 270, 0}},
          {.Name = "rear", .Position = {-2.6f, 1.5f, -5}, .Rotation = {10, 27, 0}},
          {.Name = "race", .Position = {0, 3.4f, -7.5f}, .Rotation = {21, 0, 0}},
          {.Name = "wheel", .Position = {2.2f, .5f, 2.4f}, .Rotation = {3, 235, 0}},
      };
      const auto setup = std::ranges::find(rig->m_CameraSetups, cameraName, &VehicleCameras::CameraSetup::Name);
      if (setup == rig->m_CameraSetups.end()) throw std::invalid_argument("unknown camera position: " + cameraName);
      rig->SetTargetVehicle(car);
      rig->SetActiveCameraSetup(int(setup - rig->m_CameraSetups.begin()));
      rig->Camera()->fieldOfView = 38;
      rig->Camera()->SetEnabled(true);
      return PictureAfter{.1f};
    });
