#include "game/race/cinematics/IntroSequences.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/particles/ParticleSystem.h"
#include "game/data/sheets/audio/sounds.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(introSequence_01);
REGISTER(introSequence_02);
REGISTER(introSequence_03);

// ---- the flight

void introSequence_01::Declare(engine::Declaration& d) {
  CinematicShot::Declare(d);
  OPTIONAL(cableSparks);
  OPTIONAL(vorlanCableSnap);
  CALL(displayLocationTitle);
  CALL(StartChopperLoop);
  CALL(startCableSparks);
  CALL(stopCableSparks);
  CALL(TriggerAnimation);

  // ---- not used by the game yet
  OPTIONAL(waterWake);
  CALL(startWaterWake);
  CALL(stopWaterWake);
  OPTIONAL(vorlanDust);
  CALL(startVorlanDust);
  CALL(stopVorlanDust);
  CALL(disableFirstSequence);
}

void introSequence_01::displayLocationTitle() {
  if (_parentScene) _parentScene->sendOverlayRequest(cinematicOverlayRequestType::elSegundoIntroTitle);
}
void introSequence_01::StartChopperLoop() { Data_Audio::sounds().TutorialChopperLoop()->Play(); }

void introSequence_01::TriggerAnimation() {
  constexpr const char* snap = "Snap";
  for (const auto& animator : object->All<engine::Animator>(engine::Scope::Descendants)) animator->SetTrigger(snap);
  if (vorlanCableSnap) vorlanCableSnap->SetTrigger(snap);
}

// All effects are optional.
static void PlayEffect(const Ref<engine::ParticleSystem>& effect) {
  if (effect) effect->Play();
}
static void StopEffect(const Ref<engine::ParticleSystem>& effect) {
  if (effect) effect->Stop();
}
void introSequence_01::startCableSparks() { PlayEffect(cableSparks); }
void introSequence_01::stopCableSparks() { StopEffect(cableSparks); }

// ---- waiting for the tap

void introSequence_02::Declare(engine::Declaration& d) {
  CinematicShot::Declare(d);
  FIELD(introSequence_03);
  CALL(Drop);
}
void introSequence_02::AtEnable() {
  if (!_parentScene) return;
  _parentScene->sendOverlayRequest(cinematicOverlayRequestType::tapToDrop);

  // The helicopter's sound starts in the first shot. If the player has skipped it, another sound begins here.
  auto& sounds = Data_Audio::sounds();
  if (!sounds.TutorialChopperLoop()->IsPlaying()) sounds.TutorialChopperLoopSkip()->Play();
}
// Any press starts the drop. The cutscene ignores this press, since it can only be skipped up to this shot.
void introSequence_02::EachFrame() {
  if (engine::Input::IsAnyPressed()) Drop();
}

void introSequence_02::Drop() {
  if (_parentScene) _parentScene->closeOverlays(/*delay=*/0);
  object->SetActive(false);
  const Ref<engine::SceneObject> fall = this->introSequence_03;  // the member, not the class of the same name
  fall->SetActive(true);

  // Shows the next shot in this frame already. Otherwise wrong objects would be visible for a moment.
  if (const Ref<CinematicShot> shot = fall->Get<CinematicShot>()) shot->Play();
  if (const Ref<engine::TimelineDirector> director = fall->Get<engine::TimelineDirector>()) director->Evaluate();
}

// ---- the fall

void introSequence_03::Declare(engine::Declaration& d) {
  CinematicShot::Declare(d);
  CALL(EndIntro);
}

void introSequence_03::EndIntro() {
  auto& sounds = Data_Audio::sounds();
  sounds.TutorialChopperLoop()->Stop();
  sounds.TutorialChopperLoopSkip()->Stop();
  if (_parentScene) _parentScene->cutSceneDone();
}

// ---- not used by the game yet

void introSequence_01::startWaterWake() { PlayEffect(waterWake); }
void introSequence_01::stopWaterWake() { StopEffect(waterWake); }
void introSequence_01::startVorlanDust() { PlayEffect(vorlanDust); }
void introSequence_01::stopVorlanDust() { StopEffect(vorlanDust); }

}  // namespace KovraEngine
