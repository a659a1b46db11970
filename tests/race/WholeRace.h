#pragma once
#include <gmock/gmock.h>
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
};

// A race on a real level. By default, four equal cars drive 2.8 km.
struct WholeRace {
  DRace rules;
  engine::Ref<GameEngine> race;
  std::vector<ENGINESTATE> states;
  // HUD events that announce a victory, a defeat or the offer to continue after a wreck.
  std::vector<HUD_EVENT_TYPE> announcements;
  engine::Subscription stateSubscription = GameEvents::EngineStateChanged.Add([this](const EngineStateEvent& event) {
    if (states.empty() || states.back() != event.newState) states.push_back(event.newState);
  });
  engine::Subscription messageSubscription = GameEvents::EngineHUDEventTriggered.Add([this](const EngineHUDEvent& event) {
    using enum HUD_EVENT_TYPE;
    if (event.eventType == HUD_EVENT_TYPE::wonLevel || event.eventType == HUD_EVENT_TYPE::lostLevel ||
        event.eventType == raceExtenderShown)
      announcements.push_back(event.eventType);
  });

  explicit WholeRace(WholeRaceOptions options = {}) {
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // otherwise the first races couldn't be lost
    engine::SceneObject::Create("timers")->Add<Timers>();
    race = engine::Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
    race->useAIPlayer = true;
    rules.level = "track_LA_RVR_QRY_redRiver";
    rules.SpawnID = rules.EndID = "A";
    rules.opponents = {"Versus_AI"};
    rules.IdealPI = 1000;
    rules.raceSeed = 5;
    rules.requiredPlacement = 4;
    rules.numberOfOpponents = options.rivals;
    rules.SetupOpponents();
  }
  void Load() {
    auto driver = engine::MakeShared<DGhost>(0, "", KovraEngine::Vehicles::VehicleDescriptor("Car=gtx"), 1000);
    ASSERT_TRUE(world::Finish(race->SetupRaceAsync(&rules, driver, {}, 3)));
  }
  // Starts the race, and lets the AI drive the player's car once it runs.
  void Start() {
    Load();
    race->StartRace();
    ASSERT_TRUE(PlayUntil(ENGINESTATE::running, 20));
    Player().SwitchToAiControlled();
  }
  bool PlayUntil(ENGINESTATE state, float limit = 120) {
    for (float time = 0; time < limit && race->EngineState() != state; time += 1 / 60.f) world::Frames(1, 1 / 60.);
    return race->EngineState() == state;
  }
  static KovraEngine::DriftCar& Player() { return *GameEngine::PlayerCar(); }
};
