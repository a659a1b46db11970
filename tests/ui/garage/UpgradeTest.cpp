/*
 * Takes the garage popup through an upgrade, from the offer over the purchase to the end of the
 * animation, and checks prices, levels, power and the tutorial on the way. Most of the purchase
 * tests win a car, open it, note what is shown, buy, and compare. Buy returns while the animation
 * still runs, so that a test can choose how it ends: by waiting, skipping, selecting another car
 * or closing the popup. UpgradeAnimation compares the popup after such an ending with a newly
 * opened one.
 */
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/garage/Garages.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/PerformanceIndexInfo.h"
#include "ui/garage/StatBar.h"
#include "ui/home/Header.h"
#include "ui/home/HeaderBars.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;
using namespace world;

namespace {

struct Upgrade : Garages {
  // Buys the next level of the selected car, and returns once its animation plays.
  void Buy(GarageCarPopup& garage) {
    // The ASSERT macros need a function without a result, and leave just this function: if a
    // purchase fails here, the calling test still goes on.
    TapOn(garage, "ButtonUpgrade");
    ASSERT_TRUE(PurchasePopup());
    TapOn(*PurchasePopup(), "PurchaseButton");
    ASSERT_TRUE(Await([&] { return IsShown(garage, "LevelUpSkipButton"); }));
  }

  static void SkipAnimation(GarageCarPopup& garage) { Press(garage, "LevelUpSkipButton"); }

  static std::string LevelOnButton(GarageCarPopup& garage) { return TextOf(garage, "ButtonUpgrade/LevelText"); }

  // Returns true if a finger points at something, or a character speaks: ConversationPopup shows both.
  static bool IsTutorialShown() { return UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Conversation); }

  // Creates the header, and returns its bar for the player's power.
  Ref<UI::PowerBar> CreatePowerBar() {
    // The search includes inactive objects, so it finds the bar even if the header has it switched
    // off.
    return Create<UI::Header>("widgets/Header")->object->Get<UI::PowerBar>(Scope::Descendants, Inactive::Include);
  }

  static void SetTutorialStep(int step) {
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::Upgrade, step, {.forceIfLess = true});
  }
};

}  // namespace

// ---- the offer

TEST_F(Upgrade, AnOfferShowsGainsAndPrice) {
  Storage::User().CalculateUserLevel();  // as the game does after each change of the player's cars
  SetCards("challenger1970", 500);
  const auto offer = OfferUpgrade("challenger1970");
  const std::vector<std::string> expectedTexts{
      "611",    // performance index
      "+11",    // its gain
      "+3.0%",  // the gain of a stat
      "500/5",  // cards: owned and required
      "1,500",  // price in cash
      "Upgrade",
  };
  // The order and any further texts of the offer don't matter here, in contrast to ElementsAre.
  EXPECT_THAT(Texts(offer->object), testing::IsSupersetOf(expectedTexts));
}

TEST_F(Upgrade, AnOfferLeadsToTheStoreIfCardsAreMissing) {
  // The test hands out no cards, while this upgrade needs five.
  const auto offer = OfferUpgrade("challenger1970");
  EXPECT_TRUE(IsShown(*offer, "ShopCallToAction"));
  EXPECT_FALSE(IsShown(*offer, "PurchaseButton"));
}

TEST_F(Upgrade, AnOfferShowsHowManyCardsAreMissing) {
  constexpr int requiredCards = 5;
  for (const auto& [missing, text] : {std::pair(2, "You need 2 cards to upgrade"), {1, "You need 1 card to upgrade"}}) {
    // Leaves the player with 5 - 2 = 3 cards in the first round and 5 - 1 = 4 in the second, which
    // covers the plural and the singular of the text.
    SetCards("challenger1970", requiredCards - missing);
    const auto offer = OfferUpgrade("challenger1970");
    Play(1);
    TapOn(*offer, "Missing");
    EXPECT_THAT(Texts(root), testing::Contains(text));
    Close(*offer);
  }
}

