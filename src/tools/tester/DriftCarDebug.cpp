#include "tools/tester/DriftCarDebug.h"
#include <optional>
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tools/DebugDraw.h"

namespace KovraEngine {

namespace {
// A marker above a car on the screen. The marker grows as the car gets closer. From left to right: a bar for the speed, then either
// a bar for the player's acceleration, or the difference in performance as a number and as squares, ten per row.
struct CarMarker {
  ImVec2 base;
  float unit;
  ImDrawList& drawList = *ImGui::GetBackgroundDrawList();

  void DrawBar(float x, float from, float to, ImU32 color) const {  // from and to: fractions of the bar's height, from the bottom
    constexpr float height = 3;
    drawList.AddRectFilled(ImVec2(base.x + unit * (x - .25f), base.y - unit * height * std::max(from, to)),
        ImVec2(base.x + unit * (x + .25f), base.y - unit * height * std::min(from, to)), color);
  }
  void DrawPips(int count, ImU32 color) const {
    constexpr int perRow = 10;
    constexpr float distance = .4f, size = .3f, left = .5f;
    for (int i = 0; i < count; ++i) {
      const int column = i % perRow, row = i / perRow + 1;
      const ImVec2 corner(base.x + unit * (left + float(column) * distance), base.y - unit * float(row) * distance);
      drawList.AddRectFilled(corner, ImVec2(corner.x + unit * size, corner.y + unit * size), color);
    }
  }
};
}  // namespace

// Returns nothing if the car is behind the camera.
static std::optional<CarMarker> MarkerAbove(const DriftCar& car, const engine::Camera& camera) {
  constexpr float height = 2.5f;        // m above the road
  constexpr float normalDistance = 20;  // m, at which the unit is the size of the font
  const engine::Vector3 position = camera.WorldToViewport(car.object->Transform()->Position() + engine::Vector3(0, height, 0));
  if (position.z <= 0) return std::nullopt;
  const ImVec2 screenSize = ImGui::GetIO().DisplaySize;
  const float unit = ImGui::GetFontSize() * std::clamp(normalDistance / position.z, .5f, 1.5f);
  return CarMarker{ImVec2(position.x * screenSize.x, (1 - position.y) * screenSize.y), unit};
}

void DriftCarDebug::UpdateAcceleration(const DriftCar& player) {
  const float speed = player.Handling()->CurrentSpeedRatio();
  const float deltaTime = Timers::GameDT();
  const bool isPaused = deltaTime <= 0;
  if (isPaused) return;
  acceleration = engine::Lerp(acceleration, (speed - lastSpeed) / deltaTime, .2f);  // smoothed, so that it is readable
  lastSpeed = speed;
}

static void DrawPerformance(const CarMarker& marker, int difference) {  // difference: from the player's performance index
  marker.DrawPips(std::abs(difference) / 10, difference > 0 ? DebugDraw::red : DebugDraw::green);  // one square for each 10 points
  char text[16];
  std::snprintf(text, sizeof text, "%+d", difference);
  marker.drawList.AddText(ImVec2(marker.base.x + marker.unit / 2, marker.base.y - marker.unit * 3), DebugDraw::white, text);
}

void DriftCarDebug::Draw() {
  engine::Ref<GameEngine> race;
  if (!GameEngine::TryGetInstance(race) || !race->Camera() || !race->Camera()->Camera() || !GameEngine::PlayerCar()) return;
  const DriftCar& player = *GameEngine::PlayerCar();
  UpdateAcceleration(player);
  for (const GameEngine::Car& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || !car->object->IsActive()) continue;
    const std::optional<CarMarker> marker = MarkerAbove(*car, *race->Camera()->Camera());
    if (!marker) continue;
    marker->DrawBar(/*x=*/0, /*from=*/0, /*to=*/1, IM_COL32(0, 0, 0, 140));
    marker->DrawBar(/*x=*/0, /*from=*/0, /*to=*/engine::Clamp01(car->Handling()->CurrentSpeedRatio()), DebugDraw::blue);
    if (car == GameEngine::PlayerCar()) {
      constexpr float middle = .5f;            // no acceleration
      constexpr float barPerAcceleration = 2;  // share of the bar, for a change by the top speed within a second
      const float change = std::clamp(acceleration * barPerAcceleration, -middle, middle);
      marker->DrawBar(/*x=*/.6f, /*from=*/middle, /*to=*/middle + change, acceleration > 0 ? DebugDraw::green : DebugDraw::red);
    } else DrawPerformance(*marker, car->PI() - player.PI());
  }
}

}  // namespace KovraEngine
