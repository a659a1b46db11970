#pragma once
#include "core/MonoSingleton.h"
#include "data/races/DRace.h"
#include "engine/core/NotBuilt.h"

struct RaceLoadOptions {
  bool ShowLoadingScreen = true;
  float InitialCarDamage = -1;                         // 0 to 1; below 0: that of the player's car
  bool ForceUnloadCurrentRace = false;                 // else it refuses while another race is on
  static RaceLoadOptions Default() { return {}; }
};

// Turns a chosen race into a running one, and takes it down again.
class RaceLoader : public MonoSingleton<RaceLoader> {
 public:
  static void LoadRaceAndStart(Row<DRace>, const RaceLoadOptions&) { engine::NotBuilt("RaceLoader::LoadRaceAndStart"); }
  bool RaceActive() const { return engine::NotBuilt("RaceLoader::RaceActive"); }       // it loads or is played
  Row<DRace> CurrentRace() const { return engine::NotBuilt("RaceLoader::CurrentRace"); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
