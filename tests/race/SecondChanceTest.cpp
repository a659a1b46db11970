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

// Waits until the game offers a second chance to the player, whose car is wrecked.
static void AwaitOffer(const WholeRace& whole) {
  const auto isOffered = [&] {
    return !whole.announcements.empty() && whole.announcements.back() == HUD_EVENT_TYPE::raceExtenderShown;
  };
  EXPECT_FALSE(isOffered()) << "the offer hides the wreck";
  world::Play(WholeRace::offerDelay);
  EXPECT_TRUE(isOffered());
}
static void Wreck(WholeRace& whole) {
  whole.announcements.clear();
  whole.Player().invincible = false;
  whole.Player().ApplyDamage({100, CarDamageFlags::IgnoreCooldown});
  world::Frames(1, 1 / 60.);
  EXPECT_EQ(whole.race->EngineState(), playerDied);
  AwaitOffer(whole);
}
static void StartAndWreck(WholeRace& whole) {
  whole.Start();
  world::Play(12);
  Wreck(whole);
}

TEST(SecondChance, AWreckedPlayerCanGiveUp) {
  WholeRace whole;
  StartAndWreck(whole);
  whole.race->RaceExtenderReject();
  EXPECT_EQ(whole.race->EngineState(), lostLevel);
  EXPECT_TRUE(whole.race->DidPlayerCrashAndLose());
}

TEST(SecondChance, AWreckedPlayerCanContinueFromFurtherBack) {
  WholeRace whole;
  StartAndWreck(whole);
  const float time = whole.race->TimeElapsed(), progress = whole.Player().TrackProgress();
  whole.race->RaceExtenderAccept(/*health=*/.5f);
  EXPECT_EQ(whole.race->EngineState(), running);
  world::Frames(1, 1 / 60.);
  EXPECT_LT(whole.race->TimeElapsed(), time - 2) << "the clock isn't set back";
  EXPECT_LT(whole.Player().TrackProgress(), progress);
}

TEST(SecondChance, TheCarIsInvincibleForAMoment) {
  WholeRace whole;
  StartAndWreck(whole);
  whole.ContinueAfterWreck(/*health=*/.5f);
  world::Frames(1, 1 / 60.);
  whole.Player().ApplyDamage(100);
  whole.Player().Crash();
  EXPECT_FLOAT_EQ(whole.Player().HealthP(), .5f);
  EXPECT_FALSE(whole.Player().DidCrash);
}

TEST(SecondChance, IsOfferedAgainAfterTheNextWreck) {
  WholeRace whole;
  StartAndWreck(whole);
  whole.ContinueAfterWreck(/*health=*/.5f);
  world::Play(4.5);
  Wreck(whole);
  whole.ContinueAfterWreck(/*health=*/.5f);
  EXPECT_TRUE(whole.PlayUntil(wonLevel));
}

// Other players see this replay. It contains neither the wreck nor a jump back from it.
TEST(SecondChance, TheRecordingHasNoGap) {
  constexpr float maxSpeed = 150;  // m/s
  WholeRace whole;
  StartAndWreck(whole);
  whole.ContinueAfterWreck();
  world::Play(5);
  const auto& keyframes = whole.race->CarManager()->PlayerRecorder()->Replay()->Keyframes;
  ASSERT_GT(keyframes.size(), 100u);
  for (size_t i = 1; i < keyframes.size(); ++i) {
    const float time = keyframes[i].Timestamp - keyframes[i - 1].Timestamp;
    EXPECT_LT(Distance(keyframes[i].Position, keyframes[i - 1].Position), maxSpeed * time);
  }
}

TEST(SecondChance, TheEscortReturnsWithThePlayer) {
  SheetRace whole(SheetRace::Named("HeroEscort_Round_01_Race06"));
  ASSERT_TRUE(whole.StartAndWait());
  const auto& others = whole.race->CarManager()->GetRivalCarsNonAlloc();
  const auto lead = [&] { return others.at(0)->TrackProgress() - whole.Player().TrackProgress(); };
  world::Play(10);
  EXPECT_LT(lead(), 60);
  Wreck(whole);
  whole.race->RaceExtenderAccept(/*health=*/.5f);
  world::Frames(1, 1 / 60.);
  EXPECT_LT(std::abs(lead()), 160);
}

TEST(SecondChance, ADailyRunAllowsOnlyOne) {
  SheetRace whole(SheetRace::Named("Daily_Distance_Race01"));
  ASSERT_TRUE(whole.StartAndWait());
  world::Play(4);
  Wreck(whole);
  whole.race->RaceExtenderAccept(/*health=*/1);
  world::Play(6);
  whole.Player().Crash();
  EXPECT_TRUE(whole.PlayUntil(lostLevel, 2));
}

