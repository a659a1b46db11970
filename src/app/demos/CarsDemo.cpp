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
static float Begin(const std::string& choice) {
  const std::vector<std::string> ids =
      Norv::Extensions::Split(choice.empty() ? "mini,impala,vipersrt,yambo,skylineR34,gt40,challenger1970" : choice, ',');
  const float count = float(ids.size());
  for (size_t i = 0; i < ids.size(); ++i)
    for (float scaleY : {1.f, -1.f}) {
      Ref<Vehicle> car = VehicleBuilder::Build(ids[i].find('=') == std::string::npos ? "Car=" + ids[i] : ids[i]);
      if (!car) throw std::invalid_argument("unknown car: " + ids[i]);
      car->Visuals()->SetStyledFrontWheelsAngle(KovraEngine::Vehicles::WheelPose::Right);
      const float offset = float(i) - (count - 1) / 2;
      car->object->Transform()->SetPositionAndRotation({offset * 2.7f, 0, std::abs(offset) * .7f}, Euler(0, 150, 0));
      car->object->Transform()->SetLocalScale({1, scaleY, 1});
      if (scaleY < 0) car->object->Child("Shadow")->SetActive(false);
    }
  const Ref<Camera> camera = DemoStage(content::Hour::Showroom, DemoStage::Floor::Polished).camera;
  camera->fieldOfView = std::max(2.7f * count, 7.f);
  camera->object->Transform()->SetPosition({0, 1.9f, -22});
  camera->object->Transform()->LookAt({0, .45f, 0});
  return .1f;
}

// Shows a car through one of its rig's cameras.
static const Demo singleCar(
    "car", "one car from one side; car:gtx@front, or side, rear, race, wheel", [](const std::string& choice) {
      const size_t separator = choice.find('@');
      const std::string id = separator == 0 || choice.empty() ? "gtx" : choice.substr(0, separator);
      const std::string cameraName = separator == choice.npos ? "front" : choice.substr(separator + 1);
      const Ref<Vehicle> car = VehicleBuilder::Build("Car=" + id);
      if (!car) throw std::invalid_argument("unknown car: " + id);
      DemoStage(content::Hour::Showroom, DemoStage::Floor::Solid).camera->SetEnabled(false);
      const Ref<VehicleCameras> rig = SceneObject::Create("Cameras")->Add<VehicleCameras>();
      const auto addCamera = [&](const char* name, Vector3 position, Vector3 rotation) {
        rig->m_CameraSetups.push_back({.Name = name, .Position = position, .Rotation = rotation});
      };
      addCamera("front", {2.6f, 1.3f, 5}, {8, 207, 0});
      addCamera("side", {6, 1.1f, 0}, {5, 270, 0});
      addCamera("rear", {-2.6f, 1.5f, -5}, {10, 27, 0});
      addCamera("race", {0, 3.4f, -7.5f}, {21, 0, 0});
      addCamera("wheel", {2.2f, .5f, 2.4f}, {3, 235, 0});
      const auto setup = std::ranges::find(rig->m_CameraSetups, cameraName, &VehicleCameras::CameraSetup::Name);
      if (setup == rig->m_CameraSetups.end()) throw std::invalid_argument("unknown camera position: " + cameraName);
      rig->SetTargetVehicle(car);
      rig->SetActiveCameraSetup(int(setup - rig->m_CameraSetups.begin()));
      rig->Camera()->fieldOfView = 38;
      rig->Camera()->SetEnabled(true);
      return .1f;
    });

static const Demo cars("cars", "cars with their parts; cars:gtx,civic chooses them", &Begin);
