#include "server/calls/Announcements.h"
#include "server/LiveFile.h"
#include "server/calls/Cases.h"
#include "server/calls/Garage.h"

namespace server {
namespace {

void Profile(Call& call) {
  call.answer.Set("maintenanceStarts", Announcements()["maintenanceStarts"].AsLong());
  call.answer.Set("hideChallengeGhosts", Announcements()["hideChallengeGhosts"].AsLong());
  call.answer.Set("bonusUpgradePoints", call.account["bonusUpgradePoints"].AsLong());
  const Value& owed = call.account["withdrawn"];       // until the case is opened
  if (owed.IsMap() && call.account["cases"]["pending"].Has(owed["pendingCaseID"].AsText())) call.answer.Set("deprecatedCars", owed);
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
    if (car == cars.end() || cars.size() < 2) continue;                // the last one stays: nobody could race without it
    if (!car->second.Has("loanExpires")) taken[name] = 1, refund += price.AsLong(), upgrades += UpgradeLevelOf(car->second);
    cars.erase(car->first);
  }
  if (taken.empty()) return;
  // What the player is still owed for others comes along.
  Value& owed = call.Of("withdrawn");
  Value& pending = call.Of("cases").EditMap()["pending"];
  if (const std::string before = owed["pendingCaseID"].AsText(); pending.Has(before)) {
    for (auto& [name, one] : owed["cars"].AsMap()) taken[name] = one;
    refund += owed["refundValue"].AsLong();
    pending.EditMap().erase(before);
  }
  const std::string id = AddPendingCase(call, "MiscRewards_NotificationsReward", "MiscRewards", "instant");
  call.Of("cases").EditMap()["pending"].EditMap()[id].Set("contents", Value::Map{{"items", Value::Map{{"c_Cash", refund}}}});
  owed = Value::Map{{"cars", std::move(taken)}, {"pendingCaseID", id}, {"refundValue", refund}};
  call.account.Set("bonusUpgradePoints", call.account["bonusUpgradePoints"].AsLong() + upgrades);        // or the player's level would fall
  call.sent.Set("hideGarage", 0), call.sent.Set("hideCases", 0);       // the game's own copy is no longer right
}

}  // namespace server
