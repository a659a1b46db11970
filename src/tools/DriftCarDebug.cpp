/*
 * Draws a speed bar over each active car and, beside those of rivals, the difference between their
 * PI and the player's as pips and a number. Draw makes sure that there is a race with a camera and
 * a player, then hands each car to DrawMark, which keeps nothing between frames.
 */
#include "tools/DriftCarDebug.h"
#include <imgui/imgui.h>
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "race/cameras/CarCamera.h"
#include "race/session/CarManager.h"
#include "race/session/GameEngine.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

namespace KovraEngine {

static constexpr ImU32 white = IM_COL32(255, 255, 255, 220), shade = IM_COL32(0, 0, 0, 140), blue = IM_COL32(70, 170, 255, 255),
                       red = IM_COL32(255, 80, 60, 255), green = IM_COL32(90, 230, 90, 255);

static void DrawMark(const DriftCar& car, const DriftCar& player, const engine::Camera& camera) {
  const engine::Vector3 place = camera.WorldToViewport(car.object->Transform()->Position() + engine::Vector3(0, 2.5f, 0));
  // A point behind the camera would otherwise show up mirrored on the screen.
  if (place.z <= 0) return;
  const ImVec2 screen = ImGui::GetIO().DisplaySize;
  // All sizes below are multiples of this unit. It equals the font size at a depth of 20, half of
  // it from 40 on, and at most 1.5 times as much for near cars.
  const float unit = ImGui::GetFontSize() * std::clamp(20 / place.z, .5f, 1.5f);
  const ImVec2 foot(place.x * screen.x, (1 - place.y) * screen.y);
  ImDrawList& paper = *ImGui::GetBackgroundDrawList();
  // Clamped so that the blue bar never outgrows its shade.
  const float height = unit * 3, speed = height * engine::Clamp01(car.Handling()->CurrentSpeedRatio());
  paper.AddRectFilled(ImVec2(foot.x - unit / 4, foot.y - height), ImVec2(foot.x + unit / 4, foot.y), shade);
  paper.AddRectFilled(ImVec2(foot.x - unit / 4, foot.y - speed), ImVec2(foot.x + unit / 4, foot.y), blue);
  if (&car == &player) return;
  const int ahead = car.PI() - player.PI();
  // Ten pips fill a row, and further rows are stacked above it: a difference of 120 gives 10 pips
  // and 2 over them, while -25 gives 2 green ones.
  for (int i = 0; i < std::abs(ahead) / 10; ++i) {     // a pip for each ten
    const ImVec2 low(foot.x + unit * (.5f + float(i % 10) * .4f), foot.y - unit * (.4f + float(i / 10) * .4f));
    paper.AddRectFilled(low, ImVec2(low.x + unit * .3f, low.y + unit * .3f), ahead > 0 ? red : green);
  }
  char text[16];
  std::snprintf(text, sizeof text, "%+d", ahead);
  paper.AddText(ImVec2(foot.x + unit / 2, foot.y - height), white, text);
}

void DriftCarDebug::Draw() {
  engine::Ref<GameEngine> race;
  if (!GameEngine::TryGetInstance(race) || !race->Camera() || !race->Camera()->Camera() || !GameEngine::PlayerCar()) return;
  for (const GameEngine::Car& car : race->CarManager()->GetAllCarsNonAlloc())
    if (car && car->object->IsActive()) DrawMark(*car, *GameEngine::PlayerCar(), *race->Camera()->Camera());
}

}  // namespace KovraEngine
