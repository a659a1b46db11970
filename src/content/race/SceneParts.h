#pragma once
#include <optional>
#include "game/race/track/LevelController.h"

namespace KovraEngine {
class VehicleAnimationSwapper;
}

// Parts of the scenes around a race: the showcase of the track before it, and victory or defeat after it.
namespace content {

// Returns the biome in a path such as "RaceFinish/RaceFinishBackdrop_LA_River".
std::optional<BIOME> BiomeIn(const std::string& path);

// A stretch of road with its surroundings, which is created when it is first shown.
class Backdrop : public engine::Component {
 public:
  BIOME biome = BIOME::LA_River;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};

// Adds the scene's animation, and the objects that it moves: "Camera", its target "Look", "Aside", which moves the target from the
// picture's middle, and "Car". Returns the component that puts a real vehicle in the place of "Car".
engine::Ref<KovraEngine::VehicleAnimationSwapper> AddCarAndCamera(engine::SceneObject& root, const char* animation);

}  // namespace content
