// Compares the animations of gauges during a race with their records: see HudMotions.h.
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/TachoDial.h"
#include "tests/ui/hud/HudMotions.h"
#include "ui/hud/gauges/HUDRankList.h"

using namespace engine;
using KovraEngine::DriftCar;

TEST_F(GaugeMotions, OfTheStart) {
  using DialProvider = Shared<KovraEngine::ITachoDataProvider>;
  // With the race frozen, the events below are what moves the tacho.
  FreezeRace();
  Drive({"Tacho"});
  // Kept as a function because the dial is needed twice: Begin prepares the HUD anew for the
  // second race, and the dial has to be provided again.
  const auto showDial = [] {
    // The zones are fractions of the dial. Green reaches from .6 to .6 + .2 = .8, so the needle is
    // still before it at .4 and inside it at .7.
    const TachoZones zones{.greenStart = .6f, .greenSize = .2f, .redLeft = .1f, .redRight = .2f};
    // Converted to the type of the interface, so that the event carries a DialProvider and not a
    // pointer to the test's own class.
    SendHudEvent(HUD_EVENT_TYPE::raceTachoStart, DialProvider(MakeShared<TachoDial>(zones)));
    SendHudEvent(HUD_EVENT_TYPE::raceTachoShowThumbIndicator);
  };
  const auto start = [](TachoResult result) {
    SendHudEvent(HUD_EVENT_TYPE::raceStartCountdownEnd);
    // The event carries the result as a float, hence the conversion of the enum.
    SendHudEvent(HUD_EVENT_TYPE::raceTachoResult, float(result));
  };
  Act("the engine waits", .5f, showDial);
  Act("the pedal is pressed", .5f, [] {
    SendHudEvent(HUD_EVENT_TYPE::raceTachoInput, 1);
    SendHudEvent(HUD_EVENT_TYPE::raceTachoUpdate, .4f);
  });
  Act("the needle is in the green", .5f, [] { SendHudEvent(HUD_EVENT_TYPE::raceTachoUpdate, .7f); });
  Act("the pedal is let go", .5f, [] { SendHudEvent(HUD_EVENT_TYPE::raceTachoInput, 0); });
  Act("a perfect start", 2.5f, [&] { start(TachoResult::Perfect); });
  // Begins the next race within the act, so the record also covers the change from the dial of the
  // perfect start to a new one.
  Act("a good start in the next race", 1, [&] {
    Begin(bench.rules);
    showDial();
    start(TachoResult::Good);
  });
  motion->Compare("start");
}

TEST_F(GaugeMotions, OfTheBoost) {
  FreezeRace();
  Drive({"BoostBar"});
  // Returns the action for an act instead of filling the boost at once. The inner function copies
  // the amount, because the parameter no longer exists when the act calls it; a reference would
  // dangle.
  const auto fill = [&](float boost) { return [&, boost] { bench.Handling().RefillBoost(boost); }; };  // boost: 0 to 1
  // An empty action records the gauge before anything has changed it.
  Act("the race begins", .3f, [] {});
  Act("15 % boost", 1, fill(.15f));
  Act("50 % boost", 1, fill(.5f));
  Act("100 % boost", 1, fill(1));
  Act("the car boosts", 2, [&] { bench.Handling().TriggerBoost(); });
  // The rotation comes between the start and the end of a boost, so the bar has to adapt to the
  // new format while it is in use.
  Act("the screen is rotated", .5f, [] { ResizeScreen({720, 1280}); });
  Act("the boost ends", 1, [&] { bench.Handling().EndBoost({.resetMeter = true}); });
  Act("60 % boost at once", 1, fill(.6f));
  Act("the car boosts again", .5f, [&] { bench.Handling().TriggerBoost(); });
  motion->Compare("boost");
}

TEST_F(GaugeMotions, OfWarnings) {
  Drive({"Border", "PromptWarning", "InstaRespawnButton", "Statistics"});
  // Each warning is followed by the event that ends it, so the record shows how the parts appear
  // and how they go.
  Act("the wrong way", 1, [] { SendHudEvent(HUD_EVENT_TYPE::wrongWay); });
  Act("the right way", 1, [] { SendHudEvent(HUD_EVENT_TYPE::wrongWayCorrected); });
  Act("the car is stuck", 1.5f, [] { SendHudEvent(HUD_EVENT_TYPE::showManualRespawnButton); });
  Act("the car is free again", .5f, [] { SendHudEvent(HUD_EVENT_TYPE::hideManualRespawnButton); });
  motion->Compare("warnings");
}

