#include "engine/interface/Pointer.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/ui/HotTips.h"
#include "game/profile/UserGarageData.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "toolkit/lists/PaginationModule.h"
#include "ui/dialogue/HotTipsCarousel.h"

using namespace engine;
using Type = DHotTip::eHotTipType;

namespace {

struct HotTips : Interface {
  HotTips() {
    const Ref<SceneObject> object = SceneObject::Create("Player");
    object->SetActive(false);
    car = object->Add<KovraEngine::DriftCar>();
    car->ghost = MakeShared<DGhost>(
        0, "Player", DGhost::Descriptor("Car=gtx"), /*performanceIndex=*/500);  // a muscle car, which some tips are for
    // Changes to rows end with the test, since each test reads the data sheets again.
    race->raceMode = DRace::eRaceMode::RaceAI;
    race->requiredTakedowns = 0;
    race->requiredAirTime = 0;
    race->timeLimit = 0;
    stats.SetStat(Data_Gameplay::StatsTracking().BoostTime(), 5);  // s; below 2, a tip recommends boosting
  }
  std::string ConditionalTips() {  // ids, each followed by a space
    std::string ids;
    for (const Row<DHotTip> tip : HotTipFinder::FindConditionalHotTips(car, stats, race)) ids += tip->id + " ";
    return ids;
  }
  Ref<KovraEngine::DriftCar> car;
  StatsTrackingManager stats;
  Row<DRace> race = Data_Missions::StoryMissions().Item(0)->race.Get();
};

}  // namespace

TEST_F(HotTips, FitTheRace) {
  EXPECT_EQ(ConditionalTips(), "regular_race ");
  race->requiredTakedowns = 3;
  stats.SetStat(Data_Gameplay::StatsTracking().BoostTime(), 1.5f);
  EXPECT_EQ(ConditionalTips(), "takedown_with_muscle no_boost_used ");
  race->requiredTakedowns = 0;
  race->requiredAirTime = 10;
  race->timeLimit = 60;
  EXPECT_EQ(ConditionalTips(), "airtime_defeat timeTrial_defeat no_boost_used ");
}

TEST_F(HotTips, DontMentionALoanCar) {
  car->ghost = MakeShared<DGhost>(0, "Player", DGhost::Descriptor("Car=civic"), 500);
  race->requiredTakedowns = 3;
  EXPECT_EQ(ConditionalTips(), "takedown_without_muscle ");
  race->carOverride = "Car=civic";  // the race lends the car
  EXPECT_EQ(ConditionalTips(), "");

  Storage::User().GarageData().ParseCar("own civic", ReadJson(R"({"name": "civic"})"));
  EXPECT_EQ(ConditionalTips(), "") << "a tip is about the player's own car, though the race lends one";
  race->carOverride = "";
  EXPECT_EQ(ConditionalTips(), "your_car_is_ready_for_upgrade ");
}

TEST_F(HotTips, AreDrawnWithoutRepetitionFromTheGivenCharacters) {
  const auto tips = HotTipFinder::FindRandomHotTipsOfType(Type::General, 100, {"Char_Vorlan"});
  std::set<std::string> ids;
  for (const Row<DHotTip> tip : tips) {
    ids.insert(tip->id);
    EXPECT_EQ(tip->character->id, "Char_Vorlan");
  }
  EXPECT_FALSE(ids.empty());
  EXPECT_EQ(ids.size(), tips.size());
  EXPECT_EQ(HotTipFinder::FindRandomHotTipsOfType(Type::Funny, 1).size(), 1u);
}

TEST_F(HotTips, StartWithTheLeastRecentlySeen) {
  race->requiredTakedowns = 3;
  stats.SetStat(Data_Gameplay::StatsTracking().BoostTime(), 0);
  const auto tips = HotTipFinder::FindConditionalHotTips(car, stats, race);
  ASSERT_EQ(tips.size(), 2u);
  for (int next : {0, 1, 0, 1}) {
    EXPECT_EQ(HotTipFinder::LongestUnseen(tips), next);
    HotTipFinder::MarkAsSeen(tips[size_t(next)]);
  }
}

TEST_F(HotTips, CanBeSwipedThroughAfterARace) {
  const auto carousel = Create<UI::HotTipsCarousel>("dialogue/HotTips");
  carousel->InitPostRace(car, stats, race);  // one tip that fits the race, and two general ones
  world::Play(.5);
  EXPECT_TRUE(carousel->object->All<PaginationModule>(Scope::Descendants)[0]->object->IsActive());
  EXPECT_EQ(carousel->object->All<UI::HotTipScrollItem>(Scope::Descendants).size(), 3u);
  const std::string first = Shown(carousel->object);
  EXPECT_EQ(first,
      "person/Wrenna | Hot tip black | “Make sure to boost and be on the lookout for shortcuts!” | crest/Halvick | Wrenna yellow | "
      "Street Racer");
  const Ref<SceneObject> dots = carousel->object->All<PaginationModule>(Scope::Descendants)[0]->object;
  const ScreenSnapshot before = TakeSnapshot(dots);
  const Vector2 middle = PointerDispatcher::CenterOf(*carousel->object);
  Input::TouchDown(0, middle);
  for (int x = 0; x < 10; ++x) {
    Input::TouchMove(0, middle - Vector2(float(x) * 30, 0));
    world::Frames();
  }
  Input::TouchUp(0);
  world::Play(1);
  EXPECT_NE(Shown(carousel->object), first);
  EXPECT_NE(TakeSnapshot(dots).DifferencesFrom(before), "");
}

TEST_F(HotTips, ASingleOneIsShownWhileLoading) {
  const auto carousel = Create<UI::HotTipsCarousel>("dialogue/HotTips");
  carousel->InitLoadingScreen();
  world::Play(.5);
  EXPECT_EQ(carousel->object->All<UI::HotTipScrollItem>(Scope::Descendants).size(), 1u);
}
