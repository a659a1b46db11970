#include "ui/versus/VersusEnvironmentManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/ColorGradeManager.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/versus/VersusEnvironmentCarSetup.h"

using namespace engine;

REGISTER(VersusEnvironmentManager);

// ---- the hall

// Returns the name of a car's place in the template: "Car1" to "Car4".
static std::string PlaceName(int carIndex) { return "Car" + std::to_string(carIndex + 1); }

void VersusEnvironmentManager::AtEnable() {
  isFrozen = false;
  hall = Resources::Load<SceneObject>("GarageEnviros/VersusEnvironment")->Copy(nullptr);
  hall->Transform()->SetPosition({2000, 0, -2000});  // away from the race that is loading meanwhile
  camera = hall->Child("Camera")->Get<Camera>();
  for (int i = 0; i < carCount; ++i) m_Vehicles[i] = hall->Child(PlaceName(i))->Add<VersusEnvironmentCarSetup>();
  if (auto colorGrading = ColorGradeManager::Instance())
    colorGrading->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage, {.forceUpdate = true});
  SetCarPoses(IsPortrait());
  SetView(IsPortrait());
}
void VersusEnvironmentManager::AtDisable() {
  StopRoutines();
  if (hall) hall->Destroy();
  object->Get<RawImage>()->SetTexture(nullptr);
  hall = nullptr;
  picture = nullptr;
}

// Creates the picture that shows the hall, and replaces it when the window has another size.
void VersusEnvironmentManager::EachFrame() {
  if (isFrozen) return;
  const Vector2 size = rect.Size() * CanvasOf(*object)->ScaleFactor();  // pixels
  const int width = int(size.x), height = int(size.y);
  if (width < 1 || height < 1) return;
  if (picture && picture->Width() == width && picture->Height() == height) return;
  picture = RenderTexture::Create(width, height, {.samples = 4});
  camera->SetEnabled(true);
  camera->target = picture.get();
  object->Get<RawImage>()->SetTexture(picture.get());
  SetView(IsPortrait());
}

Ref<VersusEnvironmentCarSetup> VersusEnvironmentManager::CarAt(int index) const {
  return hall && index >= 0 && index < carCount ? m_Vehicles[index] : nullptr;
}

void VersusEnvironmentManager::SetCarPoses(bool isPortrait) {
  // Reads the poses from the template, since the places in the hall were moved by the last rotation.
  const Ref<SceneObject> hallTemplate = Resources::Load<SceneObject>("GarageEnviros/VersusEnvironment");
  const std::string folder = isPortrait ? "" : "Landscape/";
  for (int i = 0; i < carCount; ++i) {
    const Ref<SceneObject> pose = hallTemplate->Child(folder + PlaceName(i));
    m_Vehicles[i]->SetPose(pose->Transform(), isPortrait);
  }
}

// Returns the camera's vertical angle in degrees. It is larger on screens taller than 9:16, so that they show the same width.
static float PortraitFieldOfView(float aspect) {
  constexpr float designAspect = 9 / 16.f;
  constexpr float designFieldOfView = 61;     // degrees
  constexpr float degreesPerAspectUnit = 95;  // found by trying
  return designFieldOfView + degreesPerAspectUnit * std::max(0.f, designAspect - aspect);
}

// Returns the camera's vertical angle in degrees. From an aspect of 1.37 to one of 1.78 (16:9), four cars fill the width:
// tan(vertical angle / 2) = tan(horizontal angle / 2) / aspect
static float LandscapeFieldOfView(float aspect) {
  constexpr float halfWidthTangent = .394f;      // tangent of half the horizontal angle that the four cars take up
  constexpr float minAngle = 25, maxAngle = 32;  // degrees; on narrower screens, the outer cars are partly hidden
  return Clamp(2 * std::atan(halfWidthTangent / aspect) * Rad2Deg, minAngle, maxAngle);
}

void VersusEnvironmentManager::SetView(bool isPortrait) {
  const Ref<Transform> viewTransform = hall->Child(isPortrait ? "Views/Portrait" : "Views/Landscape")->Transform();
  const float aspect = rect.Height() > 0 ? rect.Width() / rect.Height() : 1;
  camera->object->Transform()->SetLocalPosition(viewTransform->LocalPosition());
  camera->object->Transform()->SetLocalRotation(viewTransform->LocalRotation());
  camera->fieldOfView = isPortrait ? PortraitFieldOfView(aspect) : LandscapeFieldOfView(aspect);
}

float VersusEnvironmentManager::GetHeightBelow(int index) const {
  if (!CarAt(index)) return 0;
  constexpr Vector3 edgeOffset{0, -.25f, -1.55f};  // m from the car to the front edge of its floor
  return camera->WorldToViewport(CarAt(index)->object->Transform()->Position() + edgeOffset).y;
}

// ---- the cars

Routine VersusEnvironmentManager::BindVehicleAsync(int index, std::string descriptor) {
  if (const Ref<VersusEnvironmentCarSetup> car = CarAt(index)) co_await car->BindAsync(descriptor, camera);
}
void VersusEnvironmentManager::PlayVehicleReveal(int index) {
  if (const Ref<VersusEnvironmentCarSetup> car = CarAt(index)) car->PlayReveal(IsPortrait());
}
void VersusEnvironmentManager::PlayCameraPan() { hall->Get<Animator>()->SetTrigger(IsPortrait() ? "Reveal" : "LandscapeReveal"); }

void VersusEnvironmentManager::ResetCarPositions(bool isPortrait) {
  if (!hall) return;
  hall->Get<Animator>()->Play("Initial Wait");  // a running pan would return the camera to where the pan began
  SetCarPoses(isPortrait);
  SetView(isPortrait);
  for (auto& car : m_Vehicles) car->ResetPosition(isPortrait);
}

void VersusEnvironmentManager::FreezePicture() {
  isFrozen = true;
  if (camera) camera->SetEnabled(false);
}
void VersusEnvironmentManager::DestroyVehicles() {
  if (!hall) return;
  StopRoutines();
  for (auto& car : m_Vehicles) car->DestroyVehicle();
}
