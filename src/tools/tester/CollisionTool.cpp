#include <imgui/imgui.h>
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// Lets rivals drive through the player's car, to watch them closely. They still collide with each other.
class CollisionTool : public RaceTool {
 public:
  const char* Title() const override { return "Rivals without collisions"; }
  void Reset() override { isOn = false; }
  void Draw() override {
    if (ImGui::Checkbox("Let rivals drive through the player's car", &isOn)) ApplyToRivals();
  }
  void EachFrame() override {
    if (isOn) ApplyToRivals();  // rivals may have appeared since the last frame
  }

 private:
  void ApplyToRivals() const {
    for (auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc())
      if (rival) rival->SetAllowCollisionsWithPlayer(!isOn);
  }
  bool isOn = false;
};
const RaceTool::Registration registration = RaceTool::Register<CollisionTool>();

}  // namespace
}  // namespace KovraEngine
