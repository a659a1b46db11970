// The server calls of the buttons that upgrade and repair a car, and how the player sees their results.
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/services/AdsManager.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/profile/Player.h"
#include "tests/toolkit/framework/PopupsOnly.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageRushPopup.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/garage/StatBar.h"

using namespace engine;

// In the server's answers, "upgrade" is the car's level in ten-thousandths of the highest level.
struct CarCare : Player {
  // Tests that check the state after a celebration play this whole time, so it must not be shorter
  // than the longest celebration in the garage.
  static constexpr double celebrationTime = 9;  // s; duration of an upgrade's celebration

  // Starts a session of a player who has completed the tutorials.
  void StartAfterTutorials(const Value& profile) {
    Start(profile);
    User().TutorialData().ForceSetAllTutorialProgressComplete();
  }
  static void Give(Row<DRewardable> item, int amount) { User().InventoryData().ParseItem(item, amount); }
  // Opens the garage with these cars, and selects the first one.
  static Ref<GarageCarPopup> OpenGarage(const std::vector<Row<DCar>>& cars) {
    // `cars` must not be empty, since its first element becomes the selection.
    GarageCarPopupSettings settings;
    settings.GarageViewData.CarList = cars;
    settings.GarageViewData.SelectedCar = cars[0];
    const Ref<GarageCarPopup> garage = GarageCarPopup::Open(settings);
    world::Play(2);
    return garage;
  }
  static void Press(Component& parent, const char* button) {
    // The button must exist below `parent`, as the result of the search is used unchecked. The
    // second that follows gives popups time to open or close before the caller looks for them.
    parent.object->FindDescendant(button)->Get<KovraButton>()->Press();
    world::Play(1);
  }
  // The tests also use the result as a condition: it is null while no popup of this type is open.
  static Ref<UIPopupBase> OpenPopup(UIPopupType type) { return UIPopupManager::Instance()->GetPopupInstance(type); }
};

// The player's garage with a civic, which can be upgraded, and a damaged escort.
struct CarCareOfTwoCars : CarCare {
  // The order matters: the cars can only be fetched once the session has loaded the profile, and
  // the cards and the cash are there before the garage opens, so that it shows the civic as
  // upgradable from the start.
  CarCareOfTwoCars() {
    StartAfterTutorials(existingPlayer);
    MakePopupsOnly();
    civic = User().GarageData().GetCar("g1");
    escort = User().GarageData().GetCar("g2");
    Give(civic->DCar(), 50);  // upgrade cards
    Give(Data_Common::CurrencyRewards().Cash(), 100'000);
    garage = OpenGarage({civic->DCar(), escort->DCar()});
  }
  Ref<SceneObject> Find(const char* name) const { return garage->object->FindDescendant(name); }
  // Returns the distance in pixels from the car to the nearest card that flies to it.
  float NearestCardDistance() const {
    const Vector2 car = garage->GarageView()->CarScreenPosition(0);
    // Stays at this huge value if no card is flying, so that such a frame never counts as the
    // nearest approach when the caller takes the minimum over several frames.
    float nearest = 1e9f;
    for (auto& card : Find("CardFoldout")->Children()) {
      const bool isFlying = card->name.ends_with("(Clone)");  // a copy of the cards' template
      if (isFlying) nearest = std::min(nearest, Distance(Vector2(RectOf(*card).Position()), car));
    }
    return nearest;
  }
  std::string ShownIndex() const { return Find("ValueText")->Get<TextLabel>()->Text(); }  // "450/900": current and highest
  std::vector<float> StatBarLengths() const {
    std::vector<float> lengths;
    // The bars come in the order of the search, so two results can be compared index by index as
    // long as the garage has the same bars.
    for (auto& bar : garage->object->All<StatBar>(Scope::Descendants))
      lengths.push_back(RectOf(*bar->object->FindDescendant("BarValue")).Size().x);
    return lengths;
  }
  void BuyUpgrade() {
    // One of 19 equal levels is 10,000 / 19 = 526.3 ten-thousandths, hence 526. The answer has to
    // be in place before the purchase is confirmed, because that press triggers the call.
    Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 526}})");  // the first of 19 levels
    Press(*garage, "ButtonUpgrade");
    ASSERT_TRUE(OpenPopup(UIPopupType::Garage_Purchase));
    Press(*OpenPopup(UIPopupType::Garage_Purchase), "PurchaseButton");
    // Returns as soon as the answer has changed the car, so that callers see the celebration from
    // its beginning. This relies on the civic having no upgrades before; otherwise the condition
    // would hold at once.
    EXPECT_TRUE(world::Await([&] { return civic->GetUpgradeLevel() > 0; }));
  }

  Shared<UserCarData> civic, escort;
  Ref<GarageCarPopup> garage;
};

