// The place where the cars of a versus race meet. On a wide screen, the four cars stand side by side in the hall. On an upright
// one, the rivals' cars are one above the other: on the floor, and on the two decks of a rack. The code of this screen finds the
// objects by their names:
//   Car1                       place of the player's car; on an upright screen far behind the rack, since the interface shows a
//                              picture of the car instead
//   Car2 to Car4               places of the rivals' cars
//   Car1/Car to Car4/Car       parents of the cars; the animation versusCar moves them when the cars drive in
//   Landscape/Car1 to Car4     the places on a wide screen
//   Views/Portrait, Landscape  places of the camera
#include "content/stages/Stage.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/animation/Animator.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/storage/ResourceMaker.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

namespace content {
namespace {

// Heights of the decks, m. Below each car is a card with its driver's name. The camera looks down on the lowest car, so the card
// above it needs a higher gap.
constexpr float lowerDeck = 3.45f, upperDeck = 6.05f;
struct NamedPose {
  const char* name;
  Vector3 position;
  float yaw;        // degrees
  float pitch = 0;  // degrees
};
constexpr NamedPose upright[] = {
    {"Car1", {0, 0, 40}, 140}, {"Car2", {.5f, upperDeck, 0}, 136}, {"Car3", {.5f, lowerDeck, 0}, 136}, {"Car4", {.5f, 0, 0}, 136}};
constexpr NamedPose sideBySide[] = {
    {"Car1", {-5.15f, 0, 0}, 145}, {"Car2", {-1.76f, 0, 0}, 155}, {"Car3", {1.62f, 0, 0}, 165}, {"Car4", {4.82f, 0, 0}, 177}};

// Two decks on four posts, with a line of light along their edges. Only an upright screen has room for it.
class CarRack : public Component {
 public:
  void AtCreation() override {
    mesh = Owned<Mesh>(new Mesh);
    MeshBuilder builder(*mesh);
    const Brush steel{0x2A323C, Surface::Plain}, grid{0x39434F, Surface::Ribbed}, light{0xFFDA00, Surface::Glow};
    for (float level : {lowerDeck, upperDeck}) {  // long enough for a car to drive in
      builder.Box({0, level - .16f, 0}, {26, .16f, 3}, steel, grid);
      builder.Box({0, level - .1f, -1.52f}, {26, .035f, .03f}, light);
    }
    for (float x : {-3.2f, 3.2f})
      for (float z : {-1.3f, 1.3f}) builder.Box({x, 0, z}, {.16f, upperDeck + 1, .16f}, steel);
    mesh->Changed();
    object->Get<MeshRenderer>()->mesh = mesh.get();
    Show(IsPortrait());
    ResponsiveOrientationTrigger::OnChanged.Add<&CarRack::Show>(this);
  }

 private:
  void Show(bool isPortrait) { object->Get<MeshRenderer>()->SetEnabled(isPortrait); }
  Owned<Mesh> mesh;
};
REGISTER(CarRack);

Ref<SceneObject> AddPlace(const NamedPose& pose, const Ref<SceneObject>& parent) {
  const Ref<SceneObject> object = SceneObject::Create(pose.name, parent);
  object->Transform()->SetLocalPosition(pose.position);
  object->Transform()->SetLocalEulerAngles({pose.pitch, pose.yaw, 0});
  return object;
}

const ResourceMaker versusStage("GarageEnviros/VersusEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("VersusEnvironment");
  const Ref<SceneObject> stage = root.get();
  const Ref<Camera> camera = AddStage(stage, {.ceiling = 9});
  camera->depth = 1;  // drawn over the menus' camera
  for (const NamedPose& pose : upright) {
    const Ref<SceneObject> place = AddPlace(pose, stage);
    SceneObject::Create("Car", place);
    place->Add<Animator>()->SetController("versusCar");
  }
  stage->Add<Animator>()->SetController("versusCamera");
  const Ref<SceneObject> landscape = SceneObject::Create("Landscape", stage), views = SceneObject::Create("Views", stage);
  for (const NamedPose& pose : sideBySide) AddPlace(pose, landscape);
  AddPlace({.name = "Portrait", .position = {0, 5.6f, -12.4f}, .yaw = 0, .pitch = 13.2f}, views);
  AddPlace({.name = "Landscape", .position = {0, 1.3f, -18.2f}, .yaw = 0, .pitch = -.8f}, views);
  const Ref<SceneObject> rack = SceneObject::Create("Rack", stage);
  rack->Add<MeshRenderer>();
  rack->Add<CarRack>();
  return root;
});

}  // namespace
}  // namespace content
