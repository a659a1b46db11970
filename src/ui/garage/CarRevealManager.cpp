#include "ui/garage/CarRevealManager.h"
#include <array>
#include "engine/animation/Ease.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Renderer.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

namespace UI::Garage {

REGISTER(CarRevealManager);

// Columns: the camera's position at the start and at the end, the point at which it looks at the start and at the end, the duration
// in s, and the field of view in degrees.
static constexpr std::array<RevealShot, 4> closeUps{{
    {{1.9f, .55f, 3.4f}, {1.3f, .5f, 3.2f}, {.6f, .5f, 2}, {.5f, .55f, 2}, .9f, 26},              // a head lamp
    {{-3.2f, 1.15f, 3.6f}, {-3.7f, 1.2f, 2.6f}, {-.6f, .62f, 1.2f}, {-.6f, .66f, .1f}, .9f, 28},  // along the side
    {{2.6f, .8f, -3.6f}, {1.7f, .95f, -3.9f}, {.5f, .6f, -2}, {.2f, .65f, -2}, .9f, 28},          // a tail lamp
    {{-2.2f, 2.9f, 3.8f}, {-1.2f, 2.6f, 4.3f}, {0, .6f, .4f}, {0, .6f, .6f}, .9f, 34},            // from above
}};
static constexpr std::array<RevealShot, closeUps.size()> heroCloseUps{{
    {{-.4f, .3f, 4.4f}, {.5f, .35f, 4.1f}, {0, .45f, 2}, {0, .5f, 2}, 1.3f, 30},                     // the front, from the ground
    {{4, .9f, 2.9f}, {4.1f, 1, -1.7f}, {.8f, .62f, 1.1f}, {.8f, .66f, -.8f}, 1.5f, 28},              // from wheel to wheel
    {{.9f, 1.9f, 3.1f}, {-.7f, 1.8f, 2.7f}, {.1f, .8f, .8f}, {-.1f, .85f, .4f}, 1.2f, 28},           // over the hood
    {{-1.9f, .5f, -4.1f}, {-2.9f, 1.1f, -3.5f}, {-.3f, .6f, -1.9f}, {-.2f, .65f, -1.2f}, 1.3f, 32},  // from behind
}};
const RevealShot CarRevealManager::finalShot{{5.4f, 1, 6.2f}, {4.6f, 1.25f, 7.2f}, {0, .62f, 0}, {0, .62f, 0}, 1.6f, 34};

void CarRevealManager::AtCreation() {
  GarageEnviroBase::AtCreation();
  cam->SetEnabled(true);  // the camera is always on, since its picture fills the screen and always moves
  shineRenderer = object->Child("Shine")->Get<MeshRenderer>();
}

void CarRevealManager::SetCar(const Descriptor& carVisuals) {
  DestroyVehicle();  // otherwise, the old car would stay if the new one can't be built
  GarageEnviroBase::SetCar(carVisuals, /*optimize=*/true);
}

void CarRevealManager::StartReveal(bool heroReveal) {
  if (!vehicle) return;
  if (auto colorGrading = ColorGradeManager::Instance()) colorGrading->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);
  isOver = false;
  if (revealRoutine) revealRoutine->Stop();
  revealRoutine = StartRoutine(Play(heroReveal));
}

// Returns the sounds of the cuts to each close-up, and to the final shot.
static std::array<Row<DAudio>, closeUps.size() + 1> CutSounds() {
  auto& sounds = Data_Audio::sounds();
  return {sounds.UIShowroomReveal1(), sounds.UIShowroomReveal2(), sounds.UIShowroomReveal3(), sounds.UIShowroomReveal4(),
      sounds.UIShowroomRevealFinal()};
}

