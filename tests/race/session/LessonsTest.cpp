// The lessons of the training, in their own levels.
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/tutorials/TutorialInGameHints.h"
#include "game/race/session/tutorials/TutorialSteeringWaypoint.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "game/race/session/tutorials/TutorialTankerTakedown.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/race/DriveToTheEnd.h"
using namespace engine;
using namespace KovraEngine;

namespace {

// Records the types and messages of all HUD events, among them those of lessons.
struct LessonEvents {
  std::vector<std::pair<HUD_EVENT_TYPE, std::string>> list;
  Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add(
      [this](const EngineHUDEvent& event) { list.emplace_back(event.eventType, event.eventMessage); });
  // Without a message, only events without a message count.
  auto Count(HUD_EVENT_TYPE type, const std::string& message = "") const {
    return std::ranges::count(list, std::pair(type, message));
  }
  bool Has(HUD_EVENT_TYPE type, const std::string& message = "") const { return Count(type, message) > 0; }
};

// The lesson in which the player learns to steer, boost, jump and brake.
struct DrivingLesson : WholeRace {
  DrivingLesson() : WholeRace({.rivals = 0}) {
    rules.level = "track_LA_RVR_IND_tutorialChopperAction";
    rules.requiredPlacement = 1;
  }
  // Starts the lesson, and returns the waypoints that it places.
  std::vector<Ref<TutorialSteeringWaypoint>> StartWithWaypoints() {
    Start();
    world::Frames(2, 1 / 60.);
    return race->Level()->object->All<TutorialSteeringWaypoint>(Scope::Descendants);
  }
};

// The lesson in which the player takes down a tanker.
struct TankerLesson : WholeRace {
  TankerLesson() : WholeRace({.rivals = 1}) {
    rules.level = "track_LA_IND_FWY_bossTakedownTutorial";
    rules.raceMode = DRace::eRaceMode::Takedown;
    rules.requiredPlacement = 0;
    rules.requiredTakedowns = 1;
    rules.timeLimit = 120;
    rules.opponents = {"LA_TDBrakmor_TankerTutorial"};
    rules.SetupOpponents();
  }
  Ref<DriftCar> Tanker() const { return race->CarManager()->GetRivalCarNonAlloc(0); }
};

}  // namespace

// The AI drives, except where the lesson waits for the player.
TEST(Lessons, TeachToSteerBoostJumpAndBrake) {
  DrivingLesson whole;
  LessonEvents events;
  whole.Start();
  const Ref<TutorialSystem> lessons = whole.race->Level()->object->Get<TutorialSystem>();
  ASSERT_TRUE(lessons);
  DriftCar& player = whole.Player();

  // steering
  ASSERT_TRUE(whole.PlayUntil([&] { return events.Has(HUD_EVENT_TYPE::tutorial_steer); }, 3));
  EXPECT_FALSE(player.allowBoost);
  world::Play(1);
  EXPECT_TRUE(lessons->hints->object->IsActive()) << "the steering hints are hidden";

  // boost
  ASSERT_TRUE(whole.PlayUntil([&] { return events.Has(HUD_EVENT_TYPE::tutorial_boost, "prompt"); }, 60));
  EXPECT_FALSE(lessons->hints->object->IsActive());
  player.SwitchToPlayerControlled();  // the AI would boost before the lesson asks for it
  world::Play(2);
  EXPECT_LT(Clock::scale, .2f);  // the race waits
  EXPECT_TRUE(player.allowBoost);
  EXPECT_FALSE(lessons->DidPassBoostTest());
  player.Handling()->TriggerBoost();
  EXPECT_TRUE(whole.PlayUntil([] { return Clock::scale > .9f; }, 2));
  player.SwitchToAiControlled();
  ASSERT_TRUE(whole.PlayUntil([&] { return lessons->DidPassBoostTest(); }, 20));

  // a jump, and then the brakes
  ASSERT_TRUE(whole.PlayUntil([&] { return events.Has(HUD_EVENT_TYPE::tutorial_brake); }, 60));
  EXPECT_EQ(events.Count(HUD_EVENT_TYPE::tutorial_boost, "complete"), 1) << "the success isn't reported once";
  EXPECT_TRUE(events.Has(HUD_EVENT_TYPE::tutorial_jump));
  EXPECT_FALSE(player.allowBoost);
  player.Handling()->ApplyManualBrakes();
  ASSERT_TRUE(whole.PlayUntil([&] { return player.allowBoost; }, 5));
  EXPECT_TRUE(whole.PlayUntil(ENGINESTATE::wonLevel));
}

TEST(Lessons, TheFirstRaceShowsNoMissionBrief) {
  for (const auto& [race, expectedBriefs] : {std::pair("Training_L2Drive", 0), {"Training_VsWrenna", 1}}) {
    Reset();
    SheetRace whole(SheetRace::Named(race));
    int briefs = 0;
    const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add(
        [&](const EngineHUDEvent& event) { briefs += event.eventType == HUD_EVENT_TYPE::showMissionBrief; });
    ASSERT_TRUE(whole.StartAndWait());
    EXPECT_EQ(briefs, expectedBriefs) << race;
  }
}

