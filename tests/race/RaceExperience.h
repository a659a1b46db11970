#pragma once
#include <algorithm>
#include <cmath>
#include <optional>
#include "engine/core/Clock.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

// How a race went for the player: measurements that show whether it was exciting.
struct RaceExperience {
  // ---- rivals
  int positionChanges = 0;
  float timeWithin40m = 0;        // s during which a rival was less than 40 m away
  float timeWithin120m = 0;       // s
  float timeWithin120mAhead = 0;  // s; without rivals behind the player, whom the camera doesn't show
  float longestAlone = 0;         // s without a rival less than 120 m away

  // ---- driving
  float driftTime = 0;     // s
  float longestDrift = 0;  // s
  float wallTime = 0;      // s along walls

  // Call this after each frame of 1/60 s.
  void Update(const GameEngine& race, const KovraEngine::DriftCar& player) {
    if (lastPosition && player.CurrentRacePosition != *lastPosition) ++positionChanges;
    lastPosition = player.CurrentRacePosition;
    if (race.EngineState() != ENGINESTATE::running) return;
    const float deltaTime = engine::Clock::scale / 60;  // game time of a frame in s, which slow motion shortens
    UpdateRivals(race, player, deltaTime);
    UpdateDriving(player, deltaTime);
  }

 private:
  void UpdateRivals(const GameEngine& race, const KovraEngine::DriftCar& player, float deltaTime) {
    constexpr float minLead = -6;           // m; a rival further back is out of the picture
    float nearest = engine::Infinity;       // m
    float nearestAhead = engine::Infinity;  // m
    for (const auto& rival : race.CarManager()->GetRivalCarsNonAlloc()) {
      if (!rival || rival->IsDead()) continue;
      const float lead = rival->TrackProgressVal() - player.TrackProgressVal();
      nearest = std::min(nearest, std::abs(lead));
      if (lead > minLead) nearestAhead = std::min(nearestAhead, std::abs(lead));
    }
    if (nearest < 40) timeWithin40m += deltaTime;
    if (nearest < 120) timeWithin120m += deltaTime;
    if (nearestAhead < 120) timeWithin120mAhead += deltaTime;
    if (nearest < 120) lastTimeWithin120m = race.TimeElapsed();
    longestAlone = std::max(longestAlone, race.TimeElapsed() - lastTimeWithin120m);
  }
  void UpdateDriving(const KovraEngine::DriftCar& player, float deltaTime) {
    const bool isDrifting = player.Handling()->IsStatMeterDrifting();
    currentDrift = isDrifting ? currentDrift + deltaTime : 0;
    longestDrift = std::max(longestDrift, currentDrift);
    if (isDrifting) driftTime += deltaTime;
    if (player.Handling()->IsGrinding()) wallTime += deltaTime;
  }

  std::optional<int> lastPosition;  // from 0
  float lastTimeWithin120m = 0;     // race time in s
  float currentDrift = 0;           // s
};
