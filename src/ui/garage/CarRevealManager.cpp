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

static constexpr size_t closeUpCount = 4;

static constexpr std::array<RevealShot, closeUpCount> regularCloseUps{{
    // A head lamp
    {.startPosition = {1.9f, .55f, 3.4f},
        .endPosition = {1.3f, .5f, 3.2f},
        .startTarget = {.6f, .5f, 2},
        .endTarget = {.5f, .55f, 2},
        .duration = .9f,
        .fieldOfView = 26},
    // Along the side
    {.startPosition = {-3.2f, 1.15f, 3.6f},
        .endPosition = {-3.7f, 1.2f, 2.6f},
        .startTarget = {-.6f, .62f, 1.2f},
        .endTarget = {-.6f, .66f, .1f},
        .duration = .9f,
        .fieldOfView = 28},
    // A tail lamp
    {.startPosition = {2.6f, .8f, -3.6f},
        .endPosition = {1.7f, .95f, -3.9f},
        .startTarget = {.5f, .6f, -2},
        .endTarget = {.2f, .65f, -2},
        .duration = .9f,
        .fieldOfView = 28},
    // From above
    {.startPosition = {-2.2f, 2.9f, 3.8f},
        .endPosition = {-1.2f, 2.6f, 4.3f},
        .startTarget = {0, .6f, .4f},
        .endTarget = {0, .6f, .6f},
        .duration = .9f,
        .fieldOfView = 34},
}};

static constexpr std::array<RevealShot, closeUpCount> heroCloseUps{{
    // The front, from the ground
    {.startPosition = {-.4f, .3f, 4.4f},
        .endPosition = {.5f, .35f, 4.1f},
        .startTarget = {0, .45f, 2},
        .endTarget = {0, .5f, 2},
        .duration = 1.3f,
        .fieldOfView = 30},
    // From wheel to wheel
    {.startPosition = {4, .9f, 2.9f},
        .endPosition = {4.1f, 1, -1.7f},
        .startTarget = {.8f, .62f, 1.1f},
        .endTarget = {.8f, .66f, -.8f},
        .duration = 1.5f,
        .fieldOfView = 28},
    // Over the bonnet
    {.startPosition = {.9f, 1.9f, 3.1f},
        .endPosition = {-.7f, 1.8f, 2.7f},
        .startTarget = {.1f, .8f, .8f},
        .endTarget = {-.1f, .85f, .4f},
        .duration = 1.2f,
        .fieldOfView = 28},
    // From behind
    {.startPosition = {-1.9f, .5f, -4.1f},
        .endPosition = {-2.9f, 1.1f, -3.5f},
        .startTarget = {-.3f, .6f, -1.9f},
        .endTarget = {-.2f, .65f, -1.2f},
        .duration = 1.3f,
        .fieldOfView = 32},
}};

const RevealShot CarRevealManager::finalShot{.startPosition = {5.4f, 1, 6.2f},
    .endPosition = {4.6f, 1.25f, 7.2f},
    .startTarget = {0, .62f, 0},
    .endTarget = {0, .62f, 0},
    .duration = 1.6f,
    .fieldOfView = 34};

void CarRevealManager::AtCreation() {
  GarageEnviroBase::AtCreation();
  cam->SetEnabled(true);  // the camera is always on, since its picture fills the screen and always moves
  shineRenderer = object->Child("Shine")->Get<MeshRenderer>();
}

void CarRevealManager::SetCar(const Descriptor& carVisuals) {
  isOver = false;
  DestroyVehicle();  // otherwise, the old car would stay if the new one can't be built
  GarageEnviroBase::SetCar(carVisuals, /*optimize=*/true);
}

void CarRevealManager::StartReveal(bool heroReveal) {
  if (!vehicle) return;
  if (auto colorGrading = ColorGradeManager::Instance()) colorGrading->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);
  if (revealRoutine) revealRoutine->Stop();
  revealRoutine = StartRoutine(Play(heroReveal));
}

