#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/sheets/cars/car.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

// Tests of the format in which the game and the server send each other rewards.
struct RewardFormat : Player {};

TEST_F(RewardFormat, SentRewardsListItemsAndNewCars) {
  Start(existingPlayer);
  const Row<DCar> owned = Data_Cars::car().civic(), unowned = Data_Cars::car().challenger1970();
  RewardData rewards;
  rewards.AddRewards(DRewardable::GetRewardForCurrency(eCurrencyType::Gold), -30);
  rewards.AddRewards(owned, 2);
  rewards.AddRewards(owned, 1);
  rewards.AddRewards(unowned, 1);
  EXPECT_EQ(rewards.NewCars(), std::vector{unowned});
  Value items, newCars, parts;
  rewards.CompileRewardsForServer(items, newCars, parts);
  EXPECT_EQ(items, engine::ReadJson(R"({"c_Gold": -30, "u_civic": 3, "u_challenger1970": 1})"));
  const Value& newCar = newCars["challenger1970"];
  EXPECT_EQ(newCar["carName"], "challenger1970");
  const int preset = newCar["preset"].AsInt() - 1;  // the server counts them from 1
  EXPECT_EQ(newCar["carDisplay"].AsText(), unowned->GetPresetSerializedDescriptor(preset));
  EXPECT_TRUE(std::ranges::count(parts["challenger1970"].AsList(), Value("none")));
}

TEST_F(RewardFormat, SentRewardsListEachPartOnce) {
  Start(existingPlayer);
  const Row<DCar> civic = Data_Cars::car().civic();
  const std::vector<Row<DPart>> paints = DPart::GetPartsForCar(civic, DPart::ePartType::Paint);
  DCustomiseUnlock first(civic, paints.at(1)), second(civic, paints.at(2));
  RewardData rewards;
  for (DCustomiseUnlock* part : {&first, &second, &first}) rewards.AddRewards(part, 1);
  Value items, newCars, parts;
  rewards.CompileRewardsForServer(items, newCars, parts);
  EXPECT_EQ(parts["civic"], Value(Value::List{paints[1]->id, paints[2]->id}));
}

TEST_F(RewardFormat, RewardsAreReadFromTheServersFormat) {
  const auto rewards =
      RewardData::ParseServerReturnedRewards(engine::ReadJson(R"({"c_Gold": 20, "u_civic": {"qty": 2}, "x_1": 3})"));
  EXPECT_EQ(rewards.size(), 2u) << "unknown items are ignored";
  EXPECT_EQ(rewards.at(Data_Cars::car().civic()), 2);
}

TEST_F(RewardFormat, SentRewardsUpdateMoneyAndParts) {
  Start(existingPlayer);
  const Row<DCar> car = Data_Cars::car().civic();
  const Row<DPart> paint = DPart::GetPartsForCar(car, DPart::ePartType::Paint).at(1);
  DCustomiseUnlock unlock(car, paint);
  RewardData rewards;
  rewards.AddRewards(&unlock, 1);
  constexpr int maxBalance = 2'000'000'000;
  const Value items = Value::Map{{"c_Gold", maxBalance + 1}, {"c_Cash", -5}};
  Answer("profileUpdateInventory", Value::Map{{"items", items}, {"carParts", Value::Map{{"civic", Value::List{paint->id}}}}});
  EXPECT_EQ(AwaitAnswer([&](auto callback) { User().InventoryData().SendRewardsToServer(rewards, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(User().Gold(), maxBalance);
  EXPECT_EQ(User().Cash(), 0) << "the lowest possible balance";
  EXPECT_TRUE(User().GarageData().IsCustomisePartUnlocked(car, paint));
}
