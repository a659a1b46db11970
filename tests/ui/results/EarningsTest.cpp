// The earnings on the results screen.
#include "engine/interface/Controls.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/profile/UserData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/takedowns/TakedownScores.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/results/Results.h"

using namespace engine;
using KovraEngine::DriftCar;

namespace {

TEST_F(Results, AWinShowsItsEarningsRowByRow) {
  race->firstWinCash = {500};
  Storage::User().ProgressData().wasLastRaceFirstWin = true;
  Finish({.isWon = true});
  EXPECT_EQ(module->EarnedCashTotal(), 120 + 500);
  world::Play(1);
  EXPECT_THAT(Texts(), testing::Not(testing::HasSubstr("Close Call")));
  world::Play(3);
  EXPECT_EQ(Shown(module->object),
      "Victory yellow | Position | 01/06 | icon/check green | Your time | 01:00.00 green | Results | "
      "01 black | face/1 | YOU black | <b>JOHN COOPER WORKS</b> Mini black | 01:00.00 black | "
      "02 | face/1 | Rival1 | <b>JOHN COOPER WORKS</b> Mini | 01:01.00 | "
      "03 | face/1 | Rival2 | <b>JOHN COOPER WORKS</b> Mini | 01:02.00 | "
      "04 | face/1 | Rival3 | <b>JOHN COOPER WORKS</b> Mini | 01:03.00 | "  // the list shows four of six
      "Earnings | Drift | 10.0s | icon/cash | 100 | Close Call | x2 | icon/cash | 20 | Victory | icon/cash | 500 | "
      "Total yellow | icon/cash | 620 yellow | Continue black");
}

TEST_F(Results, TellWhenOnlyPartOfAValueEarnsCash) {
  stats.SetStat(Data_Gameplay::StatsTracking().Destruction(), 325);
  Finish({.isWon = true});
  world::Play(4);
  EXPECT_THAT(Shown(module->object), testing::HasSubstr("Destruction | +325 (max. +300) | icon/cash | 300"));
}

TEST_F(Results, ATouchSkipsToTheEndAndSoDoesReturn) {
  for (const bool byTouch : {true, false}) {
    SCOPED_TRACE(byTouch);
    Finish({.isWon = true});
    world::Play(.2);
    if (byTouch) Tap({100, 100});
    else PressReturn();
    world::Play(byTouch ? .5 : 0);
    EXPECT_THAT(Texts(), testing::AllOf(testing::HasSubstr("Close Call"), testing::HasSubstr("120")));
    EXPECT_TRUE(module->object->FindDescendant("ButtonContinue")->Get<KovraButton>()->IsInteractable());
  }
}

TEST_F(Results, ADistanceRaceAlsoPaysForCheckpoints) {
  FinishDistanceRun(3);
  EXPECT_EQ(module->EarnedCashTotal(), 120 + 100 + 150 + 150);
}

TEST_F(Results, ShowWhetherEarningsAreScrolledOutOfSight) {
  for (const auto& [checkpoints, touchedAfter] : {std::pair(1, 1.), {40, 1.}, {40, .2}}) {  // s; while the rows appear, or before
    SCOPED_TRACE(checkpoints);
    FinishDistanceRun(checkpoints);
    world::Play(touchedAfter);
    Tap({100, 100});  // skips the animation
    world::Play(1);
    const Ref<SceneObject> arrow = module->object->FindDescendant("MoreAbove");
    EXPECT_EQ(arrow->IsActive(), checkpoints > 1);
    module->object->FindDescendant("EarningsList")->Get<ScrollView>()->SetNormalizedPosition({0, 1});
    world::Frames(2);
    EXPECT_FALSE(arrow->IsActive());
    module->object->Parent()->Destroy();
  }
}

TEST_F(Results, TheLastEarningsStayVisibleInLandscape) {
  FinishDistanceRun(10);
  world::Play(6);
  const Ref<SceneObject> arrow = module->object->FindDescendant("MoreAbove");
  EXPECT_FALSE(arrow->IsActive()) << "all rows fit in portrait";
  Screen::SetDeviceSize(1920, 1080);
  world::Play(1);
  EXPECT_TRUE(arrow->IsActive());
  const auto edges = [](RectTransform& rect) {
    return std::pair(rect.ToScreen()(rect.Rect().min).y, rect.ToScreen()(rect.Rect().max).y);
  };
  const float top = edges(RectOf(*module->object->FindDescendant("EarningsList"))).second;
  for (auto& row : module->object->All<EarningRow>(Scope::Descendants))
    if (const auto [bottomEdge, head] = edges(row->rect); bottomEdge < top) {
      EXPECT_LE(head, top + 1) << "no row is cut off";
    }
}

TEST_F(Results, ATakedownRacePaysForStylesAndStreaks) {
  const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
  Storage::User().ProgressData().AddEventInfo(MakeShared<ChainEventInfo>(event));
  static DRace run;
  run.carOverride = "Car=mini";
  run.raceMode = DRace::eRaceMode::Takedown;
  run.isEndless = true;
  run.gameMode = event;
  race = &run;
  race->SetAsCurrentRace(1);
  LevelGoalCheck::SetGoalParams(race);
  const Ref<DriftCar> player = Finisher("Player", 0), rival = Finisher("Target", 1);
  player->IsPlayer = true;
  rival->object->Add<KovraEngine::TakedownOpponentData>()->TargetType = TakedownTargetType::Standard;
  LevelGoalCheck::EndlessTakedownScores = MakeShared<TakedownScores>();
  LevelGoalCheck::EndlessTakedownScores->RecordTakedown({.SourceCar = player,
      .TargetCar = rival,
      .TakedownStyles = {{Data_Gameplay::Takedowns().Item(0), 100, 50}},
      .StreakCount = 1,
      .StreakCash = 30,
      .StreakPoints = 20});
  LevelGoalCheck::EndlessTakedownScores->RecordTakedown(
      {.SourceCar = player, .TargetCar = rival, .StreakCount = 2, .StreakCash = 45, .StreakPoints = 25});
  Finish({.isWon = true});
  EXPECT_EQ(module->EarnedCashTotal(), 120 + 50 + 30 + 45);
  world::Play(7);
  EXPECT_EQ(Shown(module->object),
      "Finish | Takedowns | 0 | Points | 45 | icon/flag | 0/0 | case/custom | "
      "Earnings | Drift | 10.0s | icon/cash | 100 | Close Call | x2 | icon/cash | 20 | "
      "target/brakmor | Death from above <color=#2bacff>X1</color> | 100 | icon/cash | 50 | takedown/dfa | "
      "Combo | 45 | icon/cash | 75 | takedown/combo | Total yellow | icon/cash | 245 yellow | Continue black");
}

TEST_F(Results, ARejectedScoreListsNoEarnings) {
  StartDailyRun(Data_Gameplay::Challenges().Daily_Distance());
  for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterCheckpoint();
  using Reason = ENUM_ServerInvalidationReason;
  for (const Reason refused : {Reason::None, Reason::UnhandledError}) {
    LevelGoalCheck::Invalidate(refused);
    Finish({});
    world::Play(7);
    const auto rows = module->object->All<EarningRowDistance>(Scope::Descendants);
    EXPECT_EQ(rows.size(), refused == Reason::None ? 2u : 0u);
    for (auto& row : rows)
      EXPECT_THAT(Shown(row->object), testing::MatchesRegex("Checkpoints . 0[12] . Cap reached . icon/flag"))
          << "the daily cash limit has been reached";
  }
}

TEST_F(Results, WriteUnitsInThePlayersLanguage) {
  DCopy::SetLanguage(DCopy::eLanguage::ja);
  EXPECT_EQ(EarningRow::GetTranslationForValue("2.0s"), "2.0秒");
  EXPECT_EQ(EarningRow::GetTranslationForValue(""), "");
  EXPECT_EQ(EarningRow::GetTranslationForValue("12 mi"), "12 mi");
}

}  // namespace
