// The format in which the game and the server send each other rewards. Currencies begin with "c_", the cards of cars with "u_".
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

// Starts each test with the existing player, because the result depends on what the player owns:
// cards of the civic are just cards, while those of an unowned car also bring the car.
struct RewardFormat : Player {
  RewardFormat() { Start(existingPlayer); }

  const Row<DCar> civic = Data_Cars::car().civic();  // the player has this car
  const std::vector<Row<DPart>> paints = DPart::GetPartsForCar(civic, DPart::ePartType::Paint);
};

// ---- from the game to the server

TEST_F(RewardFormat, SentItemsAreAddedUp) {
  // Amounts for the same item are summed under one key, 2 + 1 = 3 for the civic, and a negative
  // amount keeps its sign.
  RewardData rewards;
  rewards.AddRewards(Data_Common::CurrencyRewards().Gold(), -30);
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
  // Preset 1 of the server is index 0 here. The look that is sent has to belong to the same preset
  // as the number.
  const int preset = newCar["preset"].AsInt() - 1;  // the server counts them from 1
  EXPECT_EQ(newCar["carDisplay"].AsText(), unowned->GetPresetSerializedDescriptor(preset));
  EXPECT_TRUE(std::ranges::count(sent.carParts["challenger1970"].AsList(), Value("none")))
      << "each car has the part \"none\", which stands for an empty place";
}

TEST_F(RewardFormat, SentRewardsListEachPartOnce) {
  // Both unlocks are declared before the rewards, which receive their addresses, so they outlive
  // them. Adding paint, otherPaint and paint again must give two ids, in the order in which they
  // were first added.
  DCustomiseUnlock paint(civic, paints.at(1)), otherPaint(civic, paints.at(2));
  RewardData rewards;
  rewards.AddRewards(&paint, 1);
  rewards.AddRewards(&otherPaint, 1);
  rewards.AddRewards(&paint, 1);
  EXPECT_EQ(rewards.CompileRewardsForServer().carParts["civic"], Value(Value::List{paints[1]->id, paints[2]->id}));
}

// ---- from the server to the game

TEST_F(RewardFormat, AmountsCanBeNumbersOrMaps) {
  // Gold comes as a plain number and the civic as a map with "qty"; both must end up as plain
  // amounts, 20 and 2.
  const auto rewards = RewardData::ParseServerReturnedRewards(engine::ReadJson(R"({"c_Gold": 20, "u_civic": {"qty": 2}})"));
  EXPECT_EQ(rewards.at(Data_Common::CurrencyRewards().Gold()), 20);
  EXPECT_EQ(rewards.at(civic), 2);
}

// The prefix of x_1 belongs to neither currencies nor cards. Such an item is left out of the
// result instead of making the parsing fail.
TEST_F(RewardFormat, UnknownItemsAreIgnored) {
  EXPECT_TRUE(RewardData::ParseServerReturnedRewards(engine::ReadJson(R"({"x_1": 3})")).empty());
}

// Prepares the answer before the refresh asks for it, and returns after the refresh has succeeded,
// so that tests can read the inventory at once.
struct ReceivedInventory : RewardFormat {
  void Receive(const Value::Map& answer) {
    Answer("profileGetInventory", answer);
    AwaitSuccess([](auto callback) { User().InventoryData().RefreshInventory(callback); });
  }
};

TEST_F(ReceivedInventory, BalancesStayWithinTheirLimits) {
  // One more than this still fits into a 32-bit int, whose maximum is 2,147,483,647. So the gold
  // is cut by the limit and not by an overflow, and the negative cash is raised to 0.
  constexpr int maxBalance = 2'000'000'000;
  Receive({{"items", Value::Map{{"c_Gold", maxBalance + 1}, {"c_Cash", -5}}}});
  EXPECT_EQ(User().Gold(), maxBalance);
  EXPECT_EQ(User().Cash(), 0);
}

// The answer has no "items" here, so the list of parts must be enough to unlock the paint.
TEST_F(ReceivedInventory, PartsAreUnlocked) {
  Receive({{"carParts", Value::Map{{"civic", Value::List{paints.at(1)->id}}}}});
  EXPECT_TRUE(User().GarageData().IsCustomisePartUnlocked(civic, paints.at(1)));
}
