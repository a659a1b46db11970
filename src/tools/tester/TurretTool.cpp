#include <imgui/imgui.h>
#include "content/cars/Models.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TankGroupController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// Turns every rival into a takedown target that fires at the player, alternately with a cannon and with rockets, from the next
// start on.
class VehicleTurretTester : public RaceTool, public engine::Object {
 public:
  VehicleTurretTester() { GameEvents::EngineStateChanged.Add<&VehicleTurretTester::OnEngineStateChanged>(this); }
  ~VehicleTurretTester() override { GameEvents::EngineStateChanged.Remove<&VehicleTurretTester::OnEngineStateChanged>(this); }
  const char* Title() const override { return "Turrets on rivals"; }
  void Draw() override { ImGui::Checkbox("From the next race start", &isOn); }

 private:
  void OnEngineStateChanged(const EngineStateEvent& event) {
    if (event.newState != ENGINESTATE::starting || !isOn) return;
    if (!turrets) {
      turrets = engine::SceneObject::CreateTemplate("turrets");
      content::AddTankTurrets(*turrets, engine::Vector3(0));
    }
    TankGroupController::Instance();
    for (auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc())
      if (rival) Arm(*rival);
  }
  void Arm(DriftCar& rival) {
    const auto& templates = turrets->Children().front()->Children();
    const size_t index = std::exchange(nextTemplate, (nextTemplate + 1) % templates.size());
    // The rival keeps away from the player for 30 s.
    rival.takedownEvasionStrength = 8;
    rival.AIParityValue = .15f;
    rival.takedownEvasionTimer = 30;
    rival.Handling()->SetSpeed(/*speedRatio=*/1);
    rival.SetupAsTakedownTarget();
    rival.SetOpponentStats(GameEngine::PlayerCar()->PI(), /*takedownHits=*/5, rival.carUpgradeData);
    rival.TDLogic->AllowSlowdownForPlayer = true;
    engine::Ref<engine::SceneObject> turret = templates[index]->Copy(rival.vehicle->object);
    turret->Transform()->SetLocalPosition({0, 1.8f, 0});
    turret->SetActive(true);
  }
  bool isOn = false;
  size_t nextTemplate = 0;
  engine::Owned<engine::SceneObject> turrets;
};
const RaceTool::Registration registration{[] { return RaceTool::Pointer(new VehicleTurretTester); }};

}  // namespace
}  // namespace KovraEngine
