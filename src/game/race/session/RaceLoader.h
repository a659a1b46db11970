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
  float InitialCarDamage = -1;          // 0 to 1; below 0: that of the player's car
  bool ForceUnloadCurrentRace = false;  // else it refuses while another race is on
  static RaceLoadOptions Default() { return {}; }
};

// Turns a chosen race into a running one, and takes it down again. The race and its mode are current in the player's progress
// before it is asked.
class RaceLoader : public MonoSingleton<RaceLoader>::Default {
 public:
  static engine::Ref<engine::RunningRoutine> LoadRaceAndStart(Row<DRace> race, const RaceLoadOptions& options);  // none: it refused
  engine::Ref<engine::RunningRoutine> UnloadRace();  // for good, also while it still loads; whoever waits for it may go
  static engine::Ref<GameEngine> LoadGameEngine();   // the one that is there, else a new one; none: there is no template
  static void UnloadGameEngine();

  bool RaceActive() const { return mRaceActive; }  // it loads or is played
  Row<DRace> CurrentRace() const { return mCurrentRace; }
  engine::Shared<MissionData> CurrentMission() const { return mCurrentMission; }
  bool IsRetry() const { return mIsRetry; }  // of the race before: who drives it knows its films and what is said
  bool CurrentRaceHasLoaded() const { return mCurrentRace && mRaceLoaded; }
  engine::Event<Row<DRace>> RaceLoaded, RaceUnloaded;

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {
    mCurrentRace = nullptr;
    mRaceLoaded = false;
    RaceLoaded.RemoveAll();
    RaceUnloaded.RemoveAll();
  }

 private:
  engine::Routine LoadRaceAndStartImmediately(Row<DRace> race, RaceLoadOptions options);
  engine::Routine LoadRace(Row<DRace> race, RaceLoadOptions options);
  engine::Routine ShowLoadingScreen(Row<DRace> race);
  engine::Routine SendRaceStart();  // when the server doesn't know of the race
  engine::Routine LoadGhostData(Row<DRace> race);
  engine::Routine TransitionToRace();
  engine::Routine ReturnToMenus();  // the race can't be started
  engine::Routine InternalUnloadRace(bool deactivateRace);
  static engine::Routine ClearUnusedResourcesAndMemory(bool unloadTexturesAndMaterials);

  const engine::Owned<GhostLoader> mGhostLoader{new GhostLoader};
  engine::Ref<engine::RunningRoutine> mLoadRaceRoutine, mUnloadRaceRoutine;
  engine::Shared<MissionData> mCurrentMission;
  Row<DRace> mCurrentRace;
  bool mRaceLoaded = false, mRaceActive = false, mIsRetry = false;
};
