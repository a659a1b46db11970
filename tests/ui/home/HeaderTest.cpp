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

// Separates what the player owns from what the header shows. SetAmount and OwnCivic change the
// profile; a test then lets the header catch up through an update, an answer or a shower of coins,
// and reads the bars.
struct HeaderTest : Interface {
  // ---- what the player owns, as the server has answered
  static void SetAmount(Row<DCurrency> currency, int amount) { Storage::User().InventoryData().ParseItem(currency.Get(), amount); }
  // The car's upgrade brings points for the player's level. upgrade: from 0 to fullUpgrade
  static void OwnCivic(int upgrade) {
    OwnCar(WriteJson(Value::Map{{"name", "civic"}, {"upgrade", upgrade}, {"display", "Car=civic"}}));
    Storage::User().CalculateUserLevel();
  }
  static constexpr int fullUpgrade = 10'000;
  // Does nothing with the answer, for tests that look just at how HoldUpdates delays the header.
  const delegateLoaded ignoreAnswer{this, [](Row<DServerCall>, int) {}};

  // ---- what the header shows
  std::string ShownCash() const { return cashBar->object->FindDescendant("Amount")->Get<TextLabel>()->Text(); }
  float MoneyPosition() const { return cashBar->rect.Position().x; }  // pixels
  // A bar that is switched off counts as fully transparent, whatever the alpha of its group, so
  // that a fade can be followed down to 0.
  float LevelAlpha() const { return powerBar->object->IsSwitchedOn() ? powerBar->object->Get<CanvasGroup>()->Alpha() : 0; }

  // The bars are looked up while the fixture is built. This works because the base class, which
  // provides root, is constructed before these members.
  Ref<UI::HeaderCurrencyBar> cashBar = root->FindDescendant("Cash")->Get<UI::HeaderCurrencyBar>();
  Ref<UI::HeaderCurrencyBar> goldBar = root->FindDescendant("Gold")->Get<UI::HeaderCurrencyBar>();
  Ref<UI::PowerBar> powerBar = root->Get<UI::PowerBar>(Scope::Descendants);
  static constexpr int framesUntilCoinsLanded = 300;  // more than any shower of coins takes
};

}  // namespace

// ---- visible parts

TEST_F(HeaderTest, MoneySlidesAsideWhileTheOtherPartsFade) {
  // The limits rule out jumps: 272 pixels in steps below 60 take at least five frames, and a full
  // fade in steps below .3 at least four. The animation must also end within the 30 frames, since
  // the final values are checked right afterwards.
  const auto expectSmoothAnimation = [&] {
    for (int frame = 0; frame < 30; ++frame) {
      const float lastPosition = MoneyPosition();
      const float lastAlpha = LevelAlpha();
      world::Frames();
      EXPECT_LT(std::abs(MoneyPosition() - lastPosition), 60) << "the money jumps in frame " << frame;
      EXPECT_LT(std::abs(LevelAlpha() - lastAlpha), .3f) << "the level doesn't fade in frame " << frame;
    }
  };
  ResizeScreen(landscapeScreen);
  Header::SetInfoPanelVisible(true);
  world::Play(.5);
  const float positionBesideButtons = MoneyPosition();
  constexpr float buttonsWidth = 272;  // pixels, as defined in Header.json

  Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = true});
  expectSmoothAnimation();
  // Once the buttons are hidden, the money moves into their place, to the right by their full
  // width.
  EXPECT_NEAR(MoneyPosition(), positionBesideButtons + buttonsWidth, 1);
  EXPECT_EQ(LevelAlpha(), 0);

  Header::SetInfoPanelVisible(true);
  expectSmoothAnimation();
  EXPECT_NEAR(MoneyPosition(), positionBesideButtons, 1);
  EXPECT_EQ(LevelAlpha(), 1);
}

TEST_F(HeaderTest, MoneyIsPlacedWithoutAnimationWhenTheDeviceRotates) {
  const Subscription onRotation = ResponsiveOrientationTrigger::OnChanged.Add(
      [](bool isPortrait) { Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = !isPortrait}); });  // as the events tab does
  // Landscape comes twice, so that the device is rotated in both directions.
  for (const Vector2& size : {landscapeScreen, portraitScreen, landscapeScreen}) {
    ResizeScreen(size);
    world::Frames(3);
    const float position = MoneyPosition();
    world::Play(.5);
    // The position after three frames must already be the final one. If the money were sliding, it
    // would still be on its way at the first reading and differ half a second later.
    EXPECT_EQ(MoneyPosition(), position) << "on a screen with a width of " << size.x;
  }
}

