#include "server/calls/Announcements.h"
#include "server/CallGroup.h"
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

// Cars that the player loses, and what they were worth.
struct Withdrawal {
  Value::Map cars;  // their names
  int64_t refund = 0;
  int64_t upgrades = 0;

  void Add(const std::string& name, const Value& car, int64_t price) {
    cars[name] = 1;
    refund += std::max(price, SpentOnUpgrades(car) * 3 / 2);  // the game announces one and a half times the cost of upgrades
    upgrades += UpgradeLevelOf(car);
  }
};

// Adds a refund to the one that the player hasn't claimed yet.
void AddCompensation(Call& call, Withdrawal withdrawal) {
  Value& compensation = call.Section("withdrawn");
  for (auto& [name, isWithdrawn] : compensation["cars"].AsMap()) withdrawal.cars[name] = isWithdrawn;
  const int64_t refund = compensation["refundValue"].AsLong() + withdrawal.refund;
  compensation = Value::Map{
      {"cars", std::move(withdrawal.cars)}, {"pendingCaseID", "withdrawn" + std::to_string(call.now)}, {"refundValue", refund}};
  // The upgrades of withdrawn cars still count, otherwise the player's level would fall.
  call.account.Set("bonusUpgradePoints", call.account["bonusUpgradePoints"].AsLong() + withdrawal.upgrades);
}

const CallGroup announcements({.addToProfile = AddToProfile});

}  // namespace

const Value& Announcements() {
  static LiveFile file("server/settings.json");
  return file.Read();
}

void WithdrawCars(Call& call, const Value& prices) {
  Withdrawal withdrawal;
  auto& cars = call.Section("cars").EditMap();
  for (auto& [name, price] : prices.AsMap()) {
    const auto car = std::ranges::find_if(cars, [&](auto& owned) { return owned.second["name"].AsText() == name; });
    if (car == cars.end() || cars.size() < 2) continue;  // the last car stays, since the player couldn't race without one
    const bool isLent = car->second.Has("loanExpires");
    if (!isLent) withdrawal.Add(name, car->second, price.AsLong());
    cars.erase(car);
  }
  if (withdrawal.cars.empty()) return;
  AddCompensation(call, std::move(withdrawal));
  call.parameters.Set("hideGarage", 0);  // the answer has to contain the garage, since the game's copy is outdated
}

void GiveWithdrawalCase(Call& call) {
  const Value compensation = call.account["withdrawn"];
  if (!compensation.IsMap() || call.parameters["pendingCaseID"] != compensation["pendingCaseID"]) return;
  // Adds a case with the refund. The game already knows the case's id. "next" is a second case, which the player gets after opening
  // this one.
  call.Section("cases").EditMap()["pending"].Set(compensation["pendingCaseID"].AsText(),
      Value::Map{{"caseID", "MiscRewards_NotificationsReward"}, {"type", "MiscRewards"}, {"caseLeague", ""},
          {"category", "instant"}, {"opened", 0}, {"next", "Store_Legendary"},
          {"contents", Value::Map{{"items", Value::Map{{"c_Cash", compensation["refundValue"]}}}}}});
  call.Section("withdrawn") = nullptr;
}

}  // namespace server
