// What happens on the road after the player has continued further back: set pieces, checkpoints and the finish.
#include "game/race/setpieces/Avalanche.h"
#include "game/race/setpieces/SetPieceAnimation.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/SheetRace.h"
#include "tests/race/WreckPlayer.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

// ---- set pieces

using Condition = std::function<bool()>;

// Returns a condition for each set piece of the level that tells whether it has been triggered.
static std::vector<Condition> FindSetPieces() {
  std::vector<Condition> conditions;
  for (const auto& rock : SceneObject::AllInScenes<AvalancheRock>()) conditions.push_back([rock] { return rock->IsTravelling(); });
  for (const auto& piece : SceneObject::AllInScenes<SetPieceAnimation>())
    conditions.push_back([piece] { return piece->IsTriggered(); });
  return conditions;
}

// Set pieces that were triggered before the wreck, such as rocks, fuel tanks or a bridge, happen again.
TEST(SecondChance, SetPiecesHappenAgain) {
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
    const std::vector<Condition> setPieces = FindSetPieces();
    const auto isTriggered = [](const Condition& condition) { return condition(); };
    ASSERT_TRUE(session.PlayUntil([&] { return std::ranges::any_of(setPieces, isTriggered); }, 60));
    const Condition isFirstTriggered = *std::ranges::find_if(setPieces, isTriggered);

    world::Play(.5);
    WreckPlayer(session);
    session.ContinueAfterWreck();
    EXPECT_FALSE(isFirstTriggered());
    EXPECT_TRUE(session.PlayUntil(isFirstTriggered, 15));
  }
}

// ---- checkpoints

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
  const float beforeGate = gateZ - 20, beyondGate = gateZ + 5;

  // The wreck slides through the gate.
  ASSERT_TRUE(session.DriveTo(beforeGate));
  session.Player().Crash();
  session.Player().Handling()->SetVelocity(session.Player().object->Transform()->Forward() * 50.f);
  ASSERT_TRUE(session.DriveTo(beyondGate));
  ASSERT_EQ(session.race->EngineState(), playerDied);
  EXPECT_TRUE(addedTimes.empty());

  // The player continues before the gate, and drives through it.
  session.ContinueAfterWreck();
  ASSERT_LT(GameEngine::CarPosition().z, gateZ);
  const float timeLeft = session.race->TimeLeft();
  ASSERT_TRUE(session.DriveTo(beyondGate));
  EXPECT_THAT(addedTimes, testing::ElementsAre(testing::Ge(15)));
  EXPECT_GT(session.race->TimeLeft(), timeLeft);
}

// ---- the finish

static void RaceAgainstTheClock(DRace& rules) {
  rules.raceMode = DRace::eRaceMode::TimeTrial;
  rules.timeLimit = 90;
  rules.requiredPlacement = 0;
}

TEST(SecondChance, AWreckThatSlidesOverTheLineHasNotFinished) {
  for (const bool isAgainstTheClock : {false, true}) {
    SCOPED_TRACE(isAgainstTheClock ? "against the clock" : "for a place");
    Reset();
    WholeRace session({.rivals = 0});
    if (isAgainstTheClock) RaceAgainstTheClock(session.rules);
    session.Start();
    const float beforeLine = session.FinishZ() - 20, beyondLine = session.FinishZ() + 15;
    ASSERT_TRUE(session.DriveTo(beforeLine));
    session.Player().Crash();
    session.Player().Handling()->SetVelocity(Vector3Forward * 60.f);  // along the road, whatever the car's orientation
    session.PlayUntil([&] { return GameEngine::CarPosition().z >= beyondLine; }, 5);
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
// A race against one rival. The rival has already finished, but the player's car hasn't reached the finish line yet.
struct RaceWithFinishedRival : WholeRace {
  DriftCar* rival = nullptr;

  RaceWithFinishedRival() : WholeRace({.rivals = 1}) {
    rules.requiredPlacement = 2;
    Start();
    rival = race->CarManager()->GetRivalCarNonAlloc(0).Get();
    WaitBeforeLineUntil([&] { return rival->HasCompletedLap(); });
  }
  // Runs frames until the condition holds. Meanwhile, the player's car stops before it reaches the finish line.
  void WaitBeforeLineUntil(const std::function<bool()>& condition) const {
    constexpr float waitingDistance = 300;  // m
    for (float time = 0; !condition(); time += 1 / 60.f) {
      ASSERT_LT(time, 150);
      if (PositionOf(Player()).z > FinishZ() - waitingDistance) Player().Handling()->SetVelocity(Vector3Zero);
      world::Frames(1, 1 / 60.);
    }
  }
  // Wrecks the player's car after this time, and uses the second chance to continue.
  void ContinueAfterWreckIn(float seconds) {
    const float crashTime = race->TimeElapsed() + seconds;
    WaitBeforeLineUntil([&] { return race->TimeElapsed() > crashTime; });
    WreckPlayer(*this);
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
  EXPECT_GT(Magnitude(session.rival->Handling()->velocity()), 10) << "the rival doesn't drive on";
}

TEST(SecondChance, ARivalThatFinishedLongAgoStaysAhead) {
  RaceWithFinishedRival session;
  session.ContinueAfterWreckIn(15);  // more than the game ever goes back
  EXPECT_TRUE(session.rival->HasCompletedLap());
}

TEST(SecondChance, ThePlayerCanStillOvertakeARivalThatHasJustFinished) {
  RaceWithFinishedRival session;
  session.ContinueAfterWreckIn(1);
  world::Frames(30, 1 / 60.);  // the rival continues for half a second, and then stops
  for (float time = 0; session.race->EngineState() != wonLevel; time += 1 / 60.f) {
    ASSERT_LT(time, 60);
    session.rival->Handling()->SetVelocity(Vector3Zero);
    world::Frames(1, 1 / 60.);
  }
  EXPECT_EQ(session.Player().FinishPosition, 0);
  world::Play(6);                   // the car comes to a halt
  constexpr float firstPlace = 84;  // m beyond the line, see RunOut.cpp
  EXPECT_NEAR(PositionOf(session.Player()).z, session.FinishZ() + firstPlace, 4) << "the rival's place beyond the line isn't free";
}
