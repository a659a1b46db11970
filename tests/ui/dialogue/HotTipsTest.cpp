/*
 * Tests which tips are chosen for a race, in what order tips come up, and how the carousel shows
 * them. The HotTips fixture holds what the search for conditional tips reads: a car, the player's
 * statistics and a race. It sets them to a plain starting point, so a test changes what it is
 * about and compares the ids found, including their order. TipsCarousel builds on this fixture and
 * passes the same three objects to the real widget.
 */
#include <set>
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/ui/HotTips.h"
#include "game/profile/UserGarageData.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "ui/dialogue/HotTipScrollItem.h"
#include "ui/dialogue/HotTipsCarousel.h"

using namespace engine;
using testing::ElementsAre, testing::IsEmpty;
using Type = DHotTip::eHotTipType;

namespace {

// A race without a special goal, which the player drives in a muscle car.
struct HotTips : Interface {
  HotTips() {
    const Ref<SceneObject> object = SceneObject::Create("Player");
    object->SetActive(false);  // only the car's data is needed
    car = object->Add<KovraEngine::DriftCar>();
    Drive("gtx");
    // Enough boosting to keep the tip about boosting away, which a test gets by lowering the time
    // to 1.5.
    SetBoostTime(5);

    // Changes to rows end with the test, since each test reads the data sheets again.
    race->raceMode = DRace::eRaceMode::RaceAI;
    // The row comes from a story mission, whose own goals would otherwise bring their tips into
    // the results.
    race->requiredTakedowns = 0;
    race->requiredAirTime = 0;
    race->timeLimit = 0;
  }
  void Drive(const std::string& model) {
    // Replaces the whole ghost, so a test can change cars between two searches.
    car->ghost = MakeShared<DGhost>(/*id=*/0, "Player", DGhost::Descriptor("Car=" + model), /*pi=*/500);
  }
  void SetBoostTime(float seconds) { stats.SetStat(Data_Gameplay::StatsTracking().BoostTime(), seconds); }
  std::vector<std::string> ConditionalTips() const {  // their ids
    // Keeps the order of the search, since ElementsAre compares positions as well as ids.
    std::vector<std::string> ids;
    for (const Row<DHotTip> tip : HotTipFinder::FindConditionalHotTips(car, stats, race)) ids.push_back(tip->id);
    return ids;
  }

  Ref<KovraEngine::DriftCar> car;
  StatsTrackingManager stats;
  // Set before the constructor's body runs, which then edits the row through this handle.
  Row<DRace> race = Data_Missions::StoryMissions().Item(0)->race.Get();
};

}  // namespace

// ---- tips for a race

TEST_F(HotTips, SuitTheGoalOfTheRace) {
  EXPECT_THAT(ConditionalTips(), ElementsAre("regular_race"));
  // Two goals at once: each brings its own tip, and together they displace the tip for a regular
  // race.
  race->requiredAirTime = 10;
  race->timeLimit = 60;
  EXPECT_THAT(ConditionalTips(), ElementsAre("airtime_defeat", "timeTrial_defeat"));
}

TEST_F(HotTips, RecommendBoostingToThoseWhoHardlyDoIt) {
  // The tip about boosting is added after the race's tip and doesn't replace it.
  SetBoostTime(1.5f);
  EXPECT_THAT(ConditionalTips(), ElementsAre("regular_race", "no_boost_used"));
}

TEST_F(HotTips, RecommendMuscleCarsForTakedownsToThoseWhoHaveAChoice) {
  race->requiredTakedowns = 3;
  EXPECT_THAT(ConditionalTips(), ElementsAre("takedown_with_muscle"));  // a tip for players who already drive a muscle car
  Drive("civic");
  EXPECT_THAT(ConditionalTips(), ElementsAre("takedown_without_muscle"));
  // With a car set by the race, advice to choose another car would be pointless, so neither
  // takedown tip may appear.
  race->carOverride = "Car=civic";
  EXPECT_THAT(ConditionalTips(), IsEmpty());  // the race lends this car
}

