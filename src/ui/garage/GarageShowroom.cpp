/*
 * Films a small scene of its own with a separate camera and shows the picture in the RawImage of
 * this object. Show starts a routine that builds the car twice, upright and mirrored, and then
 * swaps the pair for the old one. Loading, turning and resizing only set isStale; EachFrame then
 * draws once, however many changes there were.
 */
#include "ui/garage/GarageShowroom.h"
#include "content/screens/Stage.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleDescriptor;

REGISTER(GarageShowroom);

void GarageShowroom::Declare(Declaration& d) { Component::Declare(d); FIELD(width); FIELD(height); FIELD(aside); }

void GarageShowroom::AtCreation() {
  stage = SceneObject::Create("Showroom"), disc = SceneObject::Create("Disc", stage);
  stage->Transform()->SetPosition({0, -3000, 0});      // where nothing else is
  camera = content::AddStage(stage);
  // Stays disabled, as Draw calls Render itself when a new picture is needed.
  camera->SetEnabled(false);
  camera->cullingMask = stage->Child("Lamp")->Get<Light>()->cullingMask = LayerMasks::Garage;
  stage->Child("Floor")->layer = Layers::Garage;
}
// The stage was created without a parent, so it doesn't disappear along with this object.
void GarageShowroom::AtDestruction() { if (stage) stage->Destroy(); }

// ---- the car

void GarageShowroom::Show(const VehicleDescriptor& descriptor) {
  if (loading) loading->Stop();
  // The text is a copy that the routine owns, so the caller's descriptor needn't outlive this
  // call.
  loading = StartRoutine(Load(descriptor.Serialize()));
}

Routine GarageShowroom::Load(std::string descriptor) {
  std::vector<Vehicle> cars;
  for (int i = 0; i < 2; ++i) {                        // one is its image in the floor
    const VehicleBuilder::Task task = VehicleBuilder::BuildAsync(descriptor);
    while (!task->IsCompleted()) co_await NextFrame();
    // The old pair is still in place here, so after a failure it simply remains on show.
    if (!task->IsSuccess()) co_return;
    cars.push_back(task->Vehicle());
  }
  for (auto& old : disc->All<KovraEngine::Vehicles::Vehicle>(Reach::Below, true)) old->object->Destroy();
  Place(cars[0], 1), Place(cars[1], -1);
}

void GarageShowroom::Place(Vehicle car, float side) {
  car->object->SetParent(disc, false);
  car->SetLayer(Layers::Garage);
  car->object->Transform()->SetLocalPosition(car->CenterOffset());    // it turns around its middle
  // A side of -1 flips the car upside down: a roof 1.2 m above its origin is drawn 1.2 m below.
  car->object->Transform()->SetLocalScale({1, side, 1});
  if (side < 0) if (Ref<SceneObject> shadow = car->object->Child("Shadow")) shadow->SetActive(false);
  isStale = true;
}

// ---- the view

void GarageShowroom::AtDrag(PointerEvent& event) {
  turning = 0;
  // A drag across the full width turns the car by 180 degrees: 100 of 400 units to the right give
  // -45. The minimum of 1 prevents a division by zero.
  angle -= event.delta.x * 180 / std::max(rect.Width(), 1.f);
  if (Clock::realDelta > 0) turning = -event.delta.x * 180 / std::max(rect.Width(), 1.f) / Clock::realDelta;
  isStale = true;
}

void GarageShowroom::EachFrame() {
  if (std::abs(turning) > 1) {
    // The spin keeps 5% of its speed after each second, whatever the frame rate: 200 degrees a
    // second become 10. At 1 or less it ends.
    angle += turning * Clock::realDelta, turning *= std::pow(.05f, Clock::realDelta);
    isStale = true;
  }
  const Vector2 size = rect.Size() * CanvasOf(*object)->ScaleFactor();
  if (!picture || picture->Width() != int(size.x) || picture->Height() != int(size.y)) {
    // Leaves isStale as it is, so the drawing is made up for once there is room.
    if (size.x < 1 || size.y < 1) return;
    picture = RenderTexture::Create(int(size.x), int(size.y), 4);
    camera->target = picture.get();
    object->Get<RawImage>()->SetTexture(picture.get());
    isStale = true;
  }
  if (std::exchange(isStale, false)) Draw();
}

void GarageShowroom::Draw() {
  disc->Transform()->SetLocalEulerAngles({0, angle, 0});
  // Width divided by aspect is the height to be seen, but at least 3.4 m. At 5.4 m and an aspect
  // of 1.5 that is 3.6 m, which from 11 m away takes about 18.6 degrees.
  camera->fieldOfView = 2 * std::atan(std::max(width / camera->Aspect(), 3.4f) / 2 / distance) * Rad2Deg;
  camera->object->Transform()->SetLocalPosition({aside, 1.25f, -distance});
  camera->object->Transform()->LookAt(stage->Transform()->Position() + Vector3(aside, height, 0));
  camera->Render();
  object->Get<RawImage>()->MarkDrawn();
}
