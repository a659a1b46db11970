#include <gmock/gmock.h>
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/effects/FxJetstream.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/race/takedowns/EndlessTakedownLogic.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/traffic/CivilianCar.h"
#include "tests/race/KillZoneAhead.h"
#include "tests/race/RaceBench.h"
#include "toolkit/framework/DeviceScreen.h"
using namespace engine;
using namespace KovraEngine;
using testing::ElementsAre;

namespace {

// A takedown race on a straight road. Records all takedown events.
struct Chase : RaceBench {
  std::vector<TakedownEvent> told;
  Subscription takedownSubscription =
      race->TakedownEventManager()->OnTakedown.Add([this](const TakedownEvent& event) { told.push_back(event); });
  Chase(int required = 10) {
    RaceForTakedowns(required);
    AddRoad(6000);
    AddPlayer("skylineR34");
  }
  void SteerTowards(Ref<DriftCar> car) {  // aims between the car's heading and its direction of movement
    const Vector3 nose = player->object->Transform()->Forward(), slides = Normalized(Handling().velocity() + nose);
    const Vector3 direction = Normalized(PositionOf(*car) - PositionOf(*player));
    Hands().Steer(Clamp(2 * Cross(nose + slides, direction).y, -1, 1));
  }
  void Place(Ref<DriftCar> car, Vector3 position, float yaw = 0) {
    car->object->Transform()->SetPositionAndRotation(position, AngleAxis(yaw, Vector3Up));
    car->Handling()->SetVelocity(Vector3Zero);
  }
};

}  // namespace

TEST(Takedown, IsToldApartByHowTheCarsMet) {
  const struct {
    const char* style;
    Vector3 player;
    Vector3 target;
    float yaw;
    float wait;
  } cases[] = {
      {"rear", {0, 0, -4.5f}, {0, 0, 0}, 0, 0}, {"side", {2.3f, 0, .5f}, {0, 0, 0}, 0, 0},
      {"tbone", {-3.2f, 0, 0}, {0, 0, 0}, 90, 0}, {"dfa", {0, 2, 0}, {0, 0, 0}, 0, 0}, {"midair", {0, 6, -4.5f}, {0, 6, 0}, 0, 0},
      {"rear", {2.3f, 0, .5f}, {0, 0, 0}, 0, .5f},  // the hit was too long ago for its direction to count
  };
  for (const auto& [style, playersPlace, targetsPlace, yaw, wait] : cases) {
    SCOPED_TRACE(style);
    Reset();
    Chase chase;
    Ref<DriftCar> target = chase.AddRival("skylineR34", {0, 0, 40});
    target->HitByPlayer();
    chase.Run(wait);
    chase.Place(chase.player, playersPlace, yaw);
    chase.Place(target, targetsPlace);
    chase.Run(.05f);
    target->TakenDown({.playSequence = true});
    target->TakenDown({.playSequence = true});  // a wreck can't be taken down again
    ASSERT_EQ(chase.told.size(), 1u);
    ASSERT_EQ(chase.told[0].TakedownStyles.size(), 1u);
    EXPECT_EQ(chase.told[0].TakedownStyles[0].Type->id, style);
  }
}

TEST(Takedown, IsOfOneKindWhereNobodyTellsThemApart) {
  Chase chase;
  const Ref<DriftCar> target = chase.AddRival("skylineR34", {0, 0, 40});
  chase.race->TakedownEventManager()->Evaluators = {&StandardTakedown, &StandardTakedown, &RearTakedown};
  target->HitByPlayer();
  target->TakenDown({.playSequence = true});
  ASSERT_EQ(chase.told.size(), 1u);
  ASSERT_EQ(chase.told[0].TakedownStyles.size(), 1u);
  EXPECT_EQ(chase.told[0].TakedownStyles[0].Type->id, "standard");
}

TEST(Takedown, HurlsNoWreckAway) {
  const float speed = 110;
  for (float yaw : {20.f, 90.f, 135.f}) {
    SCOPED_TRACE(yaw);
    Reset();
    Chase chase;
    const Ref<DriftCar> target = chase.AddRival("skylineR34", {0, 0, 40});
    chase.Run(1);
    target->TakenDown();
    chase.Place(target, target->object->Transform()->Position(), yaw);
    target->Handling()->SetVelocity({0, 0, speed});
    float fastest = 0;
    for (int i = 0; i < 120; ++i) {
      chase.Run(1 / 60.f);
      fastest = std::max(fastest, Magnitude(target->Handling()->velocity()));
    }
    EXPECT_LT(fastest, speed + 1);
  }
}

