// How rivals drive.
#include <gtest/gtest.h>
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/RoadPace.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/Driven.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

// As strong as the player, they wait when they are far ahead, and hurry when they have fallen behind.
TEST(Rivals, KeepThePlayerCompany) {
  const struct {
    float lead, slowest, fastest;  // m before the player; shares of its own top speed
  } cases[] = {{250, .4f, .6f}, {0, .8f, 1}, {-250, 1.3f, 1.5f}};
  for (const auto& [lead, slowest, fastest] : cases) {
    SCOPED_TRACE(lead);
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    bench.level->trackManager = bench.level->object->Add<TrackManager>();
    bench.level->trackManager->useFixedTrackSet = true;  // on a road without end nobody needs to catch up
    bench.AddPlayer("skylineR34", middling, {0, 0, 3500});
    const Ref<DriftCar> rival = bench.AddRival("skylineR34", {0, 0, 3500 + lead}, false);
    bench.Run(1.5f);
    const float share = rival->Handling()->TopSpeed() / rival->Handling()->TopSpeedBase();
    EXPECT_GT(share, slowest);
    EXPECT_LT(share, fastest);
  }
}

// On a straight road, beside somebody who drives as players usually do there.
struct Duel {
  static constexpr float usual = 1.2f;  // share of the road's own pace
  RaceBench bench;
  RoadPace road;
  Ref<DriftCar> rival;
  explicit Duel(
      float lead, float form = usual, float from = 200, float length = 6000) {  // m before the player; how he has driven so far; m
    DriverForm::Remember(form, true);
    bench.AddRoad(length);
    bench.AddPlayer("skylineR34", middling, {-9, 0, from});
    rival = bench.AddRival("skylineR34", {6, 0, from + lead}, false);
    road.Foresee(bench.player->Navigator()->NearestNode(), bench.Handling().TopSpeedBase(), 0);
    rival->Handling()->SetVelocity({0, 0, road.SpeedAt(from)});
  }
  float Lead() const { return PlaceOf(*rival).z - PlaceOf(*bench.player).z; }
  void PutPlayer(float behind) {  // m
    bench.player->object->Transform()->SetPosition(PlaceOf(*bench.player) + Vector3(0, 0, Lead() - behind));
    bench.Run(1 / 60.f);
  }
  void PutRival(float lead) {  // m
    rival->object->Transform()->SetPosition(PlaceOf(*rival) + Vector3(0, 0, lead - Lead()));
    bench.Run(1 / 60.f);
  }
  void Drive(
      float seconds, float pace = usual, const std::function<void()>& look = [] {}) {
    for (float time = 0; time < seconds; time += 1 / 60.f) {
      bench.Handling().SetVelocity({0, 0, pace * road.SpeedAt(PlaceOf(*bench.player).z)});
      bench.Run(1 / 60.f);
      look();
    }
  }
};

TEST(Rivals, MoveAsideWhereOneWouldDriveThroughThem) {
  for (const float aside : {-.7f, .7f}) {
    Reset();
    Duel duel(20);
    duel.rival->SetAllowCollisions(false);
    duel.bench.player->object->Transform()->SetPosition(PlaceOf(*duel.rival) - Vector3(aside, 0, 20));
    float nearest = Infinity;
    duel.Drive(5, 1.25f * Duel::usual, [&] {
      const Vector3 off = duel.bench.player->object->Transform()->InverseTransformPoint(PlaceOf(*duel.rival));
      if (std::abs(off.z) < 4) nearest = std::min(nearest, std::abs(off.x));
    });
    EXPECT_TRUE(nearest > 1.7f && nearest < 4) << aside << ": " << nearest;
  }
}

// A ram pays, though it pushes the rival onwards at first.
TEST(Rivals, WhoAreRammedHardLoseGroundForAWhile) {
  std::vector<float> leads;              // m, after two seconds
  for (const float harm : {1.f, 5.f}) {  // of a graze, and of a blow from behind at 15 m/s more
    Reset();
    Duel duel(20);
    duel.Drive(6);
    duel.rival->ROLogic->Agitate(2 * harm);
    duel.Drive(2);
    leads.push_back(duel.Lead());
  }
  EXPECT_LT(leads[1], leads[0] - 8);
}

