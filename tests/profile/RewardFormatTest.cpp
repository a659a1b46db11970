// The format in which the game and the server send each other rewards.
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/sheets/cars/car.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct RewardFormat : Player {
  RewardFormat() { Start(existingPlayer); }  // a player who has a civic

  void Receive(const Value::Map& answer) {
    Answer("profileGetInventory", answer);
    AwaitSuccess([](auto callback) { User().InventoryData().RefreshInventory(callback); });
  }
};

TEST_F(RewardFormat, SentItemsAreAddedUp) {
  const Row<DCar> civic = Data_Cars::car().civic();
  RewardData rewards;
  rewards.AddRewards(DRewardable::GetRewardForCurrency(eCurrencyType::Gold), -30);
  rewards.AddRewards(civic, 2);
  rewards.AddRewards(civic, 1);
  EXPECT_EQ(rewards.CompileRewardsForServer().items, engine::ReadJson(R"({"c_Gold": -30, "u_civic": 3})"));
}

// The first card of a car also gives the player the car.
TEST_F(RewardFormat, ANewCarIsSentWithItsLookAndParts) {
  const Row<DCar> unowned = Data_Cars::car().challenger1970();
  RewardData rewards;
  rewards.AddRewards(unowned, 1);
  EXPECT_EQ(rewards.NewCars(), std::vector{unowned});

  const RewardData::ServerParameters sent = rewards.CompileRewardsForServer();
  EXPECT_EQ(sent.items, engine::ReadJson(R"({"u_challenger1970": 1})"));
  const Value& newCar = sent.newCars["challenger1970"];
  EXPECT_EQ(newCar["carName"], "challenger1970");
  const int preset = newCar["preset"].AsInt() - 1;  // the server counts them from 1
  EXPECT_EQ(newCar["carDisplay"].AsText(), unowned->GetPresetSerializedDescriptor(preset));
  EXPECT_TRUE(std::ranges::count(sent.carParts["challenger1970"].AsList(), Value("none")))
      << "each car has the part \"none\", which stands for an empty place";
}

TEST_F(RewardFormat, SentRewardsListEachPartOnce) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const std::vector<Row<DPart>> paints = DPart::GetPartsForCar(civic, DPart::ePartType::Paint);
  DCustomiseUnlock first(civic, paints.at(1)), second(civic, paints.at(2));
  RewardData rewards;
  for (DCustomiseUnlock* part : {&first, &second, &first}) rewards.AddRewards(part, 1);
  EXPECT_EQ(rewards.CompileRewardsForServer().carParts["civic"], Value(Value::List{paints[1]->id, paints[2]->id}));
}

TEST_F(RewardFormat, RewardsAreReadFromTheServersFormat) {
  const auto rewards =
      RewardData::ParseServerReturnedRewards(engine::ReadJson(R"({"c_Gold": 20, "u_civic": {"qty": 2}, "x_1": 3})"));
  EXPECT_EQ(rewards.size(), 2u) << "unknown items are ignored";
  EXPECT_EQ(rewards.at(Data_Cars::car().civic()), 2);
}

TEST_F(RewardFormat, ReceivedBalancesStayWithinTheirLimits) {
  constexpr int maxBalance = 2'000'000'000;
  Receive({{"items", Value::Map{{"c_Gold", maxBalance + 1}, {"c_Cash", -5}}}});
  EXPECT_EQ(User().Gold(), maxBalance);
  EXPECT_EQ(User().Cash(), 0);
}

TEST_F(RewardFormat, ReceivedPartsAreUnlocked) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const Row<DPart> paint = DPart::GetPartsForCar(civic, DPart::ePartType::Paint).at(1);
  Receive({{"carParts", Value::Map{{"civic", Value::List{paint->id}}}}});
  EXPECT_TRUE(User().GarageData().IsCustomisePartUnlocked(civic, paint));
}