TEST(Takedown, ThrowsNobodyIntoTheSkyWhoLandsOnATruck) {
  Chase chase;
  const Ref<DriftCar> truck = chase.AddRival("truckTrailer", {0, 0, 40}, {.takedownHits = 4});
  chase.Run(.5f);
  truck->Handling()->SetVelocity({0, 0, 40});
  chase.player->object->Transform()->SetPosition(PositionOf(*truck) + Vector3(0, 4, -4));
  chase.Handling().SetVelocity({0, -2, 60});
  const float from = chase.RaceBench::Position().y;
  for (int i = 0; i < 120; ++i) {
    chase.Run(1 / 60.f);
    ASSERT_LT(chase.RaceBench::Position().y, from + 2);
  }
  EXPECT_TRUE(truck->HasBeenHitByPlayer());
}

TEST(Takedown, CountsForWhoKnocksATargetOffTheRoad) {
  for (const bool isHit : {false, true}) {
    Reset();
    Chase chase;
    const Ref<DriftCar> target = chase.AddRival("gtx", {0, 0, 40});
    if (isHit) target->HitByPlayer();
    AddKillZoneAhead(*target, 0);
    chase.Run(.2f);
    EXPECT_TRUE(target->DidCrash);
    EXPECT_EQ(target->DidGetTakenDown, isHit);
  }
}

TEST(Takedown, OnlyATargetThatWrecksItselfIsSoonBack) {
  Chase chase;
  const Ref<DriftCar> careless = chase.AddRival("gtx", {0, 0, 40}), beaten = chase.AddRival("gtx", {8, 0, 40});
  careless->Crash();
  beaten->TakenDown();
  chase.Run(1);
  EXPECT_TRUE(careless->DidCrash);
  EXPECT_TRUE(beaten->DidCrash);
  chase.Run(1.2f);
  EXPECT_FALSE(careless->DidCrash);
  EXPECT_FALSE(careless->DidGetTakenDown);
  EXPECT_TRUE(beaten->DidCrash);
  EXPECT_TRUE(beaten->DidGetTakenDown);
}

TEST(Takedown, RamsWinTheRace) {
  Chase chase(2);
  const Ref<DriftCar> targets[] = {chase.AddRival("gtx", {-3, 0, 40}), chase.AddRival("skylineR34", {3, 0, 70})};
  for (int i : {0, 1}) {
    const Ref<DriftCar>& target = targets[i];
    chase.rules.secondsPerTakedown = i ? 7 : 0;  // 0: the default time bonus
    const float before = chase.race->TimeLeft() + chase.race->TimeElapsed();
    EXPECT_EQ(chase.race->EngineState(), ENGINESTATE::running);
    chase.RunUntil(
        [&] {
          chase.SteerTowards(target);
          return target->DidGetTakenDown;
        },
        80);
    ASSERT_TRUE(target->DidGetTakenDown);
    EXPECT_EQ(chase.race->TimeLeft() + chase.race->TimeElapsed(), before + (i ? 7 : 20));
  }
  chase.Run(.1f);
  EXPECT_EQ(chase.race->EngineState(), ENGINESTATE::wonLevel);
  EXPECT_EQ(LevelGoalCheck::NumTakedowns(), 2);
  // Cash is paid for this statistic.
  EXPECT_EQ(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().Takedowns()), 2);
  EXPECT_EQ(chase.race->TakedownEventManager()->Scores()->TotalTakedownCount(), 2);
  EXPECT_EQ(chase.race->CarManager()->HowManyRivalCars(), 0);
}

