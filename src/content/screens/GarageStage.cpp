// The garage: the hall in which cars are chosen, and the workshop behind it, with a place for each kind of part.
#include "content/pictures/Painted.h"
#include "content/screens/Stage.h"
#include "engine/core/Transform.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "engine/storage/Resources.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageViewManager.h"

using namespace engine;

namespace content {
namespace {

const ResourceMaker carSelect("GarageEnviros/CarSelectEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CarSelect");
  const Ref<SceneObject> all = root.get(), hall = SceneObject::Create("CameraPivot", all);
  AddStage(hall);  // moves with the camera
  SceneObject::Create("CarView", all)->Add<GarageVehicleLoader>();
  SceneObject::Create("CameraPivotSpinCar", all);
  const Ref<SceneObject> sign = SceneObject::Create("CarNotDriveableIndicator", all);
  sign->Transform()->SetLocalScale(Vector3(.45f));
  const Ref<MeshRenderer> picture = sign->Add<MeshRenderer>();
  picture->mesh = SquareMesh();
  picture->castsShadow = false;
  all->Add<CarSelectViewManager>();
  return root;
});

const ResourceMaker notDriveable("Textures/CarNotDriveable", [](const std::string&) { return Painted("icon/alert", 256, 256); });

// The place of a kind of part. at: the part, from the middle of the car on the floor; outwards: the direction in which it faces;
// seenFrom: direction from which the part and its sign are visible, zero for all; camera: direction from which the camera looks at
// it; isUp: the sign stands on a handle above the part instead of hanging below. All places are on the left; they move to the right
// with the camera.
struct Place {
  DPart::ePartType type;
  Vector3 at, outwards, seenFrom, camera;
  bool isUp;
};
constexpr Place places[] = {{DPart::ePartType::Paint, {0, .3f, -.1f}, {0, 1, 0}, {0, 0, 0}, {-.55f, .3f, .85f}, true},
    {DPart::ePartType::Decal, {0, .3f, -.1f}, {0, 1, 0}, {0, 0, 0}, {-.7f, .3f, .7f}, true},
    {DPart::ePartType::Front, {0, .45f, .8f}, {0, 0, 1}, {-.3f, 0, 1}, {-.45f, .18f, 1}, false},
    {DPart::ePartType::Hood, {0, 0, 1.2f}, {0, 1, 0}, {-.9f, 0, 1}, {-.5f, .5f, 1}, true},
    {DPart::ePartType::Side, {0, .25f, -.2f}, {-1, 0, 0}, {-1, 0, 0}, {-1, .12f, .25f}, false},
    {DPart::ePartType::Rear, {0, .5f, -.8f}, {0, 0, -1}, {-.3f, 0, -1}, {-.5f, .2f, -1}, false},
    {DPart::ePartType::Wing, {0, .4f, -1.8f}, {0, 1, 0}, {-.9f, 0, -1}, {-.7f, .35f, -1}, true},
    {DPart::ePartType::Rim, {0, .34f, 1.35f}, {-1, 0, 0}, {-1, 0, 0}, {-1, .1f, .45f}, false}};

const ResourceMaker showroom("GarageEnviros/ShowroomEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("Showroom");
  const Ref<SceneObject> all = root.get(), nodes = SceneObject::Create("NodePointsContainer", all);
  const Ref<Camera> camera = AddStage(all);
  camera->object->SetParent(SceneObject::Create("CameraPivot", all));
  for (const Place& place : places) {
    const Ref<GarageCarNode> node =
        SceneObject::Create(std::string(EnumNames<DPart::ePartType>::Of(place.type)), nodes)->Add<GarageCarNode>();
    node->object->Transform()->SetLocalPosition(place.at);
    node->object->Transform()->SetForward(place.outwards);
    node->partType = place.type;
    node->handleIsUp = place.isUp;
    // Paint and decals cover the whole car.
    node->targetOnFocus = place.type != DPart::ePartType::Paint && place.type != DPart::ePartType::Decal;
    node->alphaDirection = Normalized(place.seenFrom);
    node->touchFocusDirection = Normalized(place.camera);
  }
  all->Add<GarageViewManager>();
  return root;
});

}  // namespace
}  // namespace content
