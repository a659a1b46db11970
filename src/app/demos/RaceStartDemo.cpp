// The start of a race, with simulated input: ./play --demo start
#include "app/Race.h"
#include "app/demos/Demo.h"
#include "engine/input/Input.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/tester/EngineTestProfile.h"

using namespace engine;
using KovraEngine::EngineTestProfile;

namespace {

// Keeps the needle of the rev counter in the green zone, as a good player would: holds a touch while the needle is too low.
class SimulatedThumb : public Component {
 public:
  void AtCreation() override { GameEvents::EngineHUDEventTriggered.Add<&SimulatedThumb::OnMessage>(this); }

 private:
  void OnMessage(const EngineHUDEvent& event) {
    switch (event.eventType) {
      case HUD_EVENT_TYPE::raceTachoShowThumbIndicator: return SetDown(true);
      case HUD_EVENT_TYPE::raceTachoUpdate: return SetDown(/*needle=*/event.eventParam < GreenMiddle());
      case HUD_EVENT_TYPE::raceStartCountdownEnd: return SetDown(false);
      default: return;
    }
  }
  static float GreenMiddle() {
    const KovraEngine::CarUpgradeData& car = *GameEngine::PlayerCar()->carUpgradeData;
    return car.TachoGreenStart() + car.TachoGreenSize() / 2;
  }
  void SetDown(bool to) {
    if (to == isDown) return;
    isDown = to;
    constexpr int finger = 1;
    if (isDown) Input::TouchDown(finger, {200, 200});  // the game accepts a touch anywhere
    else Input::TouchUp(finger);
  }

  bool isDown = false;
};

PictureAfter Begin(const std::string& intro) {
  const auto profile = MakeShared<EngineTestProfile>(EngineTestProfile::Load("rivals"));
  profile->gameplay.introOverride = intro.empty() ? "tacho" : intro;
  BeginRaceForPlayer(profile);
  SceneObject::Create("Thumb")->Add<SimulatedThumb>();
  return PictureAfter{8};
}

const Demo demo("start", "the start of a race; start:rolling_aerialSlowMo chooses the intro", &Begin);

}  // namespace
