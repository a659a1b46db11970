#pragma once
#include "ui/garage/GarageEnviroBase.h"

namespace engine {
class MeshRenderer;
}

namespace UI::Garage {

// One move of the camera round a car, from the place and the look of its first pose to those of its last.
struct RevealShot {
  engine::Vector3 from, to, lookFrom, lookTo;  // m, of the car's own space
  float duration;                              // s
  float fieldOfView;                           // degrees, in landscape
};

// The stage on which a new car is shown: close-ups in quick cuts, then the whole of it. Cars from films get longer ones.
class CarRevealManager : public GarageEnviroBase {
 public:
  engine::Event<> OnRegularCarRevealSlowmo, OnHeroCarRevealSlowMo;  // the last close-up begins, which takes its time
  engine::Event<> OnCarRevealLights;                                // the last shot begins: the car's badge may come
  engine::Event<> OnCarRevealEnd;                                   // once for each car, also when it was skipped to its end

  using GarageEnviroBase::SetCar;
  void SetCar(const Descriptor& carVisuals);
  void StartReveal(bool heroReveal);  // without a car nothing happens
  void SkipToEnd();
  bool CarRevealEnded() const { return ended; }

  void AtCreation() override;
  void EachFrame() override;

 protected:
  virtual engine::Routine Play(bool heroReveal);
  void Begin(const RevealShot& shot);
  void ShineBehindCar();
  void End();
  static const RevealShot whole;  // the last one, with which it ends

 private:
  engine::Ref<engine::RunningRoutine> playing;
  engine::Ref<engine::MeshRenderer> shine;
  const RevealShot* shot = nullptr;  // that is seen now
  float time = 0;                    // s since it began
  bool ended = false;
};

}  // namespace UI::Garage
