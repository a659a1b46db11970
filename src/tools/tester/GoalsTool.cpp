#include <imgui/imgui.h>
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// Logs which goals aren't reached yet, why a race was lost, and the order of the cars.
class GoalsTool : public RaceTool {
 public:
  const char* Title() const override { return "Goals and positions"; }
  void Draw() override {
    ImGui::Checkbox("Log why the race isn't won yet", &LevelGoalCheck::LogWinCondition.value);
    ImGui::Checkbox("Log why the race is lost", &LevelGoalCheck::LogFailCondition.value);
    CarManager& cars = *GameEngine::Instance()->CarManager();
    if (ImGui::Button("Log positions")) cars.DebugOrder();
    ImGui::SameLine();
    if (ImGui::Button("Log final positions")) cars.DebugFinalOrder();
  }
};
const RaceTool::Registration registration = RaceTool::Register<GoalsTool>();

}  // namespace
}  // namespace KovraEngine
