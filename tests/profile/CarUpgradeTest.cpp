// The button that upgrades a car, and the celebration that follows.
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/profile/CarCare.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/garage/StatBar.h"

using namespace engine;

static constexpr double celebrationTime = 9;  // s; duration of the celebration

// ---- the first upgrade

struct CarUpgrade : CarCareOfTwoCars {
  // Queues the server's answer before the purchase, since pressing PurchaseButton makes the game
  // send carUpgrade. Returns as soon as the civic's level has risen, when the celebration may
  // still be running, so callers either play celebrationTime or watch the frames that follow.
  void BuyUpgrade() {
    Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 526}})");  // the first of 19 levels
    Press(*garage, "ButtonUpgrade");
    // A failed ASSERT leaves only this function, not the test that called it. Having it in a void
    // function also lets the constructor of CelebratedUpgrade use it, as ASSERT can't stand
    // directly in a constructor.
    ASSERT_TRUE(OpenPopup(UIPopupType::Garage_Purchase));
    Press(*OpenPopup(UIPopupType::Garage_Purchase), "PurchaseButton");
    EXPECT_TRUE(world::Await([&] { return civic->GetUpgradeLevel() > 0; }));
  }
  std::string ShownIndex() const { return Find("ValueText")->Get<TextLabel>()->Text(); }  // "450/900": current and highest
  // Measures the filled part of each bar, not the whole bar. The lengths come in the order of the
  // search, so index i stands for the same bar in two calls as long as the popup keeps its
  // objects.
  std::vector<float> StatBarLengths() const {
    std::vector<float> lengths;
    for (auto& bar : garage->object->All<StatBar>(Scope::Descendants))
      lengths.push_back(RectOf(*bar->object->FindDescendant("BarValue")).Size().x);
    return lengths;
  }
};

TEST_F(CarUpgrade, IncreasesTheBarsOfAllStats) {
  const std::vector<float> barsBefore = StatBarLengths();
  BuyUpgrade();
  // Measuring after the full celebration makes the result independent of the moment at which the
  // bars grow.
  world::Play(celebrationTime);
  EXPECT_FALSE(OpenPopup(UIPopupType::Garage_Purchase));
  const std::vector<float> bars = StatBarLengths();
  // Must stop the test on a mismatch, because the loop reads barsBefore with the indices of bars.
  ASSERT_EQ(bars.size(), barsBefore.size());
  for (size_t i = 0; i < bars.size(); ++i) EXPECT_GT(bars[i], barsBefore[i]) << "bar " << i;
}

TEST_F(CarUpgrade, UpdatesTheShownPerformanceIndex) {
  BuyUpgrade();
  world::Play(celebrationTime);
  // The highest index is calculated for the last level, whatever level the civic has now. With a
  // current index of 450 and a highest of 900, the label must start with "450" and contain "/900".
  const int highestIndex = civic->UpgradeData()->CalculatePI(civic->UpgradeData()->maxUpgradeLevel);
  EXPECT_TRUE(ShownIndex().starts_with(std::to_string(civic->CurrentPerformanceIndex()))) << ShownIndex();
  EXPECT_THAT(ShownIndex(), testing::HasSubstr("/" + std::to_string(highestIndex)));
}

// ---- its celebration

// The player has bought an upgrade, and watches the celebration until its end.
struct CelebratedUpgrade : CarUpgrade {
  // Initialized after the base class has opened the garage but before the constructor's body buys
  // the upgrade, so it holds the old index. Assigned after BuyUpgrade, it would equal the new
  // index and the expected gain would be "+0".
  const int indexBefore = civic->CurrentPerformanceIndex();

  CelebratedUpgrade() { BuyUpgrade(); }
  // Calls `watch` after each frame.
  static void Watch(const std::function<void()>& watch) {
    // Advances the game in single steps instead of one long Play, because the effects are
    // temporary and would be gone at the end. The frame comes first, so `watch` sees its result.
    for (double time = 0; time < celebrationTime; time += world::frameTime) {
      world::Frames();
      watch();
    }
  }
  bool IsPlateFlashing() const {
    const Ref<SceneObject> flash = Find("TierInfo/Flash");
    // A plate that is switched on but fully transparent doesn't count as flashing.
    return flash->IsSwitchedOn() && flash->Get<Graphic>()->Alpha() > 0;
  }
  // Returns the distance in pixels from the car to the nearest card that flies to it.
  float NearestCardDistance() const {
    const Vector2 car = garage->GarageView()->CarScreenPosition(0);
    // Stays infinite while no card is flying. Such frames don't affect a minimum over many frames,
    // and a celebration without flying cards can't pass as a close approach.
    float nearest = std::numeric_limits<float>::infinity();
    for (auto& card : Find("CardFoldout")->Children()) {
      const bool isFlying = card->name.ends_with("(Clone)");  // a copy of the cards' template
      if (isFlying) nearest = std::min(nearest, Distance(Vector2(RectOf(*card).Position()), car));
    }
    return nearest;
  }
};

