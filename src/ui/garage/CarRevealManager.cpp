#include "ui/garage/CarRevealManager.h"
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

static constexpr RevealShot closeUps[] = {
    {{1.9f, .55f, 3.4f}, {1.3f, .5f, 3.2f}, {.6f, .5f, 2}, {.5f, .55f, 2}, .9f, 26},              // a head lamp
    {{-3.2f, 1.15f, 3.6f}, {-3.7f, 1.2f, 2.6f}, {-.6f, .62f, 1.2f}, {-.6f, .66f, .1f}, .9f, 28},  // along its side
    {{2.6f, .8f, -3.6f}, {1.7f, .95f, -3.9f}, {.5f, .6f, -2}, {.2f, .65f, -2}, .9f, 28},          // a tail lamp
    {{-2.2f, 2.9f, 3.8f}, {-1.2f, 2.6f, 4.3f}, {0, .6f, .4f}, {0, .6f, .6f}, .9f, 34}};           // from above
static constexpr RevealShot heroCloseUps[] = {
    {{-.4f, .3f, 4.4f}, {.5f, .35f, 4.1f}, {0, .45f, 2}, {0, .5f, 2}, 1.3f, 30},                      // its face, from the ground
    {{4, .9f, 2.9f}, {4.1f, 1, -1.7f}, {.8f, .62f, 1.1f}, {.8f, .66f, -.8f}, 1.5f, 28},               // from wheel to wheel
    {{.9f, 1.9f, 3.1f}, {-.7f, 1.8f, 2.7f}, {.1f, .8f, .8f}, {-.1f, .85f, .4f}, 1.2f, 28},            // over the hood
    {{-1.9f, .5f, -4.1f}, {-2.9f, 1.1f, -3.5f}, {-.3f, .6f, -1.9f}, {-.2f, .65f, -1.2f}, 1.3f, 32}};  // from behind
const RevealShot CarRevealManager::whole{{5.4f, 1, 6.2f}, {4.6f, 1.25f, 7.2f}, {0, .62f, 0}, {0, .62f, 0}, 1.6f, 34};

void CarRevealManager::AtCreation() {
  GarageEnviroBase::AtCreation();
  cam->SetEnabled(true);  // it fills the screen, and always moves
  shine = object->Child("Shine")->Get<MeshRenderer>();
}

void CarRevealManager::SetCar(const Descriptor& carVisuals) {
  DestroyVehicle();
  SetCar(carVisuals, true);
}

void CarRevealManager::StartReveal(bool heroReveal) {
  if (!vehicle) return;
  if (auto colours = ColorGradeManager::Instance()) colours->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage, false);
  ended = false;
  if (playing) playing->Stop();
  playing = StartRoutine(Play(heroReveal));
}

Routine CarRevealManager::Play(bool heroReveal) {
  auto& sounds = Data_Audio::sounds();
  const Row<DAudio> cuts[] = {
      sounds.UIShowroomReveal1(), sounds.UIShowroomReveal2(), sounds.UIShowroomReveal3(), sounds.UIShowroomReveal4()};
  for (size_t i = 0; i < std::size(closeUps); ++i) {
    Begin(heroReveal ? heroCloseUps[i] : closeUps[i]);
    cuts[i]->Play();
    if (i + 1 == std::size(closeUps)) (heroReveal ? OnHeroCarRevealSlowMo : OnRegularCarRevealSlowmo)();
    co_await RealSeconds(shot->duration);
  }
  sounds.UIShowroomRevealFinal()->Play();
  Begin(whole);
  OnCarRevealLights();
  co_await RealSeconds(whole.duration * .5f);
  End();
}

void CarRevealManager::Begin(const RevealShot& next) {
  shot = &next;
  time = 0;
}
void CarRevealManager::End() {
  if (!std::exchange(ended, true)) OnCarRevealEnd();
}

void CarRevealManager::SkipToEnd() {
  if (playing) playing->Stop();
  Begin(whole);
  time = whole.duration;
  OnCarRevealLights();
  End();
}

// Lights up behind the car in the colour of its rarity, once the whole car is visible.
void CarRevealManager::ShineBehindCar() {
  const bool shines = shot == &whole && vehicle;
  shine->object->SetActive(shines);
  if (!shines) return;
  PropertyBlock look;
  look.SetColour("_Color", vehicle->CarData->GetRarityColor());
  look.SetFloat("_Strength", .7f * Clamp01(time));
  shine->SetPropertyBlock(look);
}

// After the last shot the camera keeps swinging slowly.
static Vector3 Swing(float time) {
  constexpr float wide = 6, speed = .3f;  // degrees to each side; radians a second
  return {0, -wide * (1 - std::cos(std::max(time, 0.f) * speed)), 0};
}

void CarRevealManager::EachFrame() {
  if (!shot) return;
  time += Clock::realDelta;
  const float share = Evaluate(Ease::OutCubic, Clamp01(time / shot->duration));
  const bool isPortrait = ResponsiveOrientationTrigger::currentOrientIsPortrait();
  Vector3 eye = Lerp(shot->from, shot->to, share);
  if (shot == &whole) eye = Euler(Swing(time - whole.duration)) * eye;
  Vector3 look = Lerp(shot->lookFrom, shot->lookTo, share);
  // The car stands to the left of the text.
  if (shot == &whole && !isPortrait) look += Normalized(Cross(Vector3Up, look - eye)) * 1.35f;
  cam->fieldOfView = isPortrait ? std::min(shot->fieldOfView * 1.9f, 75.f) : shot->fieldOfView;
  ShineBehindCar();
  cam->object->Transform()->SetPositionAndRotation(
      object->Transform()->TransformPoint(eye), LookRotation(object->Transform()->TransformDirection(look - eye)));
}

}  // namespace UI::Garage
