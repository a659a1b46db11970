// The coins that fly to the player's account.
#include "engine/window/Screen.h"
#include "game/profile/UserData.h"
#include "game/race/session/GameEngine.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/results/Results.h"
#include "ui/results/CurrencyShowerController.h"

using namespace engine;

// Records the coins of a shower: their number and value, and whether the last one arrives.
struct Coins : Interface {
  std::vector<int> landed;
  int last = 0;
  Ref<CurrencyShowerController> shower =
      Templates::Make("widgets/CurrencyShower", root->Child("Canvas"))->Get<CurrencyShowerController>();
  void Fly(eCurrencyType currency, int amount) {
    landed.clear();
    last = 0;
    const CurrencyShowerController::CoinCallback land(shower.Get(), [this](CurrencyShowerController::CoinData coin) {
      landed.push_back(coin.coinValue);
      last += coin.lastCoin;
    });
    shower->StartShower(currency, amount,
        {.startPosition = {0, 0}, .endPosition = {500, 900}, .withTextAnimation = true, .OnCoinReachedDestination = land});
  }
};

TEST_F(Coins, TheAmountHasItsCurrencysColor) {
  const Ref<TextLabel> amount = shower->object->Child("TxtValue")->Get<TextLabel>();
  std::vector<Color> seen;
  for (auto currency :
      {eCurrencyType::Star, eCurrencyType::Cash, eCurrencyType::Gold, eCurrencyType::Power, eCurrencyType::Respect}) {
    Fly(currency, 20);
    const Color color = amount->GetColor();
    for (const Color& other : seen) EXPECT_FALSE(color == other);
    seen.push_back(color);
  }
  Fly(eCurrencyType::Star, 20);
  EXPECT_EQ(amount->GetColor(), Color(1, 1, 1, 1));
}

TEST_F(Coins, CarryTheWholeAmount) {
  for (auto [currency, amount, count, value] :
      {std::tuple{eCurrencyType::Cash, 5, 1, 5}, {eCurrencyType::Cash, 1000, 30, 33}, {eCurrencyType::Star, 7, 7, 1}}) {
    Fly(currency, amount);
    world::Play(2.5);
    EXPECT_EQ(landed, std::vector<int>(size_t(count), value)) << amount;
    EXPECT_EQ(last, 1);
    EXPECT_FALSE(shower->object->IsActive());
  }
  Fly(eCurrencyType::Gold, 20);
  world::Play(.3);
  EXPECT_THAT(Shown(shower->object), testing::AllOf(testing::StartsWith("coin/gold"), testing::EndsWith("+20 yellow")));
  shower->object->SetActive(false);  // deactivation ends the shower with a last callback
  EXPECT_EQ(last, 1);
  Fly(eCurrencyType::Gold, 20);
  world::Play(.3);
  Screen::SetDeviceSize(1920, 1080);  // a rotation moves the coins' target
  world::Frames(2);
  EXPECT_EQ(last, 1);
  EXPECT_FALSE(shower->object->IsActive());
}
