#include "ui/versus/VersusEnvironmentManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/storage/Resources.h"
#include "ui/framework/ResponsiveOrientationTrigger.h"
#include "vehicle/assembly/VehicleBuilder.h"
#include "vehicle/assembly/VehicleReflection.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

REGISTER(VersusEnvironmentManager);

// ---- the hall

void VersusEnvironmentManager::AtEnable() {
  hall = Resources::Load<SceneObject>("GarageEnviros/VersusEnvironment")->Copy(nullptr);
  hall->Transform()->SetPosition({2000, 0, -2000});  // where the race that is being loaded isn't
  camera = hall->Child("Camera")->Get<Camera>();
  SetPlaces(IsPortrait());
  SetView(IsPortrait());
}
void VersusEnvironmentManager::AtDisable() {
  StopRoutines();
  if (hall) hall->Destroy();
  object->Get<RawImage>()->SetTexture(nullptr);
  hall = nullptr;
  picture = nullptr;
  std::ranges::fill(isRevealed, false);
}

void VersusEnvironmentManager::EachFrame() {
  const Vector2 size = rect.Size() * CanvasOf(*object)->ScaleFactor();
  if (size.x < 1 || size.y < 1 || (picture && picture->Width() == int(size.x) && picture->Height() == int(size.y))) return;
  picture = RenderTexture::Create(int(size.x), int(size.y), 4);
  camera->target = picture.get();
  object->Get<RawImage>()->SetTexture(picture.get());
  SetView(IsPortrait());
}

Ref<SceneObject> VersusEnvironmentManager::Place(int index) const {
  return index >= 0 && index < places ? hall->Child("Car" + std::to_string(index + 1)) : nullptr;
}

void VersusEnvironmentManager::SetPlaces(bool isPortrait) {
  const Ref<SceneObject> upright = Resources::Load<SceneObject>("GarageEnviros/VersusEnvironment");
  for (int i = 0; i < places; ++i) {
    const std::string name = "Car" + std::to_string(i + 1);
    const Ref<Transform> pose = (isPortrait ? upright->Child(name) : upright->Child("Landscape/" + name))->Transform();
    Place(i)->Transform()->SetLocalPosition(pose->LocalPosition());
    Place(i)->Transform()->SetLocalRotation(pose->LocalRotation());
    const bool standsOnFloor = pose->LocalPosition().y < .1f;
    for (auto& car : Place(i)->All<Vehicle>(Reach::Below, true))
      if (car->Reflection) car->Reflection->object->SetActive(standsOnFloor);
  }
}

void VersusEnvironmentManager::SetView(bool isPortrait) {
  const Ref<Transform> view = hall->Child(isPortrait ? "Views/Portrait" : "Views/Landscape")->Transform();
  const float aspect = rect.Height() > 0 ? rect.Width() / rect.Height() : 1;
  camera->object->Transform()->SetLocalPosition(view->LocalPosition());
  camera->object->Transform()->SetLocalRotation(view->LocalRotation());
  const float narrow = std::max(0.f, .5625f - aspect);  // a long phone sees as much from side to side
  camera->fieldOfView = isPortrait ? 61 + 95 * narrow : aspect <= 1.4f ? 32 : 25;
}

float VersusEnvironmentManager::GetHeightBelow(int index) const {
  if (!hall || !Place(index)) return 0;
  constexpr Vector3 edge{0, -.25f, -1.55f};  // m from where the car stands
  return camera->WorldToViewport(Place(index)->Transform()->Position() + edge).y;
}

// ---- the cars

Routine VersusEnvironmentManager::BindVehicleAsync(int index, std::string descriptor) {
  const Ref<SceneObject> place = Place(index);
  if (!place) co_return;
  const VehicleBuilder::Task task = VehicleBuilder::BuildAsync(descriptor);
  co_await task;
  if (!place) {
    if (task->Vehicle()) task->Vehicle()->object->Destroy();
    co_return;
  }
  if (!task->IsSuccess()) co_return LogError("VersusEnvironmentManager: failed to build " + descriptor);
  const Ref<Vehicle> car = task->Vehicle();
  car->object->SetParent(place->Child("Car"), false);
  car->object->Transform()->SetLocalPosition(car->CenterOffset());
  car->SetLightsCamera(camera);
  car->SetLightsEnabled(true);
  if (car->CreateReflection()) car->Reflection->object->SetActive(place->Transform()->LocalPosition().y < .1f);
}

void VersusEnvironmentManager::PlayVehicleReveal(int index) {
  const Ref<SceneObject> place = Place(index);
  if (place && !std::exchange(isRevealed[index], true))
    place->Get<Animator>()->SetTrigger(IsPortrait() ? "Reveal" : "RevealLandscape");
}
void VersusEnvironmentManager::PlayCameraPan() { hall->Get<Animator>()->SetTrigger(IsPortrait() ? "Reveal" : "LandscapeReveal"); }

void VersusEnvironmentManager::ResetCarPositions(bool isPortrait) {
  if (!hall) return;
  hall->Get<Animator>()->Play(isPortrait ? "Reveal" : "LandscapeReveal", 0, 1);
  hall->Get<Animator>()->Update(0);
  SetPlaces(isPortrait);
  SetView(isPortrait);
  for (int i = 0; i < places; ++i) {
    isRevealed[i] = true;
    Place(i)->Get<Animator>()->Play(isPortrait ? "Reveal" : "RevealLandscape", 0, 1);
    Place(i)->Get<Animator>()->Update(0);
  }
}

void VersusEnvironmentManager::DestroyVehicles() {
  if (!hall) return;
  StopRoutines();
  for (int i = 0; i < places; ++i) {
    isRevealed[i] = false;
    for (auto& car : Place(i)->All<Vehicle>(Reach::Below, true)) car->object->Destroy();
    Place(i)->Get<Animator>()->Rebind();
  }
}
