/*
 * Checks what the player's progress in the tutorials controls: the dialogue before a race, the
 * objectives reported to analytics, and the hints during a race. Most tests first set the progress
 * in the profile and then call the code that reads it, so that order matters. Reports are observed
 * from outside, through flags in Storage and warnings in the log. The hint test needs a race with
 * a car in it.
 */
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/profile/Profile.h"
#include "game/profile/Storage.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DTraining.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

// ---- progress in the tutorials

TEST(Tutorial, CanBeReset) {
  // Completes everything first, so that the reset has something to undo.
  Tutorials().SetAllTutorialsAsCompleted();
  EXPECT_TRUE(Tutorials().HasCompletedOldTutorial());
  Tutorials().ResetTutorialProgress();
  EXPECT_FALSE(Tutorials().HasTutorialStarted(Tutorial::Training));
  EXPECT_FALSE(Tutorials().HasCompletedTutorial());
}

TEST(Tutorial, ExplainsTheFirstRaceOfEachMode) {
  using enum Tutorial;
  auto& texts = Data_UI::TutorialPopup();
  const struct {
    Row<DRace> race;
    Tutorial tutorial;
    int step;  // the step at which the player drives the race
    Row<DConvoData> explanation;
  } firstRaces[] = {
      {
          .race = Data_Gameplay::Versus().Versus_4p()->leagues[0]->races[0],
          .tutorial = VersusRace1,
          .step = VersusStep::DriveRace,
          .explanation = texts.Tutorial_VersusInfo(),
      },
      {
          .race = Data_Gameplay::Challenges().Daily_Takedown()->races[0],
          .tutorial = EndlessTakedown,
          .step = EndlessTakedownStep::DriveRace,
          .explanation = texts.Tutorial_EndlessTakedown_Start_02(),
      },
      {
          .race = Data_Gameplay::Challenges().Daily_Distance()->races[0],
          .tutorial = DailyDistance,
          .step = DailyDistanceStep::DriveRace,
          .explanation = texts.Tutorial_DailyDistance_Start_03(),
      },
  };
  for (auto& [race, tutorial, step, explanation] : firstRaces) {
    Tutorials().SetTutorialProgress(tutorial, step, {.forceIfLess = true});
    // The dialogue follows the progress: at the driving step it is the explanation, and one step
    // later it is another one or none. EXPECT_NE accepts both.
    EXPECT_EQ(DRace::GetPreRaceConvoData(race), explanation) << race->id;
    Tutorials().SetTutorialProgress(tutorial, step + 1);
    EXPECT_NE(DRace::GetPreRaceConvoData(race), explanation) << race->id << " is explained again";
  }
}

// ---- reports to analytics

namespace {

// Checks which objectives of the tutorials FTUETracker reports to analytics.
struct TutorialObjectives : testing::Test {
  // A reported objective has a stored flag, whose name is the objective's with FTUE_ before it. A
  // flag that was never stored reads as false, so it counts as not reported.
  static bool IsReported(const char* objective) { return Storage::Get(objective, false); }
  // As a member, it captures from before the first call of a test, so tests can also check that no
  // warning has come yet.
  world::CapturedLog logged;  // has the tracker's warnings
};

}  // namespace

TEST_F(TutorialObjectives, AreReportedOnce) {
  FTUETracker::CompleteObjective("Brake");
  EXPECT_TRUE(IsReported("FTUE_Brake"));
  EXPECT_FALSE(logged.Has("has been completed!"));
  // In later races, braking is also an optional objective.
  FTUETracker::CompleteObjective("Brake", {.triggerOptionalObjective = true});
  // The flag is already true and can't show a repetition. Only the warning tells that the tracker
  // noticed the second completion.
  EXPECT_TRUE(logged.Has("'Brake' has been completed!"));
}

TEST_F(TutorialObjectives, TheFirstCaseIsAnObjectiveOfItsOwn) {
  // The player opens the first case while the second versus race is still to come.
  Tutorials().SetTutorialProgress(Tutorial::VersusRace2, VersusStep::DriveRace);
  // The progress decides the name under which this call is reported: here it sets the flag of the
  // first case and leaves the general one unset.
  FTUETracker::CompleteObjective("Case_Open");
  EXPECT_TRUE(IsReported("FTUE_Case_Open_First"));
  EXPECT_FALSE(IsReported("FTUE_Case_Open"));
}

