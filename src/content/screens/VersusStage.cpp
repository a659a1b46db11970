// The place where the cars of a versus race meet. On a wide screen the four cars stand side by side in the hall; on an upright one,
// the rivals are on the decks of a rack, one above the other. "Car1" is the player's place, "Car2" to "Car4" are the rivals'; each
// has a "Car" that drives in. Objects of the same names below "Landscape" are the places for a wide screen; the camera's places are
// below "Views".
#include "content/screens/Stage.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/animation/Animator.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

namespace content {
namespace {

constexpr float lowerDeck = 3.45f, upperDeck = 6.05f;  // m; cars that are seen from above need more room below the driver's plate
struct ParkedCar {
  const char* name;
  Vector3 at;
  float yaw;
};
constexpr ParkedCar upright[] = {
    {"Car1", {0, 0, 40}, 140}, {"Car2", {.5f, upperDeck, 0}, 136}, {"Car3", {.5f, lowerDeck, 0}, 136}, {"Car4", {.5f, 0, 0}, 136}};
constexpr ParkedCar sideBySide[] = {
    {"Car1", {-5.15f, 0, 0}, 145}, {"Car2", {-1.76f, 0, 0}, 155}, {"Car3", {1.62f, 0, 0}, 165}, {"Car4", {4.82f, 0, 0}, 177}};

// Two decks on four posts, with a line of light along their edges. Only an upright screen has room for it.
class CarRack : public Component {
 public:
  void AtCreation() override {
    mesh = Owned<Mesh>(new Mesh);
    MeshBuilder build(*mesh);
    const Brush steel{0x2A323C, Surface::Plain}, grid{0x39434F, Surface::Ribbed}, light{0xFFDA00, Surface::Glow};
    for (float level : {lowerDeck, upperDeck}) {  // long enough for a car to drive in
      build.Box({0, level - .16f, 0}, {26, .16f, 3}, steel, grid);
      build.Box({0, level - .1f, -1.52f}, {26, .035f, .03f}, light);
    }
    for (float x : {-3.2f, 3.2f})
      for (float z : {-1.3f, 1.3f}) build.Box({x, 0, z}, {.16f, upperDeck + 1, .16f}, steel);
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

Ref<SceneObject> Put(const ParkedCar& place, const Ref<SceneObject>& below) {
  const Ref<SceneObject> made = SceneObject::Create(place.name, below);
  made->Transform()->SetLocalPosition(place.at);
  made->Transform()->SetLocalEulerAngles({0, place.yaw, 0});
  return made;
}

const ResourceMaker versusStage("GarageEnviros/VersusEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("VersusEnvironment");
  const Ref<SceneObject> all = root.get();
  const Ref<Camera> camera = AddStage(all, false, 9);
  camera->depth = 1;  // drawn over the menus' camera
  for (const ParkedCar& place : upright) {
    const Ref<SceneObject> slot = Put(place, all);
    SceneObject::Create("Car", slot);
    slot->Add<Animator>()->SetController("versusCar");
  }
  all->Add<Animator>()->SetController("versusCamera");
  const Ref<SceneObject> landscape = SceneObject::Create("Landscape", all), views = SceneObject::Create("Views", all);
  for (const ParkedCar& place : sideBySide) Put(place, landscape);
  Put({"Portrait", {0, 5.6f, -12.4f}, 0}, views);
  Put({"Landscape", {0, 1.3f, -18.2f}, 0}, views);
  views->Child("Portrait")->Transform()->SetLocalEulerAngles({13.2f, 0, 0});
  views->Child("Landscape")->Transform()->SetLocalEulerAngles({-.8f, 0, 0});
  SceneObject::Create("Rack", all)->Add<MeshRenderer>()->object->Add<CarRack>();
  return root;
});

}  // namespace
}  // namespace content