// ---- money

// In the following tests, the profile has no cash at first.

TEST_F(HeaderTest, MoneyWaitsForItsCoins) {
  // Changes just the bar, while the profile stays at 0. Without the hold, UpdateMoney would make
  // the bar count down to 0 within the 1.5 seconds, as in the next test.
  cashBar->UpdateImmediately(5000);
  Header::BeginHold();
  Header::UpdateMoney();
  world::Play(1.5);
  EXPECT_EQ(ShownCash(), "5,000");
  // The coin adds to the amount on display and not to the profile's: 5,000 + 250 = 5,250.
  cashBar->IncrementValueBounce(250);
  EXPECT_EQ(ShownCash(), "5,250");
}

TEST_F(HeaderTest, VisibleMoneyIsCounted) {
  Header::SetInfoPanelVisible(true);
  cashBar->UpdateImmediately(5000);
  Header::UpdateMoney();
  world::Play(.3);
  // After .3 seconds the count from 5,000 down to 0 is under way, so neither end may be shown. A
  // second later it must be finished.
  EXPECT_THAT(ShownCash(), testing::AllOf(testing::Ne("0"), testing::Ne("5,000")));
  world::Play(1);
  EXPECT_EQ(ShownCash(), "0");
}

TEST_F(HeaderTest, HiddenMoneyChangesAtOnce) {
  Header::SetInfoPanelVisible(false);
  cashBar->UpdateImmediately(5000);
  Header::UpdateMoney();
  // No frame passes between the update and this check, so a bar that counted down would still show
  // an amount above 0.
  EXPECT_EQ(ShownCash(), "0");
}

TEST_F(HeaderTest, WinningsAreHeldBackUntilThePlayerSeesThem) {
  using enum Header::Until;
  // The defaults describe a successful call whose winnings stay hidden after the answer. A case
  // names only what differs from that.
  struct Case {
    const char* name;
    Header::Until until;
    int error = ErrorCode::SUCCESS;
    bool isUpdatedWithAnswer = false;
  };
  const Case cases[] = {
      {.name = "nothing to wait for", .until = Answered, .isUpdatedWithAnswer = true},
      {.name = "winnings without coins", .until = CoinsLanded, .isUpdatedWithAnswer = true},
      {.name = "a case that is still closed", .until = CaseOpened},
      {.name = "a failed call", .until = CaseOpened, .error = ErrorCode::UNKNOWN_ERROR, .isUpdatedWithAnswer = true},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(test.name);
    // The hold starts with this call, before any answer. The returned delegate takes the place of
    // the server's callback and decides, by the error and by what is awaited, whether the hold
    // ends. The closed case leaves the updates held, and nothing here releases them before the
    // failed call begins; its answer must do so, as there is no case to open.
    const delegateLoaded answer = Header::HoldUpdates(test.until, ignoreAnswer);
    EXPECT_FALSE(Header::AllowAnimatedCurrencyUpdate()) << "before the answer";
    answer(nullptr, test.error);
    EXPECT_EQ(Header::AllowAnimatedCurrencyUpdate(), test.isUpdatedWithAnswer);
  }
}

TEST_F(HeaderTest, WonMoneyGrowsWithEachCoin) {
  // The shower starts inside the handler, which prolongs the hold: with no coins in the air, the
  // same answer would release the updates, as for the winnings without coins above.
  const delegateLoaded onAnswer(this, [](Row<DServerCall>, int) { Header::CurrencyShower(eCurrencyType::Cash, 500, {}); });
  const delegateLoaded answer = Header::HoldUpdates(Header::Until::CoinsLanded, onAnswer);
  // From here on the profile holds the full 500, though the header must approach it coin by coin.
  SetAmount(Data_Common::CurrencyRewards().Cash(), 500);
  answer(nullptr, ErrorCode::SUCCESS);
  EXPECT_FALSE(Header::AllowAnimatedCurrencyUpdate()) << "while the coins fly";

  // The set keeps equal amounts once. A jump straight from 0 to 500 would leave two entries, while
  // the check demands at least six.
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
  // The gold falls from 100 to 20. Waiting for a case to be opened holds back what is won, but not
  // the 80 that were spent.
  EXPECT_EQ(goldBar->Amount(), 20);
}

