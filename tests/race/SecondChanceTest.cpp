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

static void Wreck(WholeRace& whole) {
  whole.Start();
  world::Play(12);
  whole.Player().invincible = false;
  whole.Player().ApplyDamage(100);
  world::Frames(1, 1 / 60.);
  EXPECT_EQ(whole.race->EngineState(), playerDied);
  EXPECT_TRUE(whole.announcements.empty());
  world::Play(1.2);
  EXPECT_THAT(whole.announcements, ElementsAre(HUD_EVENT_TYPE::raceExtenderShown));
}

static void ExpectBriefInvincibility(DriftCar& car) {
  car.ApplyDamage(100);
  car.Crash();
  EXPECT_FLOAT_EQ(car.HealthP(), .5f);
  EXPECT_FALSE(car.DidCrash);
}

TEST(SecondChance, AWreckedPlayerCanGiveUp) {
  WholeRace whole;
  Wreck(whole);
  whole.race->RaceExtenderReject();
  EXPECT_EQ(whole.race->EngineState(), lostLevel);
  EXPECT_TRUE(whole.race->DidPlayerCrashAndLose());
}

TEST(SecondChance, AWreckedPlayerCanContinue) {
  WholeRace whole;
  Wreck(whole);
  const float time = whole.race->TimeElapsed(), progress = whole.Player().TrackProgress();
  whole.race->RaceExtenderAccept(.5f);
  EXPECT_EQ(whole.race->EngineState(), running);
  world::Frames(1, 1 / 60.);
  EXPECT_LT(whole.race->TimeElapsed(), time - 2);
  EXPECT_LT(whole.Player().TrackProgress(), progress);
  ExpectBriefInvincibility(whole.Player());

  // The offer is repeated after the next wreck.
  whole.Player().SwitchToAiControlled();
  world::Play(4.5);
  whole.Player().Crash();
  world::Play(1.2);
  EXPECT_THAT(whole.announcements, ElementsAre(HUD_EVENT_TYPE::raceExtenderShown, HUD_EVENT_TYPE::raceExtenderShown));
  whole.race->RaceExtenderAccept(.5f);
  whole.Player().SwitchToAiControlled();
  EXPECT_TRUE(whole.PlayUntil(wonLevel));
}

// Other players see this replay. It contains neither the wreck nor a jump back from it.
TEST(SecondChance, TheRecordingHasNoGap) {
  constexpr float maxSpeed = 150;  // m/s
  WholeRace whole;
  Wreck(whole);
  whole.race->RaceExtenderAccept(.5f);
  whole.Player().SwitchToAiControlled();
  world::Play(5);
  const auto& keyframes = whole.race->CarManager()->PlayerRecorder()->Replay()->Keyframes;
  ASSERT_GT(keyframes.size(), 100u);
  for (size_t i = 1; i < keyframes.size(); ++i) {
    const float time = keyframes[i].Timestamp - keyframes[i - 1].Timestamp;
    EXPECT_LT(Distance(keyframes[i].Position, keyframes[i - 1].Position), maxSpeed * time);
  }
}

TEST(SecondChance, TheEscortReturnsWithThePlayer) {
  SheetRace run(SheetRace::Named("HeroEscort_Round_01_Race06"));
  ASSERT_TRUE(run.StartAndWait());
  const auto& others = run.race->CarManager()->GetRivalCarsNonAlloc();
  const auto lead = [&] { return others.at(0)->TrackProgress() - run.Player().TrackProgress(); };
  world::Play(10);
  EXPECT_LT(lead(), 60);
  run.Player().Crash();
  world::Play(1.2);
  run.race->RaceExtenderAccept(.5f);
  world::Frames(1, 1 / 60.);
  EXPECT_LT(std::abs(lead()), 160);
}

