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

// The earnings are statCash, made up of 100 for drifting and 20 for close calls, and 500 for the
// first win, together 620. The total is known at once, whereas the rows appear one by one: after
// one second the close calls are still missing, and after four the list is complete.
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

// The row names the full value of 325 next to the limit of 300, and 300 is what it pays.
TEST_F(ResultsScreen, APartlyPaidValueShowsItsLimit) {
  stats.SetStat(Data_Gameplay::StatsTracking().Destruction(), 325);
  ShowResults({.isWon = true});
  world::Play(4);
  EXPECT_THAT(Shown(module->object), testing::HasSubstr("Destruction | +325 (max. +300) | icon/cash | 300"));
}

TEST_F(ResultsScreen, ATouchOrReturnSkipsToTheEnd) {
  for (const bool usesKey : {false, true}) {
    SCOPED_TRACE(usesKey ? "Return" : "touch");
    ShowResults({.isWon = true});
    // This is before the first rows, which appear after half a second. Without the skip, the .7 s
    // in total wouldn't be enough for the close calls, which are still missing after a whole
    // second in the test of the win.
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
  // The first checkpoint pays 100 and the next two 150 each, so with a statCash of 120 the total
  // is 520.
  EXPECT_EQ(module->EarnedCashTotal(), statCash + 100 + 150 + 150);
}

// ---- scrolling

TEST_F(ResultsScreen, AnArrowTellsThatEarningsAreScrolledOutOfSight) {
  const struct {
    int checkpoints;
    double touchedAfter;  // s; the first rows appear after half a second
    bool scrolls;
  } cases[] = {
      {.checkpoints = 1, .touchedAfter = 1, .scrolls = false},
      {.checkpoints = 40, .touchedAfter = 1, .scrolls = true},
      {.checkpoints = 40, .touchedAfter = .2, .scrolls = true},
  };
  // Skipping leaves the list at its last rows, so with 40 checkpoints the earlier ones lie above
  // the visible part and the arrow appears. The touch after .2 s comes before the first rows, and
  // the list still has to end up scrolled down.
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
    // A row has to lie entirely above the edge or, with a tolerance of 1, entirely below it. With
    // the edge at 500, a row from 500 to 540 is out of sight and one from 460 to 500 is visible,
    // but one from 480 to 520 is cut off and fails.
    const bool isScrolledOut = box.min.y >= topOfList;
    EXPECT_TRUE(isScrolledOut || box.max.y <= topOfList + 1) << "a row is cut off";
  }
}

// ---- endless races

// An endless takedown race with two takedowns that continue a streak. The first one has a style, too.
struct TakedownRun : ResultsScreen {
  struct Reward {
    int points, cash;
  };
  static constexpr Reward style{.points = 100, .cash = 50};
  static constexpr Reward streaks[] = {{.points = 20, .cash = 30}, {.points = 25, .cash = 45}};
  DRace run;

  TakedownRun() {
    run.raceMode = DRace::eRaceMode::Takedown;
    run.isEndless = true;
    ChooseRace(run, StartChainEvent());
    const Ref<DriftCar> player = MakeFinisher("Player", 1), rival = MakeFinisher("Target", 2);
    player->IsPlayer = true;
    rival->object->Add<KovraEngine::TakedownOpponentData>()->TargetType = TakedownTargetType::Standard;

    TakedownEvent first = Takedown(player, rival, /*streakCount=*/1, streaks[0]);
    first.TakedownStyles = {{Data_Gameplay::Takedowns().dfa(), style.points, style.cash}};
    // The base points already stand for those of the style and aren't counted on top of them: the
    // test expects 100 + 20 + 25 = 145 points.
    first.BasePoints = style.points;
    const auto scores = MakeShared<TakedownScores>();
    scores->RecordTakedown(first);
    scores->RecordTakedown(Takedown(player, rival, /*streakCount=*/2, streaks[1]));
    LevelGoalCheck::EndlessTakedownScores = scores;
    // The goal check is told of takedowns separately from the scores, so the two recorded ones are
    // registered here as well.
    for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterTakedown();
  }
  ~TakedownRun() override { Close(); }  // the results refer to the race, which is destroyed next

  // Leaves the styles and base points at their defaults, so a takedown made here has just its
  // streak unless the caller adds more.
  static TakedownEvent Takedown(Ref<DriftCar> player, Ref<DriftCar> rival, int streakCount, const Reward& streak) {
    return {.SourceCar = player,
        .TargetCar = rival,
        .StreakCount = streakCount,
        .StreakCash = streak.cash,
        .StreakPoints = streak.points};
  }
};

// The style pays 50 and the streaks 30 + 45 = 75. The streaks share one combo row with 20 + 25 =
// 45 points, while the number of takedowns and the sum of 145 points stand at the top.
TEST_F(TakedownRun, PaysForStylesAndStreaks) {
  ShowResults({.isWon = true});
  EXPECT_EQ(module->EarnedCashTotal(), statCash + style.cash + streaks[0].cash + streaks[1].cash);
  world::Play(allAnimations);
  const std::string shown = Shown(module->object);
  const int points = style.points + streaks[0].points + streaks[1].points;
  EXPECT_THAT(shown, testing::StartsWith("Finish | Takedowns | 2 | Points | " + std::to_string(points)));
  EXPECT_THAT(shown, testing::HasSubstr("Death from above <color=#2bacff>X1</color> | 100 | icon/cash | 50 | takedown/dfa"));
  EXPECT_THAT(shown, testing::HasSubstr("Combo | 45 | icon/cash | 75 | takedown/combo"));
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
  // Keeps one text per row, so the comparison also checks the number and the order of the rows.
  for (auto& row : module->object->All<EarningRowDistance>(Scope::Descendants)) checkpoints.push_back(Shown(row->object));
  EXPECT_THAT(checkpoints,
      testing::ElementsAre("Checkpoints | 01 | Cap reached | icon/flag", "Checkpoints | 02 | Cap reached | icon/flag"));
}

TEST_F(DistanceChallenge, ARejectedScoreListsNoCheckpoints) {
  // The fixture's two checkpoints have been registered, so it is the rejection that keeps their
  // rows out of the list.
  LevelGoalCheck::Invalidate(ENUM_ServerInvalidationReason::UnhandledError);
  ShowResults({});
  world::Play(allAnimations);
  EXPECT_TRUE(module->object->All<EarningRowDistance>(Scope::Descendants).empty());
}

// The unit behind a number is replaced, and an empty text stays empty. The distance already has
// its final unit, so it has to pass through unchanged.
TEST_F(ResultsScreen, UnitsAreWrittenInThePlayersLanguage) {
  DCopy::SetLanguage(DCopy::eLanguage::ja);
  EXPECT_EQ(EarningRow::GetTranslationForValue("2.0s"), "2.0秒");
  EXPECT_EQ(EarningRow::GetTranslationForValue(""), "");
  DCopy::SetLanguage(DCopy::eLanguage::ru);
  EXPECT_EQ(EarningRow::GetTranslationForValue("1.2 km"), "1.2 km") << "the distance is translated twice";
}

}  // namespace
