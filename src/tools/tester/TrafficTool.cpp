/*
 * Shows the traffic car nearest to the player and changes its speed or throws it at the press of a
 * button. Draw looks for the car anew each time, so the buttons act on the car shown in that
 * frame, and the target can change while driving. Nothing is kept between frames.
 */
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

    constexpr int laneCount = 2;  // in the car's direction
    for (int lane = 0; lane < laneCount; ++lane)
      ImGui::Text("Lane %d: %s", lane, car->CheckLaneIsClearAtLocation(lane) ? "clear" : "blocked, or the car's own");

    constexpr float speedChange = 20;  // m/s
    // Both buttons use SpeedUp, which takes a change of speed, so the negative value slows the car
    // down.
    if (ImGui::Button("Faster")) car->SpeedUp(speedChange);
    ImGui::SameLine();
    if (ImGui::Button("Slower")) car->SpeedUp(-speedChange);
    ImGui::SameLine();
    if (ImGui::Button("Throw")) Throw(*car);
  }

 private:
  static void Throw(CivilianCar& car) {
    constexpr float impactSpeed = 4;  // m/s, from the car's left
    constexpr float upwardSpeed = 6;  // m/s
    // The push goes to the car's right, as after a hit from its left.
    car.SendFlying(car.object->Transform()->Right() * impactSpeed, /*magnitude=*/1, /*upModifier=*/upwardSpeed);
  }
  static float DistanceTo(const Ref<CivilianCar>& car) { return engine::Distance(PositionOf(*car), GameEngine::CarPosition()); }
  static Ref<CivilianCar> NearestCar() {
    const Ref<CivilianTrafficManager> traffic = GameEngine::Instance()->Traffic();
    // An empty list has to be caught here, since min_element would return its end, which must not
    // be dereferenced.
    if (!traffic || traffic->ActiveCars().empty()) return nullptr;
    return *std::ranges::min_element(traffic->ActiveCars(), {}, &DistanceTo);
  }
};
const RaceTool::Registration registration = RaceTool::Register<TrafficTool>();

}  // namespace
}  // namespace KovraEngine
