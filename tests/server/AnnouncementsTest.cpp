#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "server/CallGroup.h"
#include "server/Transaction.h"
#include "server/calls/Announcements.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

// Withdraws cars from a player who has three.
struct Announcements : testing::Test {
  Announcements() {
    call.account = Value::Map{};
    server::CallGroup::InitAccount(call);
    for (auto [car, upgrade] : {std::pair{"civic", 10000}, {"gtx", 0}, {"escort", 10000}})
      call.Section("cars").Set(car, Value::Map{{"name", car}, {"upgrade", upgrade}});
  }
  Value Refund() {  // as the game receives it at its start; none if there is nothing to refund
    call.response = Value::Map{};
    server::CallGroup::RespondWithProfile(call);
    return call.response["deprecatedCars"];
  }
  void WithdrawAll() { server::WithdrawCars(call, Value::Map{{"gtx", 5000}, {"escort", 7000}, {"civic", 1000}}); }

  struct LoadedState : server::State {
    LoadedState() { Load(engine::Files::DataFolder()); }
  };
  LoadedState state;
  server::Transaction transaction{state};
  server::Call call{.name = "sessionInit", .parameters = Value::Map{{"hideGarage", 1}}, .transaction = transaction};
  // The price of the gtx, and one and a half times what the upgrades of the escort have cost.
  const int64_t refund = 5000 + CostOfAllUpgrades() * 3 / 2;

 private:
  static int64_t CostOfAllUpgrades() {
    const Row<DCar> escort = Data_Cars::car().escort();
    int64_t cost = 0;
    for (int level = 0; level < DUpgradeData::GetUpgradeData(escort)->maxUpgradeLevel; ++level)
      cost += DUpgradeData::GetUpgradeCost(escort, level);
    return cost;
  }
};

TEST_F(Announcements, OnlyThePlayersOwnCarsAreRefunded) {
  server::WithdrawCars(call, Value::Map{{"supra", 9000}});
  EXPECT_TRUE(Refund().IsNone());
}

TEST_F(Announcements, WithdrawnCarsAreRefundedExceptTheLastOne) {
  server::WithdrawCars(call, Value::Map{{"gtx", 5000}});
  WithdrawAll();
  WithdrawAll();
  EXPECT_EQ(Refund()["refundValue"].AsLong(), refund);
  EXPECT_EQ(call.account["cars"].Count(), 1u);
  EXPECT_TRUE(call.account["cars"].Has("civic"));
}

TEST_F(Announcements, TheGameGetsItsGarageWithoutTheWithdrawnCars) {
  WithdrawAll();
  EXPECT_FALSE(call.IsSet("hideGarage"));
}

TEST_F(Announcements, TheRefundIsInASingleCase) {
  WithdrawAll();
  const std::string id = Refund()["pendingCaseID"].AsText();
  call.parameters.Set("pendingCaseID", id);
  for (int i = 0; i < 2; ++i) server::CallGroup::Find("caseGetPending")(call);  // a repeated call brings no second case
  EXPECT_TRUE(Refund().IsNone());
  EXPECT_EQ(call.account["cases"]["pending"].Count(), 1u);
  EXPECT_EQ(call.account["cases"]["pending"][id]["contents"]["items"]["c_Cash"].AsLong(), refund);
  server::CallGroup::Find("caseOpenPending")(call);
  EXPECT_EQ(call.account["items"]["c_Cash"].AsLong(), refund);
  ASSERT_EQ(call.account["cases"]["pending"].Count(), 1u);
  EXPECT_EQ(call.account["cases"]["pending"].AsMap().begin()->second["caseID"].AsText(), "Store_Legendary")
      << "the player also gets a legendary case";
}

TEST_F(Announcements, UpgradesOfWithdrawnCarsStillCountForTheGarageLevel) {
  WithdrawAll();
  server::CallGroup::RespondWithProfile(call);
  EXPECT_GT(call.response["bonusUpgradePoints"].AsLong(), 0);
  call.account.EditMap()["cars"].EditMap()["civic"].Set("upgrade", 0);
  const size_t previousCases = call.account["cases"]["pending"].Count();
  call.parameters = Value::Map{{"newUserLevel", 2}, {"caseID", "LevelUp"}, {"caseType", "LevelUp"}, {"caseCategory", "instant"}};
  server::CallGroup::Find("profileLevelUp")(call);
  EXPECT_EQ(call.account["items"]["c_Level"].AsLong(), 2);
  EXPECT_EQ(call.account["cases"]["pending"].Count(), previousCases + 1) << "a new level brings a case";
}

}  // namespace
