// Compares the animations of gauges during a race with their records in tests/ui/motion/, which describe what players see. After a
// change to a gauge, check the differences there.
#include "engine/input/Input.h"
#include "game/audio/AudioManager.h"
#include "game/boot/Main.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/RaceBench.h"
#include "tests/race/TachoDial.h"
#include "tests/ui/MotionRecorder.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "ui/hud/gauges/HUDRankList.h"

using namespace engine;
using namespace world;
using namespace UI;
using KovraEngine::DriftCar;
using Mode = DRace::eRaceMode;
using HudEvent = HUD_EVENT_TYPE;

namespace {

struct Motions : GameHud {
  // The touch setting has to be known before the player's car is added, so it is an argument and
  // not something that a test could set later.
  explicit Motions(bool isSteeredByTouch = false) {
    Screen::SetDeviceSize(1280, 720);
    KovraAudio::AudioManager::Initialize();
    bench.AddRoad(1500);
    bench.isSteeredByTouch = isSteeredByTouch;
    bench.AddPlayer("gtx");
  }
  // Begins at the end of the intro, and records these gauges.
  void Drive(std::initializer_list<const char*> gauges) { Drive(bench.rules, gauges); }
  // Makes a new recorder each time, so a test can call it again for a second record. Anything set
  // on the recorder has to follow this call. The gauges are looked up once the race has begun, and
  // half a second passes before recording starts.
  void Drive(DRace& rules, std::initializer_list<const char*> gauges) {
    Begin(rules);
    GameEvents::BroadcastHUDEvent({.eventType = HudEvent::sequenceEnded, .eventMessage = "introDone"});
    std::vector<Ref<SceneObject>> watched;
    for (const char* gauge : gauges) watched.push_back(Find(gauge));
    Run(.5f);
    motion.emplace(std::move(watched), hud->object);
  }
  // Records how the HUD changes after an event, which `trigger` causes. Helpers such as `fill` return such functions.
  void Act(const std::string& title, float seconds, const std::function<void()>& trigger) {
    // The recorder counts in tenths of a second, so 2.5 s become 25 steps. Rounding keeps lengths
    // such as .3 from losing a step to inexact floats. Needs an earlier Drive(), which creates the
    // recorder.
    motion->RecordAct(title, int(std::lround(seconds * 10)), trigger, [&](float time) { Run(time); });
  }
  void FreezeRace() { bench.race->SetEnabled(false); }  // only the test's own events reach the gauges, and the race doesn't end
  // Moves the elapsed time, because the time left follows from it. With 20 s elapsed and 40 s
  // left, asking for 10 sets 50 s elapsed; time that was added to the race is included in this
  // way.
  void SetTimeLeft(float seconds) { bench.race->OverrideTimeElapsed(bench.race->TimeElapsed() + bench.race->TimeLeft() - seconds); }
  void StandStill() {  // keeps the panels above cars in place, too
    // The handling is switched off so that it no longer drives the car, and the body is made
    // kinematic so that gravity and collisions don't move it either.
    bench.Handling().SetEnabled(false);
    bench.Handling().carRB->SetKinematic(true);
  }
  void Run(float seconds) {  // runs at the usual frame rate, so that effects look as they do in the game
    // Half a second is 30 frames. Anything shorter than half a frame is rounded down to none.
    for (int frames = int(std::lround(seconds * 60)); frames > 0; --frames) {
      // Runs before the frame, so that the gauges see the places and events that it sets in the
      // same frame.
      if (eachFrame) eachFrame();
      bench.Run(1 / 60.f);
    }
  }
  RaceBench bench;
  std::optional<MotionRecorder> motion;
  std::function<void()> eachFrame;  // keeps cars in place, for example
};

struct TouchMotions : Motions {
  TouchMotions() : Motions(/*isSteeredByTouch=*/true) {}
};

}  // namespace

TEST_F(Motions, OfTheBoost) {
  FreezeRace();
  Drive({"BoostBar"});
  // Returns a function for Act to call later. The amount is copied into it, because the parameter
  // is gone by then.
  const auto fill = [&](float to) { return [&, to] { bench.Handling().RefillBoost(to); }; };
  Act("the race begins", .3f, [] {});
  Act("15 % boost", 1, fill(.15f));
  Act("50 % boost", 1, fill(.5f));
  Act("100 % boost", 1, fill(1));
  Act("the car boosts", 2, [&] { bench.Handling().TriggerBoost(); });
  // The window turns upright in the middle of the boost, so the record also shows how the running
  // animation copes with a new layout.
  Act("the screen is rotated", .5f, [&] { Screen::SetDeviceSize(720, 1280); });
  Act("the boost ends", 1, [&] { bench.Handling().EndBoost({.resetMeter = true}); });
  Act("60 % boost at once", 1, fill(.6f));
  Act("the car boosts again", .5f, [&] { bench.Handling().TriggerBoost(); });
  motion->Compare("boost");
}

