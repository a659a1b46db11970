// An endless takedown race on a real track: new targets keep appearing, and takedowns give time, health and fury.
#include "game/data/sheets/gameplay/RampageCarTypeDepletion.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserMissionsData.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;
using enum TakedownTargetType;
using testing::ElementsAre;

namespace {

// A race against three standard targets at a time, with a special target after every second takedown. The AI drives the player's
// car.
struct EndlessTakedownRace : WholeRace {
  static constexpr float furyPerTakedown = .25f;  // share of the fury meter that a standard target fills

  DEndlessTakedown targets;
  DGameMode mode;
  std::vector<float> healthGains;  // as shown to the player
  std::string furyEvents;          // "starts ends …"
  Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([this](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::playerHealthGain) healthGains.push_back(event.eventParam);
    if (event.eventType == HUD_EVENT_TYPE::furyModeStarted) furyEvents += "starts ";
    if (event.eventType == HUD_EVENT_TYPE::furyModeStoppped) furyEvents += "ends ";
  });

  explicit EndlessTakedownRace(int takedownsPerBoss = 6) : WholeRace({.rivals = 0}) {
    rules.level = "track_LA_DTN_downtownEndless";
    rules.isEndless = true;
    rules.raceMode = DRace::eRaceMode::Takedown;
    rules.requiredPlacement = 0;
    rules.timeLimit = 25;                 // s
    rules.aiHeadStart = {100, 200, 250};  // m
    rules.endlessTakedownMode = &targets;
    rules.gameMode = &mode;

    targets.idealSessionLength = 180;  // s
    targets.bonusTimeMin = 2;          // s

    targets.standardOpponents = {"LA_TDBrakmor_Standard"};
    targets.maxStandardTargets = 3;
    targets.bonusTimeStandardTarget = 10;  // s

    targets.specialOpponents = {"LA_TDBrakmor_Armoured"};
    targets.maxSpecialTargets = 1;
    targets.specialTargetFrequency = 2;
    targets.bonusTimeSpecialTarget = 15;  // s
    targets.healthRepairSpecialTarget = 10;

    targets.bossOpponents = {"LA_TDBrakmor_Truck"};
    targets.maxBossTargets = 1;
    targets.bossTargetFrequency = takedownsPerBoss;
    Start();
  }

  const Gameplay::EndlessTakedown::FuryModeState& Fury() const {
    return Player().object->Get<Gameplay::EndlessTakedown::FuryMode>()->State();
  }
  // Returns a target of this type that drives; null if there is none.
  Ref<DriftCar> Target(TakedownTargetType type) const {
    for (auto& car : race->CarManager()->GetRivalCarsNonAlloc())
      if (car && !car->DidGetTakenDown && car->object->Get<TakedownOpponentData>()->TargetType == type) return car;
    return nullptr;
  }

  void TakeDown(Ref<DriftCar> car) {
    race->TakedownEventManager()->RegisterDamageInflicted(car->Health(), car);
    car->TakenDown();
  }
  // Limits the speed of the player's car, so that the AI, which drives it, doesn't take down any targets.
  void DriveSlowly(float seconds) {
    constexpr float maxSpeed = 25;  // m/s
    for (float time = 0; time < seconds; time += float(world::frameTime)) {
      Player().Handling()->SetVelocity(ClampMagnitude(Player().Handling()->velocity(), maxSpeed));
      world::Frames();
    }
  }
  void AwaitTarget(TakedownTargetType type) {
    constexpr float maxTime = 15, step = 5;  // s
    for (float time = 0; time < maxTime && !Target(type); time += step) DriveSlowly(step);
    if (!Target(type)) throw std::runtime_error("no target has appeared");
  }
  void TakeDownStandardTargets(int count) {
    for (int i = 0; i < count; ++i) {
      AwaitTarget(Standard);
      TakeDown(Target(Standard));
    }
  }
  void StartFuryMode() {
    constexpr int maxTakedowns = 8;  // four takedowns fill the meter, but it also runs down with time
    for (int i = 0; i < maxTakedowns && !Player().IsInFuryMode(); ++i) {
      TakeDownStandardTargets(1);
      DriveSlowly(.5f);
    }
    ASSERT_TRUE(Player().IsInFuryMode());
  }
};

}  // namespace

// ---- targets

TEST(EndlessTakedown, BeginsWithStandardTargetsThatDoNotEvadeForLong) {
  EndlessTakedownRace run;
  EXPECT_EQ(run.race->CarManager()->HowManyRivalCars(), run.targets.maxStandardTargets);
  EXPECT_LT(run.Target(Standard)->takedownEvasionStrength, .5f) << "targets evade for too long in a race against time";
}

TEST(EndlessTakedown, AWreckNearThePlayerStays) {
  EndlessTakedownRace run;
  const Ref<DriftCar> target = run.Target(Standard);
  const Vector3 ahead = run.Player().object->Transform()->TransformPoint({0, 0, 40});  // m
  target->object->Transform()->SetPosition(ahead);
  run.TakeDown(target);
  run.DriveSlowly(.5f);
  EXPECT_TRUE(target->object->IsActive());
}

TEST(EndlessTakedown, LaterTargetsAreStronger) {
  EndlessTakedownRace run;
  const int firstPI = run.Target(Standard)->PI();
  run.TakeDownStandardTargets(run.targets.maxStandardTargets);
  run.AwaitTarget(Standard);
  EXPECT_GT(run.Target(Standard)->PI(), firstPI);
}

