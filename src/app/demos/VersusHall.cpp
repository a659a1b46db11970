#include "app/demos/VersusHall.h"
#include "engine/core/Core.h"
#include "engine/interface/Canvas.h"
#include "ui/versus/VersusEnvironmentManager.h"

using namespace engine;

namespace {

// Plays the same introduction as the game's search for opponents, but without the drivers' names and points.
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
    // In portrait, the hall only shows the opponents, and not the player's car 0.
    const size_t firstVisible = Canvas::shape == eShape::Portrait ? 1 : 0;
    for (size_t i = firstVisible; i < cars.size(); ++i) {
      hall->PlayVehicleReveal(int(i));
      co_await RealSeconds(1.2f);
    }
  }
};

}  // namespace

void ShowVersusHall(SceneObject& picture, std::vector<std::string> cars) { picture.Add<VersusHall>()->cars = std::move(cars); }