// The player buys an upgrade, and watches the celebration until its end.
struct CelebratedUpgrade : CarCareOfTwoCars {
  // Initialized after the base class has fetched the civic, but before the constructor's body buys
  // the upgrade. An assignment after BuyUpgrade() would store the new index, and the gain would
  // come out as 0.
  const int indexBefore = civic->CurrentPerformanceIndex();

  CelebratedUpgrade() { BuyUpgrade(); }
  // Calls `watch` after each frame.
  static void Watch(const std::function<void()>& watch) {
    // The effects come and go during the celebration, so a check at its end would miss them.
    // Looking after each frame catches even a short one.
    for (double time = 0; time < celebrationTime; time += world::frameTime) {
      world::Frames();
      watch();
    }
  }
  bool IsPlateFlashing() const {
    // Being switched on isn't enough: a flash that has faded to an alpha of 0 can't be seen, and
    // doesn't count.
    const Ref<SceneObject> flash = Find("TierInfo/Flash");
    return flash->IsSwitchedOn() && flash->Get<Graphic>()->Alpha() > 0;
  }
};

TEST_F(CelebratedUpgrade, MakesTheCarAndItsNameStandOut) {
  const Ref<KovraEngine::Vehicles::Vehicle> car = garage->GarageView()->CarView()->GetCurrentVehicle();
  // A set keeps one entry per effect however many frames show it, and sorts them. The list
  // expected below must therefore be in alphabetical order, and a new effect has to be inserted at
  // its sorted place.
  std::set<std::string> seenEffects;
  Watch([&] {
    if (IsPlateFlashing()) seenEffects.insert("flash of the plate");
    if (Find("CarParticles")->IsActive()) seenEffects.insert("sparks");
    if (RectOf(*Find("ModelText")).LocalScale().x > 1.02f) seenEffects.insert("growing name");
    if (car->object->Transform()->LocalScale().y > 1.01f) seenEffects.insert("growing car");
    if (car->PaintMaterial->GetFloat("_InvincibleGlow") > .5f) seenEffects.insert("glowing car");
  });
  EXPECT_THAT(seenEffects, testing::ElementsAre("flash of the plate", "glowing car", "growing car", "growing name", "sparks"));
}

TEST_F(CelebratedUpgrade, MakesTheCardsFlyToTheCar) {
  // If no card ever flies, this value remains and the test fails, just as it does if the cards
  // stay too far away.
  float nearest = 1e9f;
  Watch([&] { nearest = std::min(nearest, NearestCardDistance()); });
  EXPECT_LT(nearest, 150);
}

TEST_F(CelebratedUpgrade, ShowsTheGain) {
  const Ref<SceneObject> label = Find("TierGainText");
  std::string shownGain;
  Watch([&] {
    // Text is only read while the label is visible, and later texts replace earlier ones. So a
    // label that counts up is judged by its last value: from an index of 450 to 468, that is
    // "+18". If the label never appears, the empty text fails the comparison.
    if (label->IsActive()) shownGain = label->Get<TextLabel>()->Text();
  });
  EXPECT_EQ(shownGain, "+" + std::to_string(civic->CurrentPerformanceIndex() - indexBefore));
}

TEST_F(CelebratedUpgrade, EndsWithoutTraces) {
  world::Play(celebrationTime);
  EXPECT_FALSE(IsPlateFlashing());
  EXPECT_FALSE(Find("LevelUpSkipButton")->IsActive());
}