// However far they have fallen back: nobody comes by like a rocket.
TEST(Rivals, GatherSpeedAsACarCould) {
  for (const float lead : {-180.f, -90.f, 0.f, 90.f}) {
    Reset();
    Duel duel(lead);
    duel.rival->Handling()->SetVelocity({0, 0, 40});
    duel.Drive(.5f);
    float before = duel.rival->Handling()->VelocityMagnitude();
    for (int second = 0; second < 3; ++second) {
      duel.Drive(1);
      const float speed = duel.rival->Handling()->VelocityMagnitude();
      EXPECT_LT(speed - std::exchange(before, speed), 34) << lead;
    }
  }
}

TEST(Rivals, StrongOnesLetThePlayerGoNearTheFinish) {
  float share[2];  // of their own top speed
  for (const bool isNear : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    bench.level->trackManager = bench.level->object->Add<TrackManager>();
    bench.level->trackManager->useFixedTrackSet = true;
    const float place = isNear ? 5750 : 4000;  // m
    bench.AddPlayer("skylineR34", middling, {0, 0, place});
    const Ref<DriftCar> rival = bench.AddRival("skylineR34", {3, 0, place}, false);
    rival->AIParityValue = .5f;
    bench.Run(1);
    share[isNear] = rival->Handling()->TopSpeed() / rival->Handling()->TopSpeedBase();
  }
  EXPECT_LT(share[1], share[0] - .05f);
}

// Unseen they come nearer to him, both from behind and from far ahead.
TEST(Rivals, KeepThePlayerCompanyOutOfHisSight) {
  Duel behind(-150);
  behind.Drive(25);
  EXPECT_GT(behind.Lead(), -60);
  Reset();
  Duel ahead(400);
  ahead.Drive(7);
  const float lead = ahead.Lead();
  ahead.Drive(15);
  EXPECT_LT(ahead.Lead(), lead - 80);
}

// Near the end they are nearer to him than he has driven, but only a little: who drives much worse sees that.
TEST(Rivals, AreAheadOrBehindByHowHeDrives) {
  constexpr float seconds = 25;
  std::vector<float> leads;                        // m
  for (const float pace : {1.05f, 1.15f, 1.3f}) {  // one of the road's own seconds is some 80 m
    Reset();
    Duel duel(0, Duel::usual, 200, 2900);
    duel.Drive(seconds, pace);
    leads.push_back(duel.Lead());
  }
  EXPECT_GT(leads[0], leads[1] + 10);
  EXPECT_GT(leads[1], leads[2] + 10);
  constexpr float earned = seconds * .25f * 80;
  EXPECT_LT(leads[0] - leads[2], earned * .9f);
  EXPECT_GT(leads[0] - leads[2], earned * .3f);
}

// Not how he drives today.
TEST(Rivals, SuitHowThePlayerUsuallyDrives) {
  std::vector<float> leads;  // m
  for (const float form : {1.f, 1.4f}) {
    Reset();
    Duel duel(0, form);
    duel.Drive(20);
    leads.push_back(duel.Lead());
  }
  EXPECT_GT(leads[1], leads[0] + 15);
}

TEST(Rivals, KnowHowHeHasDrivenAlsoWhenTheyAreWrecked) {
  Duel duel(0);
  duel.Drive(10);
  duel.rival->DidCrash = true;
  const float before = duel.rival->ROLogic->PaceOfPlayer();
  duel.Drive(8);
  EXPECT_NEAR(duel.rival->ROLogic->PaceOfPlayer(), before, .06f);
}

