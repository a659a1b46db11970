/*
 * Follows the level-up module from its badge to the collect button, with a player who waits,
 * closes it early, or taps through it. The tests share the fixture's screen, the global input lock
 * and the stored user, whose level decides what is announced. Collecting is tested through the
 * real screen manager, so the user's points must be set before the rewards screen opens.
 */
#include "game/profile/UserInventoryData.h"
#include "tests/ui/cases/RewardModules.h"
#include "ui/results/LevelUpModule.h"

using namespace engine;
using namespace world;

TEST_F(RewardModules, ANewLevelCanBeCollectedAfterItsAnimation) {
  const Ref<UI::LevelUpModule> module = Module<UI::LevelUpModule>("LevelUpModule");
  module->SetVisible(true, Transition::Instant);
  Play(2);
  EXPECT_TRUE(Shows("Badge"));
  EXPECT_FALSE(Shows("ButtonCollect"));
  EXPECT_TRUE(screens->IsInputLocked());
  const auto cars = [&] { return module->object->All<UI::LevelUpNewCar>(Scope::Descendants); };
  // Valid only when there is at least one car, hence the wait before its first use.
  const auto position = [&] { return cars()[0]->object->Transform()->Position().x; };
  ASSERT_TRUE(Await([&] { return !cars().empty(); }));
  Frames();
  const float initialPosition = position();
  Play(8);
  EXPECT_TRUE(Shows("ButtonCollect"));
  EXPECT_FALSE(screens->IsInputLocked());
  EXPECT_GT(cars().size(), 1u);
  EXPECT_EQ(position(), initialPosition) << "the first car moves when others are added";
  // The announced level is one above the stored one: a user at level 2 sees cars with the unlock
  // level 3.
  for (auto& car : cars()) EXPECT_EQ(car->Data()->userUnlockLevel, Storage::User().UserLevel() + 1);

  module->SetVisible(false, Transition::Instant);
  module->SetVisible(true, Transition::Instant);
  Play(1);
  // The lock outlives the module, so hiding it halfway must release the input, or later screens
  // would stay blocked.
  module->SetVisible(false, Transition::Instant);  // closed during the animation
  Play(.1);
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(RewardModules, CollectingANewLevelLeadsToTheNextScreen) {
  const auto setUpgradePoints = [](int points) {
    Storage::User().SetBonusUpgradePoints(points);
    Storage::User().CalculateUserLevel();
  };
  // Not the first level, for which there is a tutorial.
  Storage::User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Level().Get(), 2);
  // Raises the level before the screen opens, so that there is one to collect.
  setUpgradePoints(5000);
  Go(UIScreenType::Home);
  Go(UIScreenType::Rewards);
  const Ref<SceneObject> collect = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("ButtonCollect");
  ASSERT_TRUE(Await([&] { return collect->IsActive() && !screens->IsInputLocked(); }));
  setUpgradePoints(0);  // the player has collected it on another device: the server isn't asked
  collect->Get<KovraButton>()->onClick();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home; }));
}

TEST_F(RewardModules, SkippingTheLevelAnimationEndsAtTheRightPlace) {
  const Ref<UI::LevelUpModule> module = Module<UI::LevelUpModule>("LevelUpModule");
  module->SetVisible(true, Transition::Instant);
  ASSERT_TRUE(Await([&] { return Shows("Badge"); }));
  // The taps fall into different stages of the animation; none may leave the module displaced.
  for (int i = 0; i < 6; ++i) {
    Tap({100, 100});
    Play(.1);
  }
  Play(2);
  const Vector3 place = module->object->Transform()->LocalPosition();
  EXPECT_TRUE(Shows("ButtonCollect")) << place.x << ", " << place.y;
  EXPECT_EQ(place, Vector3(0)) << place.x << ", " << place.y;
}

TEST_F(RewardModules, LongCarNamesAreReadableOnLevelCards) {
  constexpr float readableSize = 26;  // units
  const Ref<UI::LevelUpNewCar> card = screen->FindDescendant("CarToClone")->Get<UI::LevelUpNewCar>();
  card->Bind(Data_Cars::car().brzsti());
  card->PlayReveal();
  Play(1);
  // Checks the size after layout, where a long name may have been shrunk.
  EXPECT_GE(card->object->FindDescendant("CarNameText")->Get<TextLabel>()->Layout().fontSize, readableSize);
}
