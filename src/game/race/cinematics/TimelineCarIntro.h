#pragma once
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace KovraEngine::Timeline {

// Sets the speed of the race's cars when its object is activated, at the beginning of a timeline.
class TimelineCarIntro : public engine::Component {
 public:
  ENUM_IN_CLASS(CarType, AllCars, AllRivals, Player, Rival, AnyCar)
  struct CarSettings {
    CarType car = CarType::AllCars;
    int carIndex = 0;           // for Rival and AnyCar: index among all cars, from 0 for the player's car; clamped to the last car
    float speedMultiplier = 0;  // fraction of the top speed

    // ---- not used by the game yet
    bool overrideSpawn = false;           // moves a single car to the spawn point at spawnIndex
    int spawnIndex = 0;                   // index of the level's spawn points
    engine::Vector3 offset{0};            // m by which the car is moved
    engine::Vector3 rotation{0};          // degrees by which the car is turned
    engine::Vector3 velocityRotation{0};  // degrees between the car's direction before this turn and its velocity
    void Declare(engine::Declaration& d);
  };
  std::vector<CarSettings> cars;

  void Apply();
  void Declare(engine::Declaration& d) override;
  void AtEnable() override { Apply(); }
};

}  // namespace KovraEngine::Timeline
