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

// A race against three targets at a time, with a special target after every second takedown and a boss after every sixth.
struct EndlessTakedownRace : WholeRace {
  DEndlessTakedown tuning;
  DGameMode mode;
  std::vector<float> healthGains;  // as shown to the player
  std::string furyEvents;
  Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([this](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::playerHealthGain) healthGains.push_back(event.eventParam);
    if (event.eventType == HUD_EVENT_TYPE::furyModeStarted) furyEvents += "starts ";
    if (event.eventType == HUD_EVENT_TYPE::furyModeStoppped) furyEvents += "ends ";
  });

  EndlessTakedownRace() : WholeRace({.rivals = 0}) {
    rules.level = "track_LA_DTN_downtownEndless";
    rules.isEndless = true;
    rules.raceMode = DRace::eRaceMode::Takedown;
    rules.requiredPlacement = 0;
    rules.timeLimit = 25;
    rules.aiHeadStart = {100, 200, 250};
    tuning.idealSessionLength = 180;
    tuning.bonusTimeMin = 2;
    tuning.standardOpponents = {"LA_TDBrakmor_Standard"};
    tuning.maxStandardTargets = 3;
    tuning.bonusTimeStandardTarget = 10;
    tuning.specialOpponents = {"LA_TDBrakmor_Armoured"};
    tuning.maxSpecialTargets = 1;
    tuning.specialTargetFrequency = 2;
    tuning.bonusTimeSpecialTarget = 15;
    tuning.healthRepairSpecialTarget = 10;
    tuning.bossOpponents = {"LA_TDBrakmor_Truck"};
    tuning.maxBossTargets = 1;
    tuning.bossTargetFrequency = 6;
    rules.endlessTakedownMode = &tuning;
    rules.gameMode = &mode;
  }

  const Gameplay::EndlessTakedown::FuryModeState& Fury() const {
    return Player().object->Get<Gameplay::EndlessTakedown::FuryMode>()->State();
  }
  Ref<DriftCar> Target(TakedownTargetType type) const {  // null if there is none
    for (auto& car : race->CarManager()->GetRivalCarsNonAlloc())
      if (car && !car->DidGetTakenDown && car->object->Get<TakedownOpponentData>()->TargetType == type) return car;
    return nullptr;
  }
  int TakedownCount() const { return race->TakedownEventManager()->Scores()->TotalTakedownCount(); }
  void TakeDown(Ref<DriftCar> car) {
    race->TakedownEventManager()->RegisterDamageInflicted(car->Health(), car);
    car->TakenDown();
  }
  // Limits the speed of the player's car, so that the AI, which drives it, doesn't take down any targets.
  void DriveSlowly(float seconds) {
    constexpr float maxSpeed = 25;  // m/s
    for (float time = 0; time < seconds; time += .02f) {
      Player().Handling()->SetVelocity(ClampMagnitude(Player().Handling()->velocity(), maxSpeed));
      world::Frames();
    }
  }
  void AwaitTarget(TakedownTargetType type) {
    constexpr float maxTime = 15, step = 5;  // s
    for (float time = 0; time < maxTime && !Target(type); time += step) DriveSlowly(step);
    if (!Target(type)) throw std::runtime_error("no target has appeared");
  }

  // ---- steps of the test, in this order. Each of them continues where the last one ended.
  void ExpectTimeAndFuryForATakedown() {
    constexpr float bonusTime = 9;  // s; a little less than bonusTimeStandardTarget, which decreases during the session
    const float timeLeft = race->TimeLeft();
    TakeDown(Target(Standard));
    EXPECT_NEAR(race->TimeLeft() - timeLeft, bonusTime, .1f);
    EXPECT_NEAR(Fury().PoolPercentage(), .25f, .01f);
  }
  void ExpectThatANearWreckStays() {
    const Ref<DriftCar> target = Target(Standard);
    target->object->Transform()->SetPosition(Player().object->Transform()->TransformPoint({0, 0, 40}));
    TakeDown(target);
    DriveSlowly(.5f);
    EXPECT_TRUE(target->object->IsActive()) << "a wreck disappeared in front of the player";
  }
  void ExpectHealthForASpecialTarget() {
    AwaitTarget(Special);
    Player().AddHealth(-50);
    const float health = Player().Health();
    TakeDown(Target(Special));
    Player().ApplyDamage(5);  // has no effect: a takedown makes the car invincible for a moment
    EXPECT_FLOAT_EQ(Player().Health(), health + tuning.healthRepairSpecialTarget);
    EXPECT_THAT(healthGains, ElementsAre(10)) << "the HUD doesn't show the repair";
  }
  void FillFuryMeter() {  // with two takedowns, since the meter also runs down with time
    TakeDown(Target(Standard));
    AwaitTarget(Standard);
    TakeDown(Target(Standard));
    DriveSlowly(.5f);
    EXPECT_TRUE(Player().IsInFuryMode());
  }
  void ExpectLittleTimeInFuryMode() {
    const float timeLeft = race->TimeLeft();
    TakeDown(Target(Standard));
    EXPECT_NEAR(race->TimeLeft() - timeLeft, tuning.bonusTimeMin, .1f);
    EXPECT_EQ(Fury().Pool(), 0);
  }
  // The takedowns so far: a standard target, the one that stays as a wreck, a special one, two that fill the fury meter, and one in
  // fury mode.
  static void ExpectScoresOfSixTakedowns() {
    const TakedownScores& scores = *LevelGoalCheck::EndlessTakedownScores;
    EXPECT_EQ(scores.TotalFuryTakedownCount(), 1);
    EXPECT_EQ(scores.TotalFuryModeAcivationCount(), 1);
    EXPECT_EQ(scores.TotalTakedownCount(), 6);
    EXPECT_GT(scores.TotalPoints(), 0);
    EXPECT_EQ(int(LevelGoalCheck::EndlessTakedownScore), scores.TotalPoints());
    // Of the six takedowns, one counts for each of these missions.
    const char* const missions[] = {
        "ChallengeMission_27",  // takedowns in fury mode
        "ChallengeMission_23",  // takedowns of vans
    };
    for (const char* id : missions) {
      const MissionData mission(/*slot=*/0, DMission::GetMission(id), /*seed=*/1, /*difficulty=*/0);
      EXPECT_EQ(UserMissionsData::CountConditionalTakedowns(mission, {.TakedownScores = LevelGoalCheck::EndlessTakedownScores}), 1)
          << id;
    }
  }
  void ExpectDoubleFuryForABoss() {
    constexpr float furyDuration = 5.5f;  // s
    DriveSlowly(furyDuration);
    ASSERT_TRUE(Target(Boss));
    const float before = Fury().PoolPercentage();
    TakeDown(Target(Boss));
    EXPECT_NEAR(Fury().PoolPercentage(), before + .5f, .01f);
  }
  void ExpectThatTargetsLeftBehindReappearAhead() {
    AwaitTarget(Standard);
    DriftCar& target = *Target(Standard);
    const auto [position, rotation] = target.RespawnPoseFor(PositionOf(Player()) - Vector3Forward * 160.f, nullptr);
    target.RespawnAt(position, rotation);
    EXPECT_LT(PositionOf(target).z, PositionOf(Player()).z - 100);
    DriveSlowly(2);
    EXPECT_GT(PositionOf(target).z, PositionOf(Player()).z);
  }
};

}  // namespace

