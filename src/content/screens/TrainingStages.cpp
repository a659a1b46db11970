// The scenes behind the screens of the training: a car on a polished floor. First it turns on a disc, then it slides in.
#include "content/tracks/Scheme.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "engine/storage/Resources.h"
#include "data/sheets/cars/car.h"
#include "ui/training/TrainingStage.h"
#include "vehicle/assembly/VehicleBuilder.h"

using namespace engine;

namespace content {
namespace {

// Puts its car on the disc, and lights the place.
class StageSetter : public Component {
 public:
  // Has the form that VehicleBuilder::Build takes, such as "Car=challenger1970". It must be set
  // before AtCreation runs, which builds from it.
  std::string car;                                     // its look
  void Declare(Declaration& d) override { Component::Declare(d); FIELD(car); }
  void AtCreation() override {
    sky = Material::Create("Sky"), floor = Material::Create("Polished Floor");
    object->Child("Camera")->Get<Skybox>()->material = sky.get();
    object->Child("Floor")->Get<MeshRenderer>()->SetSharedMaterial(floor.get());
    SetScheme(SchemeOf(Area::River, Hour::Showroom), *object->Child("Lamp")->Get<Light>(), *sky);
    for (float side : {1.f, -1.f}) {                   // and its image in the floor
      // The local variable hides the field of the same name, hence this->car. A failed build ends
      // the loop and leaves the disc without the remaining cars.
      Ref<KovraEngine::Vehicles::Vehicle> car = KovraEngine::Vehicles::VehicleBuilder::Build(this->car);
      if (!car) return;
      car->object->SetParent(object->Child("Place/Disc"), false);
      // The second pass flips the car upside down through height 0, where the floor lies, so the
      // image hangs directly below the car.
      car->object->Transform()->SetLocalScale({1, side, 1});
      if (side < 0) car->object->Child("Shadow")->SetActive(false);
    }
  }
 private:
  Owned<Material> sky, floor;
};
REGISTER(StageSetter);

// Builds the objects that both stages share. View must offer Connect with a camera and an
// animator; the caller receives ownership of the root.
template <class View> static Owned<SceneObject> MakeStage(const std::string& car, const char* animator, Vector3 eyeAt, float turn) {
  auto root = SceneObject::CreateTemplate("Stage");
  Ref<SceneObject> eye = SceneObject::Create("Camera", root.get()), floor = SceneObject::Create("Floor", root.get()),
                   place = SceneObject::Create("Place", root.get()), disc = SceneObject::Create("Disc", place), lamp = SceneObject::Create("Lamp", root.get());
  Ref<Camera> camera = eye->Add<Camera>();
  camera->fieldOfView = 24, eye->Add<Skybox>();
  eye->Transform()->SetLocalPosition(eyeAt);
  eye->Transform()->SetLocalEulerAngles({3, 0, 0});
  lamp->Add<Light>();
  Ref<MeshRenderer> ground = floor->Add<MeshRenderer>();
  ground->mesh = SquareMesh(), ground->castsShadow = false;
  floor->Transform()->SetLocalEulerAngles({90, 0, 0});
  floor->Transform()->SetLocalScale(Vector3(900));
  // The fixed turn sits on the parent, so the animator moves the disc within axes that are already
  // turned, and needn't know the angle.
  place->Transform()->SetLocalEulerAngles({0, turn, 0});
  disc->Add<Animator>()->SetController(animator);
  // Assigned once Add has returned, so this relies on AtCreation running later than Add.
  root->Add<StageSetter>()->car = car;
  root->Add<View>()->Connect(camera, disc->Get<Animator>());
  return root;
}

const ResourceMaker intro("Backdrops/Backdrop_TrainingIntro", [](const std::string&) {
  return MakeStage<UI::TrainingIntro3DView>("Car=challenger1970", "introDisc", {0, 1.5f, -13}, 140);
});
const ResourceMaker list("GarageEnviros/Backdrops/Backdrop_TrainingScreen", [](const std::string&) {
  // The camera stands 2.5 units farther back than in the intro and 0.2 higher. At the same pitch,
  // its line of sight crosses the centre at about 0.89 instead of 0.82.
  return MakeStage<UI::TrainingBackdropEnvironment>(Data_Cars::car().charger1970()->defaultParts, "trainingCar", {0, 1.7f, -15.5f}, 140);
});

}  // namespace
}  // namespace content
