// The header of the home screen: money, level, and how they change.
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/OwnCar.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/home/Header.h"
#include "ui/home/HeaderBars.h"

using namespace engine;
using UI::Header;

namespace {

struct HeaderTest : Interface {
  Ref<UI::HeaderCurrencyBar> cashBar = root->FindDescendant("Cash")->Get<UI::HeaderCurrencyBar>();
  Ref<UI::HeaderCurrencyBar> goldBar = root->FindDescendant("Gold")->Get<UI::HeaderCurrencyBar>();
  Ref<UI::PowerBar> powerBar = root->Get<UI::PowerBar>(Scope::Descendants);

  std::string ShownCash() { return cashBar->object->FindDescendant("Amount")->Get<TextLabel>()->Text(); }
  // Sets what the player owns, as an answer of the server does.
  static void SetAmount(Row<DCurrency> currency, int amount) { Storage::User().InventoryData().ParseItem(currency.Get(), amount); }
  const delegateLoaded ignoreAnswer{this, [](Row<DServerCall>, int) {}};
  static constexpr int fullUpgrade = 10'000;  // upgrade levels are stored in ten-thousandths of the highest one
  static constexpr int framesUntilCoinsLanded = 300;
  static void OwnCivic(int upgrade) {
    OwnCar(WriteJson(Value::Map{{"name", "civic"}, {"upgrade", upgrade}, {"display", "Car=civic"}}));
    Storage::User().CalculateUserLevel();
  }
};

}  // namespace

// ---- visible parts

TEST_F(HeaderTest, MoneySlidesAsideWhileTheOtherPartsFade) {
  Screen::SetDeviceSize(1920, 1080);
  const Ref<SceneObject> level = Header::Instance()->object->FindDescendant("Power");
  const auto levelAlpha = [&] { return level->IsSwitchedOn() ? level->Get<CanvasGroup>()->Alpha() : 0; };
  const auto moneyPosition = [&] { return cashBar->rect.Position().x; };
  Header::SetInfoPanelVisible(true);
  world::Play(.5);
  const float defaultPosition = moneyPosition();
  constexpr float buttonsWidth = 272;  // pixels; the buttons beside the money disappear, as defined in Header.json
  for (const bool showOnlyCashAndGold : {true, false}) {
    Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = showOnlyCashAndGold});
    float lastPosition = moneyPosition();
    float lastAlpha = levelAlpha();  // the level is visible in the first round, and hidden in the second
    for (int frame = 0; frame < 30; ++frame) {
      world::Frames();
      EXPECT_LT(std::abs(moneyPosition() - lastPosition), 60) << "the money jumps in frame " << frame;
      EXPECT_LT(std::abs(levelAlpha() - lastAlpha), .3f) << "the level doesn't fade in frame " << frame;
      lastPosition = moneyPosition();
      lastAlpha = levelAlpha();
    }
    EXPECT_NEAR(lastPosition, showOnlyCashAndGold ? defaultPosition + buttonsWidth : defaultPosition, 1);
    EXPECT_EQ(lastAlpha, showOnlyCashAndGold ? 0 : 1);
  }
}

TEST_F(HeaderTest, MoneyIsPlacedWithoutAnimationWhenTheDeviceRotates) {
  const Subscription onRotation = ResponsiveOrientationTrigger::OnChanged.Add(
      [](bool isPortrait) { Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = !isPortrait}); });  // as the events tab does
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}, {1920, 1080}}) {
    Screen::SetDeviceSize(width, height);
    world::Frames(3);
    const float position = cashBar->rect.Position().x;
    world::Play(.5);
    EXPECT_EQ(cashBar->rect.Position().x, position) << "on a screen with a width of " << width;
  }
}

// ---- money

TEST_F(HeaderTest, MoneyWaitsForItsCoins) {
  cashBar->UpdateImmediately(5000);  // the profile has no cash
  Header::BeginHold();
  Header::UpdateMoney();
  world::Play(1.5);
  EXPECT_EQ(ShownCash(), "5,000");
  cashBar->IncrementValueBounce(250);
  EXPECT_EQ(ShownCash(), "5,250");
}

TEST_F(HeaderTest, MoneyIsCountedOnlyWhileItIsVisible) {
  for (const bool isVisible : {false, true}) {
    Header::SetInfoPanelVisible(isVisible);
    cashBar->UpdateImmediately(5000);
    Header::UpdateMoney();  // to 0, the profile's cash
    world::Play(.3);
    if (isVisible) EXPECT_THAT(ShownCash(), testing::AllOf(testing::Ne("0"), testing::Ne("5,000")));
    else EXPECT_EQ(ShownCash(), "0");
    world::Play(1);
    EXPECT_EQ(ShownCash(), "0");
  }
}