// ---- races with a time limit

struct TimedGaugeMotions : GaugeMotions {
  // Elapsed and remaining time add up to the whole time of the race; what should remain is
  // subtracted. With 10 s elapsed and 50 s left, a call with 9 sets the elapsed time to 10 + 50 -
  // 9 = 51 s. Both values are read at each call, so time won in the meantime is taken into
  // account.
  void SetTimeLeft(float seconds) { bench.race->OverrideTimeElapsed(bench.race->TimeElapsed() + bench.race->TimeLeft() - seconds); }
};

TEST_F(TimedGaugeMotions, OfAnEndlessRace) {
  bench.rules.isEndless = true;
  bench.rules.raceMode = DRace::eRaceMode::Distance;
  bench.rules.timeLimit = 60;
  StandStill();
  Drive({"Border", "SegmentCenter", "DistanceScore", "CashBonus", "FloatingInfoManager"});
  const Ref<KovraEngine::TrackPiece> checkpoint = SceneObject::Create("piece")->Add<KovraEngine::TrackPiece>();
  // This event creates the panel above the player's car, which the later acts on damage and repair
  // need.
  Act("the race begins", 1.2f, [&] { SendHudEvent(HUD_EVENT_TYPE::racerSpawned, bench.player); });
  Act("a checkpoint", 1.5f, [&] { bench.race->TriggerCheckpoint(*checkpoint); });
  // The damage has to come before the repairing checkpoint, which would otherwise have nothing to
  // restore.
  Act("the car is badly hurt", 1.5f, [&] { bench.player->AddHealth(-80); });
  Act("a checkpoint repairs the car", 2.5f, [&] {
    // The same piece is triggered a second time with only this flag changed, so what differs from
    // the first checkpoint is due to the repair.
    checkpoint->isHealthRestoreCheckpoint = true;
    bench.race->TriggerCheckpoint(*checkpoint);
  });
  Act("cash is won", 2.5f, [] { SendHudEvent(HUD_EVENT_TYPE::bonusCashAwarded, 300); });
  Act("nine seconds are left", 1.2f, [&] { SetTimeLeft(9); });
  motion->Compare("run");
}

// A target stands still ahead of the car.
TEST_F(TimedGaugeMotions, OfAHunt) {
  bench.RaceForTakedowns(/*required=*/2);
  constexpr Vector3 targetPosition(1, 0, 40);
  const Ref<DriftCar> target = bench.AddRival("skylineR34", targetPosition, {.takedownHits = 2});
  StandStill();
  // Puts the target back in its place before each frame until it is taken down. From then on it is
  // left alone, so that the takedown can move it.
  eachFrame = [&] {
    if (!target->DidGetTakenDown) target->object->Transform()->SetPosition(targetPosition);
  };
  Drive({"Border", "TakedownCounter", "SegmentRight", "FloatingInfoManager", "TakedownAnimation"});
  Act("the race begins", 1.2f, [&] { SendHudEvent(HUD_EVENT_TYPE::racerSpawned, bench.player); });
  constexpr float segmentWidth = 60;  // units for each hit that the target withstands
  // The target withstands two hits, so its bar must be 2 * 60 = 120 units wide.
  EXPECT_EQ(RectOf(*Find("TakedownOpponent(Clone)/HealthBar")).Width(), 2 * segmentWidth);
  Act("the target is hit", 1, [&] { target->AddHealth(-50); });
  // Takes the target down directly, so the act doesn't depend on how much health the hit before
  // has left.
  Act("the target is taken down", 2.5f, [&] { target->TakenDown(); });
  Act("nine seconds are left", 1.2f, [&] { SetTimeLeft(9); });
  motion->Compare("hunt");
}