TEST_F(Motions, OfARampage) {
  bench.rules.isEndless = true;
  bench.rules.raceMode = Mode::Takedown;
  bench.rules.timeLimit = 60;
  // Added to the player's car before the HUD begins the race. The test keeps the reference to fill
  // and stop the fury directly.
  auto fury = bench.player->object->Add<KovraEngine::Gameplay::EndlessTakedown::FuryMode>();
  Drive({"SegmentCenter", "TakedownScore", "FuryMode", "TakedownInfo", "TakedownAnimation"});
  // Set after Drive(), which replaces the recorder.
  motion->recordsPositions = true;
  // Plays a takedown without a second car. The streak is evaluated and the style is added before
  // the total is read, so that both can count in it. The score is raised before the manager hears
  // of the takedown.
  const auto takeDown = [&] {
    TakedownEvent event{.SourceCar = bench.player, .BasePoints = 1250};
    bench.race->TakedownEventManager()->Streaks().Evaluate(event, false);
    event.TakedownStyles.push_back({Data_Gameplay::Takedowns().rear(), /*points=*/250, /*cash=*/0});
    LevelGoalCheck::EndlessTakedownScore += float(event.TotalPoints());
    bench.race->TakedownEventManager()->OnTakedown(event);
    bench.race->AddTime(5);
    bench.Handling().RefillBoost(0);  // prevents the reminder to boost
  };
  Act("the race begins", .3f, [] {});
  Act("a takedown", 2.5f, takeDown);
  Act("another takedown", 2.5f, takeDown);
  Act("two takedowns", 2.5f, [&] {
    takeDown();
    // 18 frames lie between the two, so the second takedown arrives while the first is still being
    // shown.
    Run(.3f);
    takeDown();
  });
  Act("damage fills the ring", 1, [&] { fury->State().SetPoolPercentage(.5f); });
  Act("the ring is full", 3, [&] { fury->State().SetPoolPercentage(1); });
  Act("the fury ends", 1.5f, [&] { fury->State().Stop(); });
  Act("ten seconds are left", 1.5f, [&] { SetTimeLeft(10); });
  // The race isn't frozen, so its clock has gone on: about 8.5 s are left of the ten, and the time
  // jumps to about 28.5 s.
  Act("20 seconds are added", 1.5f, [&] { bench.race->AddTime(20); });
  motion->Compare("rampage");
}

// A target stands still ahead of the car.
TEST_F(Motions, OfAHunt) {
  bench.RaceForTakedowns(2);
  constexpr Vector3 targetPosition(1, 0, 40);
  const Ref<DriftCar> target = bench.AddRival("skylineR34", targetPosition, {.takedownHits = 2});
  StandStill();
  // Holds the target in place until it is taken down. From then on it is left alone, so that the
  // takedown can move it.
  eachFrame = [&] {
    if (!target->DidGetTakenDown) target->object->Transform()->SetPosition(targetPosition);
  };
  Drive({"Border", "TakedownCounter", "SegmentRight", "FloatingInfoManager", "TakedownAnimation"});
  Act("the race begins", 1.2f, [&] { SendHudEvent(HudEvent::racerSpawned, 0, bench.player); });
  // Two hits are needed to take the target down, and each is a segment 60 wide.
  EXPECT_EQ(RectOf(*Find("TakedownOpponent(Clone)/HealthBar")).Width(), 2 * 60) << "the health bar has two segments";
  // Half of the full health of 100, which empties one of the two segments.
  Act("the target is hit", 1, [&] { target->AddHealth(-50); });
  Act("the target is taken down", 2.5f, [&] { target->TakenDown(); });
  Act("nine seconds are left", 1.2f, [&] { SetTimeLeft(9); });
  motion->Compare("hunt");
}

