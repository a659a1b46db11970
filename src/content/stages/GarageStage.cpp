// The garage: the hall in which cars are chosen, and the workshop behind it, with a place for each kind of part.
#include "content/pictures/SpriteTexture.h"
#include "content/stages/Stage.h"
#include "engine/core/Transform.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "engine/storage/ResourceMaker.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageViewManager.h"

using namespace engine;

namespace content {
namespace {

// CarSelectViewManager and OrbitCameraScene find these objects by their names.
const ResourceMaker carSelect("GarageEnviros/CarSelectEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CarSelect");
  const Ref<SceneObject> stage = root.get(), hall = SceneObject::Create("CameraPivot", stage);
  AddStage(hall);  // moves with the camera
  SceneObject::Create("CarView", stage)->Add<GarageVehicleLoader>();
  SceneObject::Create("CameraPivotSpinCar", stage);
  const Ref<SceneObject> sign = SceneObject::Create("CarNotDriveableIndicator", stage);
  sign->Transform()->SetLocalScale(Vector3(.45f));
  const Ref<MeshRenderer> renderer = sign->Add<MeshRenderer>();
  renderer->mesh = SquareMesh();
  renderer->castsShadow = false;
  stage->Add<CarSelectViewManager>();
  return root;
});

// The picture on the sign "CarNotDriveableIndicator"; CarSelectViewManager loads it.
const ResourceMaker notDriveable(
    "Textures/CarNotDriveable", [](const std::string&) { return SpriteTexture("icon/alert", 256, 256); });

// The place of a kind of part, and of the sign that points at it. Signs are on the car's left, or on its right if the camera is
// there. x: to the right, y: up, z: towards the nose
struct PartPlace {
  DPart::ePartType type;
  Vector3 position;          // a point inside the car; the sign points at the surface that lies from here in the direction `facing`
  Vector3 facing;            // direction in which the part faces
  Vector3 visibleFrom{0};    // direction from which the part and its sign are visible; zero: from all
  Vector3 cameraDirection;   // direction from which the camera looks at the part
  bool isSignAbove = false;  // the sign stands above the part instead of hanging below it
};
constexpr PartPlace places[] = {
    {.type = DPart::ePartType::Paint,
        .position = {0, .3f, -.1f},
        .facing = {0, 1, 0},
        .cameraDirection = {-.55f, .3f, .85f},
        .isSignAbove = true},
    {.type = DPart::ePartType::Decal,
        .position = {0, .3f, -.1f},
        .facing = {0, 1, 0},
        .cameraDirection = {-.7f, .3f, .7f},
        .isSignAbove = true},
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

const ResourceMaker showroom("GarageEnviros/ShowroomEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("Showroom");
  const Ref<SceneObject> stage = root.get(), nodes = SceneObject::Create("NodePointsContainer", stage);
  const Ref<Camera> camera = AddStage(stage);
  camera->object->SetParent(SceneObject::Create("CameraPivot", stage));
  for (const PartPlace& partPlace : places) {
    const Ref<GarageCarNode> node =
        SceneObject::Create(std::string(EnumNames<DPart::ePartType>::Of(partPlace.type)), nodes)->Add<GarageCarNode>();
    node->object->Transform()->SetLocalPosition(partPlace.position);
    node->object->Transform()->SetForward(partPlace.facing);
    node->partType = partPlace.type;
    node->handleIsUp = partPlace.isSignAbove;
    // Paint and decals cover the whole car, so the camera doesn't turn about a single part.
    node->targetOnFocus = partPlace.type != DPart::ePartType::Paint && partPlace.type != DPart::ePartType::Decal;
    node->alphaDirection = Normalized(partPlace.visibleFrom);
    node->touchFocusDirection = Normalized(partPlace.cameraDirection);
  }
  stage->Add<GarageViewManager>();
  return root;
});

}  // namespace
}  // namespace content
