#include "tools/tester/DriftCarDebug.h"
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tools/Guides.h"

namespace KovraEngine {

namespace {
// A marker above a car on the screen, whose unit grows as the car gets closer.
struct Mark {
  ImVec2 foot;
  float unit;
  ImDrawList& drawList = *ImGui::GetBackgroundDrawList();

  void Bar(float x, float from, float to, ImU32 colour) const {  // from and to: fractions of the bar's height, from the bottom
    constexpr float height = 3;
    drawList.AddRectFilled(ImVec2(foot.x + unit * (x - .25f), foot.y - unit * height * std::max(from, to)),
        ImVec2(foot.x + unit * (x + .25f), foot.y - unit * height * std::min(from, to)), colour);
  }
  void Pips(int count, ImU32 colour) const {
    for (int i = 0; i < count; ++i) {
      const ImVec2 low(foot.x + unit * (.5f + float(i % 10) * .4f), foot.y - unit * (.4f + float(i / 10) * .4f));
      drawList.AddRectFilled(low, ImVec2(low.x + unit * .3f, low.y + unit * .3f), colour);
    }
  }
};
}  // namespace

void DriftCarDebug::UpdateGain(const DriftCar& player) {
  const float speed = player.Handling()->CurrentSpeedRatio(), time = Timers::GameDT();
  if (time <= 0) return;                                       // paused
  gain = engine::Lerp(gain, (speed - lastSpeed) / time, .2f);  // smoothed, so that it is readable
  lastSpeed = speed;
}

void DriftCarDebug::Draw() {
  engine::Ref<GameEngine> race;
  if (!GameEngine::TryGetInstance(race) || !race->Camera() || !race->Camera()->Camera() || !GameEngine::PlayerCar()) return;
  const DriftCar& player = *GameEngine::PlayerCar();
  UpdateGain(player);
  for (const GameEngine::Car& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || !car->object->IsActive()) continue;
    const engine::Vector3 place =
        race->Camera()->Camera()->WorldToViewport(car->object->Transform()->Position() + engine::Vector3(0, 2.5f, 0));
    if (place.z <= 0) continue;
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    const Mark mark{
        ImVec2(place.x * screen.x, (1 - place.y) * screen.y), ImGui::GetFontSize() * std::clamp(20 / place.z, .5f, 1.5f)};
    mark.Bar(0, 0, 1, IM_COL32(0, 0, 0, 140));
    mark.Bar(0, 0, engine::Clamp01(car->Handling()->CurrentSpeedRatio()), Guides::blue);
    if (car == GameEngine::PlayerCar()) {
      mark.Bar(.6f, .5f, .5f + std::clamp(gain * 2, -.5f, .5f), gain > 0 ? Guides::green : Guides::red);
      continue;
    }
    const int ahead = car->PI() - player.PI();
    mark.Pips(std::abs(ahead) / 10, ahead > 0 ? Guides::red : Guides::green);  // one for each 10 points
    char text[16];
    std::snprintf(text, sizeof text, "%+d", ahead);
    mark.drawList.AddText(ImVec2(mark.foot.x + mark.unit / 2, mark.foot.y - mark.unit * 3), Guides::white, text);
  }
}

}  // namespace KovraEngine
