#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

namespace KovraEngine::Vehicles {
class Vehicle;
}

// Tests the crash, the flames and the sparks of a car on display. The Z key makes sparks fly for ten seconds.
class FxTestVehicle : public engine::Component {
 public:
  engine::Ref<KovraEngine::Vehicles::Vehicle> vehicle;  // the tested car; null: the buttons and the key do nothing

  void Draw();  // adds the buttons to the current ImGui window
  void EachFrame() override;

 private:
  // ---- the crash
  void Trigger();            // shatters the car, and repairs it after 3 s
  engine::Routine IReset();  // waits, and repairs the car
  void Clear();              // repairs the car and puts it back
  engine::Ref<engine::RunningRoutine> repair;

  // ---- flames and sparks
  void DrawFlameButtons();
  void DrawSparkButtons();
  engine::Routine SpawnCorners();  // makes sparks fly at the front left corner for ten seconds
  engine::Ref<engine::RunningRoutine> cornerSparks;
  // place: a corner of the car, or a position in the world, which selects the nearest corner
  template <class Place> void Spark(Place place);
  template <class T> std::vector<engine::Ref<T>> Parts() const;  // parts of the car that have this class
};