Routine CarRevealManager::Play(bool heroReveal) {
  const auto cutSounds = CutSounds();
  for (size_t i = 0; i < closeUps.size(); ++i) {
    StartShot(heroReveal ? heroCloseUps[i] : closeUps[i]);
    cutSounds[i]->Play();
    const bool isLastCloseUp = i + 1 == closeUps.size();
    if (isLastCloseUp) (heroReveal ? OnHeroCarRevealSlowMo : OnRegularCarRevealSlowmo)();
    co_await RealSeconds(currentShot->duration);
  }

  cutSounds.back()->Play();
  StartShot(finalShot);
  OnCarRevealLights();
  co_await RealSeconds(finalShot.duration * .5f);  // the texts appear while the camera still moves
  Finish();
}

void CarRevealManager::StartShot(const RevealShot& next) {
  currentShot = &next;
  shotTime = 0;
}

void CarRevealManager::Finish() {
  if (isOver) return;
  isOver = true;
  OnCarRevealEnd();
}

void CarRevealManager::SkipToEnd() {
  if (revealRoutine) revealRoutine->Stop();
  for (const Row<DAudio>& sound : CutSounds()) sound->Stop();
  StartShot(finalShot);
  shotTime = finalShot.duration;
  OnCarRevealLights();
  Finish();
}

// Lights up behind the car in the colour of its rarity, once the whole car is visible.
void CarRevealManager::UpdateShine() {
  const bool isVisible = currentShot == &finalShot && vehicle;
  shineRenderer->object->SetActive(isVisible);
  if (!isVisible) return;
  PropertyBlock properties;
  properties.SetColor("_Color", vehicle->CarData->GetRarityColor());
  constexpr float maxStrength = .7f, fadeDuration = 1;  // s
  properties.SetFloat("_Strength", maxStrength * Clamp01(shotTime / fadeDuration));
  shineRenderer->SetPropertyBlock(properties);
}

// After the last shot, the camera slowly swings around the car to one side and back. Returns the current angles of this movement.
// time: s since the end of the last shot; negative during the shot, when the camera doesn't swing yet
static Vector3 Swing(float time) {
  constexpr float halfSwing = 6;  // degrees
  constexpr float speed = .3f;    // radians per s
  return {0, -halfSwing * (1 - std::cos(std::max(time, 0.f) * speed)), 0};
}

// Replaces GarageEnviroBase::EachFrame, so FadeIn and FadeOut aren't animated in this scene.
void CarRevealManager::EachFrame() {
  if (!currentShot) return;
  shotTime += Clock::realDelta;
  MoveCamera();
  UpdateShine();
}

// Returns the vertical field of view, which is larger in portrait, so that the narrow picture shows as much of the car.
static float FieldOfView(const RevealShot& shot, bool isPortrait) {
  constexpr float portraitScale = 1.9f, maxFieldOfView = 75;
  return isPortrait ? std::min(shot.fieldOfView * portraitScale, maxFieldOfView) : shot.fieldOfView;
}

void CarRevealManager::MoveCamera() {
  const bool isFinalShot = currentShot == &finalShot;
  const bool isPortrait = IsPortrait();
  const float progress = Evaluate(Ease::OutCubic, Clamp01(shotTime / currentShot->duration));
  Vector3 eye = Lerp(currentShot->startPosition, currentShot->endPosition, progress);
  Vector3 target = Lerp(currentShot->startTarget, currentShot->endTarget, progress);
  if (isFinalShot) eye = Euler(Swing(shotTime - finalShot.duration)) * eye;
  if (isFinalShot && !isPortrait) {
    constexpr float textOffset = 1.35f;  // m: the camera looks to the right of the car, where the text is
    const Vector3 right = Normalized(Cross(Vector3Up, target - eye));
    target += right * textOffset;
  }

  cam->fieldOfView = FieldOfView(*currentShot, isPortrait);
  cam->object->Transform()->SetPositionAndRotation(
      object->Transform()->TransformPoint(eye), LookRotation(object->Transform()->TransformDirection(target - eye)));
}

}  // namespace UI::Garage