TEST_F(CelebratedUpgrade, MakesTheCarAndItsNameStandOut) {
  const Ref<KovraEngine::Vehicles::Vehicle> car = garage->GarageView()->CarView()->GetCurrentVehicle();
  // Collects each effect once, however many frames show it and in whatever order they start.
  std::set<std::string> seenEffects;
  Watch([&] {
    if (IsPlateFlashing()) seenEffects.insert("flash of the plate");
    if (Find("CarParticles")->IsActive()) seenEffects.insert("sparks");
    // The limits slightly above 1, here and for the car, keep rounding errors from counting as
    // growth.
    if (RectOf(*Find("ModelText")).LocalScale().x > 1.02f) seenEffects.insert("growing name");
    if (car->object->Transform()->LocalScale().y > 1.01f) seenEffects.insert("growing car");
    if (car->PaintMaterial->GetFloat("_InvincibleGlow") > .5f) seenEffects.insert("glowing car");
  });
  // A std::set is sorted, so the expected names are in alphabetical order, not in the order of the
  // celebration. A new effect has to be inserted at its alphabetical place.
  EXPECT_THAT(seenEffects, testing::ElementsAre("flash of the plate", "glowing car", "growing car", "growing name", "sparks"));
}

TEST_F(CelebratedUpgrade, MakesTheCardsFlyToTheCar) {
  constexpr float closeToCar = 150;  // pixels
  float nearest = std::numeric_limits<float>::infinity();
  // Keeps the closest approach of all frames. If the distances are 400, 90 and then infinity
  // because the cards are gone, the result is 90, which is below the limit of 150.
  Watch([&] { nearest = std::min(nearest, NearestCardDistance()); });
  EXPECT_LT(nearest, closeToCar);
}

TEST_F(CelebratedUpgrade, ShowsTheGain) {
  const Ref<SceneObject> label = Find("TierGainText");
  std::string shownGain;
  Watch([&] {
    // Reads the text only while the label is visible, and keeps the last one. A label that counts
    // up is thus judged by its final number, and one that never appears leaves the string empty,
    // which fails the comparison.
    if (label->IsActive()) shownGain = label->Get<TextLabel>()->Text();
  });
  // An index that rises from 450 to 470, for example, has to be shown as "+20".
  EXPECT_EQ(shownGain, "+" + std::to_string(civic->CurrentPerformanceIndex() - indexBefore));
}

TEST_F(CelebratedUpgrade, EndsWithoutTraces) {
  world::Play(celebrationTime);
  EXPECT_FALSE(IsPlateFlashing());
  EXPECT_FALSE(Find("LevelUpSkipButton")->IsActive());
}

// ---- the last upgrade

// The player has just bought the car's last upgrade, which is being celebrated.
struct LastUpgrade : CarCare {
  // The garage popup is a local variable of the constructor, so the two buttons that the tests
  // need are kept here.
  Ref<SceneObject> upgradeButton;
  Ref<SceneObject> skipButton;

  LastUpgrade() {
    Value profile = ReadJson(existingPlayer);
    profile.EditMap()["items"].Set("c_Level", 30);  // above the last level, so that no level-up is celebrated as well
    StartAfterTutorials(profile);
    MakePopupsOnly();
    const auto civic = User().GarageData().GetCar("g1");
    GiveCash(10'000'000);
    Give(civic->DCar(), 5000);  // upgrade cards
    // Leaves the civic below the 10000 that the server answers to the purchase, so that there is
    // still one upgrade to buy. This happens before the garage opens, so the popup starts with
    // this state.
    civic->ParseServerCarData(ReadJson(R"({"name": "civic", "upgrade": 9000})"));
    Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 10000}})");

    const Ref<GarageCarPopup> garage = OpenGarage({civic->DCar()});
    upgradeButton = garage->object->FindDescendant("ButtonUpgrade");
    skipButton = garage->object->FindDescendant("LevelUpSkipButton");
    Press(*garage, "ButtonUpgrade");
    Press(*UIPopupManager::Instance()->CurrentPopup(), "PurchaseButton");
    // The skip button marks the start of the celebration. The tests begin from here, with the
    // celebration still running.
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
  skipButton->Get<KovraButton>()->Press();
  // No time passes between the press and these checks, so skipping has to hide both buttons at
  // once.
  EXPECT_FALSE(upgradeButton->IsActive());
  EXPECT_FALSE(skipButton->IsActive());
}
