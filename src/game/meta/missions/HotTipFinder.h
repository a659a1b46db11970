#pragma once
#include <string>
#include <vector>
#include "engine/core/Pointers.h"
#include "game/data/dialogue/DHotTip.h"
#include "game/data/races/DRace.h"

class StatsTrackingManager;
namespace KovraEngine {
class DriftCar;
}

// Finds tips for the player, either for the race that has just ended or at random.
class HotTipFinder {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  using Tips = std::vector<Row<DHotTip>>;

  // Returns the tips that fit the race. With onlyIncludeCarUpgradeableIfValid, a player who can upgrade the car gets only that tip.
  static Tips FindConditionalHotTips(
      Car playerCar, const StatsTrackingManager& playerStats, Row<DRace> race, bool onlyIncludeCarUpgradeableIfValid = true);
  static bool IsPlayerCarUpgradable(Car playerCar, Row<DRace> race);  // false if the race lends the car

  // Returns different tips, at most `amount`. charactersFilter: only tips by these characters; empty: by all.
  static Tips FindRandomHotTipsOfType(DHotTip::eHotTipType type, int amount, const std::vector<std::string>& charactersFilter = {});

  // ---- tips that the player has seen, also in earlier runs of the game
  static int LongestUnseen(const Tips& tips);  // index of the tip that the player hasn't seen for the longest time; tips: not empty
  static void MarkAsSeen(Row<DHotTip> tip);
};