// One is quicker off the line than the other, in each race another one; and that fades without a step.
TEST(Rivals, GetAwayFromTheStartDifferently) {
  constexpr float slow = 1.1f;  // share of the road's own pace
  std::vector<float> leads;     // m before the player
  for (int race = 0; race < 6; ++race) {
    Reset();
    Random::Seed(uint64_t(race));
    Duel duel(0);
    duel.rival->AIParityValue = -.1f;
    duel.Drive(9, slow);
    leads.push_back(duel.Lead());
    float before = duel.rival->Handling()->VelocityMagnitude(), sinceBoost = 0;  // s
    for (int half = 0; half < 12; ++half) {
      duel.Drive(.5f, slow, [&] { sinceBoost = duel.rival->Handling()->IsBoosting() ? 0 : sinceBoost + 1 / 60.f; });
      const float speed = duel.rival->Handling()->VelocityMagnitude();
      const float gain = speed - std::exchange(before, speed);
      if (duel.Lead() > 15 && sinceBoost > 2) EXPECT_GT(gain, -3.5f) << race;  // it rolls out, and doesn't brake
    }
  }
  const auto [least, most] = std::ranges::minmax(leads);
  EXPECT_GT(most, least + 5);
}

// Nobody catches them at waiting or hurrying: who is late lights boosts.
TEST(Rivals, DriveAtTheirOwnPaceWhereverThePlayerIs) {
  float slowest[2], lit[2];  // m/s; s
  for (const bool isAhead : {false, true}) {
    Reset();
    Duel duel(0);
    duel.Drive(12);
    duel.PutRival(isAhead ? 150 : -150);
    slowest[isAhead] = Infinity;
    lit[isAhead] = 0;
    duel.Drive(8, Duel::usual, [&] {
      slowest[isAhead] = std::min(slowest[isAhead], duel.rival->Handling()->VelocityMagnitude());
      lit[isAhead] += duel.rival->Handling()->IsBoosting() ? 1 / 60.f : 0;
    });
  }
  EXPECT_GT(slowest[1], slowest[0] * .8f);
  EXPECT_GT(lit[0], lit[1] + 1);
}

// Also who has no need of it; it is lit before the last tenth.
TEST(Rivals, KeepABoostForTheEnd) {
  for (const bool isEnd : {false, true}) {
    Reset();
    Duel duel(0, Duel::usual, isEnd ? 2000 : 900, 3500);  // m
    duel.rival->AIParityValue = -.1f;                     // or it might boost by chance, too
    duel.Drive(4);
    duel.PutRival(80);
    duel.Drive(2);
    bool hasBoosted = false;
    duel.Drive(4, Duel::usual, [&] { hasBoosted |= duel.rival->Handling()->IsBoosting(); });
    EXPECT_EQ(hasBoosted, isEnd) << duel.Lead() << " m before him";
  }
}

// With a boost, and beside him like cars, not like rockets.
TEST(Rivals, ComeUpAgainWhenTheyHaveFallenBack) {
  constexpr float door = -8;  // m
  Duel duel(0);
  duel.Drive(12);
  duel.PutRival(-50);
  float mostCloser = 0;  // m/s
  bool hasBoosted = false;
  duel.Drive(10, Duel::usual, [&] {
    hasBoosted |= duel.rival->Handling()->IsBoosting();
    const float closer = duel.rival->Handling()->VelocityMagnitude() - duel.bench.Handling().VelocityMagnitude();
    if (duel.Lead() > door && duel.Lead() < 0) mostCloser = std::max(mostCloser, closer);
  });
  EXPECT_GT(duel.Lead(), -35);
  EXPECT_TRUE(hasBoosted);
  EXPECT_LT(mostCloser, 18);
}

// Beside him, where there is room, not into his back.
TEST(Rivals, PassOnAFreeLane) {
  for (const float his : {-6.f, 0.f, 6.f}) {
    SCOPED_TRACE(his);
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    for (const auto& node : SceneObject::AllInScenes<AISteeringNode>()) node->width = {8, 8, false, {-1, 0, 0}, {1, 0, 0}};
    bench.AddPlayer("skylineR34", middling, {his, 0, 1000});
    const Ref<DriftCar> rival = bench.AddRival("skylineR34", {his, 0, 975}, false);
    rival->Handling()->SetVelocity({0, 0, 60});
    float nearest = Infinity;  // m aside, where they are level
    for (float time = 0; time < 12; time += 1 / 60.f) {
      bench.Handling().SetVelocity({0, 0, 60});
      bench.Run(1 / 60.f);
      const Vector3 apart = PlaceOf(*rival) - PlaceOf(*bench.player);
      if (std::abs(apart.z) < 4) nearest = std::min(nearest, std::abs(apart.x));
    }
    EXPECT_GT(PlaceOf(*rival).z, PlaceOf(*bench.player).z);
    EXPECT_GT(nearest, 1.8f);
    EXPECT_LT(std::abs(PlaceOf(*rival).x), 8);
  }
}

