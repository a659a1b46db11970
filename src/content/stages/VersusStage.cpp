// The place where the cars of a versus race meet. On a wide screen the four cars stand side by side in the hall; on an upright one,
// the rivals are on the decks of a rack, one above the other. "Car1" is the player's place, "Car2" to "Car4" are the rivals'; each
// has a "Car" that drives in. Objects of the same names below "Landscape" are the places for a wide screen; the camera's places are
// below "Views".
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

// Heights of the decks, m. Cars that are seen from above need more room below the driver's plate.
constexpr float lowerDeck = 3.45f, upperDeck = 6.05f;
struct NamedPose {
  const char* name;
  Vector3 position;
  float yaw;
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

Ref<SceneObject> AddObjectAt(const NamedPose& pose, const Ref<SceneObject>& parent) {
  const Ref<SceneObject> object = SceneObject::Create(pose.name, parent);
  object->Transform()->SetLocalPosition(pose.position);
  object->Transform()->SetLocalEulerAngles({0, pose.yaw, 0});
  return object;
}

const ResourceMaker versusStage("GarageEnviros/VersusEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("VersusEnvironment");
  const Ref<SceneObject> stage = root.get();
  const Ref<Camera> camera = AddStage(stage, {.ceiling = 9});
  camera->depth = 1;  // drawn over the menus' camera
  for (const NamedPose& pose : upright) {
    const Ref<SceneObject> slot = AddObjectAt(pose, stage);
    SceneObject::Create("Car", slot);
    slot->Add<Animator>()->SetController("versusCar");
  }
  stage->Add<Animator>()->SetController("versusCamera");
  const Ref<SceneObject> landscape = SceneObject::Create("Landscape", stage), views = SceneObject::Create("Views", stage);
  for (const NamedPose& pose : sideBySide) AddObjectAt(pose, landscape);
  AddObjectAt({"Portrait", {0, 5.6f, -12.4f}, 0}, views);
  AddObjectAt({"Landscape", {0, 1.3f, -18.2f}, 0}, views);
  views->Child("Portrait")->Transform()->SetLocalEulerAngles({13.2f, 0, 0});
  views->Child("Landscape")->Transform()->SetLocalEulerAngles({-.8f, 0, 0});
  SceneObject::Create("Rack", stage)->Add<MeshRenderer>()->object->Add<CarRack>();
  return root;
});

}  // namespace
}  // namespace content
