#pragma once
#include "ui/garage/GarageEnviroBase.h"

namespace engine {
class MeshRenderer;
}

namespace UI::Garage {

// One movement of the camera around a car: position and target move from their first to their last values.
struct RevealShot {
  // m. The car stands at the origin; x points to its right, y up, and z towards its nose.
  engine::Vector3 startPosition;
  engine::Vector3 endPosition;
  engine::Vector3 startTarget;
  engine::Vector3 endTarget;
  float duration;     // s
  float fieldOfView;  // degrees, in landscape
};

// The stage on which a new car is revealed: close-ups in quick cuts, then the whole car. Hero cars, which are known from films, get
// longer shots.
class CarRevealManager : public GarageEnviroBase {
 public:
  using GarageEnviroBase::SetCar;
  void SetCar(const Descriptor& carVisuals);  // if the car can't be built, the stage stays empty
  void StartReveal(bool heroReveal = false);  // heroReveal: with the longer shots; no-op without a car
  void SkipToEnd();                           // shows the whole car at once, or ends the reveal of a car that can't be built
  bool CarRevealEnded() const { return isOver; }

  engine::Event<> OnCarRevealLights;  // the last shot begins: the car's badge may appear. Sent again if that shot is skipped.
  engine::Event<> OnCarRevealEnd;     // sent once for each car, even if its reveal was skipped

  void AtCreation() override;
  void EachFrame() override;

  // ---- not used by the game yet
  engine::Event<> OnRegularCarRevealSlowmo;  // the last close-up begins, which could be shown in slow motion
  engine::Event<> OnHeroCarRevealSlowMo;     // the same event for a hero car

 protected:
  virtual engine::Routine Play(bool heroReveal);  // the whole reveal; CarChallengeAcquiredManager has its own
  void StartShot(const RevealShot& shot);
  void Finish();                      // sends OnCarRevealEnd, unless the reveal is already over
  static const RevealShot finalShot;  // shows the whole car from the front

 private:
  bool IsWholeCarVisible() const { return currentShot == &finalShot; }
  void MoveCamera();
  void UpdateShine();

  engine::Ref<engine::RunningRoutine> revealRoutine;  // runs Play
  bool isOver = false;
  const RevealShot* currentShot = nullptr;          // null before the first reveal
  float shotTime = 0;                               // s since the current shot began
  engine::Ref<engine::MeshRenderer> shineRenderer;  // the lights behind the car
};

}  // namespace UI::Garage