// Who does so is known by his name.
TEST(Rivals, SomeGetInHisWayAndSomeStayInHisWake) {
  const struct {
    const char* name;
    float lead;  // m
    bool does;
  } cases[] = {{"Niko", 15, true}, {"Denver", 15, false}, {"Bobby", -15, true}, {"Denver", -15, false}};
  for (const auto& [name, lead, does] : cases) {
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    for (const auto& node : SceneObject::AllInScenes<AISteeringNode>()) node->width = {8, 8, false, {-1, 0, 0}, {1, 0, 0}};
    bench.AddPlayer("skylineR34", middling, {5, 0, 1000});
    const Ref<DriftCar> rival = bench.AddRival("skylineR34", {-2, 0, 1000 + lead}, false);
    rival->ghost->userName = name;
    for (int frame = 0; frame < 180; ++frame) {
      bench.Handling().SetVelocity({0, 0, 60});
      rival->Handling()->SetVelocity({rival->Handling()->velocity().x, 0, 60});
      bench.Run(1 / 60.f);
    }
    EXPECT_EQ(PlaceOf(*rival).x > 3, does) << name << ": " << PlaceOf(*rival).x;
  }
}

// Amber gets away, Bobby lies in wait: each time.
TEST(Rivals, HaveMannersByWhichTheyAreKnown) {
  for (int race = 0; race < 3; ++race) {
    std::vector<float> leads;  // m
    for (const char* name : {"Amber", "Bobby"}) {
      Reset();
      Random::Seed(uint64_t(race));
      Duel duel(0);
      duel.rival->ghost->userName = name;
      duel.Drive(12);
      leads.push_back(duel.Lead());
    }
    EXPECT_GT(leads[0], leads[1] + 25) << race;
  }
}

// In a first car, too, for which they are weaker.
TEST(Rivals, LoseToThoseWhoDriveButNotToWhoeverLetsGoOfEverything) {
  const struct {  // not close ones: they end so with any dice
    const char *race, *car;
    int level;
  } cases[] = {{"HeroEscort_Round_01_Race08", "Car=gtx", 5}, {"Campaign_Chapter03_Mission03", "Car=civic", 1}};
  for (const auto& [race, car, level] : cases)
    for (const bool drives : {false, true}) {
      SCOPED_TRACE(race);
      Reset();
      SheetRace whole(SheetRace::Named(race));
      whole.car = car;
      whole.carLevel = level;
      whole.playerPI = whole.PIOfCar();
      ASSERT_TRUE(whole.StartByHand(4));
      DriveToTheEnd(whole, drives ? practised : nobody, 200);
      EXPECT_EQ(whole.race->EngineState(), drives ? ENGINESTATE::wonLevel : ENGINESTATE::lostLevel);
      EXPECT_EQ(DriverForm::Usual() > whole.form, drives) << "for the next races";
    }
}

// Else an upgrade would win nothing.
TEST(Rivals, LearnOfABetterCarByAndBy) {
  RaceBench bench;
  bench.AddPlayer("civic", weak);
  DriverForm::Remember(1);
  EXPECT_FLOAT_EQ(DriverForm::Usual(), 1);
  bench.Handling().SetUpgradeParams(*Shared<CarUpgradeData>(middling));
  std::vector<float> expected;  // of him, as a share of what his car can do
  for (int race = 0; race < 20; ++race) {
    expected.push_back(DriverForm::Usual());
    DriverForm::Remember(1);
  }
  EXPECT_NEAR(expected[0], .95f, .01f);
  EXPECT_TRUE(std::ranges::is_sorted(expected));
  EXPECT_GT(expected.back(), .99f);
  bench.Handling().SetUpgradeParams(*Shared<CarUpgradeData>(weak));
  DriverForm::Remember(1);
  bench.Handling().SetUpgradeParams(*Shared<CarUpgradeData>(middling));
  EXPECT_GT(DriverForm::Usual(), .99f) << "nobody gains by changing cars";
}

