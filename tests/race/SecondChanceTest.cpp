// After a wreck the player can continue from further back. SecondChanceRoadTest.cpp tests what then happens on the road.
#include "game/race/replays/ReplaySystem.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "tests/race/SheetRace.h"
#include "tests/race/WreckPlayer.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

static void StartAndWreck(WholeRace& session) {
  session.Start();
  world::Play(12);  // far enough to be put back by several seconds
  WreckPlayer(session);
}

// ---- the choice

TEST(SecondChance, AWreckedPlayerCanGiveUp) {
  WholeRace session;
  StartAndWreck(session);
  session.race->RaceExtenderReject();
  EXPECT_EQ(session.race->EngineState(), lostLevel);
  EXPECT_TRUE(session.race->DidPlayerCrashAndLose());
}

TEST(SecondChance, AWreckedPlayerCanContinueFromFurtherBack) {
  WholeRace session;
  StartAndWreck(session);
  const float time = session.race->TimeElapsed(), progress = session.Player().TrackProgress();
  session.race->RaceExtenderAccept(/*health=*/.5f);
  EXPECT_EQ(session.race->EngineState(), running);
  world::Frames(1, 1 / 60.);
  EXPECT_LT(session.race->TimeElapsed(), time - 2) << "the clock isn't set back";
  EXPECT_LT(session.Player().TrackProgress(), progress);
}

TEST(SecondChance, IsOfferedAgainAfterTheNextWreck) {
  WholeRace session;
  StartAndWreck(session);
  session.ContinueAfterWreck(/*health=*/.5f);
  world::Play(4.5);  // the car is no longer invincible
  WreckPlayer(session);
  session.ContinueAfterWreck(/*health=*/.5f);
  EXPECT_TRUE(session.PlayUntil(wonLevel));
}

// At a low frame rate, players can cross the finish line and be wrecked in the same frame.
TEST(SecondChance, AfterAWreckAtTheFinishThePlayerHasToFinishAgain) {
  WholeRace session;
  session.Start();
  world::Play(12);
  TriggerRaceEnd::FinishPlayer(/*placement=*/1, /*playVictorySequence=*/true);
  WreckPlayer(session);
  session.ContinueAfterWreck();
  world::Play(1);
  EXPECT_EQ(session.race->EngineState(), running);
}

TEST(SecondChance, ADailyRunAllowsOnlyOne) {
  SheetRace session(SheetRace::Named("Daily_Distance_Race01"));
  ASSERT_TRUE(session.StartAndWait());
  world::Play(4);
  WreckPlayer(session);
  session.race->RaceExtenderAccept(/*health=*/1);
  world::Play(6);  // the car is no longer invincible
  session.Player().Crash();
  EXPECT_TRUE(session.PlayUntil(lostLevel, 2));
}

// ---- the cars after continuing

TEST(SecondChance, TheCarIsInvincibleForAMoment) {
  WholeRace session;
  StartAndWreck(session);
  session.ContinueAfterWreck(/*health=*/.5f);
  world::Frames(1, 1 / 60.);
  session.Player().ApplyDamage(100);
  session.Player().Crash();
  EXPECT_FLOAT_EQ(session.Player().HealthP(), .5f);
  EXPECT_FALSE(session.Player().DidCrash);
}

TEST(SecondChance, TheEscortReturnsWithThePlayer) {
  SheetRace session(SheetRace::Named("HeroEscort_Round_01_Race06"));
  ASSERT_TRUE(session.StartAndWait());
  const auto lead = [&] {  // m by which the escorted car is ahead of the player
    return session.race->CarManager()->GetRivalCarNonAlloc(0)->TrackProgress() - session.Player().TrackProgress();
  };
  world::Play(10);
  ASSERT_LT(lead(), 60);
  WreckPlayer(session);
  session.race->RaceExtenderAccept(/*health=*/.5f);
  world::Frames(1, 1 / 60.);
  EXPECT_LT(std::abs(lead()), 160) << "the escort hasn't gone back together with the player";
}

// ---- the player's progress

// Other players see this replay. It contains neither the wreck nor a jump back from it.
TEST(SecondChance, TheRecordingHasNoGap) {
  constexpr float maxSpeed = 150;  // m/s
  WholeRace session;
  StartAndWreck(session);
  session.ContinueAfterWreck();
  world::Play(5);
  const auto& keyframes = session.race->CarManager()->PlayerRecorder()->Replay()->Keyframes;
  ASSERT_GT(keyframes.size(), 100u);
  for (size_t i = 1; i < keyframes.size(); ++i) {
    const float time = keyframes[i].Timestamp - keyframes[i - 1].Timestamp;
    EXPECT_LT(Distance(keyframes[i].Position, keyframes[i - 1].Position), maxSpeed * time);
  }
}

// After continuing, the car is behind the furthest place that it has reached, and may have to wait. Neither counts as driving the
// wrong way.
TEST(SecondChance, ShowsNoWrongWayWarning) {
  WholeRace session;
  StartAndWreck(session);
  session.race->RaceExtenderAccept(/*health=*/.5f);
  for (int frame = 0; frame < 120; ++frame) {
    session.Player().Handling()->SetVelocity(Vector3Zero);
    world::Frames(1, 1 / 60.);
    ASSERT_FALSE(session.Player().GoingWrongWay()) << "frame " << frame;
  }
}

TEST(SecondChance, DoesNotReduceTheDistanceReached) {
  WholeRace session;
  session.Start();
  world::Play(4);
  const float progress = session.Player().TrackProgressVal();
  WreckPlayer(session);
  session.race->RaceExtenderAccept(/*health=*/.5f);
  ASSERT_LT(session.Player().TrackProgressVal(), progress);
  session.race->SetEngineState(lostLevel);
  EXPECT_EQ(GameEngine::lastPlayerPosition.value, int64_t(progress));
}
