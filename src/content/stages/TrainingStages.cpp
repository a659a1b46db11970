// The scenes behind the screens of the training: a car on a polished floor. On the first screen it turns on a disc, on the other it
// slides in.
#include "content/stages/Stage.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/storage/ResourceMaker.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/cameras/CameraLook.h"
#include "game/race/cameras/NarrowScreenView.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "ui/training/TrainingStage.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

namespace content {
namespace {

// Puts a car on the disc, and its reflection below the floor.
class CarOnDisc : public Component {
 public:
  std::string parts;  // the car's parts, as in DCar::defaultParts
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(parts);
  }
  void AtCreation() override { StartRoutine(LoadCar()); }

 private:
  Routine LoadCar() {
    // The models are loaded in the background, while the screen is dark.
    Routine models = VehicleBuilder::LoadModels({KovraEngine::Vehicles::VehicleDescriptor(parts)});
    co_await models;
    if (!AddCar()) co_return;
    const Ref<Vehicle> reflection = AddCar();  // a second car, upside down below the floor
    reflection->object->Transform()->SetLocalScale({1, -1, 1});
    reflection->object->Child("Shadow")->SetActive(false);
  }

  Ref<Vehicle> AddCar() {
    const Ref<Vehicle> car = VehicleBuilder::Build(parts);
    if (!car) return nullptr;
    car->object->SetParent(object->Child("Place/Disc"), KeptPose::Local);
    const auto& wheels = car->LocalWheelPositions();
    const float middleOfAxles = (wheels.front().z + wheels.back().z) / 2;  // the car turns about this point
    car->object->Transform()->SetLocalPosition({0, 0, -middleOfAxles});
    return car;
  }
};
REGISTER(CarOnDisc);

// Adds a cool light behind a black car, which shows its outline.
void AddOutlineLight(const Ref<SceneObject>& stage) {
  static Static<Owned<Material>> coolShine;
  if (!coolShine) {
    coolShine = Material::Create("Shine");
    coolShine->SetColor("_Color", Color::Hex(0x86B4FF));
    coolShine->SetFloat("_Strength", .8f);
  }
  const Ref<MeshRenderer> light = AddShine(stage, /*base=*/{0, 0, 4}, /*size=*/{13, 5});
  light->SetSharedMaterial(coolShine.get());
  light->object->SetActive(true);
}

struct StageSettings {
  const char* animator;  // moves the disc with the car
  Vector3 cameraPosition;
};

// View: the TrainingStage that shows this scene on its screen
template <class View> Owned<SceneObject> MakeStage(const StageSettings& settings) {
  auto root = SceneObject::CreateTemplate("Stage");
  const Ref<Camera> camera = AddStage(root.get());
  camera->fieldOfView = 24;                                      // degrees
  camera->object->Add<KovraEngine::MinViewWidth>()->angle = 27;  // degrees
  camera->object->Transform()->SetLocalPosition(settings.cameraPosition);
  camera->object->Transform()->SetLocalEulerAngles({3, 0, 0});
  AddOutlineLight(root.get());

  const Ref<SceneObject> place = SceneObject::Create("Place", root.get());
  place->Transform()->SetLocalEulerAngles({0, 140, 0});  // the car faces the camera, and a little to the right
  const Ref<Animator> disc = SceneObject::Create("Disc", place)->Add<Animator>();
  disc->SetController(settings.animator);
  root->Add<CarOnDisc>()->parts = Data_Cars::car().charger1970()->defaultParts;  // the car that players drive in the training

  root->Add<View>()->SetParts(camera, disc);
  return root;
}

const ResourceMaker intro("Backdrops/Backdrop_TrainingIntro", [](const std::string&) {
  auto root = MakeStage<UI::TrainingIntro3DView>({.animator = "introDisc", .cameraPosition = {0, 1.5f, -13}});
  const Ref<KovraEngine::CameraLook> cameraLook = root->Child("Camera")->Add<KovraEngine::CameraLook>();
  cameraLook->lookTarget = root->Child("Place")->Transform();
  // In a wide picture, the car is on the right, since the text is on the left.
  cameraLook->aside = SceneObject::Create("Aside", root.get())->Transform();
  cameraLook->aside->SetLocalPosition({.24f, -.3f, 0});
  return root;
});

const ResourceMaker list("GarageEnviros/Backdrops/Backdrop_TrainingScreen", [](const std::string&) {
  return MakeStage<UI::TrainingBackdropEnvironment>({.animator = "trainingCar", .cameraPosition = {0, 1.7f, -15.5f}});
});

}  // namespace
}  // namespace content
