#include <imgui/imgui.h>
#include "game/race/session/GameEngine.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/tester/RaceTool.h"

using engine::Ref;

namespace KovraEngine {
namespace {

// Accelerates, slows down or throws the nearest traffic car.
class TrafficTool : public RaceTool {
 public:
  const char* Title() const override { return "Traffic"; }
  void Draw() override {
    const Ref<CivilianCar> car = NearestCar();
    if (!car) return ImGui::TextUnformatted("No traffic");
    ImGui::Text("%s, %.0f m away", car->object->name.c_str(), DistanceTo(car));
    constexpr int laneCount = 2;  // number of lanes in the car's direction
    for (int lane = 0; lane < laneCount; ++lane)
      ImGui::Text("Lane %d: %s", lane, car->CheckLaneIsClearAtLocation(lane) ? "clear" : "blocked, or the car's own");
    if (ImGui::Button("Faster")) car->SpeedUp(20);  // by 20 m/s
    ImGui::SameLine();
    if (ImGui::Button("Slower")) car->SpeedUp(-20);
    ImGui::SameLine();
    const engine::Vector3 sideways = car->object->Transform()->Right() * 4.f;  // m/s
    if (ImGui::Button("Throw")) car->SendFlying(sideways, /*magnitude=*/1, /*upModifier=*/6);
  }

 private:
  static float DistanceTo(const Ref<CivilianCar>& car) { return engine::Distance(PositionOf(*car), GameEngine::CarPosition()); }
  static Ref<CivilianCar> NearestCar() {
    const Ref<CivilianTrafficManager> traffic = GameEngine::Instance()->Traffic();
    if (!traffic || traffic->ActiveCars().empty()) return nullptr;
    return *std::ranges::min_element(traffic->ActiveCars(), {}, &DistanceTo);
  }
};
const RaceTool::Registration registration = RaceTool::Register<TrafficTool>();

}  // namespace
}  // namespace KovraEngine
