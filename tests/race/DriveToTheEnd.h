#pragma once
#include <functional>
#include <optional>
#include "tests/race/SheetRace.h"
#include "tests/race/SimulatedPlayer.h"

// Drives a running race until it is won or lost, or the time limit is reached. skill: of a simulated player at the keyboard;
// without one, the AI drives, which needs useAIPlayer. A wreck ends the race. Returns the time taken in s.
inline float DriveToTheEnd(
    SheetRace& sheetRace, std::optional<Skill> skill, float timeLimit, const std::function<void()>& afterFrame = [] {}) {
  constexpr float step = 1 / 60.f;  // s
  KovraEngine::DriftCar& player = sheetRace.Player();
  std::optional<SimulatedPlayer> simulatedPlayer;
  if (skill) simulatedPlayer.emplace(Hands::PressKeys, step, *skill);
  const engine::Subscription respawnSubscription = player.DidRespawn.Add([&](engine::Vector3) {
    if (simulatedPlayer) simulatedPlayer->ReleaseControls();
  });
  float time = 0;
  while (time < timeLimit) {
    const ENGINESTATE state = sheetRace.race->EngineState();
    if (state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel) break;
    if (state == ENGINESTATE::playerDied) sheetRace.race->RaceExtenderReject();
    if (simulatedPlayer) {
      if (state == ENGINESTATE::running) simulatedPlayer->Drive(player);
    } else if (sheetRace.row.requiredTakedowns > 0) sheetRace.Hunt();
    else if (state == ENGINESTATE::running && player.Handling()->BoostMeter() > .6f) player.Handling()->TriggerBoost();
    sheetRace.BrakeIfAsked();
    world::Frames(1, step);
    afterFrame();
    time += step;
  }
  return time;
}