TEST(SecondChance, ADailyRunAllowsOnlyOne) {
  SheetRace run(SheetRace::Named("Daily_Distance_Race01"));
  ASSERT_TRUE(run.StartAndWait());
  world::Play(4);
  run.Player().Crash();
  world::Play(1.5);
  EXPECT_THAT(run.announcements, ElementsAre(HUD_EVENT_TYPE::raceExtenderShown));
  run.race->RaceExtenderAccept(1);
  world::Play(6);
  run.Player().Crash();
  EXPECT_TRUE(run.PlayUntil(lostLevel, 2));
}

// The car restarts behind the furthest place that it has reached, and another car may block its way.
TEST(SecondChance, ContinuingShowsNoWrongWayWarning) {
  WholeRace whole;
  whole.Start();
  world::Play(4);
  const float progress = whole.Player().TrackProgressVal();
  whole.Player().Crash();
  world::Play(1.2);
  whole.race->RaceExtenderAccept(.5f);
  EXPECT_LT(whole.Player().TrackProgressVal(), progress);
  for (int i = 0; i < 120; ++i) {
    whole.Player().Handling()->SetVelocity(Vector3Zero);
    world::Frames(1, 1 / 60.);
    ASSERT_FALSE(whole.Player().GoingWrongWay()) << i;
  }
  whole.race->SetEngineState(lostLevel);
  EXPECT_EQ(GameEngine::lastPlayerPosition.value, int64_t(progress));
}

// Set pieces that were triggered before the wreck, such as rocks, fuel tanks or a bridge, happen again.
TEST(SecondChance, SetPiecesHappenAgainAfterContinuing) {
  const struct {
    const char* level;
    const char* story;
  } cases[] = {
      {"track_SI_MTN_avalanchePlummet", "O"}, {"track_LA_IND_QRY_meltdown", "A"}, {"track_SI_MTN_mountainTunnelsFlipped", "A"}};
  for (const auto& [level, story] : cases) {
    Reset();
    SCOPED_TRACE(level);
    WholeRace whole({.rivals = 0});
    whole.rules.level = level;
    whole.rules.StoryID = story;
    whole.Start();
    std::vector<std::function<bool()>> events;
    for (const auto& rock : SceneObject::AllInScenes<AvalancheRock>()) events.push_back([rock] { return rock->IsTravelling(); });
    for (const auto& piece : SceneObject::AllInScenes<SetPieceAnimation>())
      events.push_back([piece] { return piece->IsTriggered(); });
    const auto playUntil = [](const std::function<bool()>& condition, float limit) {
      for (float time = 0; time < limit && !condition(); time += 1 / 60.f) world::Frames(1, 1 / 60.);
      return condition();
    };
    const auto isOn = [](const std::function<bool()>& event) { return event(); };
    ASSERT_TRUE(playUntil([&] { return std::ranges::any_of(events, isOn); }, 60));
    const std::function<bool()> first = *std::ranges::find_if(events, isOn);
    world::Play(.5);
    whole.Player().Crash();
    world::Play(1.5);
    whole.race->RaceExtenderAccept(1);
    whole.Player().SwitchToAiControlled();
    EXPECT_FALSE(first());
    EXPECT_TRUE(playUntil(first, 15));
  }
}

