#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/Triggers.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/Fields.h"
#include "tools/tester/RaceTool.h"
#include "tools/tester/SearchUtil.h"

namespace KovraEngine {
namespace {

// Lists the level's triggers, to trigger and reset them by hand. The triggers closest to the player come first. "Refresh" updates
// this order.
class TriggerTool : public RaceTool {
 public:
  const char* Title() const override { return "Triggers"; }
  void Reset() override {
    triggers.clear();
    isStale = true;
  }
  void Draw() override {
    const engine::Ref<LevelController> level = GameEngine::Instance()->Level();
    if (!level) return;
    if (ImGui::Button("Refresh") || isStale) FindTriggers(*level);
    ImGui::SameLine();
    if (ImGui::Button("Clear target markers")) Gameplay::FormationAttackTargetMarker::DestroyAllActive();
    ImGui::SameLine();
    TextField("Search", search);

    ImGui::BeginChild("triggers", ImVec2(0, ImGui::GetFontSize() * 8));
    for (size_t i = 0; i < triggers.size(); ++i)
      if (triggers[i]) DrawRow(int(i), *triggers[i]);
    ImGui::EndChild();
  }

 private:
  void FindTriggers(LevelController& level) {
    triggers = level.object->All<Triggerable>(engine::Scope::Descendants, engine::Inactive::Include);
    isStale = false;
    const engine::Vector3 playerPosition = GameEngine::PlayerCar()->object->Transform()->Position();
    std::ranges::sort(triggers, {},
        [&](auto& trigger) { return engine::SqrMagnitude(trigger->object->Transform()->Position() - playerPosition); });
  }

  void DrawRow(int id, Triggerable& trigger) const {
    const std::string name = engine::ClassName(typeid(trigger)) + " on " + trigger.object->name;
    if (!search.empty() && !SearchUtil::StringContains(name, search)) return;
    ImGui::PushID(id);
    if (ImGui::SmallButton("Trigger")) {
      trigger.Reset();  // many triggers only work once until they are reset
      trigger.Trigger();
    }
    ImGui::SameLine();
    if (ImGui::SmallButton("Reset")) trigger.Reset();
    ImGui::SameLine();
    ImGui::TextUnformatted(name.c_str());
    ImGui::PopID();
  }

  std::vector<engine::Ref<Triggerable>> triggers;  // null for those that have been destroyed with their track piece
  std::string search;
  bool isStale = true;  // a new race has other triggers
};
const RaceTool::Registration registration = RaceTool::Register<TriggerTool>();

}  // namespace
}  // namespace KovraEngine
