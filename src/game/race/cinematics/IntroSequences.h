#pragma once
#include "game/race/cinematics/CinematicCutscene.h"

namespace engine {
class ParticleSystem;
}

// The shots of the game's opening, before its first race: a helicopter carries the player's car, and a tap drops it on the road.
namespace KovraEngine {

// The helicopter arrives with the car.
class introSequence_01 : public CinematicShot {
 public:
  engine::Ref<engine::ParticleSystem> cableSparks;
  // The animator of the helicopter and its cable, which isn't below this object. Its trigger "Snap" breaks the cable.
  engine::Ref<engine::Animator> vorlanCableSnap;

  // ---- called by animations
  void displayLocationTitle();
  void StartChopperLoop();  // the sound of the helicopter
  void startCableSparks();
  void stopCableSparks();
  void TriggerAnimation();  // the cable snaps: triggers vorlanCableSnap, and all animators below this object

  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet
  engine::Ref<engine::ParticleSystem> waterWake;
  engine::Ref<engine::ParticleSystem> vorlanDust;
  void startWaterWake();
  void stopWaterWake();
  void startVorlanDust();
  void stopVorlanDust();
  void disableFirstSequence() { object->SetActive(false); }
};

// The helicopter hovers until the player taps, or until the animation calls Drop.
class introSequence_02 : public CinematicShot {
 public:
  engine::Ref<engine::SceneObject> introSequence_03;  // the object of the next shot, which has the component of this name
  void Drop();                                        // switches to the next shot
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void EachFrame() override;
};

// The car falls onto the road.
class introSequence_03 : public CinematicShot {
 public:
  void EndIntro();  // ends the cutscene; called by the shot's animation
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override {}  // the base class would reset the fog of the previous shot
};

}  // namespace KovraEngine
