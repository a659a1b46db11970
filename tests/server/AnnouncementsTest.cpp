#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "server/Transaction.h"
#include "server/calls/Announcements.h"
#include "tests/server/Device.h"
using engine::Value;

// The game asks at each start whether cars are withdrawn. The player gets one case for all of them, and keeps the last car.
TEST(Announcements, WithdrawnCarsArePaidForOnce) {
  server::State state;
  state.Load(engine::Files::DataFolder());
  server::Transaction transaction(state);
  server::Call call{.name = "sessionInit", .parameters = Value::Map{{"hideGarage", 1}}, .transaction = transaction};
  call.account = Value::Map{};
  server::CallGroup::InitAccount(call);
  for (auto [car, upgrade] : {std::pair{"civic", 10000}, {"gtx", 0}, {"escort", 10000}})
    call.Section("cars").Set(car, Value::Map{{"name", car}, {"upgrade", upgrade}});
  const auto owed = [&] {  // as the game receives it at its start
    call.response = Value::Map{};
    server::CallGroup::RespondWithProfile(call);
    return call.response["deprecatedCars"];
  };

  server::WithdrawCars(call, Value::Map{{"supra", 9000}});
  EXPECT_TRUE(owed().IsNone());
  server::WithdrawCars(call, Value::Map{{"gtx", 5000}});
  const Value prices = Value::Map{{"gtx", 5000}, {"escort", 7000}, {"civic", 1000}};
  server::WithdrawCars(call, prices);
  server::WithdrawCars(call, prices);
  const Row<DCar> escort = Data_Cars::car().escort();
  int64_t spent = 0;
  for (int level = 0; level < DUpgradeData::GetUpgradeData(escort)->maxUpgradeLevel; ++level)
    spent += DUpgradeData::GetUpgradeCost(escort, level);
  const int64_t refund = 5000 + spent * 3 / 2;
  EXPECT_EQ(owed()["refundValue"].AsLong(), refund);
  EXPECT_EQ(call.account["cars"].Count(), 1u);
  EXPECT_TRUE(call.account["cars"].Has("civic"));
  const std::string id = owed()["pendingCaseID"].AsText();
  EXPECT_GT(call.response["bonusUpgradePoints"].AsLong(), 0) << "upgrades of withdrawn cars still count for the garage level";
  call.parameters.Set("pendingCaseID", id);
  for (int asked = 0; asked < 2; ++asked) server::CallGroup::Find("caseGetPending")(call);
  EXPECT_FALSE(call.IsSet("hideGarage"));
  EXPECT_TRUE(owed().IsNone());
  EXPECT_EQ(call.account["cases"]["pending"].Count(), 1u);
  EXPECT_EQ(call.account["cases"]["pending"][id]["contents"]["items"]["c_Cash"].AsLong(), refund);
  server::CallGroup::Find("caseOpenPending")(call);
  EXPECT_EQ(call.account["items"]["c_Cash"].AsLong(), refund);
  ASSERT_EQ(call.account["cases"]["pending"].Count(), 1u);
  EXPECT_EQ(call.account["cases"]["pending"].AsMap().begin()->second["caseID"].AsText(), "Store_Legendary")
      << "the player also gets a legendary case";
  call.account.EditMap()["cars"].EditMap()["civic"].Set("upgrade", 0);
  call.parameters = Value::Map{{"newUserLevel", 2}, {"caseID", "LevelUp"}, {"caseType", "LevelUp"}, {"caseCategory", "instant"}};
  server::CallGroup::Find("profileLevelUp")(call);
  EXPECT_EQ(call.account["items"]["c_Level"].AsLong(), 2) << "their upgrades still count";
  EXPECT_EQ(call.account["cases"]["pending"].Count(), 2u) << "a new level brings a case";
}
