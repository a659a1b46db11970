// The earnings on the results screen.
#include "engine/interface/Controls.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/takedowns/TakedownScores.h"
#include "tests/ui/results/ResultsScreen.h"

using namespace engine;
using KovraEngine::DriftCar;

namespace {

TEST_F(ResultsScreen, AWinShowsItsEarningsRowByRow) {
  race->firstWinCash = {500};
  Storage::User().ProgressData().wasLastRaceFirstWin = true;
  ShowResults({.isWon = true});
  EXPECT_EQ(module->EarnedCashTotal(), statCash + 500);
  world::Play(1);
  EXPECT_THAT(AllTexts(), testing::Not(testing::HasSubstr("Close Call")));
  world::Play(3);
  EXPECT_EQ(Shown(Part("BonusesContainer")),
      "Earnings | Drift | 10.0s | icon/cash | 100 | Close Call | x2 | icon/cash | 20 | Victory | icon/cash | 500 | "
      "Total yellow | icon/cash | 620 yellow");
}

TEST_F(ResultsScreen, AWinListsTheFirstFourDrivers) {
  ShowResults({.isWon = true, .racers = 6});
  world::Play(4);
  EXPECT_EQ(Shown(Part("Leaderboard")),
      "Results | 01 black | face/1 | YOU black | <b>JOHN COOPER WORKS</b> Mini black | 01:00.00 black | "
      "02 | face/1 | Rival1 | <b>JOHN COOPER WORKS</b> Mini | 01:01.00 | "
      "03 | face/1 | Rival2 | <b>JOHN COOPER WORKS</b> Mini | 01:02.00 | "
      "04 | face/1 | Rival3 | <b>JOHN COOPER WORKS</b> Mini | 01:03.00");
  EXPECT_THAT(Shown(module->object),
      testing::StartsWith("Victory yellow | Position | 01/06 | icon/check green | Your time | 01:00.00 green | Results"));
}

TEST_F(ResultsScreen, TellWhenOnlyPartOfAValueEarnsCash) {
  stats.SetStat(Data_Gameplay::StatsTracking().Destruction(), 325);
  ShowResults({.isWon = true});
  world::Play(4);
  EXPECT_THAT(Shown(module->object), testing::HasSubstr("Destruction | +325 (max. +300) | icon/cash | 300"));
}

TEST_F(ResultsScreen, ATouchOrReturnSkipsToTheEnd) {
  for (const bool usesKey : {false, true}) {
    SCOPED_TRACE(usesKey ? "Return" : "touch");
    ShowResults({.isWon = true});
    world::Play(.2);
    if (usesKey) PressReturn();
    else Tap({100, 100});
    world::Play(.5);
    EXPECT_THAT(AllTexts(), testing::AllOf(testing::HasSubstr("Close Call"), testing::HasSubstr("120")));
    EXPECT_TRUE(Button("ButtonContinue")->IsInteractable());
    Close();
  }
}

TEST_F(ResultsScreen, ADistanceRaceAlsoPaysForCheckpoints) {
  ShowDistanceResults(/*checkpoints=*/3);
  EXPECT_EQ(module->EarnedCashTotal(), statCash + 100 + 150 + 150);
}

// ---- scrolling

TEST_F(ResultsScreen, ShowWhetherEarningsAreScrolledOutOfSight) {
  const struct {
    int checkpoints;
    double touchedAfter;  // s; the first rows appear after half a second
    bool scrolls;
  } cases[] = {
      {.checkpoints = 1, .touchedAfter = 1, .scrolls = false},
      {.checkpoints = 40, .touchedAfter = 1, .scrolls = true},
      {.checkpoints = 40, .touchedAfter = .2, .scrolls = true},
  };
  for (auto& [checkpoints, touchedAfter, scrolls] : cases) {
    SCOPED_TRACE(std::to_string(checkpoints) + " checkpoints, touched after " + std::to_string(touchedAfter) + " s");
    ShowDistanceResults(checkpoints);
    world::Play(touchedAfter);
    Tap({100, 100});  // skips the animation
    world::Play(1);
    EXPECT_EQ(Part("MoreAbove")->IsActive(), scrolls);
    Part("EarningsList")->Get<ScrollView>()->SetNormalizedPosition({0, 1});  // scrolls to the first row
    world::Frames(2);
    EXPECT_FALSE(Part("MoreAbove")->IsActive());
    Close();
  }
}

TEST_F(ResultsScreen, TheLastEarningsStayVisibleInLandscape) {
  ShowDistanceResults(/*checkpoints=*/10);
  world::Play(6);
  EXPECT_FALSE(Part("MoreAbove")->IsActive()) << "a row is hidden in portrait";
  SetPortrait(false);
  world::Play(1);
  EXPECT_TRUE(Part("MoreAbove")->IsActive());
  const float topOfList = BoxOf("EarningsList").max.y;
  for (auto& row : module->EarningRows()) {
    const Box box = BoxOnScreen(row->rect);
    const bool isScrolledOut = box.min.y >= topOfList;
    EXPECT_TRUE(isScrolledOut || box.max.y <= topOfList + 1) << "a row is cut off";
  }
}

// ---- endless races

TEST_F(ResultsScreen, ATakedownRacePaysForStylesAndStreaks) {
  DRace run;
  run.raceMode = DRace::eRaceMode::Takedown;
  run.isEndless = true;
  ChooseRace(run, StartChainEvent());
  const Ref<DriftCar> player = MakeFinisher("Player", 1), rival = MakeFinisher("Target", 2);
  player->IsPlayer = true;
  rival->object->Add<KovraEngine::TakedownOpponentData>()->TargetType = TakedownTargetType::Standard;
  const auto scores = MakeShared<TakedownScores>();
  LevelGoalCheck::EndlessTakedownScores = scores;
  constexpr int styleCash = 50, streakCash = 30, longerStreakCash = 45;
  scores->RecordTakedown({.SourceCar = player,
      .TargetCar = rival,
      .TakedownStyles = {{Data_Gameplay::Takedowns().Item(0), /*points=*/100, styleCash}},
      .StreakCount = 1,
      .StreakCash = streakCash,
      .StreakPoints = 20,
      .BasePoints = 100});
  scores->RecordTakedown(
      {.SourceCar = player, .TargetCar = rival, .StreakCount = 2, .StreakCash = longerStreakCash, .StreakPoints = 25});
  for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterTakedown();
  ShowResults({.isWon = true});
  EXPECT_EQ(module->EarnedCashTotal(), statCash + styleCash + streakCash + longerStreakCash);
  world::Play(allAnimations);
  EXPECT_EQ(Shown(module->object),
      "Finish | Takedowns | 2 | Points | 145 | icon/flag | 0/0 | case/custom | "
      "Earnings | Drift | 10.0s | icon/cash | 100 | Close Call | x2 | icon/cash | 20 | "
      "target/brakmor | Death from above <color=#2bacff>X1</color> | 100 | icon/cash | 50 | takedown/dfa | "
      "Combo | 45 | icon/cash | 75 | takedown/combo | Total yellow | icon/cash | 245 yellow | Continue black");
  Close();
}

// A daily distance race in which the player has reached two checkpoints.
struct DistanceChallenge : ResultsScreen {
  DistanceChallenge() {
    ChooseChallenge(Data_Gameplay::Challenges().Daily_Distance());
    for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterCheckpoint();
  }
};

TEST_F(DistanceChallenge, CheckpointsTellThatTheDailyCashLimitIsReached) {
  ShowResults({});
  world::Play(allAnimations);
  std::vector<std::string> checkpoints;
  for (auto& row : module->object->All<EarningRowDistance>(Scope::Descendants)) checkpoints.push_back(Shown(row->object));
  EXPECT_THAT(checkpoints,
      testing::ElementsAre("Checkpoints | 01 | Cap reached | icon/flag", "Checkpoints | 02 | Cap reached | icon/flag"));
}

TEST_F(DistanceChallenge, ARejectedScoreListsNoCheckpoints) {
  LevelGoalCheck::Invalidate(ENUM_ServerInvalidationReason::UnhandledError);
  ShowResults({});
  world::Play(allAnimations);
  EXPECT_TRUE(module->object->All<EarningRowDistance>(Scope::Descendants).empty());
}

TEST_F(ResultsScreen, UnitsAreWrittenInThePlayersLanguage) {
  DCopy::SetLanguage(DCopy::eLanguage::ja);
  EXPECT_EQ(EarningRow::GetTranslationForValue("2.0s"), "2.0秒");
  EXPECT_EQ(EarningRow::GetTranslationForValue(""), "");
  DCopy::SetLanguage(DCopy::eLanguage::ru);
  EXPECT_EQ(EarningRow::GetTranslationForValue("1.2 km"), "1.2 km") << "the distance is translated twice";
}

}  // namespace
