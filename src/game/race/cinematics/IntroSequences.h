#pragma once

// The opening of the game, before its first race: a helicopter carries the player's car, and a tap drops it on the road.
#include "game/race/cinematics/CinematicCutscene.h"

namespace engine {
class ParticleSystem;
}

namespace KovraEngine {

// The helicopter flies with the car. The animation starts and stops the particle effects.
class introSequence_01 : public CinematicShot {
 public:
  engine::Ref<engine::ParticleSystem> cableSparks;
  // The animator of the helicopter and its cable, which isn't below this object. Its trigger "Snap" breaks the cable.
  engine::Ref<engine::Animator> vorlanCableSnap;

  // ---- called by its animation
  void displayLocationTitle();
  void StartChopperLoop();  // the sound of the helicopter
  void startCableSparks() { Play(cableSparks); }
  void stopCableSparks() { Stop(cableSparks); }
  void TriggerAnimation();  // the cable snaps: triggers vorlanCableSnap, and all animators below this object

  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet
  engine::Ref<engine::ParticleSystem> waterWake;
  void startWaterWake() { Play(waterWake); }
  void stopWaterWake() { Stop(waterWake); }
  engine::Ref<engine::ParticleSystem> vorlanDust;
  void startVorlanDust() { Play(vorlanDust); }
  void stopVorlanDust() { Stop(vorlanDust); }
  void disableFirstSequence() { object->SetActive(false); }

 private:
  static void Play(const engine::Ref<engine::ParticleSystem>& particles);
  static void Stop(const engine::Ref<engine::ParticleSystem>& particles);
};

// The helicopter hovers until the player taps, or until the animation calls Drop.
class introSequence_02 : public CinematicShot {
 public:
  engine::Ref<engine::SceneObject> introSequence_03;  // the object of the next shot, which has the component of this name
  void Drop();
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void EachFrame() override;
};

// The car falls onto the road.
class introSequence_03 : public CinematicShot {
 public:
  void EndIntro();  // called by its animation: ends the cutscene
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override {}  // the base class would reset the fog of the previous shot
};

}  // namespace KovraEngine
