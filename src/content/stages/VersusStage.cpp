// The hall in which the cars of a versus race meet. On a wide screen, the four cars stand side by side. On an upright one, the
// rivals' cars are one above the other: on the floor, and on the two decks of a rack. VersusEnvironmentManager finds all places by
// their names.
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

// ---- places. Positions are in m: x to the right, y up, z away from the camera.

struct Place {
  const char* name;
  Vector3 position;
  float yaw = 0;    // degrees, clockwise from above
  float pitch = 0;  // degrees, downwards
};

Ref<SceneObject> AddPlace(const Ref<SceneObject>& parent, const Place& place) {
  const Ref<SceneObject> object = SceneObject::Create(place.name, parent);
  object->Transform()->SetLocalPosition(place.position);
  object->Transform()->SetLocalEulerAngles({place.pitch, place.yaw, 0});
  return object;
}

// Heights of the decks. Below each car is a card with its driver's name. The camera looks down on the lowest car, so the card above
// it needs a higher gap.
constexpr float lowerDeck = 3.45f, upperDeck = 6.05f;

constexpr Place carsOnUprightScreen[] = {
    {"Car1", {0, 0, 40}, 140},  // the player's car, hidden far behind the rack: the interface shows a picture of it instead
    {"Car2", {.5f, upperDeck, 0}, 136},
    {"Car3", {.5f, lowerDeck, 0}, 136},
    {"Car4", {.5f, 0, 0}, 136},
};
constexpr Place carsOnWideScreen[] = {
    {"Car1", {-5.15f, 0, 0}, 145},
    {"Car2", {-1.76f, 0, 0}, 155},
    {"Car3", {1.62f, 0, 0}, 165},
    {"Car4", {4.82f, 0, 0}, 177},
};
constexpr Place cameras[] = {
    {.name = "Portrait", .position = {0, 5.6f, -12.4f}, .pitch = 13.2f},
    {.name = "Landscape", .position = {0, 1.3f, -18.2f}, .pitch = -.8f},
};

// ---- the rack

// Two decks on four posts, with a line of light along their edges. Only an upright screen has room for it.
class CarRack : public Component {
 public:
  void AtCreation() override {
    mesh = Owned<Mesh>(new Mesh);
    Build(*mesh);
    object->Get<MeshRenderer>()->mesh = mesh.get();
    Show(IsPortrait());
    ResponsiveOrientationTrigger::OnChanged.Add<&CarRack::Show>(this);
  }

 private:
  static void Build(Mesh& mesh);
  void Show(bool isPortrait) { object->Get<MeshRenderer>()->SetEnabled(isPortrait); }

  Owned<Mesh> mesh;  // owned by the component, since templates can't store meshes
};
REGISTER(CarRack);

void CarRack::Build(Mesh& mesh) {
  constexpr float length = 26;  // m from side to side, so that cars can drive in
  const Brush post{0x2A323C}, floor{0x39434F, Surface::Ribbed}, light{0xFFDA00, Surface::Glow};
  MeshBuilder builder(mesh);
  for (float deck : {lowerDeck, upperDeck}) {
    builder.Box({0, deck - .16f, 0}, {length, .16f, 3}, post, floor);
    builder.Box({0, deck - .1f, -1.52f}, {length, .035f, .03f}, light);
  }
  for (float x : {-3.2f, 3.2f})
    for (float z : {-1.3f, 1.3f}) builder.Box({x, 0, z}, {.16f, upperDeck + 1, .16f}, post);
  mesh.Changed();
}

// ---- the hall

const ResourceMaker versusStage("GarageEnviros/VersusEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("VersusEnvironment");
  const Ref<SceneObject> stage = root.get();
  AddStage(stage, {.ceiling = 9})->depth = 1;  // drawn over the menus' camera
  stage->Add<Animator>()->SetController("versusCamera");

  for (const Place& place : carsOnUprightScreen) {
    const Ref<SceneObject> car = AddPlace(stage, place);
    SceneObject::Create("Car", car);  // parent of the car; "versusCar" moves it when the car drives in
    car->Add<Animator>()->SetController("versusCar");
  }

  // These objects only mark places: those of the cars on a wide screen, and those of the camera.
  const Ref<SceneObject> landscape = SceneObject::Create("Landscape", stage);
  for (const Place& place : carsOnWideScreen) AddPlace(landscape, place);
  const Ref<SceneObject> views = SceneObject::Create("Views", stage);
  for (const Place& place : cameras) AddPlace(views, place);

  const Ref<SceneObject> rack = SceneObject::Create("Rack", stage);
  rack->Add<MeshRenderer>();
  rack->Add<CarRack>();
  return root;
});

}  // namespace
}  // namespace content
