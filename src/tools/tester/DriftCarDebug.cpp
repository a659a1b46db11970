#include "tools/tester/DriftCarDebug.h"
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
// A marker above a car on the screen, whose unit grows as the car gets closer.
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
    for (int i = 0; i < count; ++i) {
      const ImVec2 corner(base.x + unit * (.5f + float(i % 10) * .4f), base.y - unit * (.4f + float(i / 10) * .4f));
      drawList.AddRectFilled(corner, ImVec2(corner.x + unit * .3f, corner.y + unit * .3f), color);
    }
  }
};
}  // namespace

void DriftCarDebug::UpdateAcceleration(const DriftCar& player) {
  const float speed = player.Handling()->CurrentSpeedRatio(), deltaTime = Timers::GameDT();
  if (deltaTime <= 0) return;                                                       // paused
  acceleration = engine::Lerp(acceleration, (speed - lastSpeed) / deltaTime, .2f);  // smoothed, so that it is readable
  lastSpeed = speed;
}

void DriftCarDebug::Draw() {
  engine::Ref<GameEngine> race;
  if (!GameEngine::TryGetInstance(race) || !race->Camera() || !race->Camera()->Camera() || !GameEngine::PlayerCar()) return;
  const DriftCar& player = *GameEngine::PlayerCar();
  UpdateAcceleration(player);
  for (const GameEngine::Car& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || !car->object->IsActive()) continue;
    const engine::Vector3 viewportPosition =
        race->Camera()->Camera()->WorldToViewport(car->object->Transform()->Position() + engine::Vector3(0, 2.5f, 0));
    if (viewportPosition.z <= 0) continue;
    const ImVec2 screenSize = ImGui::GetIO().DisplaySize;
    // At a distance of 20 m, the unit is the size of the font.
    const CarMarker marker{ImVec2(viewportPosition.x * screenSize.x, (1 - viewportPosition.y) * screenSize.y),
        ImGui::GetFontSize() * std::clamp(20 / viewportPosition.z, .5f, 1.5f)};
    marker.DrawBar(/*x=*/0, /*from=*/0, /*to=*/1, IM_COL32(0, 0, 0, 140));
    marker.DrawBar(0, 0, engine::Clamp01(car->Handling()->CurrentSpeedRatio()), DebugDraw::blue);
    if (car == GameEngine::PlayerCar()) {
      marker.DrawBar(.6f, .5f, .5f + std::clamp(acceleration * 2, -.5f, .5f), acceleration > 0 ? DebugDraw::green : DebugDraw::red);
      continue;
    }
    const int piDifference = car->PI() - player.PI();
    marker.DrawPips(std::abs(piDifference) / 10, piDifference > 0 ? DebugDraw::red : DebugDraw::green);  // one for each 10 points
    char text[16];
    std::snprintf(text, sizeof text, "%+d", piDifference);
    marker.drawList.AddText(ImVec2(marker.base.x + marker.unit / 2, marker.base.y - marker.unit * 3), DebugDraw::white, text);
  }
}

}  // namespace KovraEngine
