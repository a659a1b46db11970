/*
 * Fills an image of the interface with a live view of a hall into which cars drive one after the
 * other. In its first frame, a component on the image's object copies the hall, lets its camera
 * draw into a texture that the image shows, and puts the cars into their slots. Animator triggers
 * then start the hall and, at intervals, the cars. The list of cars has to be set before that
 * frame, since they are built only then.
 */
#include "app/demos/VersusHallDemo.h"
#include "engine/animation/Animator.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "game/vehicle/assembly/VehicleBuilder.h"

using namespace engine;

namespace {

class VersusHallDemo : public Component {
 public:
  std::vector<std::string> cars;
  void AtFirstFrame() override {
    const Ref<SceneObject> hall = Resources::Load<SceneObject>("GarageEnviros/VersusEnvironment")->Copy(/*parent=*/nullptr);
    const bool isPortrait = Canvas::shape == eShape::Portrait;
    const Ref<Camera> camera = hall->Child("Camera")->Get<Camera>();
    const Ref<Transform> view = hall->Child(isPortrait ? "Views/Portrait" : "Views/Landscape")->Transform();
    camera->object->Transform()->SetPosition(view->Position());
    camera->object->Transform()->SetRotation(view->Rotation());
    camera->fieldOfView = isPortrait ? 61 : 25;
    // Interface units times the canvas's scale: 400 x 300 units at a scale of 2 need a texture of
    // 800 x 600. Later changes of size don't affect it.
    const Vector2 size = RectOf(*object).Size() * CanvasOf(*object)->ScaleFactor();
    picture = RenderTexture::Create(int(size.x), int(size.y), {.samples = 4});
    camera->target = picture.get();
    object->Get<RawImage>()->SetTexture(picture.get());
    for (size_t i = 0; i < cars.size(); ++i) {
      const Ref<SceneObject> slot = hall->Child("Car" + std::to_string(i + 1));
      const Ref<SceneObject> landscapeSlot = hall->Child("Landscape/Car" + std::to_string(i + 1));
      // Comes before the cars are built, because the height check below needs the slot's final
      // position.
      if (!isPortrait) {
        slot->Transform()->SetPosition(landscapeSlot->Transform()->Position());
        slot->Transform()->SetRotation(landscapeSlot->Transform()->Rotation());
      }
      for (float scaleY : {1.f, -1.f}) {  // -1: a mirrored copy below the floor, as its reflection
        if (scaleY < 0 && slot->Transform()->Position().y > .1f) continue;
        const Ref<KovraEngine::Vehicles::Vehicle> car = KovraEngine::Vehicles::VehicleBuilder::Build("Car=" + cars[i]);
        car->object->SetParent(slot->Child("Car"), KeptPose::Local);
        car->object->Transform()->SetLocalPosition(car->CenterOffset());
        car->object->Transform()->SetLocalScale({1, scaleY, 1});
        if (scaleY < 0) car->object->Child("Shadow")->SetActive(false);
      }
    }
    hall->Get<Animator>()->SetTrigger(isPortrait ? "Reveal" : "LandscapeReveal");
    StartRoutine(DriveIn(hall, isPortrait));
  }

 private:
  Routine DriveIn(Ref<SceneObject> hall, bool isPortrait) {
    // In portrait, the first car gets no trigger. With three cars, Car2 starts at once and Car3
    // after 1.2 s; in landscape, Car1 to Car3 start at 0, 1.2 and 2.4 s.
    for (size_t i = isPortrait ? 1 : 0; i < cars.size(); ++i) {
      hall->Child("Car" + std::to_string(i + 1))->Get<Animator>()->SetTrigger(isPortrait ? "Reveal" : "RevealLandscape");
      co_await RealSeconds(1.2f);
    }
  }
  // Kept here because the camera and the image are only given its plain pointer.
  Owned<RenderTexture> picture;
};

}  // namespace

void ShowRivals(SceneObject& picture, std::vector<std::string> cars) { picture.Add<VersusHallDemo>()->cars = std::move(cars); }
