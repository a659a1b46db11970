#include "server/calls/Announcements.h"
#include "server/CallGroup.h"
#include "server/LiveFile.h"
#include "server/calls/CarUpgrades.h"
#include "server/calls/Garage.h"

namespace server {

const Value& Announcements() {
  static LiveFile file("server/settings.json");
  return file.Read();
}

static void AddToProfile(Call& call) {
  for (auto setting : {"maintenanceStarts", "hideChallengeGhosts"}) call.response.Set(setting, Announcements()[setting].AsLong());
  call.response.Set("bonusUpgradePoints", call.account["bonusUpgradePoints"].AsLong());
  if (const Value& compensation = call.account["withdrawn"]; compensation.IsMap())
    call.response.Set("deprecatedCars", compensation);
}

static const CallGroup announcements({.addToProfile = AddToProfile});

// ---- withdrawn cars

// Adds a car to the compensation that the player can claim, which may already contain cars that were withdrawn before.
static void AddRefund(Call& call, const std::string& model, int64_t cash) {
  Value& compensation = call.Section("withdrawn");
  compensation.EditMap()["cars"].Set(model, 1);  // the value doesn't matter: the game only reads the keys
  compensation.Set("pendingCaseID", "withdrawn" + std::to_string(call.now));
  compensation.Set("refundValue", compensation["refundValue"].AsLong() + cash);
}

static void WithdrawCar(Call& call, const std::string& id, int64_t minRefund) {
  const Value& car = call.account["cars"][id];
  const int64_t refundForUpgrades = SpentOnUpgrades(car) * 3 / 2;  // 150 %, as the game announces
  AddRefund(call, car["name"].AsText(), std::max(minRefund, refundForUpgrades));
  // The car's upgrades still count, otherwise the player's level would fall.
  call.account.Set("bonusUpgradePoints", call.account["bonusUpgradePoints"].AsLong() + UpgradeLevelOf(car));
  call.Section("cars").EditMap().erase(id);
}

void WithdrawCars(Call& call, const Value& minRefunds) {
  for (auto& [model, minRefund] : minRefunds.AsMap()) {
    // Lent cars stay until their series ends. A player who wins a withdrawn car loses it at the next session, for a refund.
    const std::string id = OwnCarId(call, model);
    const bool isLastCar = OwnCarCount(call) < 2;  // the last car isn't withdrawn, since the player needs a car to race
    if (id.empty() || isLastCar) continue;
    WithdrawCar(call, id, minRefund.AsLong());
    call.parameters.Set("hideGarage", 0);  // the answer has to contain the garage, since the game's copy is outdated
  }
}

void GiveWithdrawalCase(Call& call) {
  const Value compensation = call.account["withdrawn"];
  if (!compensation.IsMap() || call.parameters["pendingCaseID"] != compensation["pendingCaseID"]) return;
  const Value contents = Value::Map{{"items", Value::Map{{"c_Cash", compensation["refundValue"]}}}};
  const Value refundCase = Value::Map{{"caseID", "MiscRewards_NotificationsReward"}, {"type", "MiscRewards"}, {"caseLeague", ""},
      {"category", "instant"}, {"opened", 0}, {"contents", contents}, {"next", "Store_Legendary"}};
  const std::string& id = compensation["pendingCaseID"].AsText();  // the game already knows this id
  call.Section("cases").EditMap()["pending"].Set(id, refundCase);
  call.Section("withdrawn") = nullptr;
}

}  // namespace server