// The car restarts behind the furthest place that it has reached, and another car may block its way.
TEST(SecondChance, ContinuingShowsNoWrongWayWarning) {
  WholeRace whole;
  whole.Start();
  world::Play(4);
  const float progress = whole.Player().TrackProgressVal();
  Wreck(whole);
  whole.race->RaceExtenderAccept(/*health=*/.5f);
  EXPECT_LT(whole.Player().TrackProgressVal(), progress);
  for (int i = 0; i < 120; ++i) {
    whole.Player().Handling()->SetVelocity(Vector3Zero);
    world::Frames(1, 1 / 60.);
    ASSERT_FALSE(whole.Player().GoingWrongWay()) << i;
  }
  whole.race->SetEngineState(lostLevel);
  EXPECT_EQ(GameEngine::lastPlayerPosition.value, int64_t(progress));
}

// Returns a condition for each set piece of the level: whether it has been triggered.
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
    WholeRace whole({.rivals = 0});
    whole.rules.level = level;
    whole.rules.StoryID = story;
    whole.Start();
    const std::vector<std::function<bool()>> setPieces = FindSetPieces();
    const auto isTriggered = [](const std::function<bool()>& condition) { return condition(); };
    ASSERT_TRUE(whole.PlayUntil([&] { return std::ranges::any_of(setPieces, isTriggered); }, 60));
    const std::function<bool()> isFirstTriggered = *std::ranges::find_if(setPieces, isTriggered);
    world::Play(.5);
    Wreck(whole);
    whole.ContinueAfterWreck();
    EXPECT_FALSE(isFirstTriggered());
    EXPECT_TRUE(whole.PlayUntil(isFirstTriggered, 15));
  }
}

TEST(SecondChance, AWreckDoesNotUseUpACheckpoint) {
  SheetRace whole(SheetRace::Named("Daily_Distance_Race01"));
  ASSERT_TRUE(whole.StartAndWait());
  std::vector<float> addedTimes;  // s
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::timeAdded) addedTimes.push_back(event.eventParam);
  });
  const Ref<TrackManager> track = whole.race->Level()->trackManager;
  ASSERT_TRUE(whole.PlayUntil([&] { return track->LastTrackPiece()->isDistanceModeCheckpoint; }, 20));
  const float gateZ = track->LastTrackPiece()->Entrance->Position().z;
  const float beforeGate = gateZ - 20, behindGate = gateZ + 5;
  ASSERT_TRUE(whole.DriveTo(beforeGate));
  whole.Player().Crash();
  whole.Player().Handling()->SetVelocity(whole.Player().object->Transform()->Forward() * 50.f);
  ASSERT_TRUE(whole.DriveTo(behindGate));
  ASSERT_EQ(whole.race->EngineState(), playerDied);
  EXPECT_TRUE(addedTimes.empty());
  whole.ContinueAfterWreck();
  ASSERT_LT(GameEngine::CarPosition().z, gateZ);
  const float timeLeft = whole.race->TimeLeft();
  ASSERT_TRUE(whole.DriveTo(behindGate));
  EXPECT_THAT(addedTimes, ElementsAre(testing::Ge(15)));
  EXPECT_GT(whole.race->TimeLeft(), timeLeft);
}

TEST(SecondChance, AWreckThatSlidesOverTheLineHasNotFinished) {
  for (const bool isAgainstTheClock : {false, true}) {
    Reset();
    WholeRace whole({.rivals = 0});
    if (isAgainstTheClock) {
      whole.rules.raceMode = DRace::eRaceMode::TimeTrial;
      whole.rules.timeLimit = 90;
      whole.rules.requiredPlacement = 0;
    }
    whole.Start();
    const float beforeLine = whole.FinishZ() - 20;
    ASSERT_TRUE(whole.DriveTo(beforeLine));
    whole.Player().Crash();
    whole.Player().Handling()->SetVelocity(Vector3Forward * 60.f);  // along the road, whatever the car's orientation
    whole.PlayUntil([&] { return GameEngine::CarPosition().z >= whole.FinishZ() + 15; }, 5);
    ASSERT_GE(GameEngine::CarPosition().z, whole.FinishZ());
    EXPECT_EQ(whole.race->EngineState(), playerDied);
    whole.ContinueAfterWreck();
    world::Frames(30, 1 / 60.);
    EXPECT_EQ(whole.race->EngineState(), running);
    ASSERT_TRUE(whole.PlayUntil(wonLevel, 20));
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
  RaceWithFinishedRival whole;
  whole.ContinueAfterWreckIn(1);
  EXPECT_FALSE(whole.rival->HasCompletedLap());
  EXPECT_LT(PositionOf(*whole.rival).z, whole.FinishZ());
  world::Frames(30, 1 / 60.);
  EXPECT_GT(Magnitude(whole.rival->Handling()->velocity()), 10);
  const auto hasWonAgainstSlowRival = [&] {
    whole.rival->Handling()->SetVelocity(Vector3Zero);
    return whole.race->EngineState() == wonLevel;
  };
  EXPECT_TRUE(whole.PlayUntil(hasWonAgainstSlowRival, 60));
  EXPECT_EQ(whole.Player().FinishPosition, 0);
}

TEST(SecondChance, ARivalThatFinishedLongAgoStaysAhead) {
  RaceWithFinishedRival whole;
  whole.ContinueAfterWreckIn(15);
  EXPECT_TRUE(whole.rival->HasCompletedLap());
}