// Who is new is known after a few races; who has learnt something since has long won by it.
TEST(Rivals, LeaveHimWhatHeHasLearnt) {
  RaceBench bench;
  bench.AddPlayer("civic", weak);
  DriverForm::Remember(1, true);
  for (int race = 0; race < 3; ++race) DriverForm::Remember(1.2f);
  EXPECT_NEAR(DriverForm::Usual(), 1.15f, .01f);
  for (int race = 0; race < 30; ++race) DriverForm::Remember(1.2f);
  for (int race = 0; race < 5; ++race) DriverForm::Remember(1.4f);
  EXPECT_LT(DriverForm::Usual(), 1.3f);
  for (int race = 0; race < 20; ++race) DriverForm::Remember(1.4f);
  EXPECT_GT(DriverForm::Usual(), 1.38f);
}

// Whoever drives faster than their cars can isn't alone.
TEST(Rivals, KeepUpWithAFastPlayer) {
  RaceBench bench;
  bench.AddRoad(6000);
  bench.AddPlayer("skylineR34", middling, {-9, 0, 600});
  const Ref<DriftCar> rival = bench.AddRival("skylineR34", {6, 0, 570}, false);
  const float speed = rival->Handling()->TopSpeed() + 8;
  rival->Handling()->SetVelocity({0, 0, speed});
  for (float time = 0; time < 12; time += 1 / 60.f) {
    bench.Handling().SetVelocity({0, 0, speed});
    bench.Run(1 / 60.f);
  }
  EXPECT_GT(PlaceOf(*rival).z, PlaceOf(*bench.player).z - 80);
}

// They outdo themselves beside a much better car.
TEST(Rivals, KeepInSightOfABetterCar) {
  RaceBench bench;
  bench.AddRoad(6000);
  bench.AddPlayer("skylineR34", middling, {-9, 0, 600});
  const Ref<DriftCar> rival = bench.AddRival("skylineR34", {6, 0, 570}, false, 1, -200);
  const float speed = bench.Handling().TopSpeedBase();
  ASSERT_GT(speed, rival->Handling()->TopSpeedBase() + 5);
  rival->Handling()->SetVelocity({0, 0, speed});
  for (float time = 0; time < 30; time += 1 / 60.f) {
    bench.Handling().SetVelocity({0, 0, speed});
    bench.Run(1 / 60.f);
  }
  EXPECT_GT(PlaceOf(*rival).z, PlaceOf(*bench.player).z - 120);
}

// Neither long before nor in it.
TEST(Rivals, SlowDownBeforeABend) {
  constexpr float most = 55, bend = 2600;  // m/s that the road recommends; m from which on
  float longBefore[2], before[2], there[2];
  for (const bool bends : {false, true}) {
    Reset();
    Duel duel(0);
    for (const auto& node : SceneObject::AllInScenes<AISteeringNode>()) {
      node->recommendMaxSpeed = bends && node->Place().z >= bend;
      node->recommendedMaxSpeed = most;
    }
    const auto speedAt = [&](float place) {
      while (PlaceOf(*duel.rival).z < place) duel.Drive(1 / 60.f);
      return duel.rival->Handling()->VelocityMagnitude();
    };
    longBefore[bends] = speedAt(bend - 320);  // it boosts
    before[bends] = speedAt(bend - 60);
    there[bends] = speedAt(bend);
  }
  EXPECT_NEAR(longBefore[true], longBefore[false], 1);
  EXPECT_LT(before[true], before[false] - 2);
  EXPECT_GT(there[false], most + 5);
  EXPECT_LT(there[true], most * 1.4f);
}

