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

// The cars that the player loses now, the cash for them, and the number of their upgrades.
struct Withdrawal {
  Value::Map cars;  // the keys are the cars' names; the values mean nothing
  int64_t refund = 0;
  int64_t upgrades = 0;

  void Add(const std::string& name, const Value& car, int64_t minRefund) {
    cars[name] = 1;
    refund += std::max(minRefund, SpentOnUpgrades(car) * 3 / 2);  // the game announces one and a half times the cost of upgrades
    upgrades += UpgradeLevelOf(car);
  }
};

// Adds the refund to an earlier refund that the player hasn't claimed yet, if there is any.
void AddRefund(Call& call, Withdrawal withdrawal) {
  Value& compensation = call.Section("withdrawn");
  for (auto& [name, value] : compensation["cars"].AsMap()) withdrawal.cars[name] = value;
  const int64_t refund = compensation["refundValue"].AsLong() + withdrawal.refund;
  compensation = Value::Map{
      {"cars", std::move(withdrawal.cars)}, {"pendingCaseID", "withdrawn" + std::to_string(call.now)}, {"refundValue", refund}};
}

// The upgrades of withdrawn cars still count, otherwise the player's level would fall.
void KeepUpgradePoints(Call& call, int64_t upgrades) {
  call.account.Set("bonusUpgradePoints", call.account["bonusUpgradePoints"].AsLong() + upgrades);
}

const CallGroup announcements({.addToProfile = AddToProfile});

}  // namespace

const Value& Announcements() {
  static LiveFile file("server/settings.json");
  return file.Read();
}

void WithdrawCars(Call& call, const Value& minRefunds) {
  Withdrawal withdrawal;
  auto& cars = call.Section("cars").EditMap();
  for (auto& [name, minRefund] : minRefunds.AsMap()) {
    // Lent cars stay until their series ends. A player who wins one loses it at the next session, for a refund.
    const auto car =
        std::ranges::find_if(cars, [&](auto& entry) { return entry.second["name"].AsText() == name && !IsLent(entry.second); });
    if (car == cars.end() || OwnCarCount(call) < 2) continue;  // the last car stays, since the player couldn't race without one
    withdrawal.Add(name, car->second, minRefund.AsLong());
    cars.erase(car);
  }
  if (withdrawal.cars.empty()) return;
  KeepUpgradePoints(call, withdrawal.upgrades);
  AddRefund(call, std::move(withdrawal));
  call.parameters.Set("hideGarage", 0);  // the answer has to contain the garage, since the game's copy is outdated
}

void GiveWithdrawalCase(Call& call) {
  const Value compensation = call.account["withdrawn"];
  if (!compensation.IsMap() || call.parameters["pendingCaseID"] != compensation["pendingCaseID"]) return;
  Value refundCase = Value::Map{{"caseID", "MiscRewards_NotificationsReward"}, {"type", "MiscRewards"}, {"caseLeague", ""},
      {"category", "instant"}, {"opened", 0}};
  refundCase.Set("contents", Value::Map{{"items", Value::Map{{"c_Cash", compensation["refundValue"]}}}});
  refundCase.Set("next", "Store_Legendary");                       // a second case, which the player gets after opening this one
  const std::string& id = compensation["pendingCaseID"].AsText();  // the game already knows this id
  call.Section("cases").EditMap()["pending"].Set(id, std::move(refundCase));
  call.Section("withdrawn") = nullptr;
}

}  // namespace server
