#pragma once
#include <optional>
#include <string>
#include <vector>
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

// Runs a single race from a profile for the race tester ("EngineTest" in names), without the game's screens and server calls. It
// creates the race controller, and starts one of the game's races or one generated from the profile, with the player's car.
//   EngineTestController.cpp       starting, restarting and stopping
//   EngineTestControllerRace.cpp   the race and the car that a profile describes
class EngineTestController : public engine::Component {
 public:
  engine::Routine StartRaceAsync(engine::Shared<EngineTestProfile> profile);
  engine::Routine ResetRaceAsync();  // restarts the current race
  void StopRace();
  bool RaceLoaded() const { return raceLoaded; }        // true if the last start succeeded
  const std::string& LogOutput() const { return log; }  // warnings and errors of the last start

  // These functions need no controller.
  // Returns the race that a profile describes, and makes it the current one. Races of the sheets are modified for the profile;
  // others are created, and exist until the game ends.
  static Row<DRace> GetRace(const EngineTestProfile& profile, int trackSeed, int playerPI);
  static Row<DRace> GenerateRace(const EngineTestProfile& profile);
  // Returns rivals for a versus race, since the data sheets contain none.
  static std::vector<engine::Shared<DGhost>> GetVersusRivals(const DRace& race, int playerPI);
  // Returns the profile's car. If it has none, returns a random car at each call.
  static engine::Shared<DGhost> GetPlayerCar(const EngineTestProfile& profile);

  float soundVolume = 1;  // 0 to 1
  float musicVolume = 1;  // 0 to 1
  std::string weather;    // weather in all races, such as cgScheme_LAOvercast; "": each race has its own

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  engine::Routine SetupAndStartRace(engine::Shared<EngineTestProfile> profile);
  void ApplySettings(const EngineTestProfile& profile, GameEngine& race);
  engine::Routine SetupRace(engine::Ref<GameEngine> race, Row<DRace> raceData, engine::Shared<DGhost> player,
      std::vector<engine::Shared<DGhost>> rivals, int trackSeed);
  void ApplyProfileToLevel();
  void OnEngineStateChange(const EngineStateEvent& event);
  void OnHUDEvent(const EngineHUDEvent& event);
  void ShowOwnCamera(bool show);
  void RestoreSensitivity();

  bool raceLoaded = false;
  bool autoExtend = false;          // a wrecked player continues automatically
  engine::Ref<engine::Camera> cam;  // child that is active while no race is loaded; optional
  std::string log;
  engine::Shared<EngineTestProfile> currentProfile;  // profile of the current race
  std::optional<float> savedSensitivity;             // the player's setting, while that of a profile replaces it
};

}  // namespace KovraEngine