TEST(EndlessTakedown, TargetsLeftBehindReappearAhead) {
  EndlessTakedownRace run;
  run.DriveSlowly(12);  // drives until there is enough road behind the player
  run.AwaitTarget(Standard);
  DriftCar& target = *run.Target(Standard);
  const Vector3 farBehind = PositionOf(run.Player()) - Vector3Forward * 160.f;  // m
  const auto [position, rotation] = target.RespawnPoseFor(farBehind, nullptr);
  target.RespawnAt(position, rotation);
  ASSERT_LT(PositionOf(target).z, PositionOf(run.Player()).z - 100);
  run.DriveSlowly(2);
  EXPECT_GT(PositionOf(target).z, PositionOf(run.Player()).z);
}

// ---- what a takedown gives

TEST(EndlessTakedown, ATakedownGivesTimeAndFury) {
  EndlessTakedownRace run;
  constexpr float bonusTime = 9;  // s; a little less than bonusTimeStandardTarget, which decreases during the session
  const float timeLeft = run.race->TimeLeft();
  run.TakeDown(run.Target(Standard));
  EXPECT_NEAR(run.race->TimeLeft() - timeLeft, bonusTime, .1f);
  EXPECT_NEAR(run.Fury().PoolPercentage(), run.furyPerTakedown, .01f);
}

TEST(EndlessTakedown, ABossGivesTwiceAsMuchFury) {
  EndlessTakedownRace run(/*takedownsPerBoss=*/1);
  run.TakeDownStandardTargets(1);
  run.AwaitTarget(Boss);
  const float before = run.Fury().PoolPercentage();
  run.TakeDown(run.Target(Boss));
  EXPECT_NEAR(run.Fury().PoolPercentage(), before + 2 * run.furyPerTakedown, .01f);
}

TEST(EndlessTakedown, ASpecialTargetRepairsTheCar) {
  EndlessTakedownRace run;
  run.TakeDownStandardTargets(run.targets.specialTargetFrequency);
  run.AwaitTarget(Special);
  run.Player().AddHealth(-50);
  const float health = run.Player().Health();
  run.TakeDown(run.Target(Special));
  run.Player().ApplyDamage(5);  // has no effect: a takedown makes the car invincible for a moment
  EXPECT_FLOAT_EQ(run.Player().Health(), health + run.targets.healthRepairSpecialTarget);
  EXPECT_THAT(run.healthGains, ElementsAre(run.targets.healthRepairSpecialTarget)) << "the HUD doesn't show the repair";
}

TEST(EndlessTakedown, TakedownsCountForMissions) {
  EndlessTakedownRace run;
  const auto takedownsThatCount = [](const char* mission) {
    const MissionData data(/*slot=*/0, DMission::GetMission(mission), /*seed=*/1, /*difficulty=*/0);
    return UserMissionsData::CountConditionalTakedowns(data, {.TakedownScores = LevelGoalCheck::EndlessTakedownScores});
  };
  run.TakeDownStandardTargets(run.targets.specialTargetFrequency);
  run.AwaitTarget(Special);
  run.TakeDown(run.Target(Special));
  EXPECT_EQ(takedownsThatCount("ChallengeMission_23"), 1);  // counts takedowns of vans, such as the special target
  run.StartFuryMode();
  run.TakeDownStandardTargets(1);
  EXPECT_EQ(takedownsThatCount("ChallengeMission_27"), 1);  // counts takedowns in fury mode
}

// ---- fury mode, which starts once the meter is full

TEST(EndlessTakedown, FuryModeLastsAsLongAsTheCarsTypeAllows) {
  EndlessTakedownRace run;
  EXPECT_EQ(run.Fury().MaxDuration(), Data_Gameplay::RampageCarTypeDepletion().Item("Muscle")->duration);
}

TEST(EndlessTakedown, TakedownsInFuryModeGiveLittleTimeAndNoFury) {
  EndlessTakedownRace run;
  run.StartFuryMode();
  run.AwaitTarget(Standard);
  const float timeLeft = run.race->TimeLeft();
  run.TakeDown(run.Target(Standard));
  EXPECT_NEAR(run.race->TimeLeft() - timeLeft, run.targets.bonusTimeMin, .1f);
  EXPECT_EQ(run.Fury().Pool(), 0);
}

TEST(EndlessTakedown, TakedownsInFuryModeHaveTheirOwnScore) {
  EndlessTakedownRace run;
  run.StartFuryMode();
  const TakedownScores& scores = *LevelGoalCheck::EndlessTakedownScores;
  const int takedownsBefore = scores.TotalTakedownCount();
  run.TakeDownStandardTargets(1);
  EXPECT_EQ(scores.TotalTakedownCount(), takedownsBefore + 1);
  EXPECT_EQ(scores.TotalFuryTakedownCount(), 1);
  EXPECT_EQ(scores.TotalFuryModeAcivationCount(), 1);
  EXPECT_GT(scores.TotalPoints(), 0);
  EXPECT_EQ(int(LevelGoalCheck::EndlessTakedownScore), scores.TotalPoints());
}

// ---- the end

TEST(EndlessTakedown, EndsWhenTheTimeIsUp) {
  EndlessTakedownRace run;
  run.StartFuryMode();
  EXPECT_TRUE(run.PlayUntil(lostLevel, 200));
  EXPECT_FALSE(run.Player().IsInFuryMode());
  // Fury mode may start again, since the AI continues the race and takes down targets.
  EXPECT_TRUE(run.furyEvents.starts_with("starts ends ")) << run.furyEvents;
}