TEST_F(HeaderTest, WinningsAreHeldBackUntilThePlayerSeesThem) {
  using enum Header::Until;
  struct Case {
    const char* name;
    Header::Until until;
    int error = ErrorCode::SUCCESS;
    bool isUpdatedWithAnswer = false;
  };
  const Case cases[] = {{.name = "nothing to wait for", .until = Answered, .isUpdatedWithAnswer = true},
      {.name = "winnings without coins", .until = CoinsLanded, .isUpdatedWithAnswer = true},
      {.name = "a case that is still closed", .until = CaseOpened},
      {.name = "a failed call", .until = CaseOpened, .error = ErrorCode::UNKNOWN_ERROR, .isUpdatedWithAnswer = true}};
  for (const Case& test : cases) {
    SCOPED_TRACE(test.name);
    const delegateLoaded answer = Header::HoldUpdates(test.until, ignoreAnswer);
    EXPECT_FALSE(Header::AllowAnimatedCurrencyUpdate()) << "before the answer";
    answer(nullptr, test.error);
    EXPECT_EQ(Header::AllowAnimatedCurrencyUpdate(), test.isUpdatedWithAnswer);
  }
}

TEST_F(HeaderTest, WonMoneyGrowsWithEachCoin) {
  const delegateLoaded onAnswer(this, [](Row<DServerCall>, int) { Header::CurrencyShower(eCurrencyType::Cash, 500, {}); });
  const delegateLoaded answer = Header::HoldUpdates(Header::Until::CoinsLanded, onAnswer);
  SetAmount(Data_Common::CurrencyRewards().Cash(), 500);
  answer(nullptr, ErrorCode::SUCCESS);
  EXPECT_FALSE(Header::AllowAnimatedCurrencyUpdate()) << "while the coins fly";
  std::set<std::string> shownAmounts;
  for (int frame = 0; frame < framesUntilCoinsLanded; ++frame) {
    shownAmounts.insert(ShownCash());
    world::Frames();
  }
  EXPECT_GT(shownAmounts.size(), 5u) << "the amount doesn't grow with each coin";
  EXPECT_TRUE(Header::AllowAnimatedCurrencyUpdate());
  EXPECT_EQ(ShownCash(), "500");
}

// The money spent on a case is deducted at once, even while the case's content is still hidden.
TEST_F(HeaderTest, APriceIsDeductedAtOnce) {
  SetAmount(Data_Common::CurrencyRewards().Gold(), 100);
  Header::UpdateMoneyImmediately();
  const delegateLoaded answer = Header::HoldUpdates(Header::Until::CaseOpened, ignoreAnswer);
  SetAmount(Data_Common::CurrencyRewards().Gold(), 20);
  answer(nullptr, ErrorCode::SUCCESS);
  EXPECT_EQ(goldBar->Amount(), 20);
}

// ---- the player's level

TEST_F(HeaderTest, TheLevelBarStartsAtItsLevelsFirstPoint) {
  OwnCivic(fullUpgrade);
  powerBar->UpdatePower(Transition::Instant);
  // The car brings 1,900 points. The third level goes from 1,000 points to 2,000.
  EXPECT_EQ(powerBar->object->FindDescendant("Points")->Get<TextLabel>()->Text(), "900/1,000");
  const float fillWidth = RectOf(*powerBar->object->FindDescendant("Fill")).Width();
  EXPECT_NEAR(fillWidth / RectOf(*powerBar->object->FindDescendant("Track")).Width(), .9f, .01f);
}

TEST_F(HeaderTest, PointsOfAnUpgradeAreCountedOnce) {
  OwnCivic(0);
  powerBar->UpdatePower(Transition::Instant);
  const int pointsBefore = powerBar->CurrentPoints();
  const delegateLoaded answer = Header::HoldUpdates(Header::Until::Answered, ignoreAnswer);
  OwnCivic(500);
  answer(nullptr, ErrorCode::SUCCESS);
  EXPECT_EQ(powerBar->CurrentPoints(), pointsBefore) << "the points are added before their coins arrive";
  for (const bool isBarUpToDate : {false, true}) {
    if (isBarUpToDate) powerBar->UpdatePower(Transition::Instant);
    Header::CurrencyShower(eCurrencyType::Power, 100, {});
    int maxPoints = 0;
    for (int frame = 0; frame < framesUntilCoinsLanded; ++frame) {
      world::Frames();
      maxPoints = std::max(maxPoints, powerBar->CurrentPoints());
    }
    EXPECT_EQ(maxPoints, pointsBefore + 100);
    EXPECT_EQ(powerBar->CurrentPoints(), pointsBefore + 100);
  }
}

TEST_F(HeaderTest, ANewLevelIsShownOnceItsPointsHaveArrived) {
  Go(UIScreenType::Home);
  UserData& user = Storage::User();
  user.TutorialData().ForceSetAllTutorialProgressComplete();
  SetAmount(Data_Common::CurrencyRewards().Level(), 2);
  user.SetBonusUpgradePoints(5000);  // enough for the next level
  user.CalculateUserLevel();
  Header::CurrencyShower(eCurrencyType::Power, 100, {});
  world::Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
}
