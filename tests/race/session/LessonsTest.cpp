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

// Records the HUD events of lessons.
struct Heard {
  std::vector<std::string> events;
  Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([this](const EngineHUDEvent& event) {
    using enum HUD_EVENT_TYPE;
    for (auto kind : {tutorial_steer, tutorial_boost, tutorial_jump, tutorial_brake, tutorial_takedown, tutorial_hitWaypoint})
      if (event.eventType == kind) events.push_back(std::string(EnumNames<HUD_EVENT_TYPE>::Of(kind)) + event.eventMessage);
  });
  bool Has(const std::string& event) const { return std::ranges::find(events, event) != events.end(); }
};

template <class F> bool PlayTo(F holds, double seconds) {
  for (double time = 0; time < seconds && !holds(); time += 1 / 60.) world::Frames(1, 1 / 60.);
  return holds();
}

}  // namespace

TEST(Lessons, TeachToSteerBoostJumpAndBrake) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_LA_RVR_IND_tutorialChopperAction";
  whole.rules.requiredPlacement = 1;
  Heard heard;
  whole.Start();
  const Ref<TutorialSystem> lessons = whole.race->Level()->object->Get<TutorialSystem>();
  ASSERT_TRUE(lessons);
  DriftCar& player = whole.Player();
  ASSERT_TRUE(PlayTo([&] { return heard.Has("tutorial_steer"); }, 3));
  EXPECT_FALSE(player.allowBoost);
  world::Play(1);
  EXPECT_TRUE(lessons->hints->object->IsActive()) << "the steering hints are hidden";
  ASSERT_TRUE(PlayTo([&] { return heard.Has("tutorial_boostprompt"); }, 60));
  EXPECT_FALSE(lessons->hints->object->IsActive());
  player.SwitchToPlayerControlled();  // the AI would boost before the lesson asks for it
  world::Play(2);
  EXPECT_LT(Clock::scale, .2f);  // the race waits
  EXPECT_TRUE(player.allowBoost);
  EXPECT_FALSE(lessons->DidPassBoostTest());
  player.Handling()->TriggerBoost();
  EXPECT_TRUE(PlayTo([] { return Clock::scale > .9f; }, 2));
  player.SwitchToAiControlled();
  ASSERT_TRUE(PlayTo([&] { return lessons->DidPassBoostTest(); }, 20));
  ASSERT_TRUE(PlayTo([&] { return heard.Has("tutorial_brake"); }, 60));
  EXPECT_EQ(std::ranges::count(heard.events, "tutorial_boostcomplete"), 1) << "number of messages that the boost lesson is passed";
  EXPECT_TRUE(heard.Has("tutorial_jump"));
  EXPECT_FALSE(player.allowBoost);
  player.Handling()->ApplyManualBrakes();
  ASSERT_TRUE(PlayTo([&] { return player.allowBoost; }, 5));
  EXPECT_TRUE(whole.PlayUntil(ENGINESTATE::wonLevel));
}

TEST(Lessons, TheFirstRaceShowsNoMissionBrief) {
  for (const auto& [race, notes] : {std::pair("Training_L2Drive", 0), {"Training_VsWrenna", 1}}) {
    Reset();
    SheetRace whole(SheetRace::Named(race));
    int briefs = 0;
    const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add(
        [&](const EngineHUDEvent& event) { briefs += event.eventType == HUD_EVENT_TYPE::showMissionBrief; });
    ASSERT_TRUE(whole.StartAndWait());
    EXPECT_EQ(briefs, notes) << race;
  }
}

TEST(Lessons, ANearbyTargetIsPointedOutOnce) {
  SheetRace whole(SheetRace::Named("Tutorial_SpecialOps"));
  whole.car = "Car=civic";  // the car of new players; a fast one wins before the hint appears
  Heard heard;
  ASSERT_TRUE(whole.StartAndWait());
  EXPECT_NEAR(whole.race->TimeLeft(), 60, 1);
  const auto hunt = [&](double seconds) { return PlayTo([&] { return whole.Hunt(), heard.Has("tutorial_takedown"); }, seconds); };
  ASSERT_TRUE(hunt(40));
  EXPECT_GT(whole.race->TimeElapsed(), 7);
  const Ref<ScriptedSequence> lesson = whole.race->CurrentScriptedSequence();
  ASSERT_TRUE(lesson);
  ASSERT_TRUE(lesson->customLookTarget);
  EXPECT_LT(Distance(lesson->customLookTarget->Position(), PositionOf(whole.Player())), 60);
  heard.events.clear();
  EXPECT_FALSE(hunt(15));
}

