#include <imgui/imgui.h>
#include "content/race/TankTurrets.h"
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
  const char* Title() const override { return "Turrets on rivals"; }
  void Draw() override { ImGui::Checkbox("From the next race start", &isOn); }

 private:
  void OnEngineStateChanged(const EngineStateEvent& event) {
    if (event.newState != ENGINESTATE::starting || !isOn) return;
    TankGroupController::Instance();  // creates the controller, which decides which turret fires
    for (auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
      if (!rival) continue;
      MakeTarget(*rival);
      AddTurret(*rival);
    }
  }

  // The rival starts at full speed, keeps away from the player for 30 s, and takes five hits.
  static void MakeTarget(DriftCar& rival) {
    rival.takedownEvasionStrength = 8;  // how strongly the rival steers away from the player; the usual value is 1
    rival.takedownEvasionTimer = 30;    // s
    rival.Handling()->SetSpeed(/*speedRatio=*/1);
    rival.SetupAsTakedownTarget();
    const int advantage = GameEngine::PlayerCar()->PI();  // twice as strong as the player, so that the rival isn't caught at once
    rival.SetOpponentStats(advantage, /*takedownHits=*/5, rival.carUpgradeData);
    rival.TDLogic->AllowSlowdownForPlayer = true;  // the rival slows down if the player falls far behind
  }

  void AddTurret(DriftCar& rival) {
    constexpr float roofHeight = 1.8f;  // m
    if (!turretTemplates) {
      turretTemplates = engine::SceneObject::CreateTemplate("turrets");
      content::AddTankTurrets(*turretTemplates, /*deck=*/engine::Vector3(0));
    }
    const engine::SceneObject& mount = *turretTemplates->Children().front();
    const auto& turrets = mount.Children();  // a cannon and rockets
    const engine::Ref<engine::SceneObject> turret = turrets[nextTurret]->Copy(rival.vehicle->object);
    nextTurret = (nextTurret + 1) % turrets.size();
    turret->Transform()->SetLocalPosition({0, roofHeight, 0});
    turret->SetActive(true);
  }

  bool isOn = false;
  size_t nextTurret = 0;                               // index of the turret for the next rival; continues across races
  engine::Owned<engine::SceneObject> turretTemplates;  // made when the first turret is needed
};
const RaceTool::Registration registration = RaceTool::Register<VehicleTurretTester>();

}  // namespace
}  // namespace KovraEngine