TEST_F(CarCareOfTwoCars, AnUpgradeUpdatesTheShownStats) {
  const std::vector<float> barsBefore = StatBarLengths();
  BuyUpgrade();
  world::Play(celebrationTime);
  EXPECT_FALSE(OpenPopup(UIPopupType::Garage_Purchase));
  const std::vector<float> bars = StatBarLengths();
  // Has to stop the test on failure, since the loop below uses the same index for both lists.
  ASSERT_EQ(bars.size(), barsBefore.size());
  for (size_t i = 0; i < bars.size(); ++i) EXPECT_GT(bars[i], barsBefore[i]) << "bar " << i;
  // The expected maximum is computed from the car's own upgrade data, so the test doesn't depend
  // on the numbers in the sheets.
  const int highestIndex = civic->UpgradeData()->CalculatePI(civic->UpgradeData()->maxUpgradeLevel);
  EXPECT_TRUE(ShownIndex().starts_with(std::to_string(civic->CurrentPerformanceIndex()))) << ShownIndex();
  EXPECT_THAT(ShownIndex(), testing::HasSubstr("/" + std::to_string(highestIndex)));
}

TEST_F(CarCareOfTwoCars, ARepairIsCelebrated) {
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}})");
  Press(*garage, "ScrollArrowRight");
  // The garage opens with the civic selected, so the arrow has to lead to the escort first.
  // Stopping here keeps the test from pressing the repair button of the wrong car.
  ASSERT_EQ(garage->SelectedCar(), escort->DCar());
  Press(*garage, "RepairInfo");
  ASSERT_TRUE(OpenPopup(UIPopupType::Garage_Rush));
  Press(*OpenPopup(UIPopupType::Garage_Rush), "BtnRush");
  EXPECT_TRUE(world::Await([&] { return escort->Damage() == 0; }));
  bool isEffectSeen = false;
  for (int frame = 0; frame < 100; ++frame) {
    world::Frames();
    // The effect may end within these frames, so one sighting is remembered instead of checking
    // the last frame.
    isEffectSeen |= Find("RepairedFx")->IsActive();
  }
  EXPECT_TRUE(isEffectSeen);
  EXPECT_FALSE(OpenPopup(UIPopupType::Garage_Rush));
}

// The player has just bought the car's last upgrade, which is being celebrated.
struct LastUpgrade : CarCare {
  Ref<SceneObject> upgradeButton, skipButton;

  LastUpgrade() {
    Value profile = ReadJson(existingPlayer);
    profile.EditMap()["items"].Set("c_Level", 30);  // above the last level, so that no level-up is celebrated as well
    StartAfterTutorials(profile);
    MakePopupsOnly();
    const auto civic = User().GarageData().GetCar("g1");
    Give(Data_Common::CurrencyRewards().Cash(), 10'000'000);
    Give(civic->DCar(), 5000);  // upgrade cards
    // Puts the car at 9000 of 10,000 without a purchase. The answer set below then takes it to
    // 10,000, the highest level, which makes the next purchase the last one. This must precede
    // OpenGarage, so that the garage opens with this level.
    civic->ParseServerCarData(ReadJson(R"({"name": "civic", "upgrade": 9000})"));
    Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 10000}})");

    const Ref<GarageCarPopup> garage = OpenGarage({civic->DCar()});
    upgradeButton = garage->object->FindDescendant("ButtonUpgrade");
    skipButton = garage->object->FindDescendant("LevelUpSkipButton");
    Press(*garage, "ButtonUpgrade");
    Press(*UIPopupManager::Instance()->CurrentPopup(), "PurchaseButton");
    // The skip button is only active during the celebration, so the tests of this fixture start in
    // the middle of it.
    EXPECT_TRUE(world::Await([&] { return skipButton->IsActive(); }));
    EXPECT_TRUE(upgradeButton->IsActive()) << "the button stays visible while its cards fly away";
  }
};

TEST_F(LastUpgrade, HidesTheButtonAfterTheCelebration) {
  world::Play(celebrationTime);
  EXPECT_FALSE(upgradeButton->IsActive());
  EXPECT_FALSE(skipButton->IsActive());
}

