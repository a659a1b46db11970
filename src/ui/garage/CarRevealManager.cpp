#include "ui/garage/CarRevealManager.h"
#include "data/sheets/audio/sounds.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/animation/Ease.h"
#include "ui/framework/ResponsiveOrientationTrigger.h"
#include "vehicle/assembly/VehicleBuilder.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle;

namespace UI::Garage {

REGISTER(CarRevealManager);

static constexpr RevealShot closeUps[] = {
    {{1.9f, .55f, 3.4f}, {1.3f, .5f, 3.2f}, {.6f, .5f, 2}, {.5f, .55f, 2}, .9f, 26},               // a head lamp
    {{-3.1f, .45f, 1.9f}, {-3, .5f, .6f}, {-.8f, .4f, 1.3f}, {-.8f, .45f, .1f}, .9f, 24},          // along its side
    {{2.6f, .8f, -3.6f}, {1.7f, .95f, -3.9f}, {.5f, .6f, -2}, {.2f, .65f, -2}, .9f, 28},           // a tail lamp
    {{-2.2f, 2.9f, 3.8f}, {-1.2f, 2.6f, 4.3f}, {0, .6f, .4f}, {0, .6f, .6f}, .9f, 34}};            // from above
static constexpr RevealShot whole{{5.4f, 1, 6.2f}, {4.6f, 1.25f, 7.2f}, {0, .62f, 0}, {0, .62f, 0}, 1.6f, 34};

void CarRevealManager::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Camera);
  FIELD(m_CarPosition);
}

void CarRevealManager::SetCar(const KovraEngine::Vehicles::VehicleDescriptor& carVisuals) {
  for (Ref<Vehicle>& car : cars) if (car) car->object->Destroy();
  cars.clear();
  for (float side : {1.f, -1.f}) {
    const Ref<Vehicle> car = KovraEngine::Vehicles::VehicleBuilder::Build(carVisuals);
    if (!car) return;
    car->object->SetParent(m_CarPosition, false);
    car->object->Transform()->SetLocalPosition(Vector3Zero);
    car->object->Transform()->SetLocalScale({1, side, 1});
    if (side < 0) car->object->Child("Shadow")->SetActive(false);
    cars.push_back(car);
  }
}

void CarRevealManager::StartReveal() {
  if (cars.empty()) return;
  ended = false;
  if (playing) playing->Stop();
  playing = StartRoutine(Play());
}

Routine CarRevealManager::Play() {
  auto& sounds = Data_Audio::sounds();
  const Row<DAudio> cuts[] = {sounds.UIShowroomReveal1(), sounds.UIShowroomReveal2(), sounds.UIShowroomReveal3(), sounds.UIShowroomReveal4()};
  for (size_t i = 0; i < std::size(closeUps); ++i) {
    Begin(closeUps[i]);
    cuts[i]->Play();
    co_await RealSeconds(closeUps[i].duration);
  }
  sounds.UIShowroomRevealFinal()->Play();
  Begin(whole);
  OnCarRevealLights();
  co_await RealSeconds(whole.duration * .5f);
  End();
}

void CarRevealManager::Begin(const RevealShot& next) { shot = &next, time = 0; }
void CarRevealManager::End() { if (!std::exchange(ended, true)) OnCarRevealEnd(); }

void CarRevealManager::SkipToEnd() {
  if (playing) playing->Stop();
  Begin(whole);
  time = whole.duration;
  OnCarRevealLights();
  End();
}

void CarRevealManager::EachFrame() {
  if (!shot) return;
  time += Clock::realDelta;
  const float share = Evaluate(Ease::OutCubic, Clamp01(time / shot->duration));
  const bool isPortrait = ResponsiveOrientationTrigger::currentOrientIsPortrait;
  const Vector3 eye = Lerp(shot->from, shot->to, share);
  Vector3 look = Lerp(shot->lookFrom, shot->lookTo, share);
  if (shot == &whole && !isPortrait) look += Normalized(Cross(Vector3Up, look - eye)) * .9f;       // the car stands left of the words
  m_Camera->fieldOfView = isPortrait ? std::min(shot->fieldOfView * 1.9f, 75.f) : shot->fieldOfView;
  m_Camera->object->Transform()->SetPositionAndRotation(m_CarPosition->Transform()->TransformPoint(eye),
                                                        LookRotation(m_CarPosition->Transform()->TransformDirection(look - eye)));
}

}  // namespace UI::Garage
