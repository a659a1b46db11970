#pragma once
#include <vector>
#include "game/race/modes/DGameMode.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "tests/race/RaceBench.h"

// A takedown race on a straight road. Records all takedowns.
struct TakedownRace : RaceBench {
  std::vector<TakedownEvent> takedowns;
  // Assign it to rules.gameMode if a test depends on the kind of race: without a mode, GameEngine ignores the kind.
  DGameMode gameMode;

  // required: number of takedowns that win the race
  explicit TakedownRace(int required = 10) {
    RaceForTakedowns(required);
    AddRoad(/*length=*/6000);
    AddPlayer();
  }

  // Call this before targets are added.
  void MakeEndless() {
    rules.gameMode = &gameMode;
    rules.raceMode = DRace::eRaceMode::Takedown;
    rules.isEndless = true;
  }

  // Puts the car at rest at this position. yaw: degrees to the right
  static void Place(engine::Ref<KovraEngine::DriftCar> car, engine::Vector3 position, float yaw = 0) {
    car->object->Transform()->SetPositionAndRotation(position, engine::AngleAxis(yaw, engine::Vector3Up));
    car->Handling()->SetVelocity(engine::Vector3Zero);
  }

 private:
  engine::Subscription takedownSubscription =
      race->TakedownEventManager()->OnTakedown.Add([this](const TakedownEvent& event) { takedowns.push_back(event); });
};
