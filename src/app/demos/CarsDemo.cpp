// Two demos of cars:
//   ./play --demo cars                 several cars as in the garage; cars:gtx,civic,agera chooses them
//   ./play --demo car:gtx@front        one car from one side
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "engine/core/Core.h"
#include "engine/core/Split.h"
#include "engine/render/Camera.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleCameras.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using namespace engine;
using namespace KovraEngine::Vehicles;

namespace {

// description: an id such as "gtx", or a look such as "Car=gtx;Paint=paint_gloss_redatomic"
Ref<Vehicle> BuildCar(const std::string& description) {
  const bool isId = description.find('=') == std::string::npos;
  const std::string look = isId ? "Car=" + description : description;
  // VehicleBuilder replaces unknown cars by random ones.
  if (!VehicleDescriptor(look, SafeMode::Off).CarData()) throw std::invalid_argument("unknown car: " + description);
  return VehicleBuilder::Build(look);
}

// ---- several cars. The camera looks towards +z.

// Adds a car to the row, with its front towards the camera. place: 0 for the middle of the row, 1 for the next car to the right
Ref<Vehicle> AddToRow(const std::string& description, float place) {
  constexpr float distance = 2.7f;  // m from car to car
  constexpr float setback = .7f;    // m by which each car stands further back than its neighbour towards the middle
  constexpr float heading = 150;    // degrees; 180 would show the cars exactly from ahead
  const Ref<Vehicle> car = BuildCar(description);
  car->Visuals()->SetStyledFrontWheelsAngle(WheelPose::Right);
  car->object->Transform()->SetPositionAndRotation({place * distance, 0, std::abs(place) * setback}, Euler(0, heading, 0));
  return car;
}

PictureAfter ShowCars(const std::string& choice) {
  const std::vector<std::string> descriptions =
      engine::Split(choice.empty() ? "mini,impala,vipersrt,yambo,skylineR34,gt40,challenger1970" : choice, ',');
  const float count = float(descriptions.size());
  for (size_t i = 0; i < descriptions.size(); ++i) {
    const float place = float(i) - (count - 1) / 2;
    AddToRow(descriptions[i], place);
    // A mirrored copy below the polished floor looks like a reflection.
    const Ref<Vehicle> reflection = AddToRow(descriptions[i], place);
    reflection->object->Transform()->SetLocalScale({1, -1, 1});
    reflection->object->Child("Shadow")->SetActive(false);
  }

  const Ref<Camera> camera = DemoStage(content::Hour::Showroom, DemoStage::Floor::Polished).camera;
  constexpr float degreesPerCar = 2.7f, minFieldOfView = 7;
  camera->fieldOfView = std::max(degreesPerCar * count, minFieldOfView);
  camera->object->Transform()->SetPosition({0, 1.9f, -22});
  camera->object->Transform()->LookAt({0, .45f, 0});
  return PictureAfter{.1f};
}

const Demo cars("cars", "cars with their parts; cars:gtx,civic chooses them", &ShowCars);

// ---- one car

// Cameras around a car at the origin, which points towards +z. x is to its right.
const std::vector<VehicleCameras::CameraSetup> cameraSetups = {
    {.Name = "front", .Position = {2.6f, 1.3f, 5}, .Rotation = {8, 207, 0}},
    {.Name = "side", .Position = {6, 1.1f, 0}, .Rotation = {5, 270, 0}},
    {.Name = "rear", .Position = {-2.6f, 1.5f, -5}, .Rotation = {10, 27, 0}},
    {.Name = "race", .Position = {0, 3.4f, -7.5f}, .Rotation = {21, 0, 0}},
    {.Name = "wheel", .Position = {2.2f, .5f, 2.4f}, .Rotation = {3, 235, 0}},
};

PictureAfter ShowCar(const std::string& choice) {
  const auto [description, cameraName] = SplitChoice(choice, "gtx", "front");
  const auto setup = std::ranges::find(cameraSetups, cameraName, &VehicleCameras::CameraSetup::Name);
  if (setup == cameraSetups.end()) throw std::invalid_argument("unknown camera position: " + cameraName);
  const Ref<Vehicle> car = BuildCar(description);
  const DemoStage stage;
  stage.camera->SetEnabled(false);  // the rig has a camera of its own

  const Ref<VehicleCameras> rig = SceneObject::Create("Cameras")->Add<VehicleCameras>();
  rig->m_CameraSetups = {*setup};
  rig->SetTargetVehicle(car);
  rig->SetActiveCameraSetup(0);
  rig->Camera()->fieldOfView = 38;
  rig->Camera()->SetEnabled(true);
  return PictureAfter{.1f};
}

const Demo singleCar("car", "one car from one side; car:gtx@front, or side, rear, race, wheel", &ShowCar);

}  // namespace
