// The celebration of a new level.
#include "engine/interface/Pointer.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "tests/ui/cases/RewardModules.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/results/LevelUpModule.h"

using namespace engine;

namespace {

struct LevelUps : RewardModules {
  const Ref<UI::LevelUpModule> module = Module<UI::LevelUpModule>("LevelUpModule");
  const Ref<SceneObject> collect = module->object->FindDescendant("ButtonCollect");  // appears when the animation has ended

  // The player's level is the lower of two levels: the level that the server has awarded, and the level for which the upgrade
  // points suffice. A new level is celebrated while the awarded level is lower than the other.
  static void SetAwardedLevel(int level) {
    Storage::User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Level().Get(), level);
  }
  static void SetUpgradePoints(int points) {
    Storage::User().SetBonusUpgradePoints(points);
    Storage::User().CalculateUserLevel();
  }

  void Open() { module->SetVisible(true, Transition::Instant); }
  void Close() { module->SetVisible(false, Transition::Instant); }
  void CelebrateLevel(int newLevel) {
    SetAwardedLevel(newLevel - 1);
    Open();
  }
  bool AwaitEnd() const {
    return world::Await([&] { return collect->IsActive() && !screens->IsInputLocked(); });
  }

  std::vector<Ref<UI::LevelUpNewCar>> Cars() const { return module->object->All<UI::LevelUpNewCar>(Scope::Descendants); }
  Ref<UI::Popups::ConversationPopup> Dialogue() const { return popups->CurrentPopup().As<UI::Popups::ConversationPopup>(); }
};

// ---- the player's first level-up is explained

struct FirstLevelUp : LevelUps {
  void SetUp() override {
    CelebrateLevel(2);
    ASSERT_TRUE(world::Await([&] { return Dialogue() && !screens->IsInputLocked(); }));
    world::Play(2);  // until the whole text of the dialogue is visible
  }
};

// Shown lists texts and pictures, each with its colour unless that is white.
TEST_F(FirstLevelUp, ADialogueExplainsTheUnlockedCars) {
  EXPECT_EQ(Shown(module->object),
      "badge/legendary | 02 yellow | Level up! yellow | Cars unlocked | Garage/manufacturerLogo_Honda | Honda | INTEGRA GS-R | 568 "
      "yellow | Garage/manufacturerLogo_Buick | Buick | ZERIV GNX | 538 yellow");
  EXPECT_EQ(Shown(Dialogue()->object),
      "person/Bastro_Glad_Talks | crest/Halvick_black | Bastro yellow | Tech Expert | LEVEL UP | Levelling up <b>GARAGE POWER</b> "
      "unlocks new cars to find... | Continue black");
}

TEST_F(FirstLevelUp, ASecondDialogueExplainsTheCase) {
  Dialogue()->OnNextPressed();
  ASSERT_TRUE(AwaitEnd());
  world::Play(1);
  EXPECT_THAT(Shown(module->object), testing::EndsWith("case/legendary | Collect reward black"));
  EXPECT_THAT(Shown(Dialogue()->object), testing::HasSubstr("...and earns you awesome rewards!"));
  EXPECT_TRUE(PointerDispatcher::CanTouch(*collect)) << "the dialogue covers the button";

  Close();
  world::Play(1);
  EXPECT_FALSE(popups->IsAnyPopupOpen());
}

// ---- all level-ups

TEST_F(LevelUps, ShowTheCarsOfTheirLevel) {
  SetUpgradePoints(20000);  // enough for all levels
  for (const int newLevel : {3, 4}) {
    SCOPED_TRACE(newLevel);
    CelebrateLevel(newLevel);
    EXPECT_TRUE(AwaitEnd());
    EXPECT_FALSE(Cars().empty());
    for (auto& car : Cars()) EXPECT_EQ(car->Data()->userUnlockLevel, newLevel);
    Close();
  }
}

TEST_F(LevelUps, CanBeCollectedAfterTheirAnimation) {
  Open();
  ASSERT_TRUE(world::Await([&] { return Shows("Badge"); }));
  EXPECT_FALSE(Shows("ButtonCollect"));
  EXPECT_TRUE(screens->IsInputLocked());
  EXPECT_TRUE(AwaitEnd());
}

TEST_F(LevelUps, TheFirstCarStaysInItsPlaceWhenOthersAreAdded) {
  Open();
  ASSERT_TRUE(world::Await([&] { return !Cars().empty(); }));
  world::Frames();
  const auto positionOfFirst = [&] { return Cars()[0]->object->Transform()->Position().x; };
  const float initialPosition = positionOfFirst();
  ASSERT_TRUE(AwaitEnd());
  EXPECT_GT(Cars().size(), 1u);
  EXPECT_EQ(positionOfFirst(), initialPosition);
}

TEST_F(LevelUps, DoNotHoldTheInputIfTheyAreClosedEarly) {
  Open();
  world::Play(1);
  Close();
  world::Play(.1);
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(LevelUps, LeadToThePreviousScreenOnceCollected) {
  SetAwardedLevel(2);      // dialogues only explain earlier level-ups
  SetUpgradePoints(5000);  // enough for the next level
  Go(UIScreenType::Home);
  Go(UIScreenType::Rewards);
  const Ref<SceneObject> button = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("ButtonCollect");
  ASSERT_TRUE(world::Await([&] { return button->IsActive() && !screens->IsInputLocked(); }));
  SetUpgradePoints(0);  // nothing is left to collect, as after a collection on another device, so the server isn't asked
  button->Get<KovraButton>()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home; }));
}

TEST_F(LevelUps, EndAtTheRightPlaceIfTheirAnimationIsSkipped) {
  Open();
  ASSERT_TRUE(world::Await([&] { return Shows("Badge"); }));
  for (int i = 0; i < 6; ++i) {  // each tap skips one pause at most
    Tap({100, 100});             // beside all buttons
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

}  // namespace