TEST(Rivals, AreAsFastAsTheirStrengthSays) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  std::vector<float> fastest;                  // m/s
  for (const int strength : {-150, 0, 150}) {  // beside the player's car
    const auto opponent = MakeShared<RaceOpponent>();
    opponent->carVisuals = "Car=skylineR34";
    opponent->relativePI = strength;
    const Ref<DriftCar> rival =
        bench.race->CarManager()->CreateAIRaceRival(bench.race->aiCar, nullptr, 0, opponent, 600, 600, false, 0, 0, 0);
    fastest.push_back(rival->Handling()->TopSpeedBase());
  }
  EXPECT_GT(fastest[1], fastest[0] + 1);
  EXPECT_GT(fastest[2], fastest[1] + 1);
  EXPECT_NEAR(fastest[1], bench.Handling().TopSpeedBase(), 4) << "its car is as strong";
}

// Unless they are far ahead.
TEST(Rivals, BoostWhereTheRoadSaysSo) {
  for (const auto& [isRecommended, lead, parity, boosts] :
      {std::tuple(false, -400, -.1f, false), {true, -400, -.1f, true}, {true, 600, -.1f, false}, {true, 600, .2f, false}}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    for (const auto& node : SceneObject::AllInScenes<AISteeringNode>()) node->recommendAIBoost = isRecommended;
    bench.AddPlayer("skylineR34", middling, {0, 0, 800});
    const Ref<DriftCar> rival = bench.AddRival("skylineR34", {0, 0, 800 + lead}, false);
    rival->AIParityValue = parity;
    for (float time = 0; time < 8; time += 1 / 60.f) {  // with nothing in its tank
      rival->Handling()->EndBoost(true);
      rival->Handling()->ResetBoostMeter();
      bench.Run(1 / 60.f);
    }
    rival->Handling()->RefillBoost(1);
    bench.Run(2 / 60.f);  // before chance comes in
    EXPECT_EQ(rival->Handling()->IsBoosting(), boosts) << lead;
  }
}

// A grip that is felt too late throws them aside.
TEST(Rivals, KeepTheirWayAtFullSpeed) {
  constexpr float speed = 70;  // m/s
  RaceBench bench;
  bench.AddRoad(6000);
  bench.AddPlayer("skylineR34", middling, {0, 0, 800});
  const Ref<DriftCar> rival = bench.AddRival("tdArmoured", {0, 0, 1000});
  rival->Handling()->SetVelocity({3, 0, speed});
  for (float time = 0; time < 4; time += 1 / 60.f) {
    bench.Run(1 / 60.f);
    const Vector3 way = rival->Handling()->velocity();
    ASSERT_LT(std::abs(Dot(way, rival->object->Transform()->Right())), 5) << "after " << time << " s";
    rival->Handling()->SetVelocity(Normalized(way) * speed);
  }
}

// Those behind find them in their way; whoever is in front is passed on one side.
TEST(Rivals, GetInTheWayOfWhoFollows) {
  for (const float side : {-5.f, 5.f})
    for (const float lead : {15.f, -15.f}) {  // m before the other
      SCOPED_TRACE("to " + std::to_string(side) + ", " + std::to_string(lead) + " before it");
      Reset();
      RaceBench bench;
      bench.AddRoad(3000);
      bench.AddPlayer("skylineR34", middling, {0, 0, 2000});
      const Ref<DriftCar> rival = bench.AddRival("skylineR34", {0, 0, 200 + lead}, false);
      const Ref<DriftCar> other = bench.AddRival("skylineR34", {side, 0, 200}, false);
      rival->Handling()->SetVelocity({0, 0, 70});
      for (int frame = 0; frame < 180; ++frame) {
        other->object->Transform()->SetPosition({side, PlaceOf(*other).y, PlaceOf(*rival).z - lead});
        bench.Run(1 / 60.f);
      }
      const float nearer = PlaceOf(*rival).x * side / std::abs(side);
      if (lead > 0) EXPECT_GT(nearer, 2);
      else EXPECT_LT(nearer, -2);
    }
}