TEST_F(TutorialObjectives, AreNotReportedAfterTheTutorial) {
  Tutorials().SetTutorialComplete(Tutorial::EndlessTakedown);  // the last tutorial
  // Boost wasn't completed earlier in this test, so its flag is missing because the tutorial is
  // over, not because of a repetition.
  FTUETracker::CompleteObjective("Boost");
  EXPECT_FALSE(IsReported("FTUE_Boost"));
}

// Set_Tobrel is the previous version of the tutorials. Players who began with it aren't reported.
TEST_F(TutorialObjectives, ThePreviousTutorialReportsNone) {
  Tutorials().SetAllTutorialsAsCompleted();
  // The name of the mission set arrives with the server's progress, so this has to be parsed
  // before the objective is completed.
  Tutorials().ParseServerTutorialProgress(engine::Value::Map{{"tutorialMissionSet", "Set_Tobrel"}, {"DailyDistance", 5}});
  FTUETracker::CompleteObjective("Steer");
  EXPECT_FALSE(IsReported("FTUE_Steer"));
  EXPECT_EQ(FTUETracker::GetFTUECompletetion(), 0);
}

TEST_F(TutorialObjectives, RacesAreObjectivesByTheirIndex) {
  const Row<DRace> race = Data_Gameplay::TrainingRaces().Training_VsWrenna();  // at index 1 of the tutorial's ftueRaces
  race->gameMode = DTraining::Training();                                      // as when the race is chosen
  // The start and the finish have separate flags, both built from index 1. A start after the
  // finish gives the warning for Race_1, the name of the finish.
  FTUETracker::StartFTUERace(race);
  EXPECT_TRUE(IsReported("FTUE_Start_Race_1"));
  FTUETracker::UpdateFTUERaceComplete(race);
  EXPECT_TRUE(IsReported("FTUE_Race_1"));
  FTUETracker::StartFTUERace(race);
  EXPECT_TRUE(logged.Has("'Race_1' has been completed!"));
}

TEST_F(TutorialObjectives, CanOnlyBeStartedUntilTheyAreCompleted) {
  FTUETracker::StartObjective("Steer");
  EXPECT_FALSE(logged.Has("Steer")) << "there should be no warning yet";
  FTUETracker::CompleteObjective("Steer");
  FTUETracker::StartObjective("Steer");
  EXPECT_TRUE(logged.Has("'Steer' has been completed!"));
}

TEST_F(TutorialObjectives, AreCountedForTheProgress) {
  FTUETracker::CompleteObjective("Steer");
  // One completed objective gives 1 / 16 = 0.0625.
  EXPECT_FLOAT_EQ(FTUETracker::GetFTUECompletetion(), 1 / 16.f) << "there are 16 objectives, not counting the end of the tutorial";
  EXPECT_FALSE(FTUETracker::IsFTUECompleted());
  FTUETracker::SetAllObjectivesComplete();
  EXPECT_TRUE(FTUETracker::IsFTUECompleted());
  EXPECT_EQ(FTUETracker::GetFTUECompletetion(), 1);
}

TEST_F(TutorialObjectives, CompletedRacesAreCountedUpToTheNumberOfRaces) {
  FTUETracker::SetFTUECompleteCount(1);
  EXPECT_EQ(FTUETracker::FTUECompleteCount(), 1);
  // 99 is cut down to 2. If it were ignored instead, the count would still be 1.
  FTUETracker::SetFTUECompleteCount(99);
  EXPECT_EQ(FTUETracker::FTUECompleteCount(), 2) << "the tutorial has two races";
}

// ---- hints during a race

TEST(Hints, AreOnlyShownOnce) {
  RaceBench bench;
  bench.AddPlayer("civic");
  bench.Run(.5f);  // until the car stands on its wheels
  const auto hints = world::Make<EngineHintManager>();
  for (const ENGINE_HINT_TYPE hint : {ENGINE_HINT_TYPE::boostReminderHint, ENGINE_HINT_TYPE::badDriverHint}) {
    // A call that returns true also shows the hint. The sequence has to be removed before the
    // second call as well: a hint that is still running could make it false, which would not prove
    // that the hint is remembered as shown.
    EXPECT_TRUE(hints->HintConditionMet(hint));
    bench.race->RemoveCurrentScriptedSequence();  // ends the hint, so that the next one can be shown
    EXPECT_FALSE(hints->HintConditionMet(hint));
  }
}
