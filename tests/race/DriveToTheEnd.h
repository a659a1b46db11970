#pragma once
#include <optional>
#include "tests/race/SheetRace.h"
#include "tests/race/SimulatedPlayer.h"

// Drives a running race until it is won or lost, or the time limit is reached. "byHand" is the skill of a simulated player at the
// keyboard; without one, the AI drives, which needs useAIPlayer. A wreck ends the race. Returns the time taken in s.
inline float DriveToTheEnd(
    SheetRace& whole, std::optional<Skill> byHand, float timeLimit, const std::function<void()>& afterFrame = [] {}) {
  constexpr float step = 1 / 60.f;  // s
  KovraEngine::DriftCar& player = whole.Player();
  std::optional<SimulatedPlayer> person;
  if (byHand) person.emplace(Hands::PressKeys, step, *byHand);
  const engine::Subscription ofRespawns = player.DidRespawn.Add([&](engine::Vector3) {
    if (person) person->Let();
  });
  float time = 0;
  for (ENGINESTATE state;
       time < timeLimit && (state = whole.race->EngineState()) != ENGINESTATE::wonLevel && state != ENGINESTATE::lostLevel;
       time += step) {
    if (state == ENGINESTATE::playerDied) whole.race->RaceExtenderReject();
    if (person) {
      if (state == ENGINESTATE::running) person->Act(player);
    } else if (whole.row.requiredTakedowns > 0) whole.Hunt();
    else if (state == ENGINESTATE::running && player.Handling()->BoostMeter() > .6f) player.Handling()->TriggerBoost();
    whole.BrakeIfAsked();
    world::Frames(1, step);
    afterFrame();
  }
  return time;
}
