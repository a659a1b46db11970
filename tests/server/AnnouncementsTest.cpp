#include "engine/storage/Files.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "server/CallGroup.h"
#include "server/Transaction.h"
#include "server/calls/Announcements.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

struct LoadedState : server::State {
  LoadedState() { Load(engine::Files::DataFolder()); }
};

// Withdraws cars from a player who has three.
struct Announcements : testing::Test {
  LoadedState state;
  server::Transaction transaction{state};
  server::Call call{.name = "sessionInit", .parameters = Value::Map{{"hideGarage", 1}}, .transaction = transaction};

  static constexpr int gtxMinimum = 5000, escortMinimum = 7000;  // cash
  // The refund for two cars: the minimum for the gtx, which has no upgrades, and for the escort 150 % of the price of its upgrades,
  // which is more than the minimum.
  const int64_t refund = gtxMinimum + CostOfAllUpgrades() * 3 / 2;

  Announcements() {
    constexpr int fullyUpgraded = 10'000, notUpgraded = 0;
    call.account = Value::Map{};
    server::CallGroup::InitAccount(call);
    for (auto [car, upgrade] : {std::pair{"civic", fullyUpgraded}, {"gtx", notUpgraded}, {"escort", fullyUpgraded}})
      call.Section("cars").Set(car, Value::Map{{"name", car}, {"upgrade", upgrade}});
  }
  void Run(const char* name) { server::CallGroup::Find(name)(call); }
  Value Refund() {  // as the game receives it at its start; none if there is nothing to refund
    call.response = Value::Map{};
    server::CallGroup::RespondWithProfile(call);
    return call.response["deprecatedCars"];
  }
  void WithdrawAll() { server::WithdrawCars(call, Value::Map{{"gtx", gtxMinimum}, {"escort", escortMinimum}, {"civic", 1000}}); }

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
  server::WithdrawCars(call, Value::Map{{"gtx", 5000}});  // first, a single car is withdrawn
  WithdrawAll();                                          // later, all cars are withdrawn
  WithdrawAll();                                          // in the next session, there is nothing more to refund
  EXPECT_EQ(Refund()["refundValue"].AsLong(), refund);
  EXPECT_EQ(call.account["cars"].Count(), 1u);
  EXPECT_TRUE(call.account["cars"].Has("civic"));
}

// Without its car, a series couldn't end.
TEST_F(Announcements, LentCarsStayUntilTheirSeriesEnds) {
  call.Section("cars").EditMap()["escort"].Set("loanExpires", 1);
  WithdrawAll();
  EXPECT_TRUE(call.account["cars"].Has("escort"));
  EXPECT_TRUE(call.account["cars"].Has("civic")) << "the player has lost the last car that isn't lent";
  EXPECT_FALSE(call.account["cars"].Has("gtx"));
}

TEST_F(Announcements, TheGameGetsItsGarageWithoutTheWithdrawnCars) {
  WithdrawAll();
  EXPECT_FALSE(call.IsSet("hideGarage")) << "the answer won't contain the garage";
}

TEST_F(Announcements, TheRefundIsInASingleCase) {
  WithdrawAll();
  const std::string id = Refund()["pendingCaseID"].AsText();
  call.parameters.Set("pendingCaseID", id);
  for (int i = 0; i < 2; ++i) Run("caseGetPending");  // a repeated call brings no second case
  EXPECT_TRUE(Refund().IsNone());
  EXPECT_EQ(call.account["cases"]["pending"].Count(), 1u);
  EXPECT_EQ(call.account["cases"]["pending"][id]["contents"]["items"]["c_Cash"].AsLong(), refund);
  Run("caseOpenPending");
  EXPECT_EQ(call.account["items"]["c_Cash"].AsLong(), refund);
  ASSERT_EQ(call.account["cases"]["pending"].Count(), 1u);
  EXPECT_EQ(call.account["cases"]["pending"].AsMap().begin()->second["caseID"].AsText(), "Store_Legendary")
      << "the player also gets a legendary case";
}

TEST_F(Announcements, UpgradesOfWithdrawnCarsStillCountForTheGarageLevel) {
  WithdrawAll();
  server::CallGroup::RespondWithProfile(call);
  EXPECT_GT(call.response["bonusUpgradePoints"].AsLong(), 0);

  // The remaining car has no upgrades, so only those of the withdrawn cars can lead to the next level.
  call.account.EditMap()["cars"].EditMap()["civic"].Set("upgrade", 0);
  const size_t previousCases = call.account["cases"]["pending"].Count();
  call.parameters = Value::Map{{"newUserLevel", 2}, {"caseID", "LevelUp"}, {"caseType", "LevelUp"}, {"caseCategory", "instant"}};
  Run("profileLevelUp");
  EXPECT_EQ(call.account["items"]["c_Level"].AsLong(), 2);
  EXPECT_EQ(call.account["cases"]["pending"].Count(), previousCases + 1) << "a new level brings a case";
}

}  // namespace