TEST(SecondChance, AWreckDoesNotUseUpACheckpoint) {
  SheetRace run(SheetRace::Named("Daily_Distance_Race01"));
  ASSERT_TRUE(run.StartAndWait());
  std::vector<float> addedTimes;  // s
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::timeAdded) addedTimes.push_back(event.eventParam);
  });
  const Ref<TrackManager> track = run.race->Level()->trackManager;
  for (int i = 0; i < 1200 && !track->LastTrackPiece()->isDistanceModeCheckpoint; ++i) world::Frames(1, 1 / 60.);
  ASSERT_TRUE(track->LastTrackPiece()->isDistanceModeCheckpoint);
  const float gateZ = track->LastTrackPiece()->Entrance->Position().z;
  const auto driveTo = [&](float z) {
    for (int i = 0; i < 3600 && GameEngine::CarPosition().z < z; ++i) world::Frames(1, 1 / 60.);
    return GameEngine::CarPosition().z >= z;
  };
  ASSERT_TRUE(driveTo(gateZ - 20));
  run.Player().Crash();
  run.Player().Handling()->SetVelocity(run.Player().object->Transform()->Forward() * 50.f);
  ASSERT_TRUE(driveTo(gateZ + 5));
  ASSERT_EQ(run.race->EngineState(), playerDied);
  EXPECT_TRUE(addedTimes.empty());
  run.race->RaceExtenderAccept(1);
  run.Player().SwitchToAiControlled();
  ASSERT_LT(GameEngine::CarPosition().z, gateZ);
  const float timeLeft = run.race->TimeLeft();
  ASSERT_TRUE(driveTo(gateZ + 5));
  EXPECT_THAT(addedTimes, ElementsAre(testing::Ge(15)));
  EXPECT_GT(run.race->TimeLeft(), timeLeft);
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
    const float finishZ = whole.race->Level()->GetFinishLine()->Position().z;
    while (whole.race->EngineState() == running && GameEngine::CarPosition().z < finishZ - 20) world::Frames(1, 1 / 60.);
    whole.Player().Crash();
    whole.Player().Handling()->SetVelocity(Vector3Forward * 60.f);  // along the road, whatever the car's orientation
    for (int i = 0; i < 300 && GameEngine::CarPosition().z < finishZ + 15; ++i) world::Frames(1, 1 / 60.);
    ASSERT_GE(GameEngine::CarPosition().z, finishZ);
    EXPECT_EQ(whole.race->EngineState(), playerDied);
    whole.race->RaceExtenderAccept(1);
    whole.Player().SwitchToAiControlled();
    world::Frames(30, 1 / 60.);
    EXPECT_EQ(whole.race->EngineState(), running);
    ASSERT_TRUE(whole.PlayUntil(wonLevel, 20));
    EXPECT_GT(GameEngine::CarPosition().z, finishZ - 20);
  }
}

TEST(SecondChance, ARivalThatHasJustFinishedMustFinishAgain) {
  for (const bool isLongAgo : {false, true}) {
    Reset();
    WholeRace whole({.rivals = 1});
    whole.rules.requiredPlacement = 2;
    whole.Start();
    DriftCar &rival = *whole.race->CarManager()->GetRivalCarNonAlloc(0), &player = whole.Player();
    const float finishZ = whole.race->Level()->GetFinishLine()->Position().z;
    const auto waitBeforeFinish = [&](const std::function<bool()>& condition) {
      for (int i = 0; i < 9000 && !condition(); ++i) {
        if (PositionOf(player).z > finishZ - 300) player.Handling()->SetVelocity(Vector3Zero);
        world::Frames(1, 1 / 60.);
      }
    };
    waitBeforeFinish([&] { return rival.HasCompletedLap(); });
    ASSERT_TRUE(rival.HasCompletedLap());
    const float crashTime = whole.race->TimeElapsed() + (isLongAgo ? 15 : 1);
    waitBeforeFinish([&] { return whole.race->TimeElapsed() > crashTime; });
    player.Crash();
    world::Play(1.5);
    whole.race->RaceExtenderAccept(1);
    player.SwitchToAiControlled();
    EXPECT_EQ(rival.HasCompletedLap(), isLongAgo);
    if (isLongAgo) continue;
    EXPECT_LT(PositionOf(rival).z, finishZ);
    world::Frames(30, 1 / 60.);
    EXPECT_GT(Magnitude(rival.Handling()->velocity()), 10);
    for (int i = 0; i < 3600 && whole.race->EngineState() == running; ++i) {  // the rival is held up
      rival.Handling()->SetVelocity(Vector3Zero);
      world::Frames(1, 1 / 60.);
    }
    EXPECT_EQ(whole.race->EngineState(), wonLevel);
    EXPECT_EQ(player.FinishPosition, 0);
  }
}