// Each waypoint reports the player once, and ignores other objects.
TEST(Lessons, WaypointsReportThePlayerOnce) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_LA_RVR_IND_tutorialChopperAction";
  whole.rules.requiredPlacement = 1;
  Heard heard;
  whole.Start();
  world::Frames(2, 1 / 60.);
  const auto waypoints = whole.race->Level()->object->All<TutorialSteeringWaypoint>(Scope::Descendants);
  ASSERT_EQ(waypoints.size(), 3u);
  const Ref<TutorialSteeringWaypoint> first = waypoints[0];
  ASSERT_TRUE(first->object->IsActive());
  const Ref<Collider> car = whole.Player().object->All<Collider>(Scope::Descendants).at(0);
  first->AtTriggerEnter(first->object->Get<Collider>());
  EXPECT_FALSE(heard.Has("tutorial_hitWaypoint"));
  for (int times = 0; times < 2; ++times) first->AtTriggerEnter(car);
  EXPECT_EQ(std::ranges::count(heard.events, "tutorial_hitWaypoint"), 1);
  EXPECT_FALSE(first->object->IsActive());
  const auto shown = [&](int number) {
    waypoints[1]->setActiveNumber(number);
    return std::ranges::find_if(waypoints[1]->numberList, [](auto& each) { return each->object->IsSwitchedOn(); }) -
        waypoints[1]->numberList.begin();
  };
  EXPECT_EQ(shown(7), 2);
  EXPECT_EQ(shown(-2), 0);
}

// The tanker needs several hits, and first keeps its distance from the player.
TEST(Lessons, TheTankerStaysAheadUntilItMayBeTakenDown) {
  WholeRace whole({.rivals = 1});
  whole.rules.level = "track_LA_IND_FWY_bossTakedownTutorial";
  whole.rules.raceMode = DRace::eRaceMode::Takedown;
  whole.rules.requiredPlacement = 0;
  whole.rules.requiredTakedowns = 1;
  whole.rules.timeLimit = 120;
  whole.rules.opponents = {"LA_TDBrakmor_TankerTutorial"};
  whole.rules.SetupOpponents();
  Heard heard;
  whole.Start();
  const Ref<DriftCar> tanker = whole.race->CarManager()->GetRivalCarNonAlloc(0);
  ASSERT_TRUE(tanker);
  EXPECT_EQ(tanker->maxTakedownHits, 3);
  EXPECT_GT(tanker->object->Transform()->Position().z, whole.Player().object->Transform()->Position().z + 20)
      << "the tanker is too near to the player";
  float maxLateralSpeed = 0;  // m/s
  const auto isPointedOut = [&] {
    maxLateralSpeed =
        std::max(maxLateralSpeed, std::abs(Dot(tanker->Handling()->velocity(), tanker->object->Transform()->Right())));
    return heard.Has("tutorial_takedown");
  };
  ASSERT_TRUE(PlayTo(isPointedOut, 60));
  EXPECT_LT(maxLateralSpeed, 10) << "the tanker's course isn't steady";
  EXPECT_GT(tanker->TrackProgress(), whole.Player().TrackProgress());
  tanker->TakenDown();
  EXPECT_TRUE(whole.PlayUntil(ENGINESTATE::wonLevel, 20));
}

// The AI drives and aims at the tanker. The road is long enough for the whole race.
TEST(Lessons, TheTankerCanBeTakenDownInTime) {
  WholeRace whole({.rivals = 1});
  whole.rules.level = "track_LA_IND_FWY_bossTakedownTutorial";
  whole.rules.raceMode = DRace::eRaceMode::Takedown;
  whole.rules.requiredPlacement = 0;
  whole.rules.requiredTakedowns = 1;
  whole.rules.timeLimit = 120;
  whole.rules.opponents = {"LA_TDBrakmor_TankerTutorial"};
  whole.rules.SetupOpponents();
  whole.Start();
  const Ref<DriftCar> tanker = whole.race->CarManager()->GetRivalCarNonAlloc(0);
  const Ref<AISteering> driver = whole.Player().Navigator();
  const auto isOver = [&] {
    return whole.race->EngineState() == ENGINESTATE::wonLevel || whole.race->EngineState() == ENGINESTATE::lostLevel;
  };
  for (float time = 0; !isOver() && time < 140; time += 1 / 60.f) {
    const float lead = tanker->TrackProgress() - whole.Player().TrackProgress();
    driver->targetingMode = lead > 0 && lead < 60 ? TARGETING_MODE::objectTarget : TARGETING_MODE::trackNodes;
    driver->SetTargetTransform(tanker->object->Transform());
    const float boost = whole.Player().Handling()->BoostMeter();
    if (boost > .6f || (lead > 0 && lead < 45 && boost > .2f)) whole.Player().Handling()->TriggerBoost();  // as players do
    world::Frames(1, 1 / 60.);
  }
  EXPECT_EQ(whole.race->EngineState(), ENGINESTATE::wonLevel) << "after " << whole.race->TimeElapsed() << " s";
  world::Play(3);
  EXPECT_FALSE(tanker->vehicle->TransformBody->object->IsActive()) << "the intact tanker is still visible";
}

// A simulated beginner who knows the target, but hits a wall every six seconds.
TEST(Lessons, AClumsyBeginnerCanTakeDownTheTanker) {
  constexpr float crashInterval = 6, remainingSpeed = .1f;  // s; share of the speed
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
