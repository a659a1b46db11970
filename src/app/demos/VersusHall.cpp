#include "app/demos/VersusHall.h"
#include "engine/core/Core.h"
#include "engine/interface/Canvas.h"
#include "ui/versus/VersusEnvironmentManager.h"

using namespace engine;

namespace {

// Plays the same introduction as the game's search for opponents, but without the drivers' names and points.
class VersusHall : public Component {
 public:
  std::vector<std::string> cars;  // see ShowVersusHall
  void AtFirstFrame() override { StartRoutine(Introduce(object->Add<VersusEnvironmentManager>())); }

 private:
  Routine Introduce(Ref<VersusEnvironmentManager> hall) {
    constexpr float revealInterval = 1.2f;  // s
    const int count = int(cars.size());
    for (int i = 0; i < count; ++i) {
      const std::string descriptor = "Car=" + cars[size_t(i)];
      co_await hall->BindVehicleAsync(i, descriptor);
    }
    hall->PlayCameraPan();
    const bool isPlayerShown = Canvas::shape == eShape::Landscape;  // in portrait, the hall only shows the opponents
    for (int i = 0; i < count; ++i) {
      if (i == VersusEnvironmentManager::PlayerCar && !isPlayerShown) continue;
      hall->PlayVehicleReveal(i);
      co_await RealSeconds(revealInterval);
    }
  }
};

}  // namespace

void ShowVersusHall(SceneObject& picture, std::vector<std::string> cars) { picture.Add<VersusHall>()->cars = std::move(cars); }