TEST(Takedown, StreaksGoByTheClockOfTheRace) {
  struct Prices : ITakedownEventCashProvider {
    bool pays = true;  // endless takedown races pay up to a limit
    bool CanEarnCash() const override { return pays; }
    int GetBaseValue(TakedownTargetType type) const override { return type == TakedownTargetType::Boss ? 100 : 20; }
    float GetCashMultiplier(const DTakedown&) const override { return 1.5f; }
  } prices;
  Chase chase;
  TakedownEventManager& manager = *chase.race->TakedownEventManager();
  manager.CashProvider = &prices;
  std::vector<int> streaks;
  for (float wait : {0.f, 5.f, 7.4f, 7.6f, 1.f}) {
    const float startTime = Timers::GameTime();
    chase.Handling().RefillBoost(0);  // a full meter that isn't used triggers a hint, which nearly stops time
    chase.RunUntil([&] { return Timers::GameTime() >= startTime + wait; });
    chase.race->togglePause(PauseSwitch::On);
    chase.Run(5);
    chase.race->togglePause(PauseSwitch::Off);
    chase.AddRival("skylineR34", {0, 0, 1000})->TakenDown();
    streaks.push_back(chase.told.back().StreakCount);
  }
  EXPECT_THAT(streaks, ElementsAre(0, 1, 2, 0, 1));
  const DEndlessTakedown& values = *Data_Gameplay::EndlessTakedown().Default();
  EXPECT_EQ(chase.told[2].StreakPoints, 2 * values.pointsPerCombo);
  EXPECT_EQ(chase.told[2].TotalCash, 2 * values.cashPerCombo + 20);  // the cash multiplier of 1.5 is rounded down
  const TakedownScores& scores = *manager.Scores();
  EXPECT_EQ(scores.TotalStreaks(), 3);
  EXPECT_EQ(scores.BestStreakCount(), 2);
  EXPECT_EQ(scores.TotalPoints(), 5 * 5 * 20 + 4 * values.pointsPerCombo);
  prices.pays = false;
  chase.AddRival("skylineR34", {0, 0, 1000})->TakenDown();
  EXPECT_GT(chase.told.back().StreakPoints, 0);
  EXPECT_EQ(chase.told.back().StreakCash, 0);
}

TEST(Takedown, OfARunIsPaidByHowManyCameBefore) {
  Chase chase;
  DEndlessTakedown run;
  run.cashStandardTarget = {10, 30};
  chase.rules.endlessTakedownMode = &run;
  const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
  const auto earned = MakeShared<ChainEventInfo>(event);
  Storage::User().ProgressData().AddEventInfo(earned);
  event->SetAsCurrent(event->races[0]);
  Gameplay::EndlessTakedown::EndlessTakedownCashProvider prices;
  chase.race->TakedownEventManager()->CashProvider = &prices;
  std::vector<int> paid;
  int all = 0;
  for (int i = 0; i < 3; ++i) {
    chase.AddRival("skylineR34", {0, 0, 1000})->TakenDown();
    paid.push_back(chase.told.back().TotalCash - chase.told.back().StreakCash);
    all += chase.told.back().TotalCash;
  }
  EXPECT_THAT(paid, ElementsAre(10, 30, 30));
  EXPECT_EQ(earned->CashEarned(), all);
}

TEST(Takedown, TheTargetsOfARunGetStrongerThanThePlayersCar) {
  Chase chase;
  DEndlessTakedown run;
  DGameMode mode;
  chase.rules.endlessTakedownMode = &run;
  chase.rules.gameMode = &mode;
  chase.rules.raceMode = DRace::eRaceMode::Takedown;
  chase.rules.isEndless = true;
  const Ref<DriftCar> target = chase.AddRival("skylineR34", {0, 0, 1000});
  int before = 0;
  for (const int nth : {1, 10, 20, 30, 40}) {
    target->SetOpponentStats(nth, 1, target->carUpgradeData);
    EXPECT_GT(target->PI(), before);
    before = target->PI();
    EXPECT_EQ(target->PI() > chase.player->PI(), nth > 10) << "only later targets may be stronger than the player";
  }
}

TEST(Takedown, BoostHitsHarderAndFuryAtOnce) {
  Chase chase;
  const Ref<DriftCar> rival = chase.AddRival("skylineR34", {0, 0, 40}, {.takedownHits = 4});
  const auto harm = [&] { return float(CarDamageSystem::CarToCar(*chase.player, *rival, 10)); };
  const float plain = harm();
  chase.Place(chase.player, PositionOf(*rival) + Vector3(0, 4, 0));
  chase.Run(.05f);
  EXPECT_GT(harm(), 1.5f * plain) << "a hit from above doesn't cause more damage";
  chase.Place(chase.player, Vector3Zero);
  chase.Run(.05f);
  chase.Handling().RefillBoost(1);
  chase.Handling().TriggerBoost();
  ASSERT_TRUE(chase.Handling().IsBoosting());
  EXPECT_GT(harm(), plain);
  EXPECT_LT(harm(), rival->Health());
  rival->TakeBumpDamage(1);
  EXPECT_FALSE(chase.Handling().IsBoosting());
  EXPECT_GT(chase.Handling().BoostMeter(), .8f);  // the unused boost is refunded
  chase.player->object->Add<Gameplay::EndlessTakedown::FuryMode>()->State().Start(1);
  EXPECT_EQ(harm(), rival->Health());
}

