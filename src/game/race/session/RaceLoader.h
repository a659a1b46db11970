#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "game/data/races/DRace.h"
#include "game/race/replays/GhostLoader.h"

class GameEngine;
class MissionData;

struct RaceLoadOptions {
  bool ShowLoadingScreen = true;
  float InitialCarDamage = -1;          // 0 to 1; a negative value keeps the damage of the player's car
  bool ForceUnloadCurrentRace = false;  // unloads a race that is still active; otherwise loading is refused
  static RaceLoadOptions Default() { return {}; }
};

// Loads and starts the chosen race, and unloads it again. The caller first makes the race and its mode current in the player's
// progress.
class RaceLoader : public MonoSingleton<RaceLoader>::Default {
 public:
  static engine::Ref<engine::RunningRoutine> LoadRaceAndStart(Row<DRace> race, const RaceLoadOptions& options);  // null if refused
  // Unloads the race, and stops loading it if necessary. Afterwards, no race is active. Unloading continues even if the caller is
  // destroyed meanwhile.
  engine::Ref<engine::RunningRoutine> UnloadRace();
  static engine::Ref<GameEngine> LoadGameEngine();  // returns the existing controller, else a new one; null without a template
  static void UnloadGameEngine();

  bool RaceActive() const { return mRaceActive; }  // loading or being played
  Row<DRace> CurrentRace() const { return mCurrentRace; }
  engine::Shared<MissionData> CurrentMission() const { return mCurrentMission; }
  bool IsRetry() const { return mIsRetry; }  // the same race as before: the player already knows its cinematics and dialogue
  bool CurrentRaceHasLoaded() const { return mCurrentRace && mRaceLoaded; }
  engine::Event<Row<DRace>> RaceLoaded;
  engine::Event<Row<DRace>> RaceUnloaded;

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {
    mCurrentRace = nullptr;
    mRaceLoaded = false;
    RaceLoaded.RemoveAll();
    RaceUnloaded.RemoveAll();
  }

 private:
  // Runs the steps below: LoadRace, which unloads the last race first and ends with SetUpRace, and then TransitionToRace.
  engine::Routine LoadRaceAndStartImmediately(Row<DRace> race, RaceLoadOptions options);
  engine::Routine LoadRace(Row<DRace> race, RaceLoadOptions options);
  engine::Routine SetUpRace(float initialDamage);  // initialDamage: 0 to 1
  engine::Routine ShowLoadingScreen(Row<DRace> race);
  engine::Routine SendRaceStart();                 // needed only if the server doesn't know of the race yet
  engine::Routine LoadGhostData(Row<DRace> race);  // loads the recorded opponents of endless races for distance
  engine::Routine TransitionToRace();
  engine::Routine ReturnToMenus();  // used when the race can't be started
  struct Unloading {
    bool deactivateRace = false;  // false if another race follows at once
  };
  engine::Routine InternalUnloadRace(Unloading options);
  struct Clearing {
    bool unloadTexturesAndMaterials = false;
  };
  static engine::Routine ClearUnusedResourcesAndMemory(Clearing options);

  const engine::Owned<GhostLoader> mGhostLoader{new GhostLoader};
  engine::Ref<engine::RunningRoutine> mLoadRaceRoutine;
  engine::Ref<engine::RunningRoutine> mUnloadRaceRoutine;
  engine::Shared<MissionData> mCurrentMission;
  Row<DRace> mCurrentRace;
  bool mRaceActive = false;  // true from the beginning of loading until the race is unloaded for good
  bool mRaceLoaded = false;  // true from the end of loading on, while the race is active
  bool mIsRetry = false;
};
