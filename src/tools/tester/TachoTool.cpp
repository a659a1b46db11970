#include <imgui/imgui.h>
#include "game/data/cars/CarUpgradeData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/tester/RaceTool.h"
#include "tools/tester/TachoOverride.h"
#include "ui/hud/gauges/UITacho.h"

namespace KovraEngine {
namespace {

// Draws the fields for a value: at the first level, at the last one, and the curve between them. Returns true if it was changed.
bool ValueField(const char* label, TachoOverride::Value& value, float minimum, float maximum) {
  ImGui::PushID(label);
  ImGui::SetNextItemWidth(ImGui::GetFontSize() * 6.5f);
  bool changed = ImGui::DragFloatRange2(
      "##range", &value.min, &value.max, .02f, minimum, maximum, "%.2f", "%.2f", ImGuiSliderFlags_AlwaysClamp);
  ImGui::SameLine(0, ImGui::GetStyle().ItemInnerSpacing.x);
  ImGui::SetNextItemWidth(ImGui::GetFontSize() * 5.5f);
  // Not an EnumField, which would also list NULL_. The names are in the order of the enumeration.
  int curve = int(value.curve);
  changed |= ImGui::Combo(label, &curve, "Linear\0Quadratic\0Exponential\0");
  value.curve = DUpgradeData::eUpgradeCurve(curve);
  ImGui::PopID();
  return changed;
}

// Sets the values of the rev-counter mini-game by hand. The values apply from this start on, until the player uses another car.
class TachoTool : public RaceTool {
 public:
  const char* Title() const override { return "Rev counter at the start"; }
  void Draw() override {
    constexpr float start = TachoOverride::DialStart, end = TachoOverride::DialEnd, length = TachoOverride::DialLength;
    constexpr float maxTime = 10;  // s
    if (!tacho) LoadFromCar();
    bool changed = ImGui::SliderInt(
        "Level", &tacho->level, TachoOverride::MinLevel, TachoOverride::MaxLevel, "%d", ImGuiSliderFlags_AlwaysClamp);
    changed |= ValueField("Green Start (1 to 9)", tacho->greenStart, start, end);
    changed |= ValueField("Green Size", tacho->greenSize, 0, length);
    changed |= ValueField("Red Left Size", tacho->redLeftSize, 0, length);
    changed |= ValueField("Red Right Size", tacho->redRightSize, 0, length);
    changed |= ValueField("Needle Up (s)", tacho->needleRiseTime, 0, maxTime);
    changed |= ValueField("Needle Down (s)", tacho->needleFallTime, 0, maxTime);
    if (changed) SetOverride(tacho);
    if (ImGui::Button("Reset to the car's values")) {
      LoadFromCar();
      SetOverride(nullptr);
    }
  }
  void EachFrame() override {  // returns to the car's own values after a change of the car
    const Row<DCar> currentCar = GameEngine::PlayerCar()->vehicle->CarData;
    if (currentCar == lastCar) return;
    lastCar = currentCar;
    if (!tacho) return;
    tacho = nullptr;
    SetOverride(nullptr);
  }

 private:
  void LoadFromCar() {
    tacho = engine::MakeShared<TachoOverride>();
    if (const Row<DUpgradeData> car = DUpgradeData::GetUpgradeData(GameEngine::PlayerCar()->vehicle->CarData))
      tacho->TakeValuesFrom(*car);
  }

  // Changes the rules of the mini-game, and the dial, which only displays them. null: the car's own values
  static void SetOverride(engine::Shared<TachoOverride> values) {
    TachoGameRaceIntro::DialOverride = values;
    const engine::Ref<UI::UITacho> dial = engine::SceneObject::FindInScenes<UI::UITacho>();
    if (!dial) return;  // the dial is created at the next start
    if (values) dial->Bind(values);
    else dial->Bind(GameEngine::PlayerCar()->carUpgradeData);
    dial->UpdateZones();
  }

  engine::Shared<TachoOverride> tacho;  // the manual values; null until the section is opened
  Row<DCar> lastCar;                    // the player's car in the last frame
};
const RaceTool::Registration registration = RaceTool::Register<TachoTool>();

}  // namespace
}  // namespace KovraEngine
