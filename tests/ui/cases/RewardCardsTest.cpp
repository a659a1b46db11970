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

TEST_F(RewardModules, CurrencyPanelsCountUpToTheNewBalance) {
  const auto panel = Templates::Make("widgets/currency-reward-info", screen)->Get<UI::CurrencyRewardInfoPanel>();
  const auto shown = [&] { return panel->object->FindDescendant("YourCurrencyAmount")->Get<TextLabel>()->Text(); };
  auto& money = Data_Common::CurrencyRewards();
  const std::tuple<Row<DRewardable>, Row<DCopy>, Row<DCopy>> currencies[] = {
      {money.Cash().Get(), UICopy::General_Cash(), UICopy::Rewards_Your_Cash()},
      {money.Gold().Get(), UICopy::General_Gold(), UICopy::Rewards_Your_Gold()}};
  for (auto& [currency, name, balanceLabel] : currencies) {
    Storage::User().InventoryData().ParseItem(currency, 2000);  // the balance already includes the reward of 900
    panel->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{currency, 900}));
    EXPECT_THAT(Texts(panel->object), testing::IsSupersetOf({name->copy(), balanceLabel->copy(), std::string("1,100")}));
    panel->Animate();  // counting 900 takes .6 s
    Play(.3);
    EXPECT_THAT(shown(), testing::AllOf(testing::Ne("1,100"), testing::Ne("2,000")));
    Play(.5);
    EXPECT_EQ(shown(), "2,000");
  }
}

TEST_F(RewardModules, ACarPanelShowsThePowerOfThePlayersOwnCar) {
  const auto shownPI = [&] {
    const auto panel = Templates::Make("widgets/car-reward-info", screen)->Get<UI::CarRewardInfoPanel>();
    panel->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{Data_Cars::car().civic().Get(), 3}));
    panel->Animate();
    EXPECT_THAT(Texts(panel->object), testing::IsSupersetOf({"x3", "Honda"}));
    return std::atoi(panel->object->FindDescendant("PIBar/Value")->Get<TextLabel>()->Text().c_str());
  };
  const int newCarPI = shownPI();
  EXPECT_GT(newCarPI, 0);
  OwnCar(R"({"name": "civic", "display": "Car=civic", "upgrade": 10000})");
  EXPECT_GT(shownPI(), newCarPI);
}

TEST_F(RewardModules, ACardFlipsOnceAndOnlyWithAReward) {
  const Ref<UI::RewardCardView3D> card = screen->FindDescendant("RewardCard")->Get<UI::RewardCardView3D>();
  card->object->SetActive(true);
  card->FlipToFront();  // without a reward
  EXPECT_EQ(card->State(), UI::RewardCardView3D::ViewState::Back);
  int flips = 0;
  const Subscription subscription = card->FlippedToFrontComplete.Add([&] { ++flips; });
  card->UI::RewardCardView2D::Bind(Card("mini"));  // the subclass hides this overload
  card->FlipToFront();
  card->FlipToFront();
  Play(1);
  EXPECT_EQ(flips, 1);
}

TEST_F(RewardModules, CardTexturesAreSharedAndReferenceCounted) {
  using Pictures = UI::RewardCardTextures;
  const Row<DRewardable> cash = Data_Common::CurrencyRewards().Cash().Get();
  EXPECT_FALSE(Pictures::Unload(cash)) << "nothing was loaded";
  const Ref<Texture> picture = Pictures::Load(cash);
  EXPECT_TRUE(picture);
  EXPECT_EQ(picture, Pictures::Load(cash));
  Pictures::Unload(cash);
  Pictures::UnloadUnused();
  EXPECT_TRUE(picture) << "the texture is released although one reference is left";
  Pictures::Unload(cash);
  Pictures::UnloadUnused();
  EXPECT_FALSE(picture);
}

TEST_F(RewardModules, ATileShowsOneRewardAfterAnother) {
  const Ref<SceneObject> tile = Templates::Make("widgets/reward-tile", screen);
  const Ref<UI::RewardableItem> item = tile->Get<UI::RewardableItem>();
  const auto amount = [&] { return tile->Child("AmountText")->Get<TextLabel>()->Text(); };
  const Row<DCar> car = Data_Cars::car().Item("mini").Get();
  DCustomiseUnlock paint(car, DPart::GetPart(DPart::ePartType::Paint, "paint_gloss_blackdeep"));
  item->SetupReward(&paint, 1, /*isNewCar=*/false);
  EXPECT_TRUE(tile->Child("PaintPanel")->IsActive());
  item->SetupReward(car, 3, /*isNewCar=*/true);
  EXPECT_FALSE(tile->Child("PaintPanel")->IsActive());
  EXPECT_TRUE(tile->Child("CarThumbnail")->IsActive());
  EXPECT_EQ(amount(), "<size=75%>x</size>3");
  EXPECT_EQ(tile->Child("ManufacturerLogo")->Get<Image>()->Sprite(), car->GetManufacturerIcon());
  item->SetupReward(Data_Common::CurrencyRewards().Cash().Get(), 12500, /*isNewCar=*/false);
  EXPECT_EQ(amount(), "12,500");
}
