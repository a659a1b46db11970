#include "core/extensions/SceneExtensions.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/MouseSteering.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "tools/Fields.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// DragTheRoad: the mouse moves the road instead of the car, so dragging to the right steers to the left. HandsOff: nobody steers,
// so the car only follows the road's assistance.
ENUM(eSteeringTest, AsInSettings, DragTheRoad, HandsOff)

// Replaces the player's steering by MouseSteering, or by nothing.
class TestSteeringDriver : public SteeringDriver {
 public:
  engine::Ref<MouseSteering> mouseSteering;  // null: the car isn't steered
  engine::Vector2 ScreenAnchorPosition() const override { return mInput->Position(); }
  void UpdateSteering() override {
    mControlEngaged = mouseSteering && mouseSteering->HasInput();
    mSteeringEased = mouseSteering ? mouseSteering->CurrentSteer() : 0;  // applied at once; other drivers ease towards their value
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
  void Reset() override { SetMode(eSteeringTest::AsInSettings); }
  void Draw() override {
    eSteeringTest newMode = mode;
    if (EnumField("The player's car", newMode)) SetMode(newMode);
  }

 private:
  void SetMode(eSteeringTest newMode) {
    if (newMode == mode) return;
    mode = newMode;

    const engine::Ref<DriftCar> car = GameEngine::PlayerCar();
    const engine::Ref<PlayerCarInput> input = car ? car->object->Get<PlayerCarInput>() : nullptr;
    if (!input) return;  // Reset can also run after the race, without a car

    const engine::Ref<TestSteeringDriver> driver = SceneObjectExtensions::GetOrAddComponent<TestSteeringDriver>(car->object);
    if (driver->mouseSteering) driver->mouseSteering->Destroy();
    if (newMode == eSteeringTest::DragTheRoad) driver->mouseSteering = car->object->Add<MouseSteering>();

    if (newMode == eSteeringTest::AsInSettings) input->BindSteeringDriver(input->SteeringControl());
    else input->BindSteeringDriver(driver);
  }

  eSteeringTest mode = eSteeringTest::AsInSettings;
};
const RaceTool::Registration registration = RaceTool::Register<SteeringTool>();

}  // namespace
}  // namespace KovraEngine
