/*
 * Swaps the driver that steers the player's car for a test driver, and back. Draw passes a newly
 * chosen mode to Take, which binds either the TestSteeringDriver on the car or the input's own
 * SteeringControl. Leave goes the same way to restore the normal steering.
 */
#include "core/extensions/SceneExtensions.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/MouseSteering.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "tools/Fields.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

ENUM(eWheel, AsInSettings, DragTheRoad, HandsOff)

// Ignores the steering controls: the car drives by itself, or the mouse drags the road below it.
class TestSteeringDriver : public SteeringDriver {
 public:
  // Null in HandsOff: the steering value is then 0 and the control doesn't count as engaged.
  engine::Ref<MouseSteering> road;
  engine::Vector2 ScreenAnchorPosition() const override { return mInput->Position(); }
  void UpdateSteering() override {
    mControlEngaged = road && road->HasInput();
    mSteeringEased = road ? road->CurrentSteer() : 0;
  }
  void ClearSteering() override { mSteeringEased = 0; }

 protected:
  std::unique_ptr<ISteeringInput> CreateSteeringInput() const override { return std::make_unique<NullSteeringInput>(); }
  bool IsFlipped() const override { return false; }
};

// Steers the player's car in ways that the settings don't offer.
class WheelTool : public RaceTool {
 public:
  const char* Title() const override { return "Steering"; }
  void Leave() override { Take(eWheel::AsInSettings); }
  void Draw() override {
    if (eWheel to = wheel; EnumField("The player's car", to)) Take(to);
  }

 private:
  void Take(eWheel to) {
    const engine::Ref<DriftCar> car = GameEngine::PlayerCar();
    const engine::Ref<PlayerCarInput> hands = car ? car->object->Get<PlayerCarInput>() : nullptr;
    // The exchange stores the new mode before either exit, so Leave ends in AsInSettings even if
    // there is no car left to change.
    if (std::exchange(wheel, to) == to || !hands) return;
    const engine::Ref<TestSteeringDriver> driver = SceneObjectExtensions::GetOrAddComponent<TestSteeringDriver>(car->object);
    // The old component goes first, so that repeated switching doesn't pile them up on the car.
    // HandsOff adds no new one and relies on the reference reading as null after this.
    if (driver->road) driver->road->Destroy();
    if (to == eWheel::DragTheRoad) driver->road = car->object->Add<MouseSteering>();
    if (to == eWheel::AsInSettings) hands->BindSteeringDriver(hands->SteeringControl());
    else hands->BindSteeringDriver(driver);
  }
  eWheel wheel = eWheel::AsInSettings;
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new WheelTool); }};

}  // namespace
}  // namespace KovraEngine
