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
  engine::Ref<MouseSteering> mouseSteering;
  engine::Vector2 ScreenAnchorPosition() const override { return mInput->Position(); }
  void UpdateSteering() override {
    mControlEngaged = mouseSteering && mouseSteering->HasInput();
    mSteeringEased = mouseSteering ? mouseSteering->CurrentSteer() : 0;
  }
  void ClearSteering() override { mSteeringEased = 0; }

 protected:
  std::unique_ptr<ISteeringInput> CreateSteeringInput() const override { return std::make_unique<NullSteeringInput>(); }
  bool IsFlipped() const override { return false; }
};

// Steers the player's car in ways that the settings don't offer.
class SteeringTool : public RaceTool {
 public:
  const char* Title() const override { return "Steering"; }
  void Reset() override { SetMode(eWheel::AsInSettings); }
  void Draw() override {
    if (eWheel newMode = mode; EnumField("The player's car", newMode)) SetMode(newMode);
  }

 private:
  void SetMode(eWheel newMode) {
    const engine::Ref<DriftCar> car = GameEngine::PlayerCar();
    const engine::Ref<PlayerCarInput> input = car ? car->object->Get<PlayerCarInput>() : nullptr;
    if (newMode == mode) return;
    mode = newMode;
    if (!input) return;
    const engine::Ref<TestSteeringDriver> driver = SceneObjectExtensions::GetOrAddComponent<TestSteeringDriver>(car->object);
    if (driver->mouseSteering) driver->mouseSteering->Destroy();
    if (newMode == eWheel::DragTheRoad) driver->mouseSteering = car->object->Add<MouseSteering>();
    if (newMode == eWheel::AsInSettings) input->BindSteeringDriver(input->SteeringControl());
    else input->BindSteeringDriver(driver);
  }
  eWheel mode = eWheel::AsInSettings;
};
const RaceTool::Registration registration{[] { return RaceTool::Pointer(new SteeringTool); }};

}  // namespace
}  // namespace KovraEngine
