#pragma once
#include <string>
#include <vector>
#include "engine/interface/DeveloperPanel.h"
#include "game/race/session/GameEvents.h"
#include "tools/readouts/UI_FPSCounter.h"
#include "tools/tester/DriftCarDebug.h"
#include "tools/tester/RaceTool.h"

class GameEngine;

namespace KovraEngine {

class EngineTestUI;

// Information about the running test race, and controls for it.
class EngineTestGamePanel : public engine::DeveloperPanel {
 public:
  engine::Ref<EngineTestUI> ui;

  void Draw() override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  // ---- events of the race
  void OnHUDEvent(const EngineHUDEvent& event);
  void OnStateChanged(const EngineStateEvent& event);
  void ResetTools();
  void ExtendRace();  // repairs the player's wrecked car and continues the race

  // ---- drawing
  void BeginWindow();
  bool DrawRace(const GameEngine& race);  // returns true if "Restart" was pressed
  void DrawStatus();
  void DrawGoals();
  void DrawTools();

  // ---- state of the race, from its events
  std::string lastStat;       // the statistic that changed last, such as "Drift: 2.50"
  float timeAdded = 0;        // s by which the time limit was last extended
  double timeAddedUntil = 0;  // real time in s at which timeAdded is hidden
  bool canExtend = false;     // the player's car is wrecked, and ExtendRace can repair it
  bool isOver = false;        // the race has ended for good; the next Draw closes it, since it can't be closed during its own event

  // ---- parts of the window
  UI_FPSCounter fps;
  DriftCarDebug carDebug;
  std::vector<RaceTool::Pointer> tools;
};

}  // namespace KovraEngine