TEST(Takedown, FuryReachesFurtherAsLongAsItLasts) {
  Chase chase;
  auto& fury = chase.player->object->Add<Gameplay::EndlessTakedown::FuryMode>()->State();
  const auto reach = [&] {  // returns in m how far the car's hull extends to the side
    chase.Run(.1f);
    const Vector3 beside = chase.RaceBench::Position() + Vector3(8, .5f, 0);
    return 8 - Distance(Physics::Raycast(beside, -Vector3Right, 8, LayerMasks::EnginePlayer).point, beside);
  };
  const float before = reach();
  fury.Start(1);
  EXPECT_GT(reach(), before * 1.5f);
  EXPECT_TRUE(SceneObject::FindInScenes<FxFuryModeJetstream>()->IsVisible()) << "the fury effect is invisible";
  fury.Stop();
  EXPECT_NEAR(reach(), before, .1f);
}

TEST(Takedown, FuryOutlastsAPauseButNotTheRaceThatIsLeftFromIt) {
  using enum ENGINESTATE;
  Chase chase;
  auto& fury = chase.player->object->Add<Gameplay::EndlessTakedown::FuryMode>()->State();
  fury.Start(1);
  for (auto [before, after, lasts] :
      {std::tuple(running, paused, true), {paused, running, true}, {running, paused, true}, {paused, lostLevel, false}}) {
    GameEvents::BroadcastStateChanged({before, after});
    EXPECT_EQ(fury.Active(), lasts);
  }
}

TEST(Takedown, PutsOutTheFlamesOfWhoeverBoosts) {
  Chase chase;
  const Ref<DriftCar> target = chase.AddRival("skylineR34", {0, 0, 1000});
  target->Handling()->RefillBoost(1);
  target->Handling()->TriggerBoost();
  target->ApplyDamage(1000);
  ASSERT_TRUE(target->DidGetTakenDown);
  EXPECT_FALSE(target->Handling()->IsBoosting());
}

TEST(Takedown, StreaksDontCountInFury) {
  Chase chase;
  chase.player->object->Add<Gameplay::EndlessTakedown::FuryMode>()->State().Start(1);
  for (int i = 0; i < 2; ++i) {
    chase.AddRival("skylineR34", {0, 0, 1000})->TakenDown();
    chase.Run(.1f);
    EXPECT_EQ(chase.told.back().StreakCount, 0);
  }
}

TEST(Takedown, IsShownInSlowMotion) {
  Chase chase;
  TakedownSequenceSelector& shots = *chase.race->TakedownSequences();
  shots.m_MajorSequenceCooldown = 5;  // s; short, since after a longer wait a hint would stop time
  auto takeDown = [&](TakedownTargetType type) {
    Ref<DriftCar> target = chase.AddRival("skylineR34", chase.RaceBench::Position() + Vector3(0, 0, 12));
    target->object->Get<TakedownOpponentData>()->TargetType = type;
    target->TakenDown({.playSequence = true});
    chase.Run(.1f);
    EXPECT_LT(Timers::GameTimeScale(), .6f);
    const Ref<ScriptedSequence> shot = shots.ActiveSequence();
    chase.RunUntil([&] { return !chase.race->CurrentScriptedSequence(); }, 4);
    EXPECT_EQ(Timers::GameTimeScale(), 1);
    return shot;
  };
  using enum TakedownTargetType;
  EXPECT_THAT(shots.m_MajorSequences, testing::Contains(takeDown(Standard)));
  EXPECT_THAT(shots.m_MinorSequences, testing::Contains(takeDown(Standard)));  // within the cooldown
  EXPECT_THAT(shots.m_SpecialTargetSequences, testing::Contains(takeDown(Boss)));
  Clock::time += 3600;
  Timers::ResetInitialCompensationBuffer();  // game time restarts, as when the race is driven again
  chase.Run(shots.m_MajorSequenceCooldown + 1);
  EXPECT_THAT(shots.m_MajorSequences, testing::Contains(takeDown(Standard)));
}

