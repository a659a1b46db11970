// Screens with something to show in them, apart from the game: assets/samples/GaragePurchasePopup.json takes the template that
// the game uses and fills in what its class would.
#include "app/Demo.h"
#include "core/Timers.h"
#include "data/DCopy.h"
#include "data/sheets/ui/MessagePopup.h"
#include "engine/animation/Animator.h"
#include "engine/core/Assets.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Template.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "ui/widgets/ProgressBar.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/garage/GarageShowroom.h"
#include "ui/results/RewardCardTextures.h"
#include "vehicle/assembly/CarThumbs.h"
#include "vehicle/assembly/VehicleBuilder.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor;

namespace {

// What stands beside it shows a car, in the hall or as a picture, its card, any texture, the name of a kind of part, a
// line of a message, or an amount.
class Sample : public Component {
 public:
  std::string car, card, texture, part, message;
  int line = 0, amount = 0, of = 0;
  void Declare(Declaration& d) override { Component::Declare(d); FIELD(car); FIELD(card); FIELD(texture); FIELD(part); FIELD(message); FIELD(line); FIELD(amount); FIELD(of); }
  void AtFirstFrame() override {
    const VehicleDescriptor look(car);
    if (Ref<GarageShowroom> hall = object->Get<GarageShowroom>()) return hall->Show(look);
    if (!car.empty()) Show(CarThumbs::GetSpecialCarThumb(look.CarData(), &look));
    if (!card.empty()) Show(UI::RewardCardTextures::Load(VehicleDescriptor("Car=" + card).CarData()));
    if (auto type = EnumNames<DPart::ePartType>::Find(part)) object->Get<TextLabel>()->SetText(DPart::GetNameOfPartType(*type));
    if (!message.empty()) object->Get<TextLabel>()->SetText(Data_UI::MessagePopup().Item(message)->GetCopySplit(line, false));
    if (of > 0) object->Get<ProgressBar>()->Setup(float(of)), object->Get<ProgressBar>()->SetProgress(float(amount));
    if (!texture.empty()) Show(Resources::Load<Texture>(texture));
  }
 private:
  void Show(Ref<Texture> picture) { object->Get<RawImage>()->SetTexture(picture); }
};
REGISTER(Sample);

// The cars of a versus race in their hall.
class SampleRivals : public Component {
 public:
  std::vector<std::string> cars;                       // the player's first
  void Declare(Declaration& d) override { Component::Declare(d); FIELD(cars); }
  void AtFirstFrame() override {
    const Ref<SceneObject> hall = Resources::Load<SceneObject>("GarageEnviros/VersusEnvironment")->Copy(nullptr);
    const bool isUpright = Canvas::shape == eShape::Portrait;
    const Ref<Camera> camera = hall->Child("Camera")->Get<Camera>();
    const Ref<Transform> view = hall->Child(isUpright ? "Views/Portrait" : "Views/Landscape")->Transform();
    camera->object->Transform()->SetPosition(view->Position()), camera->object->Transform()->SetRotation(view->Rotation());
    camera->fieldOfView = isUpright ? 61 : 25;
    const Vector2 size = RectOf(*object).Size() * CanvasOf(*object)->ScaleFactor();
    camera->target = (picture = RenderTexture::Create(int(size.x), int(size.y), 4)).get();
    object->Get<RawImage>()->SetTexture(picture.get());
    for (size_t i = 0; i < cars.size(); ++i) {
      const Ref<SceneObject> slot = hall->Child("Car" + std::to_string(i + 1)), place = hall->Child("Landscape/Car" + std::to_string(i + 1));
      if (!isUpright) slot->Transform()->SetPosition(place->Transform()->Position()), slot->Transform()->SetRotation(place->Transform()->Rotation());
      for (float side : {1.f, -1.f}) {                 // and its image in the floor
        if (side < 0 && slot->Transform()->Position().y > .1f) continue;
        const Ref<KovraEngine::Vehicles::Vehicle> car = KovraEngine::Vehicles::VehicleBuilder::Build(cars[i]);
        car->object->SetParent(slot->Child("Car"), false);
        car->object->Transform()->SetLocalPosition(car->CenterOffset()), car->object->Transform()->SetLocalScale({1, side, 1});
        if (side < 0) car->object->Child("Shadow")->SetActive(false);
      }
    }
    hall->Get<Animator>()->SetTrigger(isUpright ? "Reveal" : "LandscapeReveal");
    StartRoutine(DriveIn(hall, isUpright));
  }

 private:
  Routine DriveIn(Ref<SceneObject> hall, bool isUpright) {
    for (size_t i = isUpright ? 1 : 0; i < cars.size(); ++i) {
      hall->Child("Car" + std::to_string(i + 1))->Get<Animator>()->SetTrigger(isUpright ? "Reveal" : "RevealLandscape");
      co_await RealSeconds(1.2f);
    }
  }
  Owned<RenderTexture> picture;
};
REGISTER(SampleRivals);

std::string Names() {
  std::string names;
  for (const std::string& path : ListAssets("samples", ".json")) names += " " + path.substr(path.rfind('/') + 1, path.rfind('.') - path.rfind('/') - 1);
  return names;
}

// "de/GarageCarView": in German
float Begin(const std::string& choice) {
  const size_t slash = choice.find('/');
  const std::string name = choice.substr(slash == choice.npos ? 0 : slash + 1);
  DCopy::Language();                                   // the first question settles the system's own
  if (auto language = EnumNames<DCopy::eLanguage>::Find(choice.substr(0, std::min(slash, choice.size())))) DCopy::SetLanguage(*language);
  if (Names().find(" " + name) == std::string::npos || name.empty()) throw std::invalid_argument("there is no sample " + name + ", but" + Names());
  Timers::Instance();
  const Ref<SceneObject> root = Templates::Make("ui/UI", nullptr);
  root->Get<UIScreenManager>()->SetEnabled(false);     // the game would start its own screens
  for (const std::string& path : ListAssets("samples", ".json")) Templates::SetText(path.substr(0, path.rfind('.')), ReadAsset(path));
  const Ref<SceneObject> canvas = root->Get<UIScreenManager>()->Canvas()->object;
  if (name != "VersusLoadingModule") Templates::Make("samples/Header", canvas);
  Templates::Make("samples/" + name, canvas);
  return 2;
}

const Demo demo("shelf", "a screen with samples of what it shows: shelf:GarageCarView, shelf:de/GarageCarView in German", &Begin);

}  // namespace