TEST_F(TimedGaugeMotions, OfARampage) {
  SetEndlessTakedown(bench.rules);
  bench.rules.timeLimit = 60;
  // The component is added by hand and kept, so that the acts can set its pool themselves instead
  // of causing damage to fill it.
  const auto fury = bench.player->object->Add<KovraEngine::Gameplay::EndlessTakedown::FuryMode>();
  Drive({"SegmentCenter", "TakedownScore", "FuryMode", "TakedownInfo", "TakedownAnimation"});
  motion->recordsPositions = true;
  // Does the work of a real takedown, and the order matters. The streak and the style, worth 250
  // points on top of the base of 1250, complete the event before its total is read. The score is
  // raised before OnTakedown, so that the gauges find the new score when they react.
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
    // The second takedown follows after .3 s, while the acts above give a single one 2.5 s. The
    // gauges thus have to cope with a takedown that interrupts the display of another.
    Run(.3f);
    takeDown();
  });
  Act("damage fills the ring", 1, [&] { fury->State().SetPoolPercentage(.5f); });
  Act("the ring is full", 3, [&] { fury->State().SetPoolPercentage(1); });
  // Ends the fury by hand, so the record doesn't depend on how long a full ring lasts.
  Act("the fury ends", 1.5f, [&] { fury->State().Stop(); });
  // Little time has to be left first, so that the next act shows the way back from under ten
  // seconds to well above.
  Act("ten seconds are left", 1.5f, [&] { SetTimeLeft(10); });
  Act("20 seconds are added", 1.5f, [&] { bench.race->AddTime(20); });
  motion->Compare("rampage");
}

// ---- a race against rivals

// The player and two rivals stand still, at distances that the test chooses.
struct RivalMotions : GaugeMotions {
  // The tests change only the distance. Before each frame, the place on the road and the position
  // in the race are derived from it. A negative distance means that the rival is behind the
  // player.
  struct Rival {
    float ahead;  // m from the player
    Ref<DriftCar> car = {};
  };
  Rival ada{.ahead = 120};
  Rival bo{.ahead = 30};
  float time = 0;  // s of the race