// Else they would lean on the walls outside for a sixth of this race.
TEST(Rivals, SlideThroughBends) {
  SheetRace whole(SheetRace::Named("Wildcard_LA_1"));
  ASSERT_TRUE(whole.StartByHand(3));
  int all = 0, slide = 0, lean = 0;  // frames
  DriveToTheEnd(whole, SkillNamed("practised"), 120, [&] {
    for (const Ref<DriftCar>& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) {
      ++all;
      slide += rival->Handling()->DriftP() > .3f;
      lean += rival->Handling()->IsGrinding();
    }
  });
  EXPECT_GT(slide, .12f * float(all));
  EXPECT_LT(lean, .08f * float(all));
}

TEST(Rivals, DrivePastWhoIsInTheirWay) {
  for (const float aside : {-1.f, 1.f}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    bench.AddPlayer("skylineR34", middling, {-60, 0, 1060});  // for someone behind them they would wait
    const Ref<DriftCar> slow = bench.AddRival("skylineR34", {0, 0, 1040}, false);
    const Ref<DriftCar> rival = bench.AddRival("skylineR34", {aside, 0, 1000}, false);
    rival->Handling()->SetVelocity({0, 0, 30});
    for (float time = 0; time < 4; time += 1 / 60.f) {
      slow->Handling()->SetVelocity({0, 0, 20});
      bench.Run(1 / 60.f);
    }
    EXPECT_GT(PlaceOf(*rival).z, PlaceOf(*slow).z + 5) << aside;
  }
}

// As when others have pushed it there.
TEST(Rivals, DriveOnWhenTheyStandWithTheirNoseToAWall) {
  for (const float side : {-1.f, 1.f}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    bench.AddBox(Layers::EngineWall, {side * 10, 1, 1000}, {2, 4, 400});
    bench.AddPlayer("skylineR34", middling, {0, 0, 800});
    const Ref<DriftCar> rival = bench.AddRival("skylineR34", {side * 6.4f, 0, 1000}, false);
    rival->object->Transform()->SetEulerAngles({0, side * 90, 0});
    rival->Handling()->SetVelocity({side * 5, 0, 0});
    bench.Run(2.5f);  // after 3 s it would be put back
    EXPECT_GT(PlaceOf(*rival).z, 1005) << side;
    EXPECT_GT(rival->Handling()->VelocityMagnitude(), 8) << side;
  }
}

// Or nobody could catch them.
TEST(Rivals, WhoAreToBeTakenDownBoostOnlyNearThePlayer) {
  for (const auto& [lead, mayBoost] : {std::pair(35.f, true), {90.f, false}}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    bench.AddPlayer("skylineR34", middling, {0, 0, 800});
    const Ref<DriftCar> next = bench.AddRival("skylineR34", {-4, 0, 810});
    const Ref<DriftCar> another = bench.AddRival("skylineR34", {4, 0, 800 + lead});
    bench.Run(.5f);
    EXPECT_FALSE(next->TDLogic->CanBoost()) << "whose turn it is";
    EXPECT_EQ(another->TDLogic->CanBoost(), mayBoost) << lead;
  }
}

// The player has driven 800 m of a straight road, and shall take down three.
struct Hunt : RaceBench {
  Hunt() {
    RaceForTakedowns(3);
    AddRoad(6000);
    AddPlayer("skylineR34", middling, {0, 0, 800});
  }
};

TEST(Rivals, WhoAreToBeTakenDownDontGetAway) {
  for (const auto& [lead, most] : {std::pair(40.f, 1.05f), {300, .75f}}) {
    Reset();
    Hunt bench;
    const Ref<DriftCar> next = bench.AddRival("skylineR34", {0, 0, 800 + lead});
    bench.Run(2);
    EXPECT_LE(next->Handling()->TopSpeed(), next->Handling()->TopSpeedBase() * most) << lead;
  }
}

TEST(Rivals, TheFirstToBeTakenDownSetsOutAtFullSpeedAndIsReachedByABoost) {
  Hunt bench;
  const Ref<DriftCar> next = bench.AddRival("skylineR34", {0, 0, 820});
  next->takedownEvasionTimer = 12;
  next->takedownEvasionStrength = .5f;
  bench.Run(4);
  EXPECT_GT(next->Handling()->VelocityMagnitude(), .87f * bench.Handling().VelocityMagnitude()) << "whom his wake draws along";
  bench.Handling().RefillBoost(.6f);
  bench.Handling().TriggerBoost();
  EXPECT_LT(bench.RunUntil([&] { return PlaceOf(*next).z < bench.Place().z + 6; }), 4);
}

