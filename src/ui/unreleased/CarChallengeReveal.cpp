/*
 * Stages the reveal of a car won in a challenge, together with its texts. SetCar() first stores
 * the car and its event in static fields; ShowOn() then fills and hides the texts, connects two
 * callbacks to the stage and starts it. The stage plays two camera shots and fires one callback
 * during each, which brings in the headline and then the panels. Both buttons restart the main
 * music and lead to the home screen, each to its own module.
 */
#include "ui/unreleased/CarChallengeReveal.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Renderer.h"
#include "game/audio/AudioManager.h"
#include "game/data/dialogue/DStoryCharacter.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/Copy/CarReveal.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "ui/garage/CarInfo.h"

using namespace engine;

namespace UI::Garage {

REGISTER(CarChallengeAcquiredManager);
REGISTER(CarChallengeRevealModule);

// ---- the stage

static constexpr RevealShot approachShot{
    .startPosition = {-3.6f, .5f, 5.6f},
    .endPosition = {-1.2f, .6f, 5.2f},
    .startTarget = {0, .5f, 1},
    .endTarget = {0, .6f, .6f},
    .duration = 2.4f,
    .fieldOfView = 32,
};

void CarChallengeAcquiredManager::AtCreation() {
  CarRevealManager::AtCreation();
  // The sign gets a material created for this stage, which SetInfluencer() changes later. It
  // therefore has to exist before SetInfluencer() is called.
  influencerMaterial = Material::Create("Sign");
  object->Child("Influencer")->Get<MeshRenderer>()->SetSharedMaterial(influencerMaterial.get());
}

void CarChallengeAcquiredManager::SetInfluencer(Ref<Texture> picture) { influencerMaterial->SetTexture("_MainTex", picture); }

// Hero cars have no animation of their own here.
Routine CarChallengeAcquiredManager::Play(bool /*heroReveal*/) {
  constexpr float headlineDelay = .8f;  // s from the beginning of the first shot
  constexpr float infoDelay = .6f;      // s from the beginning of the final shot

  StartShot(approachShot);
  Data_Audio::sounds().UIShowroomReveal1()->Play();
  co_await RealSeconds(headlineDelay);
  OnCarChallengeAnimationEvent1();  // the headline appears
  // Waits for the rest of the shot, 2.4 - .8 = 1.6 s, so that the final shot begins when this one
  // ends. headlineDelay has to stay below the shot's duration.
  co_await RealSeconds(approachShot.duration - headlineDelay);

  Data_Audio::sounds().UIShowroomRevealFinal()->Play();
  StartShot(finalShot);
  co_await RealSeconds(infoDelay);
  OnCarChallengeAnimationEvent2();  // everything else appears
  Finish();
}

// ---- the module

Static<Shared<UserCarData>> CarChallengeRevealModule::revealCar;
Static<Shared<::SpecialEventInfo>> CarChallengeRevealModule::specialEvent;

void CarChallengeRevealModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(headline);
  FIELD(info);
  FIELD(carInfo);
  FIELD(challengeText);
  CALL(OnNextButtonPressed);
  CALL(OnCustomizeButtonPressed);
}

// Has to run before ShowOn(), which uses both the car and the event without a check.
void CarChallengeRevealModule::SetCar(Shared<UserCarData> car, Shared<::SpecialEventInfo> event) {
  revealCar = std::move(car);
  specialEvent = std::move(event);
}

void CarChallengeRevealModule::ShowOn(Ref<CarChallengeAcquiredManager> stage) {
  carInfo->SetCar(*revealCar);
  challengeText->SetText(UICopy::CarReveal_Youre_worthy()->Vars(specialEvent->GetRacesTotal()));

  // The stage decides when the texts appear.
  headline->SetAlpha(0);
  info->SetAlpha(0);
  // Alpha only makes the panels invisible. Without this line, their buttons could be pressed
  // before ShowInfo() reveals them.
  info->SetBlocksTouches(false);
  stage->OnCarChallengeAnimationEvent1 = To<&CarChallengeRevealModule::ShowHeadline>(this);
  stage->OnCarChallengeAnimationEvent2 = To<&CarChallengeRevealModule::ShowInfo>(this);

  if (const Row<DStoryCharacter> influencer = specialEvent->SpecialEvent()->GetCharacter())
    stage->SetInfluencer(influencer->GetCharacterImage(DStoryCharacter::eMood::Glad));
  stage->SetCar(revealCar->CarCustomiseData());
  // Comes last, since the reveal needs the car and the two callbacks set above.
  stage->StartReveal();
}

void CarChallengeRevealModule::ShowHeadline() { Tween::Fade(headline, 1, .3f)->SetUnscaled(); }

void CarChallengeRevealModule::ShowInfo() {
  info->SetBlocksTouches(true);
  info->SetAlpha(1);
  // The panels slide in one after another: the car's name, how it was won, then all buttons together.
  constexpr int firstButton = 2;
  // Stops rising at firstButton: five children get the indices 0, 1, 2, 2 and 2, so the buttons
  // move as one group.
  int panelIndex = 0;
  for (auto& panel : info->object->Children()) {
    AnimationHelper::AnimateInPanel(&RectOf(*panel), {.panelIndex = panelIndex, .verticalDistance = -100})->SetUnscaled();
    if (panelIndex < firstButton) ++panelIndex;
  }
}

void CarChallengeRevealModule::OnNextButtonPressed() {
  KovraAudio::AudioManager::PlayMainMusic();
  GoHome(MainNavModules::Race, {});
}

void CarChallengeRevealModule::OnCustomizeButtonPressed() {
  KovraAudio::AudioManager::PlayMainMusic();
  GoHome(MainNavModules::Garage, revealCar->DCar());
}

}  // namespace UI::Garage
