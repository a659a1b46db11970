#pragma once
#include <gmock/gmock.h>
#include <concepts>
#include <vector>
#include "core/Timers.h"
#include "engine/storage/Resources.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tests/World.h"

struct WholeRaceOptions {
  int rivals = 3;
  bool hasIntro = true;  // otherwise the cars start at once
};

// A race on a real level. By default, four equal cars drive 2.8 km.
struct WholeRace {
  // Tests can change the rules before they load or start the race. After a change of the opponents, they have to call
  // rules.SetupOpponents(). A SheetRace has the rules of its row instead.
  DRace rules;
  engine::Ref<GameEngine> race;  // the game's object that runs the race

  explicit WholeRace(WholeRaceOptions options = {}) {
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // otherwise the first races couldn't be lost
    world::Make<Timers>();
    race = engine::Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
    race->useAIPlayer = true;

    rules.level = "track_LA_RVR_QRY_redRiver";
    rules.SpawnID = rules.EndID = "A";
    rules.raceSeed = 5;
    rules.IdealPI = 1000;
    rules.requiredPlacement = 4;
    if (!options.hasIntro) rules.introType = "none";
    rules.opponents = {"Versus_AI"};
    rules.numberOfOpponents = options.rivals;
    rules.SetupOpponents();
  }

  // ---- starting the race. ghosts: recorded drives to race against

  // Loads the race, but doesn't start it: for tests that watch the intro.
  void Load(const std::vector<engine::Shared<DGhost>>& ghosts = {}, int playerPI = 1000) {
    const auto driver = engine::MakeShared<DGhost>(0, "", KovraEngine::Vehicles::VehicleDescriptor("Car=gtx"), playerPI);
    ASSERT_TRUE(world::Finish(race->SetupRaceAsync(&rules, driver, ghosts, /*trackSeed=*/3)));
  }
  // Starts the race, and lets the AI drive the player's car once it runs.
  void Start(const std::vector<engine::Shared<DGhost>>& ghosts = {}, int playerPI = 1000) {
    Load(ghosts, playerPI);
    race->StartRace();
    ASSERT_TRUE(PlayUntil(ENGINESTATE::running, 20));
    Player().SwitchToAiControlled();
  }

  // ---- driving

  static KovraEngine::DriftCar& Player() { return *GameEngine::PlayerCar(); }
  float FinishZ() const { return race->Level()->GetFinishLine()->Position().z; }

  // Runs frames until the condition holds. Returns false if it still doesn't after `limit` s.
  static bool PlayUntil(std::predicate auto condition, float limit) {
    for (float time = 0; time < limit; time += 1 / 60.f) {
      if (condition()) return true;
      world::Frames(1, 1 / 60.);
    }
    return condition();
  }
  bool PlayUntil(ENGINESTATE state, float limit = 120) const {
    return PlayUntil([&] { return race->EngineState() == state; }, limit);
  }
  // Lets the player drive to a position along the road. Returns false if that takes more than a minute.
  static bool DriveTo(float z) {
    return PlayUntil([&] { return GameEngine::CarPosition().z >= z; }, 60);
  }

  static constexpr double offerDelay = 1.2;  // s after a wreck until the player can choose to continue
  // Accepts the offer to continue after a wreck. Then, the AI controls the player's car. health: from 0 to 1
  void ContinueAfterWreck(float health = 1) const {
    race->RaceExtenderAccept(health);
    Player().SwitchToAiControlled();
  }

  // ---- what has happened so far
  std::vector<ENGINESTATE> states;            // of the race, without repetitions
  std::vector<HUD_EVENT_TYPE> announcements;  // of a victory, a defeat or the offer to continue after a wreck

  engine::Subscription stateSubscription = GameEvents::EngineStateChanged.Add([this](const EngineStateEvent& event) {
    if (states.empty() || states.back() != event.newState) states.push_back(event.newState);
  });
  engine::Subscription messageSubscription = GameEvents::EngineHUDEventTriggered.Add([this](const EngineHUDEvent& event) {
    for (const auto type : {HUD_EVENT_TYPE::wonLevel, HUD_EVENT_TYPE::lostLevel, HUD_EVENT_TYPE::raceExtenderShown})
      if (event.eventType == type) announcements.push_back(type);
  });
};
