// The celebration of a new level, and what follows the rewards.
#include "engine/core/Assets.h"
#include "engine/interface/Pointer.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserStoreData.h"
#include "tests/ui/home/WholeHome.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/results/LevelUpModule.h"
#include "ui/results/RewardsScreen.h"

using namespace engine;

namespace {

struct LevelUps : Interface {
  Ref<UI::LevelUpModule> module;
  Ref<SceneObject> collect;  // the button that appears last

  LevelUps() {
    Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));
    const Ref<SceneObject> screen = Templates::Make("screens/RewardsScreen", root->Child("Canvas"));
    module = screen->Child("LevelUpModule")->Get<UI::LevelUpModule>();
    collect = module->object->FindDescendant("ButtonCollect");
  }
  void CelebrateLevel(int newLevel) {  // the player still has the level before
    Storage::User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Level().Get(), newLevel - 1);
    module->SetVisible(true, Transition::Instant);
  }
  bool AwaitEnd() const {
    return world::Await([&] { return collect->IsActive() && !screens->IsInputLocked(); });
  }
  Ref<UI::Popups::ConversationPopup> Dialogue() const { return popups->CurrentPopup().As<UI::Popups::ConversationPopup>(); }
};

// Dialogues explain first the unlocked cars, then the case.
TEST_F(LevelUps, AreExplainedTheFirstTime) {
  CelebrateLevel(2);
  ASSERT_TRUE(world::Await([&] { return Dialogue() && !screens->IsInputLocked(); }));
  world::Play(2);
  EXPECT_EQ(Shown(module->object),
      "badge/legendary | 02 yellow | Level up! yellow | Cars unlocked | Garage/manufacturerLogo_Honda | Honda | INTEGRA GS-R | 568 "
      "yellow | Garage/manufacturerLogo_Buick | Buick | ZERIV GNX | 538 yellow");
  EXPECT_EQ(Shown(Dialogue()->object),
      "person/Bastro_Glad_Talks | crest/Halvick_black | Bastro yellow | Tech Expert | LEVEL UP | Levelling up <b>GARAGE POWER</b> "
      "unlocks new cars to find... | Continue black");
  Dialogue()->OnNextPressed();
  ASSERT_TRUE(AwaitEnd());
  world::Play(1);
  EXPECT_THAT(Shown(module->object), testing::EndsWith("case/legendary | Collect reward black"));
  EXPECT_THAT(Shown(Dialogue()->object), testing::HasSubstr("...and earns you awesome rewards!"));
  EXPECT_TRUE(PointerDispatcher::CanTouch(*collect));
  module->SetVisible(false, Transition::Instant);
  world::Play(1);
  EXPECT_FALSE(popups->IsAnyPopupOpen());
}

TEST_F(LevelUps, ShowTheCarsOfTheirLevel) {
  constexpr int pointsForAllLevels = 20000;
  Storage::User().SetBonusUpgradePoints(pointsForAllLevels);
  Storage::User().CalculateUserLevel();
  for (const int newLevel : {3, 4}) {
    SCOPED_TRACE(newLevel);
    CelebrateLevel(newLevel);
    EXPECT_TRUE(AwaitEnd());
    const auto cars = module->object->All<UI::LevelUpNewCar>(Scope::Descendants);
    EXPECT_FALSE(cars.empty());
    for (auto& car : cars) EXPECT_EQ(car->Data()->userUnlockLevel, newLevel);
    module->SetVisible(false, Transition::Instant);
  }
}

TEST_F(WholeHome, ANewOfferFollowsTheRewards) {
  Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));
  Open();
  ASSERT_TRUE(Storage::User().StoreData().CanShowNewOffers());
  UIScreenManager::SwitchScreen(UIScreenType::Rewards);
  ASSERT_TRUE(world::Await([] { return RewardsScreen::IsRewardScreenOpen(); }));
  AwaitReturn();
  EXPECT_EQ(SelectedTab(), MainNavModules::Store);
}

}  // namespace
