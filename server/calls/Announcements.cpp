#include "server/calls/Announcements.h"
#include "server/LiveFile.h"
#include "server/calls/Garage.h"

namespace server {
namespace {

void AddToProfile(Call& call) {
  call.response.Set("maintenanceStarts", Announcements()["maintenanceStarts"].AsLong());
  call.response.Set("hideChallengeGhosts", Announcements()["hideChallengeGhosts"].AsLong());
  call.response.Set("bonusUpgradePoints", call.account["bonusUpgradePoints"].AsLong());
  if (const Value& compensation = call.account["withdrawn"]; compensation.IsMap())
    call.response.Set("deprecatedCars", compensation);
}

const CallGroup announcements({.addToProfile = AddToProfile});

}  // namespace

const Value& Announcements() {
  static LiveFile file("server/settings.json");
  return file.Read();
}

void WithdrawCars(Call& call, const Value& prices) {
  Value::Map withdrawnCars;
  int64_t refund = 0, upgrades = 0;
  auto& cars = call.Section("cars").EditMap();
  for (auto& [name, price] : prices.AsMap()) {
    const auto car = std::ranges::find_if(cars, [&](auto& owned) { return owned.second["name"].AsText() == name; });
    if (car == cars.end() || cars.size() < 2) continue;  // the last car stays, since the player couldn't race without one
    if (!car->second.Has("loanExpires")) {
      withdrawnCars[name] = 1;
      refund += std::max(price.AsLong(), SpentOnUpgrades(car->second) * 3 / 2);  // the amount that the game announces
      upgrades += UpgradeLevelOf(car->second);
    }
    cars.erase(car->first);
  }
  if (withdrawnCars.empty()) return;
  Value& compensation = call.Section("withdrawn");
  for (auto& [name, isWithdrawn] : compensation["cars"].AsMap()) withdrawnCars[name] = isWithdrawn;  // not paid out yet either
  refund += compensation["refundValue"].AsLong();
  compensation = Value::Map{
      {"cars", std::move(withdrawnCars)}, {"pendingCaseID", "withdrawn" + std::to_string(call.now)}, {"refundValue", refund}};
  // The upgrades of withdrawn cars still count, otherwise the player's level would fall.
  call.account.Set("bonusUpgradePoints", call.account["bonusUpgradePoints"].AsLong() + upgrades);
  call.parameters.Set("hideGarage", 0);  // the game's copy of the garage is outdated
}

void GiveWithdrawalCase(Call& call) {
  const Value compensation = call.account["withdrawn"];
  if (!compensation.IsMap() || call.parameters["pendingCaseID"] != compensation["pendingCaseID"]) return;
  call.Section("cases").EditMap()["pending"].Set(compensation["pendingCaseID"].AsText(),
      Value::Map{{"caseID", "MiscRewards_NotificationsReward"}, {"type", "MiscRewards"}, {"caseLeague", ""},
          {"category", "instant"}, {"opened", 0}, {"next", "Store_Legendary"},
          {"contents", Value::Map{{"items", Value::Map{{"c_Cash", compensation["refundValue"]}}}}}});
  call.Section("withdrawn") = nullptr;
}

}  // namespace server
