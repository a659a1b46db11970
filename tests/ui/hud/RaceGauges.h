#pragma once
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/Gauges.h"

// Gauges that show the cars of a race. The player is at the start of a straight road, which leads in the direction of +z.
struct RaceGauges : Gauges, RaceBench {
  using RaceBench::Run;  // testing::Test has a function of the same name

  RaceGauges() {
    AddRoad(/*length=*/1500);
    AddPlayer("gtx");
  }
  // Add another car on the road. z: m from the start
  engine::Ref<KovraEngine::DriftCar> AddRivalAt(float z) { return AddRival("skylineR34", {0, 0, z}, {.isTarget = false}); }
  engine::Ref<KovraEngine::DriftCar> AddTargetAt(float z) { return AddRival("skylineR34", {0, 0, z}, {.isTarget = true}); }
};
