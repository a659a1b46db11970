// The coins that fly to the player's account.
#include <set>
#include "engine/window/Screen.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/results/CurrencyShowerController.h"

using namespace engine;

namespace {

struct CoinShower : Interface {
  Ref<CurrencyShowerController> shower =
      Templates::Make("widgets/CurrencyShower", root->Child("Canvas"))->Get<CurrencyShowerController>();
  std::vector<int> landed;  // values of the coins
  int lastCoinReports = 0;

  void Fly(eCurrencyType currency, int amount) {
    landed.clear();
    lastCoinReports = 0;
    const CurrencyShowerController::CoinCallback land(shower.Get(), [this](CurrencyShowerController::CoinData coin) {
      landed.push_back(coin.coinValue);
      lastCoinReports += coin.lastCoin;
    });
    shower->StartShower(currency, amount,
        {.startPosition = {0, 0}, .endPosition = {500, 900}, .withTextAnimation = true, .OnCoinReachedDestination = land});
  }
};

TEST_F(CoinShower, TheAmountHasItsCurrencysColor) {
  const Ref<TextLabel> amount = shower->object->Child("TxtValue")->Get<TextLabel>();
  std::set<std::string> seen;
  for (auto currency :
      {eCurrencyType::Star, eCurrencyType::Cash, eCurrencyType::Gold, eCurrencyType::Power, eCurrencyType::Respect}) {
    Fly(currency, 20);
    const Color color = amount->GetColor();
    seen.insert(std::to_string(color.r) + " " + std::to_string(color.g) + " " + std::to_string(color.b));
  }
  EXPECT_EQ(seen.size(), 5u);
}

TEST_F(CoinShower, AStarIsWhiteAlsoAfterAnotherCurrency) {
  Fly(eCurrencyType::Gold, 20);
  Fly(eCurrencyType::Star, 20);
  EXPECT_EQ(shower->object->Child("TxtValue")->Get<TextLabel>()->GetColor(), Color(1, 1, 1, 1));
}

TEST_F(CoinShower, CoinsHaveEqualSharesOfTheAmount) {
  const struct {
    eCurrencyType currency;
    int amount;
    std::vector<int> coins;
  } showers[] = {{.currency = eCurrencyType::Cash, .amount = 5, .coins = {5}},
      {.currency = eCurrencyType::Star, .amount = 7, .coins = std::vector<int>(7, 1)},
      {.currency = eCurrencyType::Cash,
          .amount = 1000,
          .coins = std::vector<int>(30, 33)}};  // at most 30 coins; the rest isn't shown
  for (auto& [currency, amount, coins] : showers) {
    Fly(currency, amount);
    world::Play(2.5);
    EXPECT_EQ(landed, coins) << amount;
    EXPECT_EQ(lastCoinReports, 1);
    EXPECT_FALSE(shower->object->IsActive());
  }
}

TEST_F(CoinShower, ShowsTheAmountAboveTheCoins) {
  Fly(eCurrencyType::Gold, 20);
  world::Play(.3);
  EXPECT_THAT(Shown(shower->object), testing::AllOf(testing::StartsWith("coin/gold"), testing::EndsWith("+20 yellow")));
}

// ---- showers that end early report their last coin

TEST_F(CoinShower, EndsWhenItIsSwitchedOff) {
  Fly(eCurrencyType::Gold, 20);
  world::Play(.3);
  shower->object->SetActive(false);
  EXPECT_EQ(lastCoinReports, 1);
}

TEST_F(CoinShower, EndsWhenTheDeviceIsRotated) {  // a rotation moves the place to which the coins fly
  Fly(eCurrencyType::Gold, 20);
  world::Play(.3);
  Screen::SetDeviceSize(1920, 1080);  // rotates the device to landscape
  world::Frames(2);
  EXPECT_EQ(lastCoinReports, 1);
  EXPECT_FALSE(shower->object->IsActive());
}

TEST_F(CoinShower, EndsWhenAnotherOneStarts) {
  Fly(eCurrencyType::Gold, 20);
  world::Play(.3);
  shower->StartShower(eCurrencyType::Cash, 20, {});
  EXPECT_EQ(lastCoinReports, 1);
  world::Play(2.5);
  EXPECT_EQ(lastCoinReports, 1) << "the second shower reports to the callback of the first one";
}

}  // namespace
