// The scene behind the first screen of a new player: a car on a turning disc, in the dark until the lamps come on.
#include "content/tracks/Scheme.h"
#include "engine/core/Register.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "engine/storage/Resources.h"
#include "ui/training/TrainingIntroScreen.h"
#include "vehicle/assembly/VehicleBuilder.h"

using namespace engine;

namespace content {
namespace {

// Puts its car on the disc, and lights the place.
class IntroStage : public Component {
 public:
  // Looks up its children by name, so "Camera", "Floor", "Lamp" and "Disc" must match the names
  // given in the maker below.
  void AtCreation() override {
    sky = Material::Create("Sky"), floor = Material::Create("Polished Floor");
    object->Child("Camera")->Get<Skybox>()->material = sky.get();
    object->Child("Floor")->Get<MeshRenderer>()->SetSharedMaterial(floor.get());
    SetScheme(SchemeOf(Area::River, Hour::Showroom), *object->Child("Lamp")->Get<Light>(), *sky);
    for (float side : {1.f, -1.f}) {                   // and its image in the floor
      // Built once per pass, because the upright car and its image each need their own transform.
      // If a build fails, the loop ends, but the sky, floor and light are already set.
      Ref<KovraEngine::Vehicles::Vehicle> car = KovraEngine::Vehicles::VehicleBuilder::Build("Car=challenger1970");
      if (!car) return;
      car->object->SetParent(object->Child("Disc"), false);
      // A height scale of -1 mirrors the car through the disc's plane: a roof at 1.3 goes to -1.3,
      // while points at height 0 stay put, so the wheels of both cars meet. As children of the
      // disc, both turn together.
      car->object->Transform()->SetLocalScale({1, side, 1});
      if (side < 0) car->object->Child("Shadow")->SetActive(false);
    }
  }
 private:
  // Owned here, since the skybox and the floor's renderer are only handed the result of get().
  Owned<Material> sky, floor;
};
REGISTER(IntroStage);

const ResourceMaker stage("Backdrops/Backdrop_TrainingIntro", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("Backdrop_TrainingIntro");
  Ref<SceneObject> eye = SceneObject::Create("Camera", root.get()), floor = SceneObject::Create("Floor", root.get()),
                   disc = SceneObject::Create("Disc", root.get()), lamp = SceneObject::Create("Lamp", root.get());
  Ref<Camera> camera = eye->Add<Camera>();
  camera->fieldOfView = 24, eye->Add<Skybox>();
  // From 13 units away, the pitch of 3 degrees lowers the line of sight by about 0.68, so it
  // crosses the disc's axis at a height of about 0.82.
  eye->Transform()->SetLocalPosition({0, 1.5f, -13});
  eye->Transform()->SetLocalEulerAngles({3, 0, 0});
  lamp->Add<Light>();
  Ref<MeshRenderer> ground = floor->Add<MeshRenderer>();
  ground->mesh = SquareMesh(), ground->castsShadow = false;
  floor->Transform()->SetLocalEulerAngles({90, 0, 0});
  floor->Transform()->SetLocalScale(Vector3(900));
  disc->Transform()->SetLocalEulerAngles({0, 140, 0});
  disc->Add<Animator>()->SetController("introDisc");
  root->Add<IntroStage>();
  Ref<UI::TrainingIntro3DView> view = root->Add<UI::TrainingIntro3DView>();
  // Needs the camera and the disc's animator, so both are added before this.
  view->Connect(camera, disc->Get<Animator>());
  return root;
});

}  // namespace
}  // namespace content