// The player and two rivals stand still, at distances that the test chooses.
struct RivalMotions : Motions {
  struct Rival {
    int64_t id;   // ids from 2,000,000,000 on belong to the drivers of recorded races
    // Measured from the start of the road, where the player stands still. Negative values are
    // behind the player.
    float ahead;  // m
    Ref<DriftCar> car = {};
    bool IsAheadOf(const Rival& other) const { return ahead > other.ahead; }
  };
  Rival first{.id = 2'000'000'127, .ahead = 120};
  Rival second{.id = 2'000'000'037, .ahead = 30};
  // Advanced by hand, because the race is frozen and its own clock stands still.
  float time = 0;  // s of the race

  RivalMotions() {
    UserSettingsData::SetMetricUnits(true);
    bench.rules.opponents = {"x"};  // any name makes it a race against rivals
    AddRival(first, "Ada");
    AddRival(second, "Bo");
    FreezeRace();  // otherwise the race would rank the cars by distance
    StandStill();
    // Replaces what the race would do in each frame: both rivals are placed and ranked from their
    // distances, then the player, then the clock moves on. A test only has to change a distance.
    eachFrame = [&] {
      Place(first, second);
      Place(second, first);
      RankPlayer();
      time += 1 / 60.f;
      bench.race->OverrideTimeElapsed(time);
    };
  }
  void AddRival(Rival& rival, const char* name) {
    rival.car = bench.AddRival("skylineR34", {0, 0, rival.ahead}, {.isTarget = false});
    // The id and the name are set before the race begins, so that the panels and the rank list
    // find them.
    rival.car->ghost->userID = rival.id;
    rival.car->ghost->userName = name;
  }
  // Near rivals are on the left lane and distant ones on the right, so that their panels don't overlap.
  static void Place(Rival& rival, const Rival& other) {
    constexpr float leftLane = -3;  // x in m
    constexpr float rightLane = 3;
    // Rivals behind the player count as near too, whatever their distance.
    const bool isNear = rival.ahead <= 50;
    rival.car->object->Transform()->SetPosition({isNear ? leftLane : rightLane, 0, rival.ahead});
    // A rival's position is the number of cars ahead of it. At 120 and 30 m the rivals get 0 and
    // 1. Once the second one is at -25, the first and the player are ahead of it and it gets 2.
    int carsAhead = 0;
    if (other.IsAheadOf(rival)) ++carsAhead;
    if (rival.ahead < 0) ++carsAhead;  // the player
    rival.car->CurrentRacePosition = carsAhead;
  }
  void RankPlayer() {
    int position = 0;
    for (const Rival* rival : {&first, &second})
      if (rival->ahead > 0) ++position;
    // Without this return, the event would be sent in every frame, and not just when the player's
    // position changes.
    if (position == bench.player->CurrentRacePosition) return;
    bench.player->CurrentRacePosition = position;
    // The gauge counts from 1, and there are three cars: behind both rivals, the player is at 3 of
    // 3.
    SendHudEvent(HudEvent::racePositionsUpdate, 0, std::array{position + 1, 3});
  }
};

TEST_F(RivalMotions, OfOvertaking) {
  Drive({"RacePosition", "RankList", "FloatingInfoManager", "Middle"});
  // The list is filled by hand with the cars of the bench. Inactive objects are searched too,
  // since the list may be hidden at this moment.
  hud->object->Get<HUDRankList>(Scope::Descendants, Inactive::Include)->SetupRace({bench.player, first.car, second.car});
  Act("the race begins", 2, [] {});
  Act("the first rival comes nearer", 1, [&] { first.ahead = 70; });
  Act("the second rival is overtaken", 2.5f, [&] { second.ahead = -25; });
  // At -20 the first rival is still ahead of the second at -25, so only the player gains a place
  // here.
  Act("the first rival is overtaken", 2.5f, [&] { first.ahead = -20; });
  // At -60 it also drops behind the second rival, so the two rivals trade places while the player
  // keeps the lead.
  Act("the first rival falls back", 1, [&] { first.ahead = -60; });
  Act("the first rival overtakes the player", 2.5f, [&] { first.ahead = 20; });
  motion->Compare("rivals");
}

TEST_F(Motions, OfAnEndlessRace) {
  bench.rules.isEndless = true;
  bench.rules.raceMode = Mode::Distance;
  bench.rules.timeLimit = 60;
  // Only the car stops. The race goes on, because its clock has to run down in this record.
  StandStill();
  Drive({"Border", "SegmentCenter", "DistanceScore", "CashBonus", "FloatingInfoManager"});
  // A piece that belongs to no road, so that checkpoints can be triggered while the car stands
  // still.
  const Ref<KovraEngine::TrackPiece> gate = SceneObject::Create("piece")->Add<KovraEngine::TrackPiece>();
  Act("the race begins", 1.2f, [&] { SendHudEvent(HudEvent::racerSpawned, 0, bench.player); });
  Act("a checkpoint", 1.5f, [&] { bench.race->TriggerCheckpoint(*gate); });
  // Leaves damage for the next act, as a repair of an undamaged car would have nothing to show.
  Act("the car is badly hurt", 1.5f, [&] { bench.player->AddHealth(-80); });
  Act("a checkpoint repairs the car", 2.5f, [&] {
    gate->isHealthRestoreCheckpoint = true;
    bench.race->TriggerCheckpoint(*gate);
  });
  Act("cash is won", 2.5f, [&] { SendHudEvent(HudEvent::bonusCashAwarded, 300); });
  Act("nine seconds are left", 1.2f, [&] { SetTimeLeft(9); });
  motion->Compare("run");
}

TEST_F(Motions, OfWarnings) {
  Drive({"Border", "PromptWarning", "InstaRespawnButton", "Statistics"});
  Act("the wrong way", 1, [] { SendHudEvent(HudEvent::wrongWay); });
  Act("the right way", 1, [] { SendHudEvent(HudEvent::wrongWayCorrected); });
  Act("the car is stuck", 1.5f, [] { SendHudEvent(HudEvent::showManualRespawnButton); });
  Act("the car is free again", .5f, [] { SendHudEvent(HudEvent::hideManualRespawnButton); });
  motion->Compare("warnings");
}

TEST_F(Motions, OfLeaps) {
  FreezeRace();
  // Set before Drive(), which hands the rules to the HUD. The acts then stay below the goal with 3
  // s, pass it with 5.2 s and go on beyond it with 7 s.
  bench.rules.requiredAirTime = 5;
  const auto flies = [](float time) {
    return [time] { SendHudEvent(HudEvent::statsUpdate, time, Row<DStatsTracking>(Data_Gameplay::StatsTracking().AirTime())); };
  };
  Drive({"SegmentCenter", "Statistics"});
  Act("the race begins", .3f, [] {});
  Act("3 s of air time", .5f, flies(3));
  Act("5.2 s of air time", 1, flies(5.2f));
  Act("7 s of air time", 3, flies(7));
  motion->Compare("leaps");
}

TEST_F(Motions, OfStatistics) {
  FreezeRace();
  auto& sheet = Data_Gameplay::StatsTracking();
  for (const bool isLeft : {false, true}) {
    UserSettingsData::SetMinimapPositionInverted(isLeft);
    Open();               // the labels take their side when they are created
    float driftTime = 0;  // s
    float nearMisses = 0;
    bool isDrifting = false;
    // Replaced before Drive() runs frames, because the function of the round before refers to
    // variables that no longer exist.
    eachFrame = [&] {
      if (!isDrifting) return;
      // The event carries the total of the race, not the length of one drift. The first drift
      // lasts through two acts, about 2.5 s, and the second continues from there.
      driftTime += 1 / 60.f;
      SendHudEvent(HudEvent::statsUpdate, driftTime, Row<DStatsTracking>(sheet.DriftTime()));
    };
    Drive({"Statistics"});
    // The labels are on different sides in the two rounds, which only positions can show.
    motion->recordsPositions = true;
    Act("a drift", 1.5f, [&] { isDrifting = true; });
    const auto missNarrowly = [&] {
      ++nearMisses;
      SendHudEvent(HudEvent::statsUpdate, nearMisses, Row<DStatsTracking>(sheet.CloseCalls()));
    };
    Act("a near miss", 1, missNarrowly);
    Act("the drift ends", 1.5f, [&] { isDrifting = false; });
    Act("another drift", 1.6f, [&] { isDrifting = true; });
    // The drift ends in the same moment as the second near miss and the destruction arrive, so all
    // three compete for the space.
    Act("three statistics at once", 3, [&] {
      isDrifting = false;
      missNarrowly();
      SendHudEvent(HudEvent::statsUpdate, 20, Row<DStatsTracking>(sheet.Destruction()));
    });
    Act("a third drift", 1.6f, [&] { isDrifting = true; });
    motion->Compare(isLeft ? "counted_left" : "counted");
  }
}

TEST_F(Motions, OfDestruction) {
  FreezeRace();
  bench.rules.destructionTarget = 9;
  // Points are totals, so the three acts add 4, 6 and 4. The goal of 9 is passed by the second
  // one, and the third shows the gauge beyond it.
  const auto smash = [](int points) { return [points] { SendHudEvent(HudEvent::destruction, 0, std::array{points, 9}); }; };
  Drive({"SegmentLeft"});
  Act("the race begins", .3f, [] {});
  Act("a fence", .5f, smash(4));
  Act("a wall", 1, smash(10));
  Act("another wall", 1, smash(14));
  motion->Compare("destruction");
}

TEST_F(Motions, OfTheStart) {
  FreezeRace();
  Drive({"Tacho"});
  // Used for both races, since the second one needs a dial of its own. The green zone goes from .6
  // to .8, so the needle is below it at .4 and inside it at .7.
  const auto begin = [] {
    SendHudEvent(HudEvent::raceTachoStart, 0,
        Shared<KovraEngine::ITachoDataProvider>(
            MakeShared<TachoDial>(TachoZones{.greenStart = .6f, .greenSize = .2f, .redLeft = .1f, .redRight = .2f})));
    SendHudEvent(HudEvent::raceTachoShowThumbIndicator);
  };
  Act("the engine waits", .5f, begin);
  Act("the pedal is pressed", .5f, [] {
    SendHudEvent(HudEvent::raceTachoInput, 1);
    SendHudEvent(HudEvent::raceTachoUpdate, .4f);
  });
  Act("the needle is in the green", .5f, [] { SendHudEvent(HudEvent::raceTachoUpdate, .7f); });
  // An input of 1 means that the pedal is pressed, and 0 that it is let go.
  Act("the pedal is let go", .5f, [] { SendHudEvent(HudEvent::raceTachoInput, 0); });
  Act("a perfect start", 2.5f, [] {
    SendHudEvent(HudEvent::raceStartCountdownEnd);
    SendHudEvent(HudEvent::raceTachoResult, float(TachoResult::Perfect));
  });
  // Begins the next race without Drive(), so the same recorder goes on and shows whether traces of
  // the perfect start remain.
  Act("a good start in the next race", 1, [&] {
    Begin(bench.rules);
    begin();
    SendHudEvent(HudEvent::raceStartCountdownEnd);
    SendHudEvent(HudEvent::raceTachoResult, float(TachoResult::Good));
  });
  motion->Compare("start");
}

TEST_F(TouchMotions, OfTheThumb) {
  // Both settings are made before the race begins, so that the HUD finds them when it sets up its
  // gauges.
  UserSettingsData::SetSteerControls(UserSettingsData::Steering::Drag);
  UserSettingsData::SetSteeringIndicator(true);
  FreezeRace();
  // Restores the velocity before each frame, so that steering and friction don't change the speed
  // shown at the thumb.
  eachFrame = [&] { bench.Handling().carRB->SetVelocity({0, 0, 30}); };
  Drive({"SteeringIndicator", "SpeedAtThumb"});
  Act("the race begins", .3f, [] {});
  Act("the thumb is put down", .8f, [] { Input::TouchDown(0, {400, 200}); });
  // The finger keeps the id 0 from touch to lift, so these moves belong to one gesture. The window
  // is 1280 by 720: {5, 5} is right in a corner, and 667 is close to the edge opposite the one
  // near 5.
  Act("the thumb steers to the right", .8f, [] { Input::TouchMove(0, {600, 213}); });
  Act("the thumb is at the corner", .3f, [] { Input::TouchMove(0, {5, 5}); });
  Act("the thumb is among the gauges", .8f, [] { Input::TouchMove(0, {600, 667}); });
  Act("the thumb comes back", .5f, [] { Input::TouchMove(0, {600, 213}); });
  Act("the thumb is lifted", 1.2f, [] { Input::TouchUp(0); });
  motion->Compare("thumb");
}

TEST_F(TouchMotions, OfTheFirstLesson) {
  Make<Main>();  // HUDSteeringArrows runs its animation on Main
  FreezeRace();
  for (const bool isTap : {false, true}) {
    // The way of steering is chosen before the race begins, so that each round records the lesson
    // for its own controls.
    UserSettingsData::SetSteerControls(isTap ? UserSettingsData::Steering::Tap : UserSettingsData::Steering::Drag);
    Drive(*DTraining::Training()->races.at(0), {"Thumbprint", "SteeringArrowsContainer", "TapSteeringControl"});
    Act("how to steer", 2.2f, [] {
      // The popups are prepared first, then the lesson that uses them is announced.
      SendHudEvent(HudEvent::cacheTutorialPopups);
      SendHudEvent(HudEvent::tutorial_steer);
    });
    Act("a touch", .8f, [] { Input::TouchDown(0, {400, 200}); });
    Act("the touch ends", 1.5f, [] { Input::TouchUp(0); });
    // The pictures of the thumbs only disappear with the next lesson.
    Act("the boost lesson follows", 1, [&] {
      // The steering lesson is closed before the next one is announced, so that its popup doesn't
      // stay open over it.
      popups->CurrentPopup()->ClosePopup();
      GameEvents::BroadcastHUDEvent({.eventType = HudEvent::tutorial_boost, .eventMessage = "prompt"});
    });
    motion->Compare(isTap ? "lesson_tap" : "lesson_drag");
    // Comes after the comparison, so that nothing it changes gets into the record of this round.
    AnnounceRestart();
  }
}
