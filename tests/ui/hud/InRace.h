#pragma once
#include "game/race/takedowns/FuryMode.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/Gauges.h"
#include "ui/hud/gauges/HUDBoostBar.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/gauges/HUDSpeedo.h"
#include "ui/hud/gauges/UITrackMap.h"
#include "ui/hud/markers/HUDFloatingInfoHealthBar.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

// Gauges in a race.
struct InRace : Gauges, RaceBench {
  using RaceBench::Run;
  InRace() {
    AddRoad(1500);
    AddPlayer("gtx");
  }
  engine::Ref<KovraEngine::DriftCar> RivalAt(float z, bool isTarget = false) {
    return AddRival("skylineR34", {0, 0, z}, {.isTarget = isTarget});
  }
  static std::string Kinds(engine::Ref<UI::HUDFloatingInfoManager> manager) {
    std::string kinds;
    for (auto& child : manager->object->Child("Container")->Children())
      if (child->IsActive()) kinds += child->name + " ";
    return kinds;
  }
};
