// The stage for new cars: a polished floor in the dark, and one strong light.
#include "content/tracks/Scheme.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "engine/storage/Resources.h"
#include "ui/garage/CarRevealManager.h"

using namespace engine;

namespace content {
namespace {

class RevealLight : public Component {
 public:
  void AtCreation() override {
    sky = Material::Create("Sky"), floor = Material::Create("Polished Floor");
    object->Child("Camera")->Get<Skybox>()->material = sky.get();
    object->Child("Floor")->Get<MeshRenderer>()->SetSharedMaterial(floor.get());
    SetScheme(SchemeOf(Area::River, Hour::Showroom), *object->Child("Lamp")->Get<Light>(), *sky);
  }
 private:
  Owned<Material> sky, floor;
};
REGISTER(RevealLight);

const ResourceMaker stage("GarageEnviros/CarRevealEnvironment", [](const std::string&) {
  auto root = SceneObject::CreateTemplate("CarReveal");
  const Ref<SceneObject> all = root.get(), eye = SceneObject::Create("Camera", all), floor = SceneObject::Create("Floor", all);
  const Ref<Camera> camera = eye->Add<Camera>();
  camera->depth = 1;                                   // over the menus' own
  eye->Add<Skybox>();
  SceneObject::Create("Lamp", all)->Add<Light>();
  const Ref<MeshRenderer> ground = floor->Add<MeshRenderer>();
  ground->mesh = SquareMesh(), ground->castsShadow = false;
  floor->Transform()->SetLocalEulerAngles({90, 0, 0});
  floor->Transform()->SetLocalScale(Vector3(900));
  all->Add<RevealLight>();
  all->Add<UI::Garage::CarRevealManager>()->Connect(camera, SceneObject::Create("Place", all));
  return root;
});

}  // namespace
}  // namespace content