TEST(Lessons, ANearbyTargetIsPointedOutOnce) {
  SheetRace whole(SheetRace::Named("Tutorial_SpecialOps"));
  whole.car = "Car=civic";  // the car of new players; a fast one wins before the hint appears
  LessonEvents events;
  ASSERT_TRUE(whole.StartAndWait());
  EXPECT_NEAR(whole.race->TimeLeft(), 60, 1);
  const auto huntUntilHint = [&] {
    HuntTargets(whole);
    return events.Has(HUD_EVENT_TYPE::tutorial_takedown);
  };
  ASSERT_TRUE(whole.PlayUntil(huntUntilHint, 40));
  constexpr float minTimeBeforeHint = 7;  // s
  EXPECT_GT(whole.race->TimeElapsed(), minTimeBeforeHint);
  const Ref<ScriptedSequence> lesson = whole.race->CurrentScriptedSequence();
  ASSERT_TRUE(lesson);
  ASSERT_TRUE(lesson->customLookTarget);
  EXPECT_LT(Distance(lesson->customLookTarget->Position(), PositionOf(whole.Player())), 60);
  events.list.clear();
  EXPECT_FALSE(whole.PlayUntil(huntUntilHint, 15));
}

// Each waypoint reports the player once, and ignores other objects.
TEST(Lessons, WaypointsReportThePlayerOnce) {
  DrivingLesson whole;
  LessonEvents events;
  const auto waypoints = whole.StartWithWaypoints();
  ASSERT_EQ(waypoints.size(), 3u);
  const Ref<TutorialSteeringWaypoint> first = waypoints[0];
  ASSERT_TRUE(first->object->IsActive());
  const Ref<Collider> car = whole.Player().object->All<Collider>(Scope::Descendants).at(0);
  first->AtTriggerEnter(first->object->Get<Collider>());
  EXPECT_FALSE(events.Has(HUD_EVENT_TYPE::tutorial_hitWaypoint));
  for (int times = 0; times < 2; ++times) first->AtTriggerEnter(car);
  EXPECT_EQ(events.Count(HUD_EVENT_TYPE::tutorial_hitWaypoint), 1);
  EXPECT_FALSE(first->object->IsActive());
}

// Waypoints can show the numbers from 1 to 3.
TEST(Lessons, WaypointsShowTheNearestNumberThatTheyHave) {
  DrivingLesson whole;
  const Ref<TutorialSteeringWaypoint> waypoint = whole.StartWithWaypoints().at(1);
  const auto isOn = [](const auto& number) { return number->object->IsSwitchedOn(); };
  for (const auto& [number, shownIndex] : {std::pair(7, 2), {-2, 0}}) {  // 7 is shown as 3 (index 2), -2 as 1 (index 0)
    waypoint->setActiveNumber(number);
    const auto shown = std::ranges::find_if(waypoint->numberList, isOn);
    EXPECT_EQ(shown - waypoint->numberList.begin(), shownIndex) << number;
  }
}

// The tanker needs several hits, and first keeps its distance from the player.
TEST(Lessons, TheTankerStaysAheadUntilItMayBeTakenDown) {
  TankerLesson whole;
  LessonEvents events;
  whole.Start();
  const Ref<DriftCar> tanker = whole.Tanker();
  ASSERT_TRUE(tanker);
  EXPECT_EQ(tanker->maxTakedownHits, 3);
  EXPECT_GT(tanker->object->Transform()->Position().z, whole.Player().object->Transform()->Position().z + 20)
      << "the tanker is too near to the player";
  float maxLateralSpeed = 0;  // m/s
  const auto measureUntilPointedOut = [&] {
    maxLateralSpeed =
        std::max(maxLateralSpeed, std::abs(Dot(tanker->Handling()->velocity(), tanker->object->Transform()->Right())));
    return events.Has(HUD_EVENT_TYPE::tutorial_takedown);
  };
  ASSERT_TRUE(whole.PlayUntil(measureUntilPointedOut, 60));
  EXPECT_LT(maxLateralSpeed, 10) << "the tanker's course isn't steady";
  EXPECT_GT(tanker->TrackProgress(), whole.Player().TrackProgress());
  tanker->TakenDown();
  EXPECT_TRUE(whole.PlayUntil(ENGINESTATE::wonLevel, 20));
}

// The AI drives and aims at the tanker. The road is long enough for the whole race.
TEST(Lessons, TheTankerCanBeTakenDownInTime) {
  TankerLesson whole;
  whole.Start();
  const Ref<DriftCar> tanker = whole.Tanker();
  const auto huntUntilVictory = [&] {
    HuntTargets(whole);
    return whole.race->EngineState() == ENGINESTATE::wonLevel;
  };
  EXPECT_TRUE(whole.PlayUntil(huntUntilVictory, 140));
  world::Play(3);
  EXPECT_FALSE(tanker->vehicle->TransformBody->object->IsActive()) << "the intact tanker is still visible";
}

// A simulated beginner who knows the target, but hits a wall every six seconds.
TEST(Lessons, AClumsyBeginnerCanTakeDownTheTanker) {
  constexpr float crashInterval = 6;     // s
  constexpr float remainingSpeed = .1f;  // share of the speed that is left after hitting a wall
  Skill beginner = clumsy;
  beginner.ramsTargets = true;
  for (int seed = 1; seed <= 3; ++seed) {
    Reset();
    SheetRace whole(SheetRace::Named("Training_FirstRace"));
    whole.race->useAIPlayer = false;
    ASSERT_TRUE(whole.StartAndWait(seed));
    Random::Seed(uint64_t(seed));
    float nextCrash = crashInterval;
    DriveToTheEnd(whole, beginner, 300, [&] {
      if (whole.race->EngineState() != ENGINESTATE::running || whole.race->TimeElapsed() < nextCrash) return;
      nextCrash += crashInterval;
      whole.Player().Handling()->SetVelocity(whole.Player().Handling()->velocity() * remainingSpeed);
    });
    EXPECT_EQ(whole.race->EngineState(), ENGINESTATE::wonLevel) << seed;
  }
}