TEST(Rivals, WhoAreToBeTakenDownFleeInWeakCarsToo) {
  constexpr float players = 85;  // m/s
  Hunt bench;
  const Ref<DriftCar> rival = bench.AddRival("skylineR34", {6, 0, 950});
  rival->AIParityValue = -1;
  rival->Handling()->SetUpgradeParams(*rival->carUpgradeData);
  rival->Handling()->SetVelocity({0, 0, 25});
  const auto isNear = [&] {
    bench.Handling().SetVelocity({0, 0, players});
    return PlaceOf(*rival).z < bench.Place().z + 30;
  };
  bench.RunUntil(isNear);
  EXPECT_GT(rival->Handling()->VelocityMagnitude(), players - 25) << "as if it were parked";
}

TEST(Rivals, WhoAreToBeTakenDownComePastLikeCarsNotLikeRockets) {
  constexpr float players = 55;  // m/s
  Hunt bench;
  const Ref<DriftCar> rival = bench.AddRival("skylineR34", {6, 0, 740});
  rival->Handling()->SetVelocity({0, 0, players});
  float fastest = 0;
  const auto isPast = [&] {
    bench.Handling().SetVelocity({0, 0, players});
    const float lead = PlaceOf(*rival).z - bench.Place().z;
    if (lead > -5) fastest = std::max(fastest, rival->Handling()->VelocityMagnitude());
    return lead > 12;
  };
  EXPECT_LT(bench.RunUntil(isPast), 9) << "behind the player nobody can catch it";
  EXPECT_LT(fastest, players + 15);
}

// Several times a second, also after an evening of races.
TEST(Rivals, KeepLookingWhereTheyAre) {
  RaceBench bench;
  bench.AddRoad(6000);                                    // with a place every 25 m
  bench.AddPlayer("skylineR34", middling, {0, 0, 1500});  // whom it wants to reach
  const Ref<AISteering> before = SceneObject::Create("driver")->Add<AISteering>();
  for (int drivers = 0; drivers < 500; ++drivers) before->Setup();
  const Ref<DriftCar> rival = bench.AddRival("skylineR34", {0, 0, 1000}, false);
  bench.Run(5);
  EXPECT_GT(PlaceOf(*rival).z, 1100);
  EXPECT_LT(Distance(PlaceOf(*rival->Navigator()->NearestNode()), PlaceOf(*rival)), 50);
}

// The road behind cars is taken away; who hunts somebody doesn't look at it.
TEST(Rivals, KnowWhereTheyAreAlsoWhenTheirPlaceOnTheLineHasGone) {
  RaceBench bench;
  bench.AddRoad(6000);
  bench.AddPlayer("skylineR34", middling, {0, 0, 1060});
  const Ref<DriftCar> rival = bench.AddRival("skylineR34", {0, 0, 1000});
  bench.Run(.5f);
  const float progress = rival->TrackProgress();
  const Ref<AISteering> driver = rival->Navigator();
  driver->targetingMode = TARGETING_MODE::objectTarget;
  driver->SetTargetTransform(bench.player->object->Transform());
  driver->NearestNode()->object->Destroy();
  bench.Run(1 / 60.f);
  EXPECT_TRUE(driver->NearestNode());
  EXPECT_GE(rival->TrackProgress(), progress);
}

TEST(Rivals, ComeInAgainOnceTheyAreLostBehindOnARoadWithoutEnd) {
  for (const bool hasEnd : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    bench.level->trackManager = bench.level->object->Add<TrackManager>();
    bench.level->trackManager->useFixedTrackSet = hasEnd;
    bench.AddPlayer("skylineR34", middling, {0, 0, 3500});
    const Ref<DriftCar> target = bench.AddRival("skylineR34", {0, 0, 3200});
    bench.Run(.5f);
    EXPECT_EQ(target->TrackProgress() > bench.player->TrackProgress() + 200, !hasEnd);
  }
}
