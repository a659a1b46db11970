#pragma once
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/render/Camera.h"
#include "vehicle/assembly/VehicleDescriptor.h"

namespace KovraEngine::Vehicles { class Vehicle; }

namespace UI::Garage {

// One move of the camera round a car, from the place and the look of its first pose to those of its last.
struct RevealShot {
  engine::Vector3 from, to, lookFrom, lookTo;          // m, of the car's own space
  float duration;                                      // s
  float fieldOfView;                                   // degrees, in landscape
};

// The stage on which a new car is shown: close-ups in quick cuts, then the whole of it.
class CarRevealManager : public engine::Component {
 public:
  engine::Event<> OnCarRevealLights;                   // the last shot begins: the car's badge may come
  engine::Event<> OnCarRevealEnd;                      // once for each car; not when it was skipped to its end

  void SetCar(const KovraEngine::Vehicles::VehicleDescriptor& carVisuals);
  void StartReveal();                                  // without a car nothing happens
  void SkipToEnd();
  bool CarRevealEnded() const { return ended; }

  void Connect(engine::Ref<engine::Camera> eye, engine::Ref<engine::SceneObject> place) { m_Camera = eye, m_CarPosition = place; }
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  engine::Routine Play();
  void Begin(const RevealShot& shot);
  void End();

  engine::Ref<engine::Camera> m_Camera;
  engine::Ref<engine::SceneObject> m_CarPosition;
  std::vector<engine::Ref<KovraEngine::Vehicles::Vehicle>> cars;       // the car, and its image in the floor
  engine::Ref<engine::RunningRoutine> playing;
  const RevealShot* shot = nullptr;                    // that is seen now
  float time = 0;                                      // s since it began
  bool ended = false;
};

}  // namespace UI::Garage
