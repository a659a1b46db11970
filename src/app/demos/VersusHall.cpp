#include "app/demos/VersusHall.h"
#include "engine/core/Core.h"
#include "engine/interface/Canvas.h"
#include "ui/versus/VersusEnvironmentManager.h"

using namespace engine;

namespace {

// Plays the introduction of the drivers as the game's opponent search does, without its names and points.
class VersusHall : public Component {
 public:
  std::vector<std::string> cars;
  void AtFirstFrame() override { StartRoutine(Introduce(object->Add<VersusEnvironmentManager>())); }

 private:
  Routine Introduce(Ref<VersusEnvironmentManager> hall) {
    for (size_t i = 0; i < cars.size(); ++i) {
      Routine build = hall->BindVehicleAsync(int(i), "Car=" + cars[i]);
      co_await build;
    }
    hall->PlayCameraPan();
    const bool isPortrait = Canvas::shape == eShape::Portrait;  // the player's car, the first one, then isn't in the hall
    for (size_t i = isPortrait ? 1 : 0; i < cars.size(); ++i) {
      hall->PlayVehicleReveal(int(i));
      co_await RealSeconds(1.2f);
    }
  }
};

}  // namespace

void ShowVersusHall(SceneObject& picture, std::vector<std::string> cars) { picture.Add<VersusHall>()->cars = std::move(cars); }
