#pragma once
#include <functional>
#include <optional>
#include "tests/race/SheetRace.h"
#include "tests/race/SimulatedPlayer.h"

// Makes the AI ram the next target, and boost to reach it. Call this in each frame.
inline void HuntTargets(const WholeRace& whole) {
  constexpr float aimingDistance = 60, rammingDistance = 45;  // m
  KovraEngine::DriftCar& player = whole.Player();
  const engine::Ref<KovraEngine::AISteering> driver = player.Navigator();
  driver->targetingMode = KovraEngine::TARGETING_MODE::trackNodes;
  for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) {
    const float distance = rival && !rival->IsDead() ? rival->TrackProgress() - player.TrackProgress() : 0;
    if (distance <= 0) continue;
    const float minBoost = distance < rammingDistance ? .2f : .6f;  // players save boost for the hit
    if (player.Handling()->BoostMeter() > minBoost) player.Handling()->TriggerBoost();
    if (distance >= aimingDistance) continue;
    driver->targetingMode = KovraEngine::TARGETING_MODE::objectTarget;
    return driver->SetTargetTransform(rival->object->Transform());
  }
}

// Helps the AI, which steers by itself, to win: it aims at targets and boosts.
inline void HelpAI(const SheetRace& whole) {
  constexpr float minBoost = .6f;  // share of the boost meter
  if (whole.row.requiredTakedowns > 0) return HuntTargets(whole);
  KovraEngine::DriftHandling& car = *whole.Player().Handling();
  if (whole.race->EngineState() == ENGINESTATE::running && car.BoostMeter() > minBoost) car.TriggerBoost();
}

// Drives a running race until it is won or lost, or the time limit in s is reached. skill: of a simulated player at the keyboard;
// without one, the AI drives, if the race was started with useAIPlayer. A wreck ends the race. Returns the time taken in s.
inline float DriveToTheEnd(
    SheetRace& whole, std::optional<Skill> skill, float timeLimit, const std::function<void()>& afterFrame = [] {}) {
  constexpr float step = 1 / 60.f;  // s
  std::optional<SimulatedPlayer> simulatedPlayer;
  if (skill) simulatedPlayer.emplace(SteeringMethod::Keys, step, *skill);
  const engine::Subscription respawnSubscription = whole.Player().DidRespawn.Add([&](engine::Vector3) {
    if (simulatedPlayer) simulatedPlayer->ReleaseControls();
  });
  float time = 0;
  while (time < timeLimit) {
    const ENGINESTATE state = whole.race->EngineState();
    if (state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel) break;
    if (state == ENGINESTATE::playerDied) whole.race->RaceExtenderReject();
    if (!simulatedPlayer) HelpAI(whole);
    else if (state == ENGINESTATE::running) simulatedPlayer->Drive(whole.Player());
    whole.BrakeIfAsked();
    world::Frames(1, step);
    afterFrame();
    time += step;
  }
  return time;
}