TEST(Takedown, AHitIsShownTooButNotInARunForAsManyAsOneCan) {
  for (const bool isRun : {false, true}) {
    Reset();
    Chase chase;
    DGameMode mode;
    chase.rules.gameMode = &mode;
    chase.rules.isEndless = isRun;
    chase.rules.raceMode = DRace::eRaceMode::Takedown;
    const Ref<DriftCar> target = chase.AddRival("skylineR34", {0, 0, 12}, {.takedownHits = 4});
    target->TakeBumpDamage(5);
    EXPECT_EQ(bool(chase.race->CurrentScriptedSequence()), !isRun);
  }
}

TEST(Takedown, IsFilmedWithTheWreckLargeWhereverItIs) {
  Chase chase;
  chase.race->TakedownSequences()->m_MajorSequenceCooldown = 0;  // every takedown gets a major sequence
  const Camera& camera = *chase.race->Camera()->Camera();
  for (const bool isUpright : {false, true}) {
    Screen::SetDeviceSize(isUpright ? 1080 : 1920, isUpright ? 1920 : 1080);
    Kovra::DeviceScreen::CheckAndDispatchScreenChanges();
    for (const Vector3& beside : {Vector3(4, 0, 4), {-3, 0, -5}, {9, 0, 1}, {2, 0, -20}}) {
      const Ref<DriftCar> target = chase.AddRival("skylineR34", chase.RaceBench::Position() + beside);
      chase.SetSpeed(30);
      target->TakenDown({.playSequence = true});
      for (int i = 0; i < 10; ++i) {
        chase.Run(.1f);
        const Vector3 viewportPosition = camera.WorldToViewport(PositionOf(*target));
        EXPECT_GT(std::min({viewportPosition.x, viewportPosition.y, 1 - viewportPosition.x, 1 - viewportPosition.y}), .2f)
            << isUpright << ' ' << beside.x << ' ' << i;
        EXPECT_GT(viewportPosition.z, 3) << isUpright << ' ' << beside.x << ' ' << i;
        EXPECT_LT(viewportPosition.z, 12) << isUpright << ' ' << beside.x << ' ' << i;
      }
      chase.Run(2);
    }
  }
}

TEST(Takedown, AWonHuntEndsWithTheLastWreckInThePictureWhereverItLies) {
  for (const float ahead : {12, -60}) {
    Reset();
    Chase chase(1);
    DGameMode mode;
    chase.rules.gameMode = &mode;
    const Vector3 underWay(0, 0, 500);
    chase.Place(chase.player, underWay);
    const Ref<DriftCar> target = chase.AddRival("skylineR34", underWay + Vector3(3, 0, ahead));
    chase.SetSpeed(50);
    target->TakenDown({.playSequence = true});
    chase.Run(.3f);
    const Camera& camera = *chase.race->Camera()->Camera();
    for (int i = 0; i < 10; ++i) {
      chase.Run(.1f);
      const Vector3 viewportPosition = camera.WorldToViewport(PositionOf(*target));
      EXPECT_GT(std::min({viewportPosition.x, viewportPosition.y, 1 - viewportPosition.x, 1 - viewportPosition.y}), .1f)
          << ahead << ' ' << i;
      EXPECT_GT(viewportPosition.z, 0) << ahead << ' ' << i;
      EXPECT_LT(viewportPosition.z, 25) << ahead << ' ' << i;
    }
  }
}

// ---- damage

TEST(Damage, DependsOnWhoIsHitAndByWhat) {
  const struct {
    const char* description;
    bool isTakedownRace;
    bool isTarget;
    int takedownHits;
    float force;
    float minDamage;
    float maxDamage;
  } rams[] = {
      {"a racing rival hardly feels it", false, false, 1, 1, 1, 11},
      {"a target of one hit", true, true, 1, 1, 100, 120},
      {"a target of five", true, true, 5, 1, 20, 33},
      {"lightly, it still counts", true, true, 5, .01f, 10, 20},
  };
  for (const auto& ram : rams) {
    SCOPED_TRACE(ram.description);
    Reset();
    Chase chase;
    if (!ram.isTakedownRace) {
      chase.rules.requiredTakedowns = 0;
      CarDamageSystem::SetTransformsForRace(&chase.rules);
    }
    Ref<DriftCar> rival = chase.AddRival("skylineR34", {0, 0, 40}, {.isTarget = ram.isTarget, .takedownHits = ram.takedownHits});
    const float damage = CarDamageSystem::CarToCar(*chase.player, *rival, ram.force);
    EXPECT_GE(damage, ram.minDamage);
    EXPECT_LE(damage, ram.maxDamage);
    rival->TakeBumpDamage(5);
    const float health = rival->Health();
    EXPECT_LT(health, 100);
    rival->TakeBumpDamage(5);
    EXPECT_EQ(rival->Health(), health) << "the second hit in the same moment causes damage";
    if (!ram.isTarget) continue;
    rival->AddHealth(damage + 5 - health);
    EXPECT_GE(CarDamageSystem::CarToCar(*chase.player, *rival, ram.force), rival->Health())
        << "the target survives with almost no health";
  }
}

