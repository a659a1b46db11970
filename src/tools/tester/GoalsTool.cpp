#include <imgui/imgui.h>
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// Logs why the race isn't won or lost yet, and the cars' positions.
class GoalsTool : public RaceTool {
 public:
  const char* Title() const override { return "Goals and places"; }
  void Draw() override {
    ImGui::Checkbox("Log why it isn't won", &LevelGoalCheck::LogWinCondition.value);
    ImGui::Checkbox("Log why it is lost", &LevelGoalCheck::LogFailCondition.value);
    CarManager& cars = *GameEngine::Instance()->CarManager();
    if (ImGui::Button("Log the places")) cars.DebugOrder();
    ImGui::SameLine();
    if (ImGui::Button("As in the results")) cars.DebugFinalOrder();
  }
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new GoalsTool); }};

}  // namespace
}  // namespace KovraEngine
