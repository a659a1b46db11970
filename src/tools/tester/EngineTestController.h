#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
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
//   EngineTestController.cpp           starting, restarting and stopping
//   EngineTestControllerRace.cpp       the race and the car that a profile describes
//   EngineTestControllerGenerate.cpp   races that aren't in the data sheets
class EngineTestController : public engine::Component {
 public:
  engine::Routine StartRaceAsync(engine::Shared<EngineTestProfile> profile);
  engine::Routine ResetRaceAsync();  // restarts the current race
  void StopRace();
  bool RaceLoaded() const { return raceLoaded; }        // true if the last start succeeded
  const std::string& LogOutput() const { return log; }  // warnings and errors of the last start

  // ---- what a profile describes; static, so that tests can use it without a controller
  // Returns the race that a profile describes, and makes it the current one. Races of the sheets are modified for the profile;
  // others are created, and exist until the game ends.
  static Row<DRace> GetRace(const EngineTestProfile& profile, int trackSeed, int playerPI);
  static Row<DRace> GenerateRace(const EngineTestProfile& profile);
  // Returns rivals for a versus race, since the data sheets contain none. Empty for other races.
  static std::vector<engine::Shared<DGhost>> GetVersusRivals(const DRace& race, int playerPI);
  // Returns the profile's car; a random one if the profile names none, and the default car if its module Player is disabled.
  static engine::Shared<DGhost> GetPlayerCar(const EngineTestProfile& profile);

  // ---- settings for the next race
  // Volumes from 0 to 1. StopRace updates them, since the player may have changed them in the pause menu.
  float soundVolume = 1;
  float musicVolume = 1;
  std::string weather;  // weather in all races, such as cgScheme_LAOvercast; "": each race has its own

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  engine::Routine SetupAndStartRace(engine::Shared<EngineTestProfile> profile);
  void ApplySettings(const EngineTestProfile& profile, GameEngine& race);
  void ApplyProfileToLevel();
  void OnEngineStateChange(const EngineStateEvent& event);
  void OnHUDEvent(const EngineHUDEvent& event);
  void SetRaceLoaded(bool to);  // shows the race's camera, or the tester's own
  void ShowOwnCamera(bool show);
  void RestoreSensitivity();
  engine::LogListener::Handler LogCollector();  // empties the log, and returns a function that adds warnings and errors to it

  bool raceLoaded = false;
  bool autoExtend = false;          // a wrecked player continues automatically
  engine::Ref<engine::Camera> cam;  // child that is active while no race is loaded; optional
  std::string log;
  engine::Shared<EngineTestProfile> currentProfile;  // profile of the current race
  std::optional<float> savedSensitivity;             // the player's setting, while that of a profile replaces it
};

}  // namespace KovraEngine
