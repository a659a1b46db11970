// Races in which the player has to take down targets. If a target reaches the finish, the race is lost.
#include "game/race/opponents/AISteering.h"
#include "tests/race/SheetRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

// Returns how far the target is ahead of the player, in m.
static float LeadOf(const DriftCar& target) { return PositionOf(target).z - PositionOf(WholeRace::Player()).z; }

// Changes the rules to those of a takedown race. headStarts: m of each target
static void SetTargets(DRace& rules, const std::vector<int>& headStarts) {
  rules.raceMode = DRace::eRaceMode::Takedown;
  rules.requiredTakedowns = int(headStarts.size());
  rules.requiredPlacement = 0;
  rules.timeLimit = 300;
  rules.opponents = {"LA_TDBrakmor_Standard"};
  rules.numberOfOpponents = int(headStarts.size());
  rules.aiHeadStart = {headStarts.begin(), headStarts.end()};
  rules.SetupOpponents();
}

// ---- the start

TEST(TakedownRace, TargetsStartAheadEvenWithoutAHeadStart) {
  WholeRace session;
  session.rules.requiredTakedowns = 3;
  session.rules.requiredPlacement = 0;
  session.Load();
  ASSERT_FALSE(session.race->CarManager()->GetRivalCarsNonAlloc().empty());
  for (const auto& target : session.race->CarManager()->GetRivalCarsNonAlloc()) EXPECT_GT(LeadOf(*target), 15);
}

TEST(TakedownRace, TargetsStartWithTheirHeadStart) {
  WholeRace session;
  // The road of this level begins far behind the player, so a head start that is measured from there would be wrong.
  session.rules.level = "track_LA_DTN_downtownEndless";
  SetTargets(session.rules, {100, 200});
  session.Start();
  const auto targets = session.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(targets.size(), 2u);
  EXPECT_NEAR(LeadOf(*targets[0]), 100, 10);
  EXPECT_NEAR(LeadOf(*targets[1]), 200, 10);
}

TEST(TakedownRace, HandsOverControlOnAStraight) {
  for (const int seed : {11, 12}) {  // with these seeds, the road begins with a long bend and a short one
    Reset();
    SheetRace session(SheetRace::Named("Campaign_Chapter01_Mission01"));
    ASSERT_TRUE(session.StartForSimulatedPlayer(seed));
    constexpr float straightLength = 80;  // m
    AISteering::AheadPointData ahead;
    ASSERT_TRUE(session.Player().Navigator()->TryFindPointAheadOnSteeringPath(straightLength, ahead));
    EXPECT_LT(Angle(ahead.Forward, session.Player().GetPlanarTrackForward()), 5) << seed;
  }
}

// ---- the chase

TEST(TakedownRace, TargetsEvadeThePlayerAtFirst) {
  WholeRace session;
  SetTargets(session.rules, {150});
  session.Start();
  EXPECT_GT(session.race->CarManager()->GetRivalCarNonAlloc(0)->takedownEvasionTimer, 10);  // s
}

TEST(TakedownRace, IsLostWhenATargetEscapes) {
  WholeRace session;
  SetTargets(session.rules, {150});
  session.Start();
  const Vector3 beforeFinish = session.race->Level()->GetFinishLine()->Position() - Vector3Forward * 100.f;
  session.race->CarManager()->GetRivalCarNonAlloc(0)->RespawnAt(beforeFinish, LookRotation(Vector3Forward));
  ASSERT_TRUE(session.PlayUntil(lostLevel, 20));
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::targetEscaped);
}