TEST_F(Upgrade, CarsOnLoanDoNotAddToThePlayersPower) {
  // Both cars get the same cards and go through the same steps, so that the loan accounts for the
  // difference in what the offer shows.
  for (const auto& [car, isOnLoan] : {std::pair("challenger1970", false), {"nemesis", true}}) {
    SetCards(car, 500);
    const auto offer = OfferUpgrade(car);
    Play(1);
    EXPECT_EQ(IsShown(*offer, "PowerContainer"), !isOnLoan) << car;
    Close(*offer);
  }
}

TEST_F(Upgrade, GainsAreWrittenInThePlayersLanguage) {
  DCopy::SetLanguage(DCopy::Language());  // the first call only stores the system's language, as at the game's first start
  DCopy::SetLanguage(DCopy::eLanguage::de);
  const auto offer = OfferUpgrade("challenger1970");
  for (const Ref<StatBar>& bar : offer->object->All<StatBar>(Scope::Descendants)) {
    const std::string gain = TextOf(*bar, "LabelStatIncrease");
    // German has a decimal comma, so a gain like +3.0% must be written with a comma and without a
    // full stop.
    EXPECT_THAT(gain, testing::HasSubstr(","));
    EXPECT_THAT(gain, testing::Not(testing::HasSubstr(".")));
  }
}

// The upgrade button stays visible while the last upgrade is celebrated. It must not offer a further upgrade.
TEST_F(Upgrade, NothingIsOfferedBeyondTheLastLevel) {
  AddCar("civic", {.upgrade = lastLevel * 9 / 10});
  const auto garage = OpenCar("civic");
  // The popup was opened while a level was still left, and isn't opened again. Its button
  // therefore outlives the change to the last level.
  AddCar("civic", {.upgrade = lastLevel});
  // Without a visible button, the tap would do nothing and the last check would pass for the wrong
  // reason.
  ASSERT_TRUE(IsShown(*garage, "ButtonUpgrade"));
  TapOn(*garage, "ButtonUpgrade");
  EXPECT_FALSE(PurchasePopup());
}

// ---- the purchase

TEST_F(Upgrade, CanMakeACarStrongEnoughForTheRace) {
  WinCar("focus");
  const Row<DRace> race = Data_Gameplay::VersusRaces().Item(0);
  constexpr int levelAfterUpgrade = 1;  // from 0
  // The race demands exactly the index of level 1. The car is thus too weak at level 0, and a
  // single upgrade is just enough.
  race->requiredPI = DUpgradeData::GetUpgradeData(Car("focus"))->CalculatePI(levelAfterUpgrade);
  const auto garage = OpenCar("focus", {.allowRace = true, .race = race});
  ASSERT_TRUE(IsShown(*garage, "ButtonRacePILock"));
  EXPECT_TRUE(IsShown(*garage, "ButtonCustomizeSmall"));
  EXPECT_FALSE(IsShown(*garage, "ButtonCustomizeLarge")) << "there are two buttons to customise the car";

  TapOn(*garage, "ButtonUpgrade");
  TapOn(*PurchasePopup(), "PurchaseButton");
  EXPECT_TRUE(Await([&] { return !IsShown(*garage, "ButtonRacePILock"); }));
}

TEST_F(Upgrade, CostsWhatTheOfferSays) {
  WinCar("focus");
  const auto garage = OpenCar("focus");
  TapOn(*garage, "ButtonUpgrade");
  // The offer names the level that the upgrade leads to, 1, and not the present level 0.
  EXPECT_EQ(TextOf(*PurchasePopup(), "LevelText"), UICopy::Garage_LevelX()->Vars(1));
  // The price and the cash are read before the tap, since the purchase changes the cash and can
  // close the popup.
  const std::string price = TextOf(*PurchasePopup(), "PurchasePriceText");
  const int cashBefore = Storage::User().Cash();
  TapOn(*PurchasePopup(), "PurchaseButton");
  EXPECT_TRUE(Await([&] { return Storage::User().Cash() < cashBefore; }));
  // The price is known as text, so the amount paid is formatted the same way before they are
  // compared: 1500 becomes "1,500".
  EXPECT_EQ(StringHelpers::FormatValueCommas(cashBefore - Storage::User().Cash()), price);
}

// ---- the animation after the purchase

