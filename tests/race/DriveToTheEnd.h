#pragma once
#include <functional>
#include <optional>
#include "tests/race/SheetRace.h"
#include "tests/race/SimulatedPlayer.h"

// ---- help for the AI, which by itself only steers

// Returns the nearest rival ahead of the player, ignoring wrecked cars; null if there is none.
inline engine::Ref<KovraEngine::DriftCar> FindNextTarget(const WholeRace& session) {
  engine::Ref<KovraEngine::DriftCar> target;
  float targetDistance = engine::Infinity;  // m
  for (const auto& rival : session.race->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival->IsDead()) continue;
    const float distance = rival->TrackProgress() - session.Player().TrackProgress();
    if (distance <= 0 || distance >= targetDistance) continue;
    target = rival;
    targetDistance = distance;
  }
  return target;
}

// Makes the AI ram the next target, and boost to reach it. Call this in each frame.
inline void HuntTargets(const WholeRace& session) {
  constexpr float aimingDistance = 60;                        // m; the AI follows the road to targets further ahead
  constexpr float rammingDistance = 45;                       // m; players save boost for the last part of the way
  constexpr float minBoostToRam = .2f, minBoostToHunt = .6f;  // shares of the boost meter
  const KovraEngine::DriftCar& player = session.Player();
  const engine::Ref<KovraEngine::AISteering> driver = player.Navigator();
  driver->targetingMode = KovraEngine::TARGETING_MODE::trackNodes;
  const engine::Ref<KovraEngine::DriftCar> target = FindNextTarget(session);
  if (!target) return;

  const float distance = target->TrackProgress() - player.TrackProgress();
  const float minBoost = distance < rammingDistance ? minBoostToRam : minBoostToHunt;
  if (player.Handling()->BoostMeter() > minBoost) player.Handling()->TriggerBoost();
  if (distance >= aimingDistance) return;
  driver->targetingMode = KovraEngine::TARGETING_MODE::objectTarget;
  driver->SetTargetTransform(target->object->Transform());
}

// Does what the AI needs to win: boosts, and rams targets if the race requires takedowns.
inline void HelpAI(const SheetRace& session) {
  constexpr float minBoost = .6f;  // share of the boost meter
  if (session.row.requiredTakedowns > 0) return HuntTargets(session);
  KovraEngine::DriftHandling& car = *session.Player().Handling();
  if (session.race->EngineState() == ENGINESTATE::running && car.BoostMeter() > minBoost) car.TriggerBoost();
}

// ---- driving

// Drives a running race until it is won or lost, or the time limit in s is reached. A wreck ends the race. Returns the time taken
// in s.
//   skill   the abilities of a simulated player at the keyboard. Without a skill, the AI drives, for which the race must have been
//           started with useAIPlayer.
inline float DriveToTheEnd(
    SheetRace& session, std::optional<Skill> skill, float timeLimit, const std::function<void()>& afterFrame = [] {}) {
  constexpr float step = 1 / 60.f;  // s
  std::optional<SimulatedPlayer> simulatedPlayer;
  if (skill) simulatedPlayer.emplace(SteeringMethod::Keys, step, *skill);
  const engine::Subscription respawnSubscription = session.Player().DidRespawn.Add([&](engine::Vector3) {
    if (simulatedPlayer) simulatedPlayer->ReleaseControls();
  });

  float time = 0;
  while (time < timeLimit) {
    const ENGINESTATE state = session.race->EngineState();
    if (state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel) break;
    if (state == ENGINESTATE::playerDied) session.race->RaceExtenderReject();
    if (!simulatedPlayer) HelpAI(session);
    else if (state == ENGINESTATE::running) simulatedPlayer->Drive(session.Player());
    session.BrakeIfAsked();
    world::Frames(1, step);
    afterFrame();
    time += step;
  }
  return time;
}
