/*
 * Tests the widgets that present rewards: the info panels beside the cards, the cards that flip,
 * the textures shared by cards, and the reward tiles. A test makes its widget from a template or
 * finds it in the screen that the fixture has built, gives it a reward, and then reads texts,
 * active children or state. Where an animation matters, the test starts it and moves world time on
 * with Play, so the moments of the checks depend on the animation's length.
 */
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Rewards.h"
#include "game/profile/UserInventoryData.h"
#include "tests/ui/OwnCar.h"
#include "tests/ui/cases/RewardModules.h"
#include "ui/cases/RewardInfoPanels.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/results/RewardableItem.h"

using namespace engine;
using namespace world;

// ---- the panels beside the cards

TEST_F(RewardModules, CurrencyPanelsCountUpToTheNewBalance) {
  // Both balances have four digits, so the expected texts also cover the thousands separator.
  constexpr int reward = 900;
  constexpr int newBalance = 2000;
  const std::string before = "1,100";  // newBalance - reward
  const std::string after = "2,000";
  const struct {
    Row<DRewardable> currency;
    Row<DCopy> name;
    Row<DCopy> balanceLabel;
  } currencies[] = {
      {Cash(), UICopy::General_Cash(), UICopy::Rewards_Your_Cash()},
      {Data_Common::CurrencyRewards().Gold().Get(), UICopy::General_Gold(), UICopy::Rewards_Your_Gold()},
  };
  const auto panel = Templates::Make("widgets/currency-reward-info", screen)->Get<UI::CurrencyRewardInfoPanel>();
  const auto shownBalance = [&] { return TextOf(panel->object, "YourCurrencyAmount"); };
  // The same panel serves both currencies. In the second pass it must start at 1,100 again,
  // although it ended the first at 2,000.
  for (auto& [currency, name, balanceLabel] : currencies) {
    // The profile holds the new balance before the panel is bound. The panel has to show 2000 -
    // 900 = 1100 first, as if the reward were still to come.
    Storage::User().InventoryData().ParseItem(currency, newBalance);
    panel->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{currency, reward}));
    EXPECT_THAT(Texts(panel->object), testing::IsSupersetOf({name->copy(), balanceLabel->copy(), before}));

    panel->Animate();  // takes .6 s for this reward
    // Half of the animation: the number must have left 1,100 without having reached 2,000. The
    // next Play brings the total to .8 s, past the end.
    Play(.3);
    EXPECT_THAT(shownBalance(), testing::AllOf(testing::Ne(before), testing::Ne(after)));
    Play(.5);
    EXPECT_EQ(shownBalance(), after);
  }
}

TEST_F(RewardModules, ACarPanelShowsThePowerOfThePlayersOwnCar) {
  // Makes a new panel for each reading, so the second value can't be left over from the first
  // panel.
  const auto shownPI = [&] {
    const auto panel = Templates::Make("widgets/car-reward-info", screen)->Get<UI::CarRewardInfoPanel>();
    panel->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{Card("civic"), /*Amount=*/3}));
    panel->Animate();
    EXPECT_THAT(Texts(panel->object), testing::IsSupersetOf({"x3", "Honda"}));
    return std::stoi(TextOf(panel->object, "PIBar/Value"));
  };
  // Must be read before OwnCar changes the profile, since this is the value for a player without
  // the car.
  const int newCarPI = shownPI();
  EXPECT_GT(newCarPI, 0);
  OwnCar(R"({"name": "civic", "display": "Car=civic", "upgrade": 10000})");
  EXPECT_GT(shownPI(), newCarPI);
}

// ---- cards

TEST_F(RewardModules, ACardFlipsOnceAndOnlyWithAReward) {
  const Ref<UI::RewardCardView3D> card = screen->FindDescendant("RewardCard")->Get<UI::RewardCardView3D>();
  card->object->SetActive(true);
  card->FlipToFront();  // without a reward
  EXPECT_EQ(card->State(), UI::RewardCardView3D::ViewState::Back);

  int flips = 0;
  // Declared after flips, which its handler captures by reference, so it is destroyed before the
  // counter.
  const Subscription subscription = card->FlippedToFrontComplete.Add([&] { ++flips; });
  card->UI::RewardCardView2D::Bind(Card("mini"));  // the subclass hides this overload
  card->FlipToFront();
  // Arrives while the first flip is still running, and must not lead to a second completion.
  card->FlipToFront();
  Play(1);
  EXPECT_EQ(flips, 1);
}

TEST_F(RewardModules, CardTexturesAreSharedAndReferenceCounted) {
  using Pictures = UI::RewardCardTextures;
  const Row<DRewardable> cash = Cash();
  EXPECT_FALSE(Pictures::Unload(cash)) << "nothing was loaded";
  const Ref<Texture> picture = Pictures::Load(cash);
  EXPECT_TRUE(picture);
  // The second Load returns the same texture and adds a reference, so two Unload calls are needed
  // before UnloadUnused may release it.
  EXPECT_EQ(picture, Pictures::Load(cash));

  Pictures::Unload(cash);
  Pictures::UnloadUnused();
  EXPECT_TRUE(picture) << "the texture is released although one reference is left";

  Pictures::Unload(cash);
  Pictures::UnloadUnused();
  // The Ref doesn't keep the texture alive; it turns false once the texture is gone.
  EXPECT_FALSE(picture);
}

// ---- tiles

TEST_F(RewardModules, ATileShowsOneRewardAfterAnother) {
  const Ref<SceneObject> tile = Templates::Make("widgets/reward-tile", screen);
  const Ref<UI::RewardableItem> item = tile->Get<UI::RewardableItem>();
  const Row<DCar> car = Data_Cars::car().Item("mini").Get();

  DCustomiseUnlock paint(car, DPart::GetPart(DPart::ePartType::Paint, "paint_gloss_blackdeep"));
  item->SetupReward(&paint, /*amount=*/1, /*isNewCar=*/false);
  EXPECT_TRUE(tile->Child("PaintPanel")->IsActive());

  // The tile is used again without a reset, so SetupReward itself must hide the paint panel of the
  // previous reward.
  item->SetupReward(car, /*amount=*/3, /*isNewCar=*/true);
  EXPECT_FALSE(tile->Child("PaintPanel")->IsActive());
  EXPECT_TRUE(tile->Child("CarThumbnail")->IsActive());
  EXPECT_EQ(TextOf(tile, "AmountText"), "<size=75%>x</size>3");
  EXPECT_EQ(tile->Child("ManufacturerLogo")->Get<Image>()->Sprite(), car->GetManufacturerIcon());

  item->SetupReward(Cash(), /*amount=*/12500, /*isNewCar=*/false);
  // Currencies get a plain number with separators, without the small "x" that precedes a number of
  // car cards.
  EXPECT_EQ(TextOf(tile, "AmountText"), "12,500");
}
