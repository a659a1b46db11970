#include "server/calls/Announcements.h"
#include "server/LiveFile.h"
#include "server/calls/Garage.h"

namespace server {
namespace {

void Profile(Call& call) {
  call.answer.Set("maintenanceStarts", Announcements()["maintenanceStarts"].AsLong());
  call.answer.Set("hideChallengeGhosts", Announcements()["hideChallengeGhosts"].AsLong());
  call.answer.Set("bonusUpgradePoints", call.account["bonusUpgradePoints"].AsLong());
  if (const Value& owed = call.account["withdrawn"]; owed.IsMap()) call.answer.Set("deprecatedCars", owed);
}

const Family announcements({.profile = Profile});

}  // namespace

const Value& Announcements() {
  static LiveFile file("server/settings.json");
  return file.Read();
}

void WithdrawCars(Call& call, const Value& prices) {
  Value::Map taken;
  int64_t refund = 0, upgrades = 0;
  auto& cars = call.Of("cars").EditMap();
  for (auto& [name, price] : prices.AsMap()) {
    const auto car = std::ranges::find_if(cars, [&](auto& owned) { return owned.second["name"].AsText() == name; });
    if (car == cars.end() || cars.size() < 2) continue;  // the last car stays, since the player couldn't race without one
    if (!car->second.Has("loanExpires")) {
      taken[name] = 1;
      refund += std::max(price.AsLong(), SpentOnUpgrades(car->second) * 3 / 2);  // the amount that the game announces
      upgrades += UpgradeLevelOf(car->second);
    }
    cars.erase(car->first);
  }
  if (taken.empty()) return;
  Value& owed = call.Of("withdrawn");
  for (auto& [name, one] : owed["cars"].AsMap()) taken[name] = one;  // not paid out yet either
  refund += owed["refundValue"].AsLong();
  owed = Value::Map{{"cars", std::move(taken)}, {"pendingCaseID", "withdrawn" + std::to_string(call.now)}, {"refundValue", refund}};
  // The upgrades of withdrawn cars still count, otherwise the player's level would fall.
  call.account.Set("bonusUpgradePoints", call.account["bonusUpgradePoints"].AsLong() + upgrades);
  call.sent.Set("hideGarage", 0);  // the game's copy of the garage is outdated
}

void GiveWithdrawalCase(Call& call) {
  const Value owed = call.account["withdrawn"];
  if (!owed.IsMap() || call.sent["pendingCaseID"] != owed["pendingCaseID"]) return;
  call.Of("cases").EditMap()["pending"].Set(owed["pendingCaseID"].AsText(),
      Value::Map{{"caseID", "MiscRewards_NotificationsReward"}, {"type", "MiscRewards"}, {"caseLeague", ""},
          {"category", "instant"}, {"opened", 0}, {"next", "Store_Legendary"},
          {"contents", Value::Map{{"items", Value::Map{{"c_Cash", owed["refundValue"]}}}}}});
  call.Of("withdrawn") = nullptr;
}

}  // namespace server
