// The lessons about the first takedown and the first rampage.
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/tutorials/TutorialTankerTakedown.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/LessonHud.h"
#include "ui/hud/markers/HUDFloatingInfoOpponents.h"

using namespace engine;
using namespace world;

// Lessons about takedowns slow the race down until the player closes them.
struct TakedownLessons : LessonHud {
  RaceBench bench;
  Ref<KovraEngine::DriftCar> target;
  UserTutorialData& tutorials = Storage::User().TutorialData();

  // Only the road and the cars are set up here. The derived fixtures begin the race themselves,
  // because each needs its own rules and progress.
  TakedownLessons() {
    bench.AddRoad(1500);
    bench.AddPlayer("gtx");
    target = bench.AddRival("skylineR34", {0, 0, 60});
  }
  // No collision takes place: the event alone tells the HUD about the damage, so a test decides
  // exactly when a hit happens.
  void HitTarget() const {
    SendHudEvent(HUD_EVENT_TYPE::playerInflictedDamage, DamageInflictedEvent{.damageValue = 10, .TargetCar = target});
  }
  // Expects the lesson to be open within 1.5 s of its trigger, with the race slowed down. On
  // return the text is gone and the clock is back at full speed, so a following lesson can be
  // checked in the same way.
  void ExpectAndCloseLesson(Row<DConvoData> lesson) {
    bench.Run(1.5f);
    EXPECT_EQ(ConversationText(), lesson->Body());
    EXPECT_LT(Clock::scale, .5f);
    PressNextButton();
    bench.Run(1);
    EXPECT_EQ(ConversationText(), "");
    EXPECT_EQ(Clock::scale, 1);
  }
};

// The third race of the training, in which the player takes down a tanker.
struct TankerLessons : TakedownLessons {
  TankerLessons() {
    Make<KovraEngine::Tutorials::TutorialTankerTakedown>();
    Begin(*DTraining::Training()->races.at(2));
    AnnounceStart();
    // The rival was placed before the race began, so its appearance is announced by hand.
    SendHudEvent(HUD_EVENT_TYPE::racerSpawned, target);
    // Two races won make the race with index 2, begun above, the next one.
    constexpr int racesWon = 2;
    tutorials.SetTutorialProgress(Tutorial::Training, racesWon, {.forceIfLess = true});
  }
};

TEST_F(TankerLessons, MarkTheTankerUntilTheFirstHit) {
  const auto panel = hud->object->Get<UI::HUDFloatingInfoTakedownOpponentTutorial>(Scope::Descendants);
  const Ref<SceneObject> marker = panel->object->FindDescendant("tutorialTargetImage");
  EXPECT_TRUE(marker->IsActive());
  HitTarget();
  EXPECT_FALSE(marker->IsActive());
}

TEST_F(TankerLessons, ExplainTheFirstHit) {
  HitTarget();
  // No frame has run since the hit, so pausing must be refused from the moment of the hit and not
  // just once the lesson is visible.
  EXPECT_FALSE(bench.race->togglePause()) << "the race pauses while a lesson is about to open";
  ExpectAndCloseLesson(Data_UI::TutorialPopup().Tutorial_Takedown_Takner2());
  EXPECT_TRUE(bench.race->togglePause());
}

// An endless takedown race, in which hits fill the fury meter. The full meter starts a rampage.
struct RampageLessons : TakedownLessons {
  DRace rules;

  RampageLessons() {
    tutorials.SetTutorialComplete(Tutorial::Training);
    tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, EndlessTakedownStep::ReturnToEvents, {.forceIfLess = true});
    SetEndlessTakedown(rules);
    // Far longer than the few seconds these tests run, so the time doesn't run out during a
    // lesson.
    rules.timeLimit = 60;
    Begin(rules);
    AnnounceStart();
  }
  // The meter has a Canvas of its own only while it is lifted above the popup, so the presence of
  // the component is the answer.
  bool IsMeterOnTop() { return bool(Find("FuryMode")->Get<Canvas>()); }  // above the popup's dark background
};

TEST_F(RampageLessons, ShowTheFuryMeterAboveTheirBackground) {
  HitTarget();
  EXPECT_TRUE(IsMeterOnTop());
  ExpectAndCloseLesson(Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Rampage1());
  EXPECT_FALSE(IsMeterOnTop());
}

TEST_F(RampageLessons, ExplainMeterAndRampageOnce) {
  HitTarget();
  ExpectAndCloseLesson(Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Rampage1());
  SendHudEvent(HUD_EVENT_TYPE::furyModeStarted);
  ExpectAndCloseLesson(Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Rampage2());

  // Repeats both triggers in the same race. The earlier lessons are closed by now, so any text
  // would belong to a new one.
  HitTarget();
  SendHudEvent(HUD_EVENT_TYPE::furyModeStarted);
  bench.Run(1);
  EXPECT_EQ(ConversationText(), "") << "a lesson is repeated";
}