// Returns the sounds of the cuts to each close-up, and to the final shot.
static std::array<Row<DAudio>, closeUpCount + 1> CutSounds() {
  auto& sounds = Data_Audio::sounds();
  return {sounds.UIShowroomReveal1(), sounds.UIShowroomReveal2(), sounds.UIShowroomReveal3(), sounds.UIShowroomReveal4(),
      sounds.UIShowroomRevealFinal()};
}

Routine CarRevealManager::Play(bool heroReveal) {
  const auto& closeUps = heroReveal ? heroCloseUps : regularCloseUps;
  const auto cutSounds = CutSounds();
  for (size_t i = 0; i < closeUpCount; ++i) {
    StartShot(closeUps[i]);
    cutSounds[i]->Play();
    const bool isLastCloseUp = i + 1 == closeUpCount;
    if (isLastCloseUp && heroReveal) OnHeroCarRevealSlowMo();
    if (isLastCloseUp && !heroReveal) OnRegularCarRevealSlowmo();
    co_await RealSeconds(closeUps[i].duration);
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

// Replaces GarageEnviroBase::EachFrame, so FadeIn and FadeOut aren't animated in this scene.
void CarRevealManager::EachFrame() {
  if (!currentShot) return;
  shotTime += Clock::realDelta;
  MoveCamera();
  UpdateShine();
}

// After the last shot, the camera slowly swings around the car to one side and back. Returns its angle in degrees.
// time: s since the end of the last shot; negative during the shot, when the camera doesn't swing yet
static float SwingAngle(float time) {
  constexpr float halfSwing = 6;  // degrees
  constexpr float speed = .3f;    // radians per s
  return -halfSwing * (1 - std::cos(std::max(time, 0.f) * speed));
}

// Returns the vertical field of view, which is larger in portrait, so that the narrow picture shows as much of the car.
static float FieldOfView(const RevealShot& shot, bool isPortrait) {
  constexpr float portraitScale = 1.9f;
  constexpr float maxFieldOfView = 75;  // degrees
  return isPortrait ? std::min(shot.fieldOfView * portraitScale, maxFieldOfView) : shot.fieldOfView;
}

void CarRevealManager::MoveCamera() {
  const bool isPortrait = IsPortrait();
  const float progress = Evaluate(Ease::OutCubic, Clamp01(shotTime / currentShot->duration));
  Vector3 eye = Lerp(currentShot->startPosition, currentShot->endPosition, progress);
  Vector3 target = Lerp(currentShot->startTarget, currentShot->endTarget, progress);

  if (IsWholeCarVisible()) eye = Euler(0, SwingAngle(shotTime - finalShot.duration), 0) * eye;
  if (IsWholeCarVisible() && !isPortrait) {
    constexpr float textOffset = 1.35f;  // m: the camera looks to the right of the car, where the text is
    const Vector3 right = Normalized(Cross(Vector3Up, target - eye));
    target += right * textOffset;
  }

  cam->fieldOfView = FieldOfView(*currentShot, isPortrait);
  cam->object->Transform()->SetPositionAndRotation(
      object->Transform()->TransformPoint(eye), LookRotation(object->Transform()->TransformDirection(target - eye)));
}

// Lights up the background in the colour of the car's rarity, once the whole car is visible.
void CarRevealManager::UpdateShine() {
  const bool isLit = IsWholeCarVisible() && vehicle;
  shineRenderer->object->SetActive(isLit);
  if (!isLit) return;
  constexpr float maxStrength = .7f;
  constexpr float fadeDuration = 1;  // s
  PropertyBlock properties;
  properties.SetColor("_Color", vehicle->CarData->GetRarityColor());
  properties.SetFloat("_Strength", maxStrength * Clamp01(shotTime / fadeDuration));
  shineRenderer->SetPropertyBlock(properties);
}

}  // namespace UI::Garage