  RivalMotions() {
    UserSettingsData::SetMetricUnits(true);
    bench.rules.opponents = {"x"};  // any name makes it a race against rivals
    ada.car = AddRival(ada.ahead, 2'000'000'127, "Ada");
    bo.car = AddRival(bo.ahead, 2'000'000'037, "Bo");
    FreezeRace();  // otherwise the race would determine the positions itself
    StandStill();
    eachFrame = [&] {
      // The list copies both rivals anew in each frame, so a distance that an act has changed
      // counts from the next frame on.
      for (const Rival& rival : {ada, bo}) Place(rival);
      UpdatePlayerPosition();
      // The race is frozen, so its clock is moved by hand, one frame of 1/60 s at a time. Without
      // this, the rank list would stay without positions, since it has none in the first 5 s.
      time += 1 / 60.f;
      bench.race->OverrideTimeElapsed(time);
    };
  }
  // Adds another player's recorded drive. The ids of these players begin at 2,000,000,000.
  Ref<DriftCar> AddRival(float ahead, int64_t playerId, const char* name) {
    const Ref<DriftCar> car = bench.AddRival("skylineR34", {0, 0, ahead}, {.isTarget = false});
    car->ghost->userID = playerId;
    car->ghost->userName = name;
    Stop(*car->Handling());
    return car;
  }
  // Near rivals are on the left lane and distant ones on the right, so that their panels don't overlap.
  void Place(const Rival& rival) const {
    constexpr float leftLane = -3;  // x in m
    constexpr float rightLane = 3;
    // A rival at exactly 50 m counts as near, and so does one behind the player. At the start, Ada
    // at 120 m is on the right and Bo at 30 m on the left.
    const bool isNear = rival.ahead <= 50;
    rival.car->object->Transform()->SetPosition({isNear ? leftLane : rightLane, 0, rival.ahead});
    rival.car->CurrentRacePosition = RacePositionAt(rival.ahead);
  }
  // Sends the event only when the position has changed, not in each frame. Cars count positions
  // from 0 but the event from 1: behind both rivals, the player has position 2, and the event says
  // 3 of 3.
  void UpdatePlayerPosition() const {
    const int position = RacePositionAt(0);
    if (position == bench.player->CurrentRacePosition) return;
    bench.player->CurrentRacePosition = position;
    SendHudEvent(HUD_EVENT_TYPE::racePositionsUpdate, std::array{position + 1, 3});
  }
  // Returns the number of cars further ahead than this, which is also the position in the race, from 0.
  int RacePositionAt(float ahead) const {
    const std::array cars{ada.ahead, bo.ahead, /*player=*/0.f};
    // Only cars strictly further ahead count, so a car never counts itself. With Ada at 120, Bo at
    // 30 and the player at 0, the positions are 0, 1 and 2. Cars at the same distance would share
    // a position.
    return int(std::ranges::count_if(cars, [&](float car) { return car > ahead; }));
  }
};

TEST_F(RivalMotions, OfOvertaking) {
  Drive({"RacePosition", "RankList", "FloatingInfoManager", "Middle"});
  // The search includes inactive objects, because the rank list may still be hidden at this point.
  hud->object->Get<UI::HUDRankList>(Scope::Descendants, Inactive::Include)->SetupRace({bench.player, ada.car, bo.car});
  Act("the race begins", 2, [] {});
  Act("the first rival comes nearer", 1, [&] { ada.ahead = 70; });
  // Bo jumps from 30 m to -25 m in one step, so the player goes from third to second place in a
  // single frame.
  Act("the second rival is overtaken", 2.5f, [&] { bo.ahead = -25; });
  Act("the first rival is overtaken", 2.5f, [&] { ada.ahead = -20; });
  // Ada drops from -20 m to -60 m and thereby behind Bo at -25 m. The rivals swap positions while
  // the player stays first, so no position event is sent.
  Act("the first rival falls back", 1, [&] { ada.ahead = -60; });
  Act("the first rival overtakes the player", 2.5f, [&] { ada.ahead = 20; });
  motion->Compare("rivals");
}

// ---- statistics

struct StatisticMotions : GaugeMotions {
  StatisticMotions() { FreezeRace(); }
  // Expects the total so far, not the increase, so the callers have to keep the sum themselves.
  static void Report(Row<DStatsTracking> statistic, float total) { SendHudEvent(HUD_EVENT_TYPE::statsUpdate, total, statistic); }
  void RecordStatistics() {
    auto& statistics = Data_Gameplay::StatsTracking();
    float driftTime = 0;  // s
    float nearMisses = 0;
    bool isDrifting = false;
    // The acts only switch isDrifting; the drift time grows here, by one frame at a time. It is
    // never reset, so a later drift goes on from the total of the earlier ones.
    eachFrame = [&] {
      if (!isDrifting) return;
      driftTime += 1 / 60.f;
      Report(statistics.DriftTime(), driftTime);
    };
    const auto missNarrowly = [&] { Report(statistics.CloseCalls(), ++nearMisses); };
    Drive({"Statistics"});
    motion->recordsPositions = true;
    Act("a drift", 1.5f, [&] { isDrifting = true; });
    Act("a near miss", 1, missNarrowly);
    Act("the drift ends", 1.5f, [&] { isDrifting = false; });
    Act("another drift", 1.6f, [&] { isDrifting = true; });
    Act("three statistics at once", 3, [&] {
      // The drift stops in the same moment in which a near miss and destruction are reported, so
      // three labels compete for the space.
      isDrifting = false;
      missNarrowly();
      Report(statistics.Destruction(), 20);
    });
    Act("a third drift", 1.6f, [&] { isDrifting = true; });
    // The function above refers to local variables of this method. It has to be removed before
    // they are gone, or the next frame would use dangling references.
    eachFrame = nullptr;
  }
};

TEST_F(StatisticMotions, AtBothSidesOfTheScreen) {
  UserSettingsData::SetMinimapPositionInverted(false);
  Open();  // the labels take their side when they are created
  RecordStatistics();
  motion->Compare("counted");
  // The other side has a record of its own. The totals are local to RecordStatistics, so they
  // begin at zero again.
  UserSettingsData::SetMinimapPositionInverted(true);
  Open();
  RecordStatistics();
  motion->Compare("counted_left");
}

TEST_F(StatisticMotions, OfLeaps) {
  bench.rules.requiredAirTime = 5;
  const auto fly = [](float total) { return [total] { Report(Data_Gameplay::StatsTracking().AirTime(), total); }; };
  Drive({"SegmentCenter", "Statistics"});
  Act("the race begins", .3f, [] {});
  // The goal is 5 s. The totals stay below it, pass it narrowly with 5.2 and then exceed it
  // clearly with 7.
  Act("3 s of air time", .5f, fly(3));
  Act("5.2 s of air time", 1, fly(5.2f));
  Act("7 s of air time", 3, fly(7));
  motion->Compare("leaps");
}

TEST_F(StatisticMotions, OfDestruction) {
  bench.rules.destructionTarget = 9;
  // The event carries the points so far and the target. The totals 4, 10 and 14 mean that the
  // first wall passes the target of 9 and the second adds to a goal already reached.
  const auto smash = [](int points) { return [points] { SendHudEvent(HUD_EVENT_TYPE::destruction, std::array{points, 9}); }; };
  Drive({"SegmentLeft"});
  Act("the race begins", .3f, [] {});
  Act("a fence", .5f, smash(4));
  Act("a wall", 1, smash(10));
  Act("another wall", 1, smash(14));
  motion->Compare("destruction");
}
