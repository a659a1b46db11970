#include "ui/hud/HUDSteeringArrows.h"
#include "engine/animation/Tween.h"
#include "engine/core/Register.h"
#include "game/boot/Main.h"

using namespace engine;

namespace UI {

REGISTER(HUDSteeringArrows);

void HUDSteeringArrows::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(SteeringArrowsContainer);
  FIELD(SteerLeftArrows);
  FIELD(SteerRightArrows);
}

template <class F> void HUDSteeringArrows::EachArrow(F call) {
  for (auto* row : {&SteerLeftArrows, &SteerRightArrows})
    for (size_t i = 0; i < row->size(); ++i)
      if ((*row)[i]) call((*row)[i], float(i));
}

void HUDSteeringArrows::Initialize() { SteeringArrowsContainer->object->SetActive(false); }

// Runs the routine on Main, since the arrows' own object may be inactive for a moment.
void HUDSteeringArrows::AnimateSteeringArrows() {
  StopSteeringArrows();
  SteeringArrowsContainer->object->SetActive(true);
  EachArrow([](Ref<Image> arrow, float) { arrow->SetAlpha(0); });
  if (const Ref<Main> host = Main::InstanceOrDefault()) wave = host->StartRoutine(Wave());
}

void HUDSteeringArrows::StopSteeringArrows() {
  if (const auto running = std::exchange(wave, nullptr)) running->Stop();
  EachArrow([](Ref<Image> arrow, float) { Tween::KillAll(arrow); });
}

Routine HUDSteeringArrows::Wave() {
  while (true) {
    EachArrow([](Ref<Image> arrow, float place) {  // place: in the order in which the arrows light up, from 0
      constexpr float fadeDuration = .2f;          // s
      constexpr float interval = .1f;              // s between two arrows
      constexpr float lightDuration = .5f;         // time in s from the moment an arrow lights up until it begins to fade
      Tween::Fade(arrow, .8f, fadeDuration)->SetDelay(interval * place)->SetEase(Ease::Linear)->SetUnscaled();
      Tween::Fade(arrow, 0, fadeDuration)->SetDelay(lightDuration + interval * place)->SetEase(Ease::Linear)->SetUnscaled();
    });
    constexpr float wavePeriod = 2;  // s
    co_await RealSeconds(wavePeriod);
  }
}

}  // namespace UI
