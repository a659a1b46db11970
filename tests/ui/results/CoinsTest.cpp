// The coins that fly to the player's account.
#include "tests/toolkit/framework/Interface.h"
#include "ui/results/CurrencyShowerController.h"

using namespace engine;

namespace {

struct CoinShower : Interface {
  static constexpr double untilCoinsFly = .3;      // s
  static constexpr double untilCoinsLanded = 2.5;  // s; enough for the largest shower

  Ref<CurrencyShowerController> shower =
      Templates::Make("widgets/CurrencyShower", root->Child("Canvas"))->Get<CurrencyShowerController>();
  std::vector<int> landed;  // values of the coins
  int lastCoinReports = 0;

  // Clears the records first, so that one test can run several showers. The callback keeps the
  // values of the landed coins in order and counts how many of them claim to be the last.
  void StartCoins(eCurrencyType currency, int amount = 20) {
    landed.clear();
    lastCoinReports = 0;
    const CurrencyShowerController::CoinCallback land(shower.Get(), [this](CurrencyShowerController::CoinData coin) {
      landed.push_back(coin.coinValue);
      lastCoinReports += coin.lastCoin;
    });
    shower->StartShower(currency, amount,
        {.startPosition = {0, 0}, .endPosition = {500, 900}, .withTextAnimation = true, .OnCoinReachedDestination = land});
  }
  Color ColorOfAmount() const { return shower->object->Child("TxtValue")->Get<TextLabel>()->GetColor(); }
};

// ---- the amount above the coins

TEST_F(CoinShower, ShowsItsAmount) {
  StartCoins(eCurrencyType::Gold, 20);
  world::Play(untilCoinsFly);
  EXPECT_THAT(Shown(shower->object), testing::AllOf(testing::StartsWith("coin/gold"), testing::EndsWith("+20 yellow")));
}

TEST_F(CoinShower, EachCurrencyHasAColorOfItsOwn) {
  std::vector<Color> seen;
  for (const auto currency :
      {eCurrencyType::Star, eCurrencyType::Cash, eCurrencyType::Gold, eCurrencyType::Power, eCurrencyType::Respect}) {
    // No time passes between the showers, so a colour left over from the previous one would be
    // found in the list.
    StartCoins(currency);
    EXPECT_EQ(std::ranges::count(seen, ColorOfAmount()), 0) << "currency " << int(currency);
    seen.push_back(ColorOfAmount());
  }
}

// Gold writes its amount in yellow. Both showers use the same label, so Star has to bring back
// white.
TEST_F(CoinShower, TheColorOfAnEarlierCurrencyIsReplacedByWhite) {
  StartCoins(eCurrencyType::Gold);
  StartCoins(eCurrencyType::Star);
  EXPECT_EQ(ColorOfAmount(), Color(1, 1, 1, 1));
}

// ---- the coins

TEST_F(CoinShower, CoinsHaveEqualSharesOfTheAmount) {
  const struct {
    eCurrencyType currency;
    int amount;
    size_t coinCount;
    int coinValue;
  } showers[] = {
      {.currency = eCurrencyType::Cash, .amount = 5, .coinCount = 1, .coinValue = 5},
      {.currency = eCurrencyType::Star, .amount = 7, .coinCount = 7, .coinValue = 1},
      {.currency = eCurrencyType::Cash,
          .amount = 1000,
          .coinCount = 30,
          .coinValue = 33},  // at most 30 coins; the rest isn't shown
  };
  // In the last case 1000 / 30 is rounded down to 33, so the 30 coins add up to 990 and the
  // remaining 10 are missing from them.
  for (auto& [currency, amount, coinCount, coinValue] : showers) {
    StartCoins(currency, amount);
    world::Play(untilCoinsLanded);
    // Compares with coinCount copies of coinValue, such as seven times 1 for 7 stars, so both the
    // number of coins and their shares are checked.
    EXPECT_EQ(landed, std::vector<int>(coinCount, coinValue)) << amount;
    EXPECT_EQ(lastCoinReports, 1) << amount;
    EXPECT_FALSE(shower->object->IsActive()) << amount;
  }
}

// ---- showers that end early report their last coin

TEST_F(CoinShower, EndsWhenItIsSwitchedOff) {
  StartCoins(eCurrencyType::Gold);
  world::Play(untilCoinsFly);
  shower->object->SetActive(false);
  // Checked without another frame: switching the object off has to report the last coin at once.
  EXPECT_EQ(lastCoinReports, 1);
}

TEST_F(CoinShower, EndsWhenTheDeviceIsRotated) {  // a rotation moves the place to which the coins fly
  StartCoins(eCurrencyType::Gold);
  world::Play(untilCoinsFly);
  SetPortrait(false);
  world::Frames(2);
  EXPECT_EQ(lastCoinReports, 1);
  EXPECT_FALSE(shower->object->IsActive());
}

TEST_F(CoinShower, EndsWhenAnotherOneStarts) {
  StartCoins(eCurrencyType::Gold);
  world::Play(untilCoinsFly);
  // This shower gets no callback of its own, so a further report could come only through the first
  // one's. The count is checked at once, and again after the second shower has had time to land.
  shower->StartShower(eCurrencyType::Cash, 20, {});
  EXPECT_EQ(lastCoinReports, 1);
  world::Play(untilCoinsLanded);
  EXPECT_EQ(lastCoinReports, 1) << "the second shower reports to the callback of the first one";
}

}  // namespace
