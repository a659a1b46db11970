// After a wreck the player can continue from further back.
#include "game/race/replays/ReplaySystem.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/setpieces/SetPieceAnimation.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/SheetRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;
using testing::ElementsAre;

// Waits until the game offers a second chance to the player, whose car is wrecked. The offer comes after a while, so that the
// player sees the wreck.
static void AwaitOffer(const WholeRace& session) {
  const auto isOffered = [&] {
    return !session.announcements.empty() && session.announcements.back() == HUD_EVENT_TYPE::raceExtenderShown;
  };
  EXPECT_FALSE(isOffered()) << "the offer hides the wreck";
  world::Play(WholeRace::offerDelay);
  EXPECT_TRUE(isOffered());
}
static void Wreck(WholeRace& session) {
  session.announcements.clear();
  session.Player().invincible = false;
  session.Player().ApplyDamage({100, CarDamageFlags::IgnoreCooldown});
  world::Frames(1, 1 / 60.);
  EXPECT_EQ(session.race->EngineState(), playerDied);
  AwaitOffer(session);
}
static void StartAndWreck(WholeRace& session) {
  session.Start();
  world::Play(12);
  Wreck(session);
}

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

TEST(SecondChance, IsOfferedAgainAfterTheNextWreck) {
  WholeRace session;
  StartAndWreck(session);
  session.ContinueAfterWreck(/*health=*/.5f);
  world::Play(4.5);
  Wreck(session);
  session.ContinueAfterWreck(/*health=*/.5f);
  EXPECT_TRUE(session.PlayUntil(wonLevel));
}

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

TEST(SecondChance, TheEscortReturnsWithThePlayer) {
  SheetRace session(SheetRace::Named("HeroEscort_Round_01_Race06"));
  ASSERT_TRUE(session.StartAndWait());
  const auto& others = session.race->CarManager()->GetRivalCarsNonAlloc();
  const auto lead = [&] { return others.at(0)->TrackProgress() - session.Player().TrackProgress(); };
  world::Play(10);
  EXPECT_LT(lead(), 60);
  Wreck(session);
  session.race->RaceExtenderAccept(/*health=*/.5f);
  world::Frames(1, 1 / 60.);
  EXPECT_LT(std::abs(lead()), 160) << "the escort hasn't gone back together with the player";
}

TEST(SecondChance, ADailyRunAllowsOnlyOne) {
  SheetRace session(SheetRace::Named("Daily_Distance_Race01"));
  ASSERT_TRUE(session.StartAndWait());
  world::Play(4);
  Wreck(session);
  session.race->RaceExtenderAccept(/*health=*/1);
  world::Play(6);
  session.Player().Crash();
  EXPECT_TRUE(session.PlayUntil(lostLevel, 2));
}

// Wrecks the car after 4 s, and continues further back. Returns the progress before the wreck.
static float WreckAndContinue(WholeRace& session) {
  session.Start();
  world::Play(4);
  const float progress = session.Player().TrackProgressVal();
  Wreck(session);
  session.race->RaceExtenderAccept(/*health=*/.5f);
  EXPECT_LT(session.Player().TrackProgressVal(), progress);
  return progress;
}

// After continuing, the car is behind the furthest place that it has reached, and may have to wait. Neither counts as driving the
// wrong way.
TEST(SecondChance, ContinuingShowsNoWrongWayWarning) {
  WholeRace session;
  WreckAndContinue(session);
  for (int i = 0; i < 120; ++i) {
    session.Player().Handling()->SetVelocity(Vector3Zero);
    world::Frames(1, 1 / 60.);
    ASSERT_FALSE(session.Player().GoingWrongWay()) << i;
  }
}

TEST(SecondChance, ContinuingDoesNotReduceTheDistanceReached) {
  WholeRace session;
  const float progress = WreckAndContinue(session);
  session.race->SetEngineState(lostLevel);
  EXPECT_EQ(GameEngine::lastPlayerPosition.value, int64_t(progress));
}

// Returns a function for each set piece of the level that tells whether it has been triggered.
static std::vector<std::function<bool()>> FindSetPieces() {
  std::vector<std::function<bool()>> conditions;
  for (const auto& rock : SceneObject::AllInScenes<AvalancheRock>()) conditions.push_back([rock] { return rock->IsTravelling(); });
  for (const auto& piece : SceneObject::AllInScenes<SetPieceAnimation>())
    conditions.push_back([piece] { return piece->IsTriggered(); });
  return conditions;
}

// Set pieces that were triggered before the wreck, such as rocks, fuel tanks or a bridge, happen again.
TEST(SecondChance, SetPiecesHappenAgainAfterContinuing) {
  const struct {
    const char* level;
    const char* story;  // selects the level's set pieces
  } cases[] = {
      {"track_SI_MTN_avalanchePlummet", "O"},
      {"track_LA_IND_QRY_meltdown", "A"},
      {"track_SI_MTN_mountainTunnelsFlipped", "A"},
  };
  for (const auto& [level, story] : cases) {
    Reset();
    SCOPED_TRACE(level);
    WholeRace session({.rivals = 0});
    session.rules.level = level;
    session.rules.StoryID = story;
    session.Start();
    const std::vector<std::function<bool()>> setPieces = FindSetPieces();
    const auto isTriggered = [](const std::function<bool()>& condition) { return condition(); };
    ASSERT_TRUE(session.PlayUntil([&] { return std::ranges::any_of(setPieces, isTriggered); }, 60));
    const std::function<bool()> isFirstTriggered = *std::ranges::find_if(setPieces, isTriggered);
    world::Play(.5);
    Wreck(session);
    session.ContinueAfterWreck();
    EXPECT_FALSE(isFirstTriggered());
    EXPECT_TRUE(session.PlayUntil(isFirstTriggered, 15));
  }
}