TEST(EndlessTakedown, LastsWhileTakedownsAddTime) {
  EndlessTakedownRace run;
  run.Start();
  EXPECT_EQ(run.race->CarManager()->HowManyRivalCars(), 3);
  EXPECT_EQ(run.Fury().MaxDuration(), Data_Gameplay::RampageCarTypeDepletion().Item("Muscle")->duration);
  EXPECT_LT(run.Target(Standard)->takedownEvasionStrength, .5f) << "targets evade for too long in a race against time";
  const int firstPI = run.Target(Standard)->PI();

  run.ExpectTimeAndFuryForATakedown();
  run.ExpectThatANearWreckStays();
  EXPECT_EQ(run.TakedownCount(), run.tuning.specialTargetFrequency);  // so a special target appears now
  run.ExpectHealthForASpecialTarget();
  run.FillFuryMeter();
  run.AwaitTarget(Standard);
  EXPECT_GT(run.Target(Standard)->PI(), firstPI) << "later targets aren't stronger";
  run.ExpectLittleTimeInFuryMode();
  run.ExpectScoresOfSixTakedowns();
  EXPECT_EQ(run.TakedownCount(), run.tuning.bossTargetFrequency);  // so a boss appears now
  run.ExpectDoubleFuryForABoss();
  run.ExpectThatTargetsLeftBehindReappearAhead();

  EXPECT_TRUE(run.PlayUntil(lostLevel, 200));
  EXPECT_FALSE(run.Player().IsInFuryMode());
  EXPECT_TRUE(run.furyEvents.starts_with("starts ends ")) << run.furyEvents;  // afterwards the AI takes down targets by itself
}
