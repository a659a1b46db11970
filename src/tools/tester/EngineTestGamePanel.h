#pragma once
#include "game/race/session/GameEvents.h"
#include "tools/Readouts.h"
#include "tools/tester/DriftCarDebug.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {

class EngineTestUI;

// Facts of the test race that runs, and what can be done with it.
class EngineTestGamePanel : public engine::DeveloperPanel {
 public:
  engine::Ref<EngineTestUI> ui;

  void Draw() override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  void OnHUDEvent(const EngineHUDEvent& event);
  void OnStateChanged(const EngineStateEvent& event);
  void LeaveRace();
  void DrawFacts();
  void DrawGoals();
  void ExtendRace();
  void DrawTools();

  std::string stat;           // the last one told
  float timeAdded = 0;        // s, at the last extension
  double timeAddedUntil = 0;  // real time until which it is shown
  bool canExtend = false, isOver = false;
  UI_FPSCounter fps;
  DriftCarDebug marks;
  std::vector<RaceTool::Made> tools;
};

}  // namespace KovraEngine