TEST(SecondChance, AWreckDoesNotUseUpACheckpoint) {
  SheetRace session(SheetRace::Named("Daily_Distance_Race01"));
  ASSERT_TRUE(session.StartAndWait());
  std::vector<float> addedTimes;  // s
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::timeAdded) addedTimes.push_back(event.eventParam);
  });
  const Ref<TrackManager> track = session.race->Level()->trackManager;
  ASSERT_TRUE(session.PlayUntil([&] { return track->LastTrackPiece()->isDistanceModeCheckpoint; }, 20));
  const float gateZ = track->LastTrackPiece()->Entrance->Position().z;
  const float beforeGate = gateZ - 20, behindGate = gateZ + 5;
  ASSERT_TRUE(session.DriveTo(beforeGate));
  session.Player().Crash();
  session.Player().Handling()->SetVelocity(session.Player().object->Transform()->Forward() * 50.f);
  ASSERT_TRUE(session.DriveTo(behindGate));
  ASSERT_EQ(session.race->EngineState(), playerDied);
  EXPECT_TRUE(addedTimes.empty());
  session.ContinueAfterWreck();
  ASSERT_LT(GameEngine::CarPosition().z, gateZ);
  const float timeLeft = session.race->TimeLeft();
  ASSERT_TRUE(session.DriveTo(behindGate));
  EXPECT_THAT(addedTimes, ElementsAre(testing::Ge(15)));
  EXPECT_GT(session.race->TimeLeft(), timeLeft);
}

TEST(SecondChance, AWreckThatSlidesOverTheLineHasNotFinished) {
  for (const bool isAgainstTheClock : {false, true}) {
    Reset();
    WholeRace session({.rivals = 0});
    if (isAgainstTheClock) {
      session.rules.raceMode = DRace::eRaceMode::TimeTrial;
      session.rules.timeLimit = 90;
      session.rules.requiredPlacement = 0;
    }
    session.Start();
    const float beforeLine = session.FinishZ() - 20;
    ASSERT_TRUE(session.DriveTo(beforeLine));
    session.Player().Crash();
    session.Player().Handling()->SetVelocity(Vector3Forward * 60.f);  // along the road, whatever the car's orientation
    session.PlayUntil([&] { return GameEngine::CarPosition().z >= session.FinishZ() + 15; }, 5);
    ASSERT_GE(GameEngine::CarPosition().z, session.FinishZ());
    EXPECT_EQ(session.race->EngineState(), playerDied);
    session.ContinueAfterWreck();
    world::Frames(30, 1 / 60.);
    EXPECT_EQ(session.race->EngineState(), running);
    ASSERT_TRUE(session.PlayUntil(wonLevel, 20));
    EXPECT_GT(GameEngine::CarPosition().z, beforeLine);
  }
}

namespace {
// A race against one rival, who has already finished, while the player's car is still before the finish line.
struct RaceWithFinishedRival : WholeRace {
  DriftCar* rival = nullptr;

  RaceWithFinishedRival() : WholeRace({.rivals = 1}) {
    rules.requiredPlacement = 2;
    Start();
    rival = race->CarManager()->GetRivalCarNonAlloc(0).Get();
    EXPECT_TRUE(PlayUntilBeforeLine([&] { return rival->HasCompletedLap(); }));
  }
  // Keeps the player before the line until the condition holds.
  bool PlayUntilBeforeLine(const std::function<bool()>& condition) const {
    constexpr float waitingDistance = 300;  // m
    return PlayUntil(
        [&] {
          if (PositionOf(Player()).z > FinishZ() - waitingDistance) Player().Handling()->SetVelocity(Vector3Zero);
          return condition();
        },
        150);
  }
  // Wrecks the player's car after this time, and uses the second chance to continue.
  void ContinueAfterWreckIn(float seconds) {
    const float crashTime = race->TimeElapsed() + seconds;
    EXPECT_TRUE(PlayUntilBeforeLine([&] { return race->TimeElapsed() > crashTime; }));
    Wreck(*this);
    ContinueAfterWreck();
  }
};
}  // namespace

TEST(SecondChance, ARivalThatHasJustFinishedMustFinishAgain) {
  RaceWithFinishedRival session;
  session.ContinueAfterWreckIn(1);  // less than the game goes back after a wreck
  EXPECT_FALSE(session.rival->HasCompletedLap());
  EXPECT_LT(PositionOf(*session.rival).z, session.FinishZ());
  world::Frames(30, 1 / 60.);
  EXPECT_GT(Magnitude(session.rival->Handling()->velocity()), 10);
  const auto hasWonAgainstSlowRival = [&] {
    session.rival->Handling()->SetVelocity(Vector3Zero);
    return session.race->EngineState() == wonLevel;
  };
  EXPECT_TRUE(session.PlayUntil(hasWonAgainstSlowRival, 60));
  EXPECT_EQ(session.Player().FinishPosition, 0);
  world::Play(6);
  constexpr float firstPlace = 84;  // m beyond the line, see RunOut.cpp
  EXPECT_NEAR(PositionOf(session.Player()).z, session.FinishZ() + firstPlace, 4) << "the rival's place beyond the line isn't free";
}

TEST(SecondChance, ARivalThatFinishedLongAgoStaysAhead) {
  RaceWithFinishedRival session;
  session.ContinueAfterWreckIn(15);  // more than the game ever goes back
  EXPECT_TRUE(session.rival->HasCompletedLap());
}
