// Races in which the player has to take down targets, from the start to the results on real tracks.
#include "game/race/opponents/AISteering.h"
#include "tests/race/SheetRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

TEST(TakedownRace, TargetsStartAhead) {
  WholeRace session;
  session.rules.requiredTakedowns = 3;
  session.rules.requiredPlacement = 0;
  session.Load();
  ASSERT_FALSE(session.race->CarManager()->GetRivalCarsNonAlloc().empty());
  for (const auto& target : session.race->CarManager()->GetRivalCarsNonAlloc())
    EXPECT_GT(PositionOf(*target).z, PositionOf(session.Player()).z + 15);
}

TEST(TakedownRace, HandsOverControlOnAStraight) {
  for (const int seed : {11, 12}) {  // with these seeds, the road begins with a long bend and a short one
    Reset();
    SheetRace session(SheetRace::Named("Campaign_Chapter01_Mission01"));
    ASSERT_TRUE(session.StartForSimulatedPlayer(seed));
    KovraEngine::AISteering::AheadPointData there;
    ASSERT_TRUE(session.Player().Navigator()->TryFindPointAheadOnSteeringPath(80, there));  // m
    EXPECT_LT(Angle(there.Forward, session.Player().GetPlanarTrackForward()), 5) << seed;
  }
}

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

TEST(TakedownRace, IsLostWhenATargetEscapes) {
  WholeRace session;
  SetTargets(session.rules, {150});
  session.Start();
  const auto rivals = session.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(rivals.size(), 1u);
  EXPECT_GT(rivals[0]->takedownEvasionTimer, 10) << "the target can be caught at once";
  EXPECT_GT(PositionOf(*rivals[0]).z, PositionOf(session.Player()).z + 100);
  const Vector3 finish = session.race->Level()->GetFinishLine()->Position();
  rivals[0]->RespawnAt(finish - Vector3Forward * 100.f, LookRotation(Vector3Forward));
  ASSERT_TRUE(session.PlayUntil(lostLevel, 20));
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::targetEscaped);
}

TEST(TakedownRace, TargetsStartWithTheirHeadStart) {
  WholeRace session;
  // The road of this level begins far behind the player, so a head start that is measured from there would be wrong.
  session.rules.level = "track_LA_DTN_downtownEndless";
  SetTargets(session.rules, {100, 200});
  session.Start();
  const auto rivals = session.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(rivals.size(), 2u);
  for (int i = 0; i < 2; ++i)
    EXPECT_NEAR(PositionOf(*rivals[i]).z - PositionOf(session.Player()).z, float(session.rules.aiHeadStart[i]), 10);
}
