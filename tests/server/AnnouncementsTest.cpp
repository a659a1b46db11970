#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "server/Transaction.h"
#include "server/calls/Announcements.h"
#include "tests/server/Device.h"
using engine::Value;

// The game asks at each start whether cars are withdrawn. The player gets one case for all of them, and keeps the last car.
TEST(Announcements, WithdrawnCarsArePaidForOnce) {
  server::State all;
  all.Load(engine::Files::DataFolder());
  server::Transaction state(all);
  server::Call call{.name = "sessionInit", .sent = Value::Map{{"hideGarage", 1}}, .state = state};
  call.account = Value::Map{};
  server::Family::BeginAccount(call);
  for (auto [car, upgrade] : {std::pair{"civic", 10000}, {"gtx", 0}, {"escort", 10000}})
    call.Of("cars").Set(car, Value::Map{{"name", car}, {"upgrade", upgrade}});
  const auto owed = [&] {  // as the game receives it at its start
    call.answer = Value::Map{};
    server::Family::AnswerProfile(call);
    return call.answer["deprecatedCars"];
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
  EXPECT_GT(call.answer["bonusUpgradePoints"].AsLong(), 0) << "the garage level stays";
  call.sent.Set("pendingCaseID", id);
  for (int asked = 0; asked < 2; ++asked) server::Family::Find("caseGetPending")(call);
  EXPECT_FALSE(call.Is("hideGarage"));
  EXPECT_TRUE(owed().IsNone());
  EXPECT_EQ(call.account["cases"]["pending"].Count(), 1u);
  EXPECT_EQ(call.account["cases"]["pending"][id]["contents"]["items"]["c_Cash"].AsLong(), refund);
  server::Family::Find("caseOpenPending")(call);
  EXPECT_EQ(call.account["items"]["c_Cash"].AsLong(), refund);
  ASSERT_EQ(call.account["cases"]["pending"].Count(), 1u);
  EXPECT_EQ(call.account["cases"]["pending"].AsMap().begin()->second["caseID"].AsText(), "Store_Legendary") << "on top of it";
  call.account.EditMap()["cars"].EditMap()["civic"].Set("upgrade", 0);
  call.sent = Value::Map{{"newUserLevel", 2}, {"caseID", "LevelUp"}, {"caseType", "LevelUp"}, {"caseCategory", "instant"}};
  server::Family::Find("profileLevelUp")(call);
  EXPECT_EQ(call.account["items"]["c_Level"].AsLong(), 2) << "their upgrades still count";
  EXPECT_EQ(call.account["cases"]["pending"].Count(), 2u) << "a new level brings a case";
}