TEST(Damage, OfWallsIsLimited) {
  Chase chase;
  auto slam = [&](Ref<DriftCar> car) {
    const float before = car->Health();
    CarDamageProcessor(car->Handling(), car).processWallDamage(1, 1);
    return before - car->Health();
  };
  chase.SetSpeed(60);
  EXPECT_FLOAT_EQ(slam(chase.player), 9.1f * 1.25f);
  CarDamageProcessor wall(chase.player->Handling(), chase.player);
  const float before = chase.player->Health();
  wall.processWallDamage(.07f, .04f);  // a light touch
  EXPECT_EQ(chase.player->Health(), before);
  chase.Run(1);
  wall.processWallDamage(1, 1);  // 1 s after another contact, only half of the damage counts
  EXPECT_NEAR(before - chase.player->Health(), 9.1f * 1.25f / 2, .2f);

  Ref<DriftCar> racer = chase.AddRival("skylineR34", chase.RaceBench::Position() + Vector3(5, 0, 20), {.isTarget = false});
  Ref<DriftCar> target = chase.AddRival("skylineR34", chase.RaceBench::Position() + Vector3(-5, 0, 20), {.takedownHits = 4});
  chase.Run(.1f);
  EXPECT_EQ(slam(target), 0);  // a target is damaged only if the player has pushed it
  for (auto& rival : {racer, target}) rival->HitByPlayer();
  EXPECT_EQ(slam(racer), 0);
  EXPECT_FLOAT_EQ(slam(target), 25);
  target->Handling()->isBigVehicle = true;
  target->maxTakedownHits = 1;
  chase.Run(.1f);
  target->HitByPlayer();
  EXPECT_LE(slam(target), 33);  // big vehicles survive several walls
}

TEST(Damage, IsLessForAnArmouredCar) {
  float harm[2], harmByTraffic[2];
  for (const bool isArmoured : {false, true}) {
    Reset();
    RaceBench bench;
    Stats stats = middling;
    stats.armour = isArmoured;
    bench.AddPlayer("skylineR34", stats);
    bench.SetSpeed(60);
    const float before = bench.player->Health();
    CarDamageProcessor(bench.player->Handling(), bench.player).processWallDamage(1, 1);
    const float between = bench.player->Health();
    harm[isArmoured] = before - between;
    const Ref<CivilianCar> other =
        Resources::Load<CivilianCar>("Vehicle/Civilian/Hatch")->object->Copy(bench.level->object)->Get<CivilianCar>();
    other->ResetState();
    CarDamageProcessor(bench.player->Handling(), bench.player).processCivilianDamage(.5f, *other);
    harmByTraffic[isArmoured] = between - bench.player->Health();
  }
  for (const float* each : {harm, harmByTraffic}) {
    EXPECT_GT(each[1], 0);
    EXPECT_LT(each[1], each[0] * .8f);
  }
}

TEST(Damage, CrashesTheCar) {
  for (CarDamage damage : {CarDamage::Instakill, CarDamage(100)}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    bench.player->ApplyDamage(99);
    EXPECT_EQ(bench.race->EngineState(), ENGINESTATE::running);
    bench.player->ApplyDamage(damage);
    EXPECT_TRUE(bench.player->DidCrash);
    EXPECT_EQ(bench.race->EngineState(), ENGINESTATE::playerDied);
    const float health = bench.player->Health();
    bench.player->ApplyDamage({.5f, CarDamageFlags::IgnoreCooldown});
    EXPECT_EQ(bench.player->Health(), health) << "a wreck takes further damage";
  }
}
