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

// Lists the level's triggers, the nearest to the player first, to trigger and reset them by hand.
class TriggerTool : public RaceTool {
 public:
  const char* Title() const override { return "Triggers of the level"; }
  void Leave() override {
    found.clear();
    stale = true;
  }
  void Draw() override {
    const engine::Ref<LevelController> level = GameEngine::Instance()->Level();
    if (!level) return;
    if (ImGui::Button("Look again") || stale) Find(*level);
    ImGui::SameLine();
    if (ImGui::Button("Clear the marks of shots")) Gameplay::FormationAttackTargetMarker::DestroyAllActive();
    ImGui::SameLine();
    TextField("Search", search);
    ImGui::BeginChild("triggers", ImVec2(0, ImGui::GetFontSize() * 8));
    for (size_t i = 0; i < found.size(); ++i)
      if (found[i]) DrawRow(int(i), *found[i]);
    ImGui::EndChild();
  }

 private:
  void Find(LevelController& level) {
    found = level.object->All<Triggerable>(engine::Reach::Below, true);
    stale = false;
    const engine::Vector3 here = GameEngine::PlayerCar()->object->Transform()->Position();
    std::ranges::sort(found, {}, [&](auto& one) { return engine::SqrMagnitude(one->object->Transform()->Position() - here); });
  }
  void DrawRow(int i, Triggerable& trigger) const {
    const std::string name = engine::ClassName(typeid(trigger)) + " on " + trigger.object->name;
    if (!search.empty() && !SearchUtil::StringContains(name, search)) return;
    ImGui::PushID(i);
    if (ImGui::SmallButton("Trigger")) {
      trigger.Reset();
      trigger.Trigger();
    }
    ImGui::SameLine();
    if (ImGui::SmallButton("Reset")) trigger.Reset();
    ImGui::SameLine();
    ImGui::TextUnformatted(name.c_str());
    ImGui::PopID();
  }
  std::vector<engine::Ref<Triggerable>> found;
  std::string search;
  bool stale = true;
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new TriggerTool); }};

}  // namespace
}  // namespace KovraEngine
