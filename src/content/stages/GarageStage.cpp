// The garage: the hall in which cars are chosen, and the workshop, with a place for each kind of part.
#include "content/pictures/SpriteTexture.h"
#include "content/stages/Stage.h"
#include "engine/core/Transform.h"
#include "engine/render/Renderer.h"
#include "engine/storage/ResourceMaker.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageViewManager.h"

using namespace engine;

namespace content {
namespace {

// The hall in which cars are chosen. CarSelectViewManager and OrbitCameraScene find its objects by their names.
const ResourceMaker carSelect("GarageEnviros/CarSelectEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CarSelect");
  const Ref<SceneObject> stage = root.get();
  AddStage(SceneObject::Create("CameraPivot", stage));  // the whole hall moves along with the camera
  SceneObject::Create("CameraPivotSpinCar", stage);
  SceneObject::Create("CarView", stage)->Add<GarageVehicleLoader>();
  AddSquare(stage, "CarNotDriveableIndicator")->object->Transform()->SetLocalScale(Vector3(.45f));
  stage->Add<CarSelectViewManager>();
  return root;
});

// The picture on the sign "CarNotDriveableIndicator"; CarSelectViewManager loads it.
const ResourceMaker notDriveable(
    "Textures/CarNotDriveable", [](const std::string&) { return SpriteTexture("icon/alert", 256, 256); });

// The place of a kind of part, and of the sign that points at the part. Places are given for the car's left side, and mirrored if
// the camera is on the right. x: to the right, y: up, z: towards the nose
struct PartPlace {
  DPart::ePartType type;
  // The sign points at the car's surface, where a ray from `position`, inside the car, exits in the direction `facing`.
  Vector3 position;  // m
  Vector3 facing;
  Vector3 visibleFrom{0};       // direction from which the part and its sign are visible; zero: from all
  Vector3 cameraDirection;      // direction from which the camera looks at the part
  bool isSignAbove = false;     // the sign stands above the part instead of hanging below it
  bool coversWholeCar = false;  // the camera keeps turning about the car instead of the part
};
constexpr PartPlace places[] = {
    {.type = DPart::ePartType::Paint,
        .position = {0, .3f, -.1f},
        .facing = {0, 1, 0},
        .cameraDirection = {-.55f, .3f, .85f},
        .isSignAbove = true,
        .coversWholeCar = true},
    {.type = DPart::ePartType::Decal,
        .position = {0, .3f, -.1f},
        .facing = {0, 1, 0},
        .cameraDirection = {-.7f, .3f, .7f},
        .isSignAbove = true,
        .coversWholeCar = true},
    {.type = DPart::ePartType::Front,
        .position = {0, .45f, .8f},
        .facing = {0, 0, 1},
        .visibleFrom = {-.3f, 0, 1},
        .cameraDirection = {-.45f, .18f, 1}},
    {.type = DPart::ePartType::Hood,
        .position = {0, 0, 1.2f},
        .facing = {0, 1, 0},
        .visibleFrom = {-.9f, 0, 1},
        .cameraDirection = {-.5f, .5f, 1},
        .isSignAbove = true},
    {.type = DPart::ePartType::Side,
        .position = {0, .25f, -.2f},
        .facing = {-1, 0, 0},
        .visibleFrom = {-1, 0, 0},
        .cameraDirection = {-1, .12f, .25f}},
    {.type = DPart::ePartType::Rear,
        .position = {0, .5f, -.8f},
        .facing = {0, 0, -1},
        .visibleFrom = {-.3f, 0, -1},
        .cameraDirection = {-.5f, .2f, -1}},
    {.type = DPart::ePartType::Wing,
        .position = {0, .4f, -1.8f},
        .facing = {0, 1, 0},
        .visibleFrom = {-.9f, 0, -1},
        .cameraDirection = {-.7f, .35f, -1},
        .isSignAbove = true},
    {.type = DPart::ePartType::Rim,
        .position = {0, .34f, 1.35f},
        .facing = {-1, 0, 0},
        .visibleFrom = {-1, 0, 0},
        .cameraDirection = {-1, .1f, .45f}},
};

void AddNode(const Ref<SceneObject>& nodes, const PartPlace& place) {
  const std::string name(EnumNames<DPart::ePartType>::Of(place.type));
  const Ref<GarageCarNode> node = SceneObject::Create(name, nodes)->Add<GarageCarNode>();
  node->object->Transform()->SetLocalPosition(place.position);
  node->object->Transform()->SetForward(place.facing);
  node->partType = place.type;
  node->alphaDirection = Normalized(place.visibleFrom);
  node->touchFocusDirection = Normalized(place.cameraDirection);
  node->handleIsUp = place.isSignAbove;
  node->targetOnFocus = !place.coversWholeCar;
}

// The workshop, where GarageViewManager turns the camera by its parent.
const ResourceMaker workshop("GarageEnviros/ShowroomEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("Showroom");
  const Ref<SceneObject> stage = root.get();
  AddStage(stage)->object->SetParent(SceneObject::Create("CameraPivot", stage));
  const Ref<SceneObject> nodes = SceneObject::Create("NodePointsContainer", stage);
  for (const PartPlace& place : places) AddNode(nodes, place);
  stage->Add<GarageViewManager>();
  return root;
});

}  // namespace
}  // namespace content
