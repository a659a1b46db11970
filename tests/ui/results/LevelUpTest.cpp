// The celebration of a new level, and what follows the rewards.
#include "engine/core/Assets.h"
#include "engine/interface/Pointer.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserStoreData.h"
#include "tests/ui/cases/RewardModules.h"
#include "tests/ui/home/WholeHome.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/results/LevelUpModule.h"
#include "ui/results/RewardsScreen.h"

using namespace engine;

namespace {

struct LevelUps : RewardModules {
  const Ref<UI::LevelUpModule> module = Module<UI::LevelUpModule>("LevelUpModule");
  const Ref<SceneObject> collect = module->object->FindDescendant("ButtonCollect");  // appears last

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

TEST_F(LevelUps, CanBeCollectedAfterTheirAnimation) {
  module->SetVisible(true, Transition::Instant);
  world::Play(2);
  EXPECT_TRUE(Shows("Badge"));
  EXPECT_FALSE(Shows("ButtonCollect"));
  EXPECT_TRUE(screens->IsInputLocked());
  const auto cars = [&] { return module->object->All<UI::LevelUpNewCar>(Scope::Descendants); };
  const auto positionOfFirst = [&] { return cars()[0]->object->Transform()->Position().x; };
  ASSERT_TRUE(world::Await([&] { return !cars().empty(); }));
  world::Frames();
  const float initialPosition = positionOfFirst();
  world::Play(8);
  EXPECT_TRUE(Shows("ButtonCollect"));
  EXPECT_FALSE(screens->IsInputLocked());
  EXPECT_GT(cars().size(), 1u);
  EXPECT_EQ(positionOfFirst(), initialPosition) << "the first car moves when others are added";
  for (auto& car : cars()) EXPECT_EQ(car->Data()->userUnlockLevel, Storage::User().UserLevel() + 1);

  module->SetVisible(false, Transition::Instant);
  module->SetVisible(true, Transition::Instant);
  world::Play(1);
  module->SetVisible(false, Transition::Instant);  // closed during the animation
  world::Play(.1);
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(LevelUps, LeadToTheNextScreenOnceCollected) {
  const auto setUpgradePoints = [](int points) {
    Storage::User().SetBonusUpgradePoints(points);
    Storage::User().CalculateUserLevel();
  };
  // Not the first level, for which there is a tutorial.
  Storage::User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Level().Get(), 2);
  setUpgradePoints(5000);
  Go(UIScreenType::Home);  // the player returns to the home screen
  Go(UIScreenType::Rewards);
  const Ref<SceneObject> collect = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("ButtonCollect");
  ASSERT_TRUE(world::Await([&] { return collect->IsActive() && !screens->IsInputLocked(); }));
  setUpgradePoints(0);  // the player has collected it on another device: the server isn't asked
  collect->Get<KovraButton>()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home; }));
}

TEST_F(LevelUps, EndAtTheRightPlaceIfTheirAnimationIsSkipped) {
  module->SetVisible(true, Transition::Instant);
  ASSERT_TRUE(world::Await([&] { return Shows("Badge"); }));
  for (int i = 0; i < 6; ++i) {
    Tap({100, 100});
    world::Play(.1);
  }
  world::Play(2);
  const Vector3 place = module->object->Transform()->LocalPosition();
  EXPECT_TRUE(Shows("ButtonCollect")) << place.x << ", " << place.y;
  EXPECT_EQ(place, Vector3(0)) << place.x << ", " << place.y;
}

TEST_F(LevelUps, ShowLongCarNamesInAReadableSize) {
  constexpr float readableSize = 26;  // units
  const Ref<UI::LevelUpNewCar> card = screen->FindDescendant("CarToClone")->Get<UI::LevelUpNewCar>();
  card->Bind(Data_Cars::car().brzsti());
  card->PlayReveal();
  world::Play(1);
  EXPECT_GE(card->object->FindDescendant("CarNameText")->Get<TextLabel>()->Layout().fontSize, readableSize);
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
