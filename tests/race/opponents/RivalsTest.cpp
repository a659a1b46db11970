// How rivals drive that race for a position. All roads are straight and lead along z; x is the distance to the right of the driving
// line, in m.
#include <gtest/gtest.h>
#include <functional>
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using namespace KovraEngine;

static constexpr float longRoad = 6000;  // m; longer than any of these drives

// Adds a rival that races for a position, with the same car as the player's.
static Ref<DriftCar> AddEqualRival(RaceBench& bench, Vector3 position) {
  return bench.AddRival("skylineR34", position, {.isTarget = false});
}

// Drives the player straight ahead, at this speed in m/s.
static void DrivePlayer(
    RaceBench& bench, float speed, float seconds, const std::function<void()>& beforeFrame = [] {}) {
  constexpr float frameTime = 1 / 60.f;  // s
  for (float time = 0; time < seconds; time += frameTime) {
    bench.Handling().SetVelocity({0, 0, speed});
    beforeFrame();
    bench.Run(frameTime);
  }
}

// ---- distance to the player

namespace {
// Where the two cars are, and how fast.
struct Situation {
  float position = 3040;   // m, of the player: 80 % of the way to the finish, which is at 3800 m
  float lead = 0;          // m of the rival ahead of the player
  float parity = -.1f;     // above 0 if the rival has the better car
  float playerSpeed = 70;  // m/s
  float rivalSpeed = 70;   // m/s
};
}  // namespace

// Returns the rival's top speed after 5 s in this situation, as a share of its car's own top speed. Before that, both cars drive at
// the player's speed for a while, so that the rival's logic settles.
static float ShareOfTopSpeed(const Situation& situation) {
  Reset();
  RaceBench bench;
  bench.AddRoad(3900);  // the finish is 100 m before the end of the road
  bench.level->trackManager = bench.level->object->Add<TrackManager>();
  bench.level->trackManager->useFixedTrackSet = true;  // rivals catch up only on finite roads
  constexpr float settlingTime = 10;                   // s
  const float start = situation.position - settlingTime * situation.playerSpeed;
  bench.AddPlayerAt({-9, 0, start});
  const Ref<DriftCar> rival = AddEqualRival(bench, {6, 0, start + situation.lead});
  rival->AIParityValue = situation.parity;
  const auto drive = [&](float seconds, float rivalSpeed) {
    DrivePlayer(bench, situation.playerSpeed, seconds, [&] { rival->Handling()->SetVelocity({0, 0, rivalSpeed}); });
  };
  drive(settlingTime, situation.playerSpeed);
  drive(5, situation.rivalSpeed);
  return rival->Handling()->TopSpeed() / rival->Handling()->TopSpeedBase();
}

TEST(Rivals, WaitForThePlayerWhenFarAhead) {
  const float share = ShareOfTopSpeed({.lead = 250});
  EXPECT_GT(share, .4f);
  EXPECT_LT(share, .6f);
}

TEST(Rivals, DriveAtTheirOwnSpeedBesideThePlayer) {
  const float share = ShareOfTopSpeed({.lead = 0});
  EXPECT_NEAR(share, 1, .2f);
}

TEST(Rivals, CatchUpWhenFarBehind) {
  const float share = ShareOfTopSpeed({.lead = -250});
  EXPECT_GT(share, 1.3f);
  EXPECT_LT(share, 1.5f);
}

TEST(Rivals, DontStopWhenThePlayerHasHitAWall) {
  EXPECT_GT(ShareOfTopSpeed({.lead = -60, .playerSpeed = 10, .rivalSpeed = 20}), 1);
}

TEST(Rivals, StrongOnesSlowDownNearTheFinish) {
  const float earlier = ShareOfTopSpeed({.position = 3040, .parity = .5f});
  const float nearFinish = ShareOfTopSpeed({.position = 3430, .parity = .5f});  // 90 % of the way
  EXPECT_LT(nearFinish, earlier - .05f);
}

TEST(Rivals, OvertakeAPlayerInTheLeadAndStayInSight) {
  RaceBench bench;
  bench.AddRoad(longRoad);
  bench.AddPlayerAt({-9, 0, 600});
  const Ref<DriftCar> rival = AddEqualRival(bench, {6, 0, 540});
  float maxLead = -1000;  // m ahead of the player
  DrivePlayer(bench, 72, /*seconds=*/28, [&] { maxLead = std::max(maxLead, PositionOf(*rival).z - PositionOf(*bench.player).z); });
  EXPECT_GT(maxLead, 3);
  EXPECT_LT(maxLead, 230);
}

// Rivals stay near the player even if the player's car is faster.
TEST(Rivals, KeepUpWithAFastPlayer) {
  RaceBench bench;
  bench.AddRoad(longRoad);
  bench.AddPlayerAt({-9, 0, 600});
  const Ref<DriftCar> rival = AddEqualRival(bench, {6, 0, 570});
  const float speed = rival->Handling()->TopSpeed() + 8;
  rival->Handling()->SetVelocity({0, 0, speed});
  DrivePlayer(bench, speed, /*seconds=*/12);
  EXPECT_GT(PositionOf(*rival).z, PositionOf(*bench.player).z - 130);
}

