#pragma once
#include "engine/core/Pointers.h"
#include "game/data/dialogue/DHotTip.h"
#include "game/data/races/DRace.h"

class StatsTrackingManager;
namespace KovraEngine {
class DriftCar;
}

// Hints for the player: those that fit the race that they have just driven, or any.
class HotTipFinder {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  using Tips = std::vector<Row<DHotTip>>;

  // In a fixed order. With onlyIncludeCarUpgradeableIfValid, a car that can be upgraded is all that there is to say.
  static Tips FindConditionalHotTips(
      Car playerCar, const StatsTrackingManager& playerStats, Row<DRace> race, bool onlyIncludeCarUpgradeableIfValid);
  // Each at most once; with charactersFilter only what these say.
  static Tips FindRandomHotTipsOfType(DHotTip::eHotTipType type, int amount, const std::vector<std::string>& charactersFilter = {});
  static bool IsPlayerCarUpgradable(Car playerCar, Row<DRace> race);  // false where the race lends it

  static int LongestUnseen(const Tips& tips);  // its place among them
  static void MarkAsSeen(Row<DHotTip> tip);
};
