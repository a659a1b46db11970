#pragma once
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace KovraEngine::Timeline {

// Sets the speed of the race's cars when a timeline begins.
class TimelineCarIntro : public engine::Component {
 public:
  ENUM_IN_CLASS(CarType, AllCars, AllRivals, Player, Rival, AnyCar)  // Rival and AnyCar: the car at carIndex
  struct CarSettings {
    CarType car = CarType::AllCars;
    int carIndex = 0;           // index among all cars; the player's car is the first
    float speedMultiplier = 0;  // fraction of the top speed

    // ---- not used by the game yet
    bool overrideSpawn = false;           // moves a single car to the spawn point at spawnIndex
    int spawnIndex = 0;                   // index of the level's spawn points
    engine::Vector3 offset{0};            // m
    engine::Vector3 rotation{0};          // degrees
    engine::Vector3 velocityRotation{0};  // degrees
    void Declare(engine::Declaration& d);
  };
  std::vector<CarSettings> cars;
  void Apply();
  void Declare(engine::Declaration& d) override;
  void AtEnable() override { Apply(); }
};

}  // namespace KovraEngine::Timeline