// ---- the player's level

TEST_F(HeaderTest, TheLevelBarStartsAtItsLevelsFirstPoint) {
  OwnCivic(fullUpgrade);
  powerBar->UpdatePower(Transition::Instant);
  // The car brings 1,900 points. The third level goes from 1,000 points to 2,000.
  EXPECT_EQ(powerBar->object->FindDescendant("Points")->Get<TextLabel>()->Text(), "900/1,000");
  const float fillWidth = RectOf(*powerBar->object->FindDescendant("Fill")).Width();
  // 1,900 points are 900 of the 1,000 between the level's ends, which fills .9 of the track. A bar
  // that started at zero points would be filled to 1,900 / 2,000 = .95, which the tolerance of .01
  // rejects.
  EXPECT_NEAR(fillWidth / RectOf(*powerBar->object->FindDescendant("Track")).Width(), .9f, .01f);
}

namespace {

// Compares the bar before, during and after a shower of points. The upgrade is 10,000 / 20 = 500
// on the scale of OwnCivic.
struct UpgradePoints : HeaderTest {
  // An upgrade that brings 100 points
  static constexpr int upgrade = fullUpgrade / 20;
  static constexpr int points = 100;

  // Lets the points fly to the level bar, and returns the highest number that the bar shows meanwhile.
  int MaxPointsDuringShower() {
    // The maximum is tracked, and not just the final number, because a bar that goes too far for a
    // moment and then corrects itself would otherwise go unnoticed.
    Header::CurrencyShower(eCurrencyType::Power, points, {});
    int maxPoints = 0;
    for (int frame = 0; frame < framesUntilCoinsLanded; ++frame) {
      world::Frames();
      maxPoints = std::max(maxPoints, powerBar->CurrentPoints());
    }
    return maxPoints;
  }
};

}  // namespace

TEST_F(UpgradePoints, AreAddedWhenTheirCoinsArrive) {
  OwnCivic(0);
  powerBar->UpdatePower(Transition::Instant);
  const int pointsBefore = powerBar->CurrentPoints();
  // The profile gains the points before the answer comes. Although the answer ends the hold, the
  // bar must keep its old number until the shower brings the points.
  const delegateLoaded answer = Header::HoldUpdates(Header::Until::Answered, ignoreAnswer);
  OwnCivic(upgrade);
  answer(nullptr, ErrorCode::SUCCESS);
  EXPECT_EQ(powerBar->CurrentPoints(), pointsBefore) << "the points are added before their coins arrive";
  EXPECT_EQ(MaxPointsDuringShower(), pointsBefore + points);
  EXPECT_EQ(powerBar->CurrentPoints(), pointsBefore + points);
}

TEST_F(UpgradePoints, AreNotAddedAgainIfTheBarShowsThemAlready) {
  OwnCivic(upgrade);
  powerBar->UpdatePower(Transition::Instant);
  const int pointsBefore = powerBar->CurrentPoints();
  // The bar has taken the upgrade's 100 points from the profile already. If the shower added its
  // own 100, the bar would show pointsBefore + 100 at some time.
  EXPECT_EQ(MaxPointsDuringShower(), pointsBefore);
  EXPECT_EQ(powerBar->CurrentPoints(), pointsBefore);
}

TEST_F(HeaderTest, ANewLevelIsShownOnceItsPointsHaveArrived) {
  Go(UIScreenType::Home);
  UserData& user = Storage::User();
  user.TutorialData().ForceSetAllTutorialProgressComplete();
  SetAmount(Data_Common::CurrencyRewards().Level(), 2);
  user.SetBonusUpgradePoints(5000);  // enough for the next level
  user.CalculateUserLevel();

  // The 100 points are merely what flies to the bar. The new level comes from the 5,000 bonus
  // points, which the profile holds already.
  Header::CurrencyShower(eCurrencyType::Power, 100, {});
  world::Play(.5);
  // The points are still in flight after half a second, so the home screen must not have given way
  // to the rewards yet.
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
}
