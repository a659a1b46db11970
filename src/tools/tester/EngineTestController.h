#pragma once
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "game/race/session/GameEvents.h"
#include "tools/tester/EngineTestProfile.h"

class DGhost;
class GameEngine;
namespace engine {
class Camera;
}

namespace KovraEngine {

// The track tester: runs one race from a profile, without the game's screens and server calls. It makes the race
// controller, gives it a race of the game's own or one put together from the profile, and the player's car.
//   EngineTestController.cpp       starting, starting again, stopping
//   EngineTestControllerRace.cpp   the race and the car that a profile describes
class EngineTestController : public engine::Component {
 public:
  engine::Routine StartRaceAsync(engine::Shared<EngineTestProfile> profile);
  engine::Routine ResetRaceAsync();  // the race that runs, from its start
  void StopRace();
  bool RaceLoaded() const { return raceLoaded; }        // the last start was a success
  const std::string& LogOutput() const { return log; }  // warnings and errors of the last set-up

  // The race that a profile describes. Races of the sheets are changed by it; others are made anew, and stay for the run.
  static Row<DRace> GetRace(const EngineTestProfile& profile, int trackSeed, int playerPI);
  static Row<DRace> GenerateRace(const EngineTestProfile& profile);
  static std::vector<engine::Shared<DGhost>> GetVersusRivals(const DRace& race, int playerPI);  // the sheets name none for versus
  static engine::Shared<DGhost> GetPlayerCar(const EngineTestProfile& profile);                 // any car: another one at each call

  float soundVolume = 1, musicVolume = 1;  // 0 to 1
  std::string weather;                     // of every race, cgScheme_LAOvercast; "": each has its own

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  engine::Routine SetupAndStartRace(engine::Shared<EngineTestProfile> profile);
  engine::Routine SetupRace(
      engine::Shared<EngineTestProfile> profile, engine::Ref<GameEngine> race, engine::Shared<DGhost> player, int trackSeed);
  void ChangeLevel();
  void OnEngineStateChange(const EngineStateEvent& event);
  void OnHUDEvent(const EngineHUDEvent& event);
  void ShowOwnCamera(bool show);
  void GiveSensitivityBack();

  bool raceLoaded = false, autoExtend = false;  // the second: a wrecked player drives on without being asked
  engine::Ref<engine::Camera> cam;              // of the test scene, for when there is no race to see; optional
  std::string log;
  engine::Shared<EngineTestProfile> driven;  // of the race that runs
  std::optional<float> ownSensitivity;       // the player's, while a profile's own one stands in the settings
};

}  // namespace KovraEngine