TEST_F(Upgrade, TheOldLevelFadesOutBeforeTheNewOneAppears) {
  WinCar("focus");
  const auto garage = OpenCar("focus");
  const std::string oldLevel = LevelOnButton(*garage);
  Buy(*garage);
  // Stops in the very frame in which the text changes. In that frame the label must be almost
  // transparent, or the player would see the number switch. The limit of 600 frames ends the loop
  // if the level stays the same.
  for (int frame = 0; frame < 600 && LevelOnButton(*garage) == oldLevel; ++frame) Frames();
  EXPECT_NE(LevelOnButton(*garage), oldLevel);
  EXPECT_LT(garage->object->FindDescendant("ButtonUpgrade/LevelText")->Get<TextLabel>()->Multiplier().a, .1f);
}

TEST_F(Upgrade, SkippingTheAnimationShowsTheNewLevelAtOnce) {
  WinCar("focus");
  const auto garage = OpenCar("focus");
  const std::string oldLevel = LevelOnButton(*garage);
  Buy(*garage);
  // The purchase is complete by now, but the button keeps the old level until the animation
  // replaces it.
  EXPECT_EQ(LevelOnButton(*garage), oldLevel);
  SkipAnimation(*garage);
  // Just two frames pass, so a level that waited for the rest of the animation would fail the
  // check.
  Frames(2);
  EXPECT_NE(LevelOnButton(*garage), oldLevel);
}

namespace {

// However the animation of an upgrade ends, the popup must then look the same as when it is opened again.
struct UpgradeAnimation : Upgrade {
  // Returns while the animation is still playing. The check before the purchase makes sure that a
  // gain seen later comes from this upgrade.
  Ref<GarageCarPopup> BuyUpgrade() {
    WinCar("focus");
    const Ref<GarageCarPopup> garage = OpenCar("focus");
    EXPECT_FALSE(IsShown(*garage, "TierGainContainer")) << "a gain is shown before the upgrade";
    Buy(*garage);
    return garage;
  }

  static std::string PerformanceIndex(GarageCarPopup& garage) {
    return garage.object->FindDescendant("TierInfo")->Get<PerformanceIndexInfo>()->GetPIValue();
  }

  void ExpectNothingLeftBehind(GarageCarPopup& garage) {
    // The index and the snapshot must be taken before the popup is closed, because the reference
    // to it mustn't be used after that.
    const std::string indexAfterAnimation = PerformanceIndex(garage);
    ScreenSnapshot afterAnimation = TakeSnapshot(garage.object);
    // The sparks have burnt out, but the snapshot counts them as visible.
    std::erase_if(afterAnimation.parts, [](auto& part) { return part.first.find("Sparks") != part.first.npos; });
    Close(garage);
    const Ref<GarageCarPopup> reopened = OpenCar("focus");
    // The new popup needs time to finish opening, or its own opening animation would show up as a
    // difference.
    Play(3);
    EXPECT_EQ(afterAnimation.DifferencesFrom(TakeSnapshot(reopened->object)), "");
    EXPECT_EQ(indexAfterAnimation, PerformanceIndex(*reopened));
  }
};

}  // namespace

TEST_F(UpgradeAnimation, LeavesNothingBehind) {
  const auto garage = BuyUpgrade();
  Play(12);  // longer than the animation
  ExpectNothingLeftBehind(*garage);
}

TEST_F(UpgradeAnimation, LeavesNothingBehindIfItIsSkipped) {
  const auto garage = BuyUpgrade();
  SkipAnimation(*garage);
  Play(3);
  ExpectNothingLeftBehind(*garage);
}

TEST_F(UpgradeAnimation, LeavesNothingBehindAfterAVisitToTheWorkshop) {
  const auto garage = BuyUpgrade();
  // The tap comes while the animation is still playing, so the visit interrupts it.
  TapOn(*garage, "ButtonCustomizeLarge");
  Play(3);
  garage->GarageView()->CustomizeView()->GoBack();
  Play(3);
  ExpectNothingLeftBehind(*garage);
}

TEST_F(Upgrade, SelectingAnotherCarEndsTheAnimation) {
  WinCar("focus");
  const auto garage = OpenCar("focus", {.cars = {"focus", "challenger1970"}});
  Buy(*garage);
  Press(*garage, "ScrollArrowRight");
  Play(3);
  // These parts belong to the first car's animation and must not linger over the second car.
  for (const char* part : {"LevelUpSkipButton", "TierGainContainer", "CardFoldout"}) EXPECT_FALSE(IsShown(*garage, part)) << part;
}