TEST_F(LastUpgrade, HidesTheButtonWhenTheCelebrationIsSkipped) {
  // No frame is played after the press: skipping has to hide both buttons immediately, not in a
  // later update.
  skipButton->Get<KovraButton>()->Press();
  EXPECT_FALSE(upgradeButton->IsActive());
  EXPECT_FALSE(skipButton->IsActive());
}

struct CarCareWithAdverts : CarCare {
  // Adverts are only shown to players who have consented to them.
  void AllowAdverts() {
    // Has to be set before the consent is given, since AwaitSuccess waits for the server's answer
    // to that call.
    Answer("profileSetGDPRSettings", R"({"gdprSettings": {"consentedToTerms": 1}})");
    AwaitSuccess([&](auto answer) {
      User().SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, answer);
    });
  }
  // Opens the damaged car's repair, and watches an advert or closes the popup.
  void OfferAdvert(GarageCarPopup& garage, bool watchesAdvert) {
    Press(garage, "RepairInfo");
    const Ref<UIPopupBase> popup = OpenPopup(UIPopupType::Garage_Rush);
    ASSERT_TRUE(popup);
    popup->object->FindDescendant(watchesAdvert ? "BtnWatchAd" : "CloseButton")->Get<KovraButton>()->Press();
    world::Play(7);  // the advert takes a few seconds
    // The reference turns null when the popup is destroyed, which also covers a closing animation
    // that outlasts the time played above.
    EXPECT_TRUE(world::Await([&] { return !popup; }));
    world::Play(1);
  }
};

TEST_F(CarCareWithAdverts, AnAdvertShortensARepair) {
  StartAfterTutorials(existingPlayer);
  AllowAdverts();
  MakePopupsOnly();
  AdsManager::Init();
  const auto escort = User().GarageData().GetCar("g2");
  const Ref<GarageCarPopup> garage = OpenGarage({escort->DCar()});
  // Measures the bar that the player sees rather than the car's data, so the test also notices a
  // garage that isn't refreshed.
  const auto shownCondition = [&] {  // 0 to 1
    return RectOf(*garage->object->FindDescendant("RepairInfo")->FindDescendant("BarFill")).AnchorMax().x;
  };
  const float conditionBefore = shownCondition();
  Answer("carSpeedupRepair", R"({"carDetails": {"name": "escort", "damage": 30, "next": 1800000100, "changeInterval": 300}})");
  // The answer is already waiting at this point, so an unchanged bar shows that closing the popup
  // doesn't shorten the repair.
  OfferAdvert(*garage, /*watchesAdvert=*/false);
  EXPECT_NEAR(shownCondition(), conditionBefore, .01f);
  OfferAdvert(*garage, /*watchesAdvert=*/true);
  // The bar shows the condition, the opposite of the damage: 30 percent damage leaves 1 - 30 / 100
  // = .7.
  EXPECT_NEAR(shownCondition(), .7f, .01f);
  EXPECT_EQ(Sent("carSpeedupRepair")["carID"].ToText(), "g2");
}

TEST_F(CarCare, TheFirstRepairsAreFree) {
  // Not StartAfterTutorials, which would complete the tutorial that keeps repairs free.
  Start(existingPlayer);
  User().TutorialData().SetTutorialProgress(Tutorial::VersusRace2, 1);  // repairs are free until this tutorial is complete
  MakePopupsOnly();
  const auto escort = User().GarageData().GetCar("g2");
  int answers = 0;
  GarageRushPopup::ShowRushRepairPopup(escort, Then([&](Ref<UIPopupBase>) { ++answers; }));
  world::Play(1);
  // Checked before the conversation is closed, because closing it is what lets the repair go on to
  // the server.
  EXPECT_TRUE(Sent("carRepairNow").IsNone()) << "a conversation comes before the repair";
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}})");
  UIPopupManager::Instance()->GetPopupInstance<UI::Popups::ConversationPopup>(UIPopupType::Conversation)->ClosePopup();
  // Counting the answers instead of setting a flag means that a callback that comes twice at once
  // isn't taken for a single one.
  EXPECT_TRUE(world::Await([&] { return answers == 1; }));
  EXPECT_EQ(escort->Damage(), 0);
  EXPECT_EQ(Sent("carRepairNow")["items"]["c_Cash"].AsInt(), 0);
}