// ---- whole races

TEST(Rivals, CanBeBeatenOnlyByAPlayerWhoDrives) {
  const char* const races[] = {"Influencer1_Chapter01_Mission02", "Influencer1_Chapter01_Mission01", "HeroEsc_Round_01_Race04"};
  for (const bool playerDrives : {false, true}) {
    int wins = 0;
    for (const char* id : races) {
      Reset();
      SheetRace session(SheetRace::Named(id));
      session.playerPI = session.PIOfCar();
      ASSERT_TRUE(session.StartForSimulatedPlayer(/*seed=*/4));
      DriveToTheEnd(session, playerDrives ? practised : nobody, /*timeLimit=*/200);
      if (session.race->EngineState() == ENGINESTATE::wonLevel) ++wins;
    }
    const bool winsMost = wins >= 2;  // chance may decide a single race
    EXPECT_EQ(winsMost, playerDrives) << wins << " of 3";
  }
}

// Rivals with equal cars drive well enough that the player has to use the boost.
TEST(Rivals, CanBeBeatenOnlyByAPlayerWhoBoosts) {
  for (const bool playerBoosts : {false, true}) {
    int wins = 0;
    for (const int number : {1, 2, 3, 4, 5}) {
      Reset();
      SheetRace session(SheetRace::Named("Versus_1v1_League01_Race0" + std::to_string(number)));
      session.car = "Car=civic";
      session.playerPI = session.PIOfCar();
      session.AddEqualRivals(/*seed=*/number);
      ASSERT_TRUE(session.StartForSimulatedPlayer(/*seed=*/4));
      DriveToTheEnd(session, playerBoosts ? practised : unboosted, /*timeLimit=*/200);
      if (session.race->EngineState() == ENGINESTATE::wonLevel) ++wins;
    }
    const bool winsMost = wins >= 3;  // chance may decide some of the races
    EXPECT_EQ(winsMost, playerBoosts) << wins << " of 5";
  }
}

// ---- the rival's car

TEST(Rivals, HaveATopSpeedThatMatchesTheirPI) {
  RaceBench bench;
  bench.AddPlayer();
  std::vector<float> topSpeeds;                  // m/s
  for (const int relativePI : {-150, 0, 150}) {  // difference between the ratings of the rival's car and the player's
    const auto opponent = MakeShared<RaceOpponent>();
    opponent->carVisuals = "Car=skylineR34";
    opponent->relativePI = relativePI;
    const Ref<DriftCar> rival = bench.race->CarManager()->CreateAIRaceRival(
        bench.race->aiCar, nullptr, {.opponent = opponent, .racePI = bench.usualPI, .playerPI = bench.usualPI});
    topSpeeds.push_back(rival->Handling()->TopSpeedBase());
  }
  EXPECT_GT(topSpeeds[1], topSpeeds[0] + 1);
  EXPECT_GT(topSpeeds[2], topSpeeds[1] + 1);
  EXPECT_NEAR(topSpeeds[1], bench.Handling().TopSpeedBase(), 4) << "a rival with an equal car has another top speed";
}

TEST(Rivals, BoostWhereTheRoadRecommendsItUnlessTheyAreFarAhead) {
  constexpr float frameTime = 1 / 60.f;  // s
  constexpr float minPause = 5;          // s between two boosts
  const struct {
    bool isRecommended;
    float lead;    // m ahead of the player
    float parity;  // above 0 if the rival has the better car, which makes no difference here
    bool boosts;
  } cases[] = {
      {.isRecommended = false, .lead = -400, .parity = -.1f, .boosts = false},
      {.isRecommended = true, .lead = -400, .parity = -.1f, .boosts = true},
      {.isRecommended = true, .lead = 600, .parity = -.1f, .boosts = false},
      {.isRecommended = true, .lead = 600, .parity = .2f, .boosts = false},
  };
  for (const auto& [isRecommended, lead, parity, boosts] : cases) {
    Reset();
    RaceBench bench;
    bench.AddRoad(longRoad);
    for (const auto& node : SceneObject::AllInScenes<AISteeringNode>()) node->recommendAIBoost = isRecommended;
    bench.AddPlayerAt({0, 0, 800});
    const Ref<DriftCar> rival = AddEqualRival(bench, {0, 0, 800 + lead});
    rival->AIParityValue = parity;
    // Ends the boost with which rivals start, and keeps the tank empty until the next boost would be possible.
    for (float time = 0; time < minPause + 3; time += frameTime) {
      rival->Handling()->EndBoost({.resetMeter = true});
      rival->Handling()->ResetBoostMeter();
      bench.Run(frameTime);
    }
    rival->Handling()->RefillBoost(1);
    bench.Run(2 * frameTime);  // too short for random boosts
    EXPECT_EQ(rival->Handling()->IsBoosting(), boosts) << lead;
  }
}