// An upgrade raises the player's power, which the header shows.
TEST_F(Upgrade, PowerIsAddedEvenIfThePopupClosesEarly) {
  const Ref<UI::PowerBar> powerBar = CreatePowerBar();
  WinCar("focus");
  // Brings the bar up to date with the car that was just won. Otherwise the car's own points could
  // be mistaken for those of the upgrade.
  UI::Header::UpdatePowerImmediately();
  const int powerBefore = powerBar->CurrentPoints();
  const auto garage = OpenCar("focus");
  Buy(*garage);
  EXPECT_EQ(powerBar->CurrentPoints(), powerBefore) << "the power is added before its coins arrive";

  // The popup goes away before the coins have arrived, so the points must be added without them.
  UIPopupManager::CloseAllActivePopups();
  Play(1);
  // The sum must match exactly, so points that are added twice, once on closing and once by the
  // coins, fail as well.
  EXPECT_EQ(powerBar->CurrentPoints(), powerBefore + Data_Upgrades::Settings().Globals()->pointsPerUpgradeLevel);
}

// ---- the tutorial

TEST_F(Upgrade, TheTutorialLeadsToTheRace) {
  WinCar("focus");
  const auto garage = OpenCar("focus", {.cars = {"focus", "challenger1970"}, .allowRace = true});
  SetTutorialStep(UpgradeStep::BuyUpgrade);
  TapOn(*garage, "ButtonUpgrade");
  // The tutorial places the button that it points at below its conversation popup. The button is
  // therefore searched in the whole scene, recognised by that ancestor, and tapped by its position
  // on the screen.
  const Ref<SceneObject> purchaseButton = SceneObject::Find("PurchaseButton");
  EXPECT_TRUE(purchaseButton->Get<UI::Popups::ConversationPopup>(Scope::Ancestors)) << "no finger points at the button";
  TapOn(RectOf(*purchaseButton));
  Play(1);
  ASSERT_TRUE(Await([] { return Storage::User().TutorialData().IsTutorialCompleted(Tutorial::Upgrade); }));

  // The popup was opened with two cars, so this arrow would select the challenger1970 if it
  // weren't blocked. The finger appears only after the celebration, and until then the player has
  // to stay with this car.
  TapOn(*garage, "ScrollArrowRight");
  EXPECT_EQ(garage->SelectedCar()->id, "focus") << "the player can leave before the finger appears";
  EXPECT_FALSE(IsTutorialShown());
  Play(6.5);  // until the celebration has ended
  EXPECT_TRUE(IsTutorialShown()) << "no finger points at the race button";
}

// The player closed the game right after buying the tutorial's upgrade. The cards are spent, so no step of the tutorial is left.
TEST_F(Upgrade, TheTutorialEndsIfItsUpgradeWasMade) {
  SetTutorialStep(UpgradeStep::HasBoughtUpgrade);
  const auto garage = OpenCar("challenger1970");
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialCompleted(Tutorial::Upgrade));
  // The garage is still the topmost popup, so no conversation has opened over it.
  EXPECT_EQ(popups->CurrentPopup(), garage);
}

TEST_F(Upgrade, TheTutorialHighlightsThePlayersPower) {  // upgrades raise the power
  const Ref<UI::PowerBar> powerBar = CreatePowerBar();
  // The highlight gives the bar a Canvas of its own and removes it afterwards, so the presence of
  // a Canvas tells whether the bar is highlighted.
  const auto isAboveTheDarkBackground = [&] { return bool(powerBar->object->Get<Canvas>()); };
  SetTutorialStep(UpgradeStep::BuyUpgrade);
  OpenCar("challenger1970");
  Play(1);
  // Closing the popup of the first line brings up the second. The bar must stay highlighted
  // through both, and lose the highlight after the last.
  for (int line = 0; line < 2; ++line) {
    const auto conversation = popups->GetPopupInstance(UIPopupType::Conversation);
    ASSERT_TRUE(conversation) << "line " << line;
    EXPECT_TRUE(isAboveTheDarkBackground()) << "line " << line;
    Close(*conversation);
  }
  EXPECT_FALSE(isAboveTheDarkBackground());
}
