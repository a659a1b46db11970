#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/CarUpgrades.h"
#include "server/calls/Cases.h"
#include "server/calls/Wallet.h"

// The player's level. Upgrades of cars give points, points lead to the next level, and each new level brings a case.
namespace server {
namespace {

int64_t LevelPoints(const Call& call) {
  int64_t upgrades = call.account["bonusUpgradePoints"].AsLong();  // number of upgrades that withdrawn cars had
  for (auto& [id, car] : call.account["cars"].AsMap()) upgrades += UpgradeLevelOf(car);
  return upgrades * int64_t(Table::Of("upgrades/Settings").First().Number("pointsPerUpgradeLevel"));
}

void LevelUp(Call& call) {
  const int64_t level = ItemCount(call, "c_Level"), points = LevelPoints(call);
  const auto row = Table::Of("common/Levels").Find("Level_" + std::to_string(level));
  const bool isNextLevel = call.Number("newUserLevel") == level + 1;
  const bool hasAllPoints = row && points >= int64_t(row.Number("totalToNextLevel"));  // total points at which the level ends
  if (!isNextLevel || !hasAllPoints) {
    throw Refusal(ErrorCode::UNKNOWN_ERROR,
        "can't level up: the player has level " + std::to_string(level) + " and " + std::to_string(points) + " points");
  }
  const std::string& reward = call.Text("caseID");
  if (Table::Of("common/InstantCases").Find(reward)["caseType"] != "LevelUp")
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "a new level doesn't bring a " + reward);
  ChangeItem(call, "c_Level", 1);
  AddPendingCase(call, reward, call.Text("caseType"), call.Text("caseCategory"));
  RespondWithCases(call);
}

const CallGroup level({.calls = {{"profileLevelUp", LevelUp}}});

}  // namespace
}  // namespace server
