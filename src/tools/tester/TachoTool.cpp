#include <imgui/imgui.h>
#include "race/session/GameEngine.h"
#include "tools/tester/RaceTool.h"
#include "tools/tester/TachoOverride.h"
#include "ui/hud/gauges/UITacho.h"
#include "vehicle/assembly/Vehicle.h"
#include "vehicle/physics/DriftCar.h"

namespace KovraEngine {
namespace {

bool ValueField(const char* label, TachoOverride::Value& value, float least, float most) {
  return ImGui::DragFloatRange2(label, &value.min, &value.max, .02f, least, most, "%.2f", "%.2f", ImGuiSliderFlags_AlwaysClamp);
}

// The dial shows these values; the race judges the start by the car's own.
class TachoTool : public RaceTool {
 public:
  const char* Title() const override { return "Dial of the start"; }
  void Draw() override {
    const engine::Ref<UI::UITacho> dial = engine::SceneObject::FindInScenes<UI::UITacho>();
    if (!dial) return ImGui::TextUnformatted("There is no dial now");
    if (!tacho) {
      tacho = engine::MakeShared<TachoOverride>();
      if (const Row<DUpgradeData> car = DUpgradeData::GetUpgradeData(GameEngine::PlayerCar()->vehicle->CarData))
        tacho->SetValuesToCar(*car);
    }
    bool changed = ImGui::SliderInt(
        "Level", &tacho->level, TachoOverride::MinLevel, TachoOverride::MaxLevel, "%d", ImGuiSliderFlags_AlwaysClamp);
    changed |= ValueField("Green Start", tacho->greenStart, 1, 9);
    changed |= ValueField("Green Size", tacho->greenSize, 0, 8);
    changed |= ValueField("Red Left Size", tacho->redLeftSize, 0, 8);
    changed |= ValueField("Red Right Size", tacho->redRightSize, 0, 8);
    if (!changed) return;
    dial->Bind(tacho);
    dial->UpdateZones();
  }

 private:
  engine::Shared<TachoOverride> tacho;
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new TachoTool); }};

}  // namespace
}  // namespace KovraEngine
