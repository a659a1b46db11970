#pragma once
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/Gauges.h"

// For gauges that need a race.
struct InRace : Gauges, RaceBench {
  using RaceBench::Run;  // testing::Test has a function of the same name
  InRace() {
    AddRoad(1500);
    AddPlayer("gtx");
  }
  // z: m ahead of the start, where the player is
  engine::Ref<KovraEngine::DriftCar> RivalAt(float z, bool isTarget = false) {
    return AddRival("skylineR34", {0, 0, z}, {.isTarget = isTarget});
  }
};