TEST_F(HotTips, RecommendOnlyAnUpgradeIfThePlayersCarCanHaveOne) {
  Drive("civic");
  // Puts the car into the garage. Driving a civic alone isn't enough for the upgrade tip; the
  // player must own one.
  Storage::User().GarageData().ParseCar("own civic", ReadJson(R"({"name": "civic"})"));
  EXPECT_THAT(ConditionalTips(), ElementsAre("your_car_is_ready_for_upgrade"));
  race->carOverride = "Car=civic";
  EXPECT_THAT(ConditionalTips(), ElementsAre("regular_race")) << "the tip is about the player's own car, though the race lends one";
}

// ---- random tips, and their order

TEST_F(HotTips, AreDrawnWithoutRepetitionFromTheGivenCharacters) {
  // Asks for a large number, to give repetitions every chance to appear.
  const auto tips = HotTipFinder::FindRandomHotTipsOfType(Type::General, /*amount=*/100, {"Char_Vorlan"});
  std::set<std::string> ids;
  for (const Row<DHotTip> tip : tips) {
    ids.insert(tip->id);
    EXPECT_EQ(tip->character->id, "Char_Vorlan");
  }
  // Guards the other checks: with an empty result, the loop would check nothing and both sizes
  // would be 0.
  EXPECT_FALSE(ids.empty());
  // The set drops duplicates. Tips a, b, a would give 2 ids against 3 tips.
  EXPECT_EQ(ids.size(), tips.size());
}

TEST_F(HotTips, StartWithTheLeastRecentlySeen) {
  const HotTipFinder::Tips tips{Data_UI::HotTips().regular_race(), Data_UI::HotTips().no_boost_used()};
  // Neither tip has been seen at first, so the first in the list wins. Marking it makes index 1
  // the longest unseen, marking that one leads back to 0, and so on.
  for (const int expectedIndex : {0, 1, 0, 1}) {
    EXPECT_EQ(HotTipFinder::LongestUnseen(tips), expectedIndex);
    HotTipFinder::MarkAsSeen(tips[size_t(expectedIndex)]);
  }
}

// ---- the carousel

namespace {

struct TipsCarousel : HotTips {
  // Created after the constructor of HotTips has run, so car, statistics and race are ready when a
  // test passes them on.
  Ref<UI::HotTipsCarousel> carousel = Create<UI::HotTipsCarousel>("dialogue/HotTips");

  // Includes cards that are outside the visible part of the carousel, unlike ShownCard.
  size_t CountCards() const { return carousel->object->All<UI::HotTipScrollItem>(Scope::Descendants).size(); }
  Ref<SceneObject> Dots() const { return carousel->object->FindDescendant("Dots"); }
  std::string ShownCard() const { return Shown(carousel->object); }
};

}  // namespace

TEST_F(TipsCarousel, ShowsOneTipWhileLoading) {
  carousel->InitLoadingScreen();
  world::Play(.5);
  EXPECT_EQ(CountCards(), 1u);
  // With a single card there is nothing to swipe to, so the dots stay hidden.
  EXPECT_FALSE(Dots()->IsActive());
}

TEST_F(TipsCarousel, AddsTwoGeneralTipsAfterARace) {
  carousel->InitPostRace(car, stats, race);
  world::Play(.5);
  // The fixture's race has one conditional tip, and two general ones make 3.
  EXPECT_EQ(CountCards(), 3u);
  EXPECT_TRUE(Dots()->IsActive());
  EXPECT_EQ(ShownCard(),
      "person/Wrenna | Hot tip black | “Make sure to boost and be on the lookout for shortcuts!” | crest/Halvick | Wrenna yellow | "
      "Street Racer");
}

TEST_F(TipsCarousel, CanBeSwiped) {
  carousel->InitPostRace(car, stats, race);
  world::Play(.5);
  const std::string firstCard = ShownCard();
  // The dots are compared as an image because their change isn't visible in any text.
  const ScreenSnapshot firstDots = TakeSnapshot(Dots());
  DragFromMiddle({-300, 0}, /*frames=*/10);
  // The drag leaves the finger down. Lifting it lets the carousel settle on a card during the
  // following second.
  Input::TouchUp(0);
  world::Play(1);
  EXPECT_NE(ShownCard(), firstCard);
  // An empty string would mean that the two snapshots are equal.
  EXPECT_NE(TakeSnapshot(Dots()).DifferencesFrom(firstDots), "");
}
