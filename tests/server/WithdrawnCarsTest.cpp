// Cars that the developers withdraw from the game. The server takes them from the players, who get a refund in cash and a legendary
// case.
#include "engine/storage/Files.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "server/CallGroup.h"
#include "server/Transaction.h"
#include "server/calls/Announcements.h"

using engine::Value;

namespace {

struct LoadedState : server::State {
  LoadedState() { Load(engine::Files::DataFolder()); }
};

// A player with a civic, a gtx and an escort, who starts the game. The tests call functions of the server directly.
struct WithdrawnCars : testing::Test {
  LoadedState state;
  server::Transaction transaction{state};
  server::Call call{.name = "sessionInit", .parameters = Value::Map{{"hideGarage", 1}}, .transaction = transaction};

  WithdrawnCars() {
    constexpr int fullyUpgraded = 10'000, notUpgraded = 0;
    call.account = Value::Map{};
    server::CallGroup::InitAccount(call);
    for (auto [car, upgrade] : {std::pair{"civic", fullyUpgraded}, {"gtx", notUpgraded}, {"escort", fullyUpgraded}})
      call.Section("cars").Set(car, Value::Map{{"name", car}, {"upgrade", upgrade}});
  }
  void Run(const char* name) { server::CallGroup::Find(name)(call); }
  bool Has(const char* car) const { return call.account["cars"].Has(car); }
  const Value& PendingCases() const { return call.account["cases"]["pending"]; }

  // ---- the refund
  static constexpr int gtxMinimum = 5000, escortMinimum = 7000, civicMinimum = 1000;  // cash
  void WithdrawAll() {
    server::WithdrawCars(call, Value::Map{{"gtx", gtxMinimum}, {"escort", escortMinimum}, {"civic", civicMinimum}});
  }
  // The refund for the gtx, which has no upgrades, is the minimum. The refund for the escort is 150 % of the price of its upgrades,
  // which is more than the minimum. The player keeps the civic.
  const int64_t refundForAll = gtxMinimum + CostOfAllUpgrades(Data_Cars::car().escort()) * 3 / 2;

  // Returns what the game receives at its start; none if there is nothing to refund.
  Value Refund() {
    call.response = Value::Map{};
    server::CallGroup::RespondWithProfile(call);
    return call.response["deprecatedCars"];
  }

 private:
  static int64_t CostOfAllUpgrades(Row<DCar> car) {
    int64_t cost = 0;
    for (int level = 0; level < DUpgradeData::GetUpgradeData(car)->maxUpgradeLevel; ++level)
      cost += DUpgradeData::GetUpgradeCost(car, level);
    return cost;
  }
};

// ---- cars

TEST_F(WithdrawnCars, AreRefundedExceptTheLastOne) {
  WithdrawAll();
  EXPECT_EQ(Refund()["refundValue"].AsLong(), refundForAll);
  EXPECT_FALSE(Has("gtx"));
  EXPECT_FALSE(Has("escort"));
  EXPECT_TRUE(Has("civic"));
}

TEST_F(WithdrawnCars, AreRefundedOnce) {
  server::WithdrawCars(call, Value::Map{{"gtx", gtxMinimum}});
  WithdrawAll();
  WithdrawAll();
  EXPECT_EQ(Refund()["refundValue"].AsLong(), refundForAll);
}

TEST_F(WithdrawnCars, AreOnlyRefundedToTheirOwners) {
  server::WithdrawCars(call, Value::Map{{"supra", 9000}});
  EXPECT_TRUE(Refund().IsNone());
}

// Without its car, a series couldn't end.
TEST_F(WithdrawnCars, StayUntilTheEndOfTheSeriesThatLendsThem) {
  call.Section("cars").EditMap()["escort"].Set("loanExpires", 1);
  WithdrawAll();
  EXPECT_TRUE(Has("escort"));
  EXPECT_TRUE(Has("civic")) << "the player has lost the last car that isn't lent";
  EXPECT_FALSE(Has("gtx"));
}

TEST_F(WithdrawnCars, DisappearFromTheGamesCopyOfTheGarage) {
  WithdrawAll();
  EXPECT_FALSE(call.IsSet("hideGarage")) << "the answer won't contain the garage";
}

TEST_F(WithdrawnCars, LeaveTheirUpgradesToTheGarageLevel) {
  WithdrawAll();
  server::CallGroup::RespondWithProfile(call);
  EXPECT_GT(call.response["bonusUpgradePoints"].AsLong(), 0);

  // The remaining car has no upgrades, so only those of the withdrawn cars can lead to the next level.
  call.Section("cars").EditMap()["civic"].Set("upgrade", 0);
  const size_t previousCases = PendingCases().Count();
  call.parameters = Value::Map{{"newUserLevel", 2}, {"caseID", "LevelUp"}, {"caseType", "LevelUp"}, {"caseCategory", "instant"}};
  Run("profileLevelUp");
  EXPECT_EQ(call.account["items"]["c_Level"].AsLong(), 2);
  EXPECT_EQ(PendingCases().Count(), previousCases + 1) << "a new level brings a case";
}

// ---- the case with the refund

struct RefundCase : WithdrawnCars {
  std::string id;

  RefundCase() {
    WithdrawAll();
    id = Refund()["pendingCaseID"].AsText();
    call.parameters.Set("pendingCaseID", id);
    Run("caseGetPending");
  }
};

TEST_F(RefundCase, ContainsTheCash) {
  EXPECT_EQ(PendingCases()[id]["contents"]["items"]["c_Cash"].AsLong(), refundForAll);
  Run("caseOpenPending");
  EXPECT_EQ(call.account["items"]["c_Cash"].AsLong(), refundForAll);
}

TEST_F(RefundCase, IsGivenOnce) {
  EXPECT_TRUE(Refund().IsNone());
  Run("caseGetPending");
  EXPECT_EQ(PendingCases().Count(), 1u);
}

TEST_F(RefundCase, IsFollowedByALegendaryCase) {
  Run("caseOpenPending");
  ASSERT_EQ(PendingCases().Count(), 1u);
  EXPECT_EQ(PendingCases().AsMap().begin()->second["caseID"].AsText(), "Store_Legendary");
}

}  // namespace
