#include "engine/core/Assets.h"
#include "engine/interface/Pointer.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserStoreData.h"
#include "tests/ui/home/WholeHome.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/results/LevelUpModule.h"
#include "ui/results/RewardCards.h"
#include "ui/results/RewardsScreen.h"

using namespace engine;

namespace {

// Texts and colour of a card match the reward and its rarity.
TEST_F(Interface, ACardDescribesItsReward) {
  const Ref<UI::RewardCardView2D> card = Create<UI::RewardCardView2D>("widgets/reward-card");
  const struct {
    Row<DRewardable> reward;
    int amount;
    const char *shown, *color;
  } all[] = {{Data_Cars::car().gtx().Get(), 3,
                 "Garage/common_carType_muscle violet | Muscle violet | Garage/card_rarityBadge_epic | "
                 "Garage/manufacturerLogo_Plymouth | GTX | Epic violet | x3",
                 " violet"},
      {Data_Cars::car().civic().Get(), 1,
          "Garage/common_carType_street | Street | Garage/card_rarityBadge_common | Garage/manufacturerLogo_Honda | CIVIC EJ1 | "
          "Common",
          ""},
      {Data_Common::CurrencyRewards().Cash().Get(), 12500, "icon/cash | 12,500 | Cash green", " green"},
      {Data_Common::CurrencyRewards().Gold().Get(), 40, "icon/gold | 40 | Gold yellow", " yellow"}};
  for (auto& [reward, amount, shown, color] : all) {
    card->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{reward, amount}));
    world::Play(1);
    EXPECT_EQ(Shown(card->object), shown);
    for (const char* part : {"Background", "Border"})
      EXPECT_STREQ(Tint(card->object->FindDescendant(part)->Get<Image>()->GetColor()), color) << shown;
  }
}

struct LevelUps : Interface {
  Ref<UI::LevelUpModule> module;
  Ref<SceneObject> collect;  // the button that appears last

  LevelUps() {
    Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));
    const Ref<SceneObject> screen = Templates::Make("screens/RewardsScreen", root->Child("Canvas"));
    module = screen->Child("LevelUpModule")->Get<UI::LevelUpModule>();
    collect = module->object->FindDescendant("ButtonCollect");
  }
  void Show(int level) {  // the level before, counted from 0
    Storage::User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Level().Get(), level);
    module->SetVisible(true, Transition::Instant);
  }
  bool AwaitEnd() const {
    return world::Await([&] { return collect->IsActive() && !screens->IsInputLocked(); });
  }
};

// Dialogues explain first the unlocked cars, then the case.
TEST_F(LevelUps, AreExplainedTheFirstTime) {
  Show(1);
  const auto dialogue = [this] { return popups->CurrentPopup().As<UI::Popups::ConversationPopup>(); };
  ASSERT_TRUE(world::Await([&] { return dialogue() && !screens->IsInputLocked(); }));
  world::Play(2);
  EXPECT_EQ(Shown(module->object),
      "badge/legendary | 02 yellow | Level up! yellow | Cars unlocked | Garage/manufacturerLogo_Honda | Honda | INTEGRA GS-R | 568 "
      "yellow | Garage/manufacturerLogo_Buick | Buick | ZERIV GNX | 538 yellow");
  EXPECT_EQ(Shown(dialogue()->object),
      "person/Bastro_Glad_Talks | crest/Halvick_black | Bastro yellow | Tech Expert | LEVEL UP | Levelling up <b>GARAGE POWER</b> "
      "unlocks new cars to find... | Continue black");
  dialogue()->OnNextPressed();
  ASSERT_TRUE(AwaitEnd());
  world::Play(1);
  EXPECT_THAT(Shown(module->object), testing::EndsWith("case/legendary | Collect reward black"));
  EXPECT_THAT(Shown(dialogue()->object), testing::HasSubstr("...and earns you awesome rewards!"));
  EXPECT_TRUE(PointerDispatcher::CanTouch(*collect));
  module->SetVisible(false, Transition::Instant);
  world::Play(1);
  EXPECT_FALSE(popups->IsAnyPopupOpen());
}

TEST_F(LevelUps, ShowTheCarsOfTheirLevel) {
  Storage::User().SetBonusUpgradePoints(20000);
  Storage::User().CalculateUserLevel();
  for (const int level : {2, 3}) {
    SCOPED_TRACE(level);
    Show(level);
    EXPECT_TRUE(AwaitEnd());
    for (auto& car : module->object->All<UI::LevelUpNewCar>(Scope::Descendants)) EXPECT_EQ(car->Data()->userUnlockLevel, level + 1);
    module->SetVisible(false, Transition::Instant);
  }
}

TEST_F(WholeHome, ANewOfferFollowsTheRewards) {
  Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));
  Open();
  ASSERT_TRUE(Storage::User().StoreData().CanShowNewOffers());
  UIScreenManager::SwitchScreen(UIScreenType::Rewards);
  ASSERT_TRUE(world::Await([] { return RewardsScreen::IsRewardScreenOpen(); }));
  ASSERT_TRUE(AwaitHome());
  home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  EXPECT_EQ(home->mainNav->GetSelectedModule(), MainNavModules::Store);
}

}  // namespace
