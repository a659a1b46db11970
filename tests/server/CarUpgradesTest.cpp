#include "tests/server/ServerTest.h"

namespace {

struct UpgradePrice {
  int64_t cash = 0;
  int64_t gold = 0;
  int64_t cards = 0;
};

// Prices of a civic's first two upgrades
constexpr UpgradePrice firstLevel{.cash = 1500, .cards = 5};
constexpr UpgradePrice secondLevel{.cash = 2000, .cards = 10};

struct CarUpgradesTest : PlayerTest {
  const std::string car = device.AddCar("civic");

  void Give(const UpgradePrice& price) {  // so that the player can pay it
    device.Give("c_Cash", price.cash);
    device.Give("u_civic", price.cards);
  }
  // Pays this price for an upgrade to the level, and returns the error code.
  int Upgrade(int level, const UpgradePrice& price) {
    device.Upgrade(car, level, {{"c_Cash", -price.cash}, {"c_Gold", -price.gold}, {"u_civic", -price.cards}});
    return device.error;
  }
};

TEST_F(CarUpgradesTest, CostCashAndCards) {
  Give(firstLevel);
  EXPECT_EQ(Upgrade(1, {.cash = 1, .cards = firstLevel.cards}), ErrorCode::UNKNOWN_ERROR) << "the upgrade was sold for one coin";
  EXPECT_EQ(Upgrade(1, firstLevel), ErrorCode::SUCCESS);
  EXPECT_EQ(device.AmountOf("c_Cash"), 0);
  EXPECT_EQ(device.AmountOf("u_civic"), 0);
}

TEST_F(CarUpgradesTest, GoldReplacesMissingCash) {
  constexpr int64_t cashPerGold = 17, neededGold = 10;
  const int64_t ownCash = firstLevel.cash - neededGold * cashPerGold;
  Give({.cash = ownCash, .cards = firstLevel.cards});
  EXPECT_EQ(Upgrade(1, {.cash = ownCash, .gold = neededGold - 1, .cards = firstLevel.cards}), ErrorCode::UNKNOWN_ERROR);
  EXPECT_EQ(Upgrade(1, {.cash = ownCash, .gold = neededGold, .cards = firstLevel.cards}), ErrorCode::SUCCESS);
}

// Converting this amount of gold to cash would overflow a 64-bit integer, and the result could count as a payment. So the server
// refuses such large numbers.
TEST_F(CarUpgradesTest, AnOverflowingPricePaysNothing) {
  constexpr int64_t gift = 600'000'000'000'000'000;  // gold that the player would get
  Give({.cards = firstLevel.cards});
  EXPECT_EQ(Upgrade(1, {.gold = -gift, .cards = firstLevel.cards}), ErrorCode::PARSE_SERVER_DATA_FAILURE);
  ExpectUnharmed();
}

TEST_F(CarUpgradesTest, AreSoldOnce) {
  Give(firstLevel);
  EXPECT_EQ(Upgrade(1, firstLevel), ErrorCode::SUCCESS);
  Give(firstLevel);
  EXPECT_EQ(Upgrade(1, firstLevel), ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
}

TEST_F(CarUpgradesTest, ArePermanent) {
  Give(firstLevel);
  Upgrade(1, firstLevel);
  EXPECT_EQ(Upgrade(0, /*price=*/{}), ErrorCode::CAR_UPGRADE_CANNOT_DOWNGRADE);
}

TEST_F(CarUpgradesTest, TwoUpgradesRaiseThePlayersLevel) {
  const auto reachSecondLevel = [this] {
    device.Call("profileLevelUp", With(InstantCase("LevelUp", "LevelUp"), {{"newUserLevel", 2}}));
    return device.error;
  };
  Give(firstLevel);
  Upgrade(1, firstLevel);
  EXPECT_EQ(reachSecondLevel(), ErrorCode::UNKNOWN_ERROR);
  Give(secondLevel);
  Upgrade(2, secondLevel);
  EXPECT_EQ(reachSecondLevel(), ErrorCode::SUCCESS);
}

}  // namespace
