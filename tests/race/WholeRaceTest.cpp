// The course of a race, from its start to the results, on real tracks. The AI drives the player's car.
#include "engine/sound/AudioHost.h"
#include "engine/window/Window.h"
#include "game/audio/AudioManager.h"
#include "game/audio/DEnvironmentAudio.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/UserProgressData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;
using testing::ElementsAre;

// ---- victory and defeat

// Lets the AI drive to the finish, and the player across it.
static void WinRace(WholeRace& session) {
  session.Start();
  ASSERT_TRUE(session.DriveTo(session.FinishZ() - 20));
  session.Player().SwitchToPlayerControlled();
  ASSERT_TRUE(session.PlayUntil(wonLevel));
}

TEST(WholeRace, IsWonByFinishing) {
  WholeRace session;
  WinRace(session);
  const float finishTime = session.race->TimeElapsed();
  ASSERT_TRUE(session.PlayUntil(suspended, 10));
  EXPECT_THAT(session.states, ElementsAre(loading, starting, running, wonLevel, suspended));
  EXPECT_THAT(session.announcements, ElementsAre(HUD_EVENT_TYPE::wonLevel));
  EXPECT_TRUE(LevelGoalCheck::WonLastRace());
  EXPECT_NEAR(session.Player().Laptime(), finishTime, .05f);
}

TEST(WholeRace, TheAITakesOverAtTheFinish) {
  WholeRace session;
  WinRace(session);
  EXPECT_TRUE(session.Player().Navigator()->HasControl());
}

TEST(WholeRace, IsLostWhenTheTimeIsUp) {
  WholeRace session({.rivals = 0});
  session.rules.requiredPlacement = 0;
  session.rules.timeLimit = 20;
  session.Start();
  ASSERT_TRUE(session.PlayUntil(lostLevel, 30));
  EXPECT_NEAR(session.race->TimeElapsed(), 21, .1f);  // players get one second more than the time limit
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::outOftime);
  ASSERT_TRUE(session.PlayUntil(suspended, 20));
  EXPECT_THAT(session.announcements, ElementsAre(HUD_EVENT_TYPE::lostLevel));
}

TEST(WholeRace, IsLostInSecondPlaceIfAVictoryIsRequired) {
  WholeRace session({.rivals = 1});
  session.rules.requiredPlacement = 1;
  session.Start();
  const auto putBeforeFinish = [&](DriftCar& car, float distance) {  // m
    const auto [position, rotation] = car.RespawnPoseFor({0, 0, session.FinishZ() - distance}, /*overridingTransform=*/nullptr);
    car.RespawnAt(position, rotation);
  };
  putBeforeFinish(*session.race->CarManager()->GetRivalCarNonAlloc(0), 100);
  putBeforeFinish(session.Player(), 300);
  ASSERT_TRUE(session.PlayUntil(lostLevel, 30));
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::lostRace);
  EXPECT_EQ(LevelGoalCheck::PlayerPlacementAtEnd(), 2);
}

// ---- wrecks and restarts

TEST(WholeRace, AWreckInTheFirstLessonsIsRepairedAtOnce) {
  WholeRace session({.rivals = 0});
  session.Start();
  // A new player, who can't lose yet.
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, 0, {.forceIfLess = true});
  world::Play(3);
  session.Player().ApplyDamage(100);
  ASSERT_EQ(session.race->EngineState(), playerDied);
  ASSERT_TRUE(session.PlayUntil(running, 5));
  EXPECT_EQ(session.Player().HealthP(), 1);
  EXPECT_TRUE(session.announcements.empty()) << "a wreck during the lessons is announced";
}

TEST(WholeRace, ALostLessonStartsAgain) {
  WholeRace session({.rivals = 1});
  session.Start();
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Training, 0, {.forceIfLess = true});
  session.race->SetEngineState(lostLevel);
  EXPECT_TRUE(session.PlayUntil(running, 20));
}

// Changes everything that a restart has to reset: the time, the player's position, the takedowns, and how the race has ended.
static void PlayAndQuit(WholeRace& session) {
  session.race->AddTime(10);
  world::Frames(180, 1 / 60.);
  session.race->CarManager()->GetRivalCarNonAlloc(0)->TakenDown();
  Storage::User().ProgressData().extendersUsed = 1;
  session.race->QuitRace();
  session.race->RaceExtenderReject();
  EXPECT_GT(GameEngine::lastPlayerPosition.value, 20);  // m
  EXPECT_TRUE(session.race->DidQuitRace());
  EXPECT_TRUE(session.race->DidPlayerCrashAndLose());
}

TEST(WholeRace, ARestartResetsEverything) {
  constexpr float timeLimit = 60;  // s
  WholeRace session({.rivals = 1});
  session.rules.timeLimit = timeLimit;
  session.Start();
  PlayAndQuit(session);

  session.race->Reset();
  ASSERT_TRUE(session.PlayUntil(running, 20));
  EXPECT_LT(session.race->TimeElapsed(), 1);
  EXPECT_NEAR(session.race->TimeLeft(), timeLimit, 1);
  EXPECT_FALSE(session.race->DidQuitRace());
  EXPECT_FALSE(session.race->DidPlayerCrashAndLose());
  EXPECT_EQ(GameEngine::lastPlayerPosition.value, 0);
  const float distanceDriven = GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().DistanceDriven());
  EXPECT_LT(distanceDriven, 20);  // m
  EXPECT_EQ(session.race->TakedownEventManager()->Scores()->TotalTakedownCount(), 0);
  EXPECT_EQ(Storage::User().ProgressData().extendersUsed, 0);
}

// ---- boost, sound and display

TEST(WholeRace, SomeRacesHaveEndlessBoost) {
  constexpr float longerThanAnyBoost = 12;  // s
  for (const bool isEndless : {false, true}) {
    Reset();
    WholeRace session({.rivals = 0});
    session.rules.isMoostMode = isEndless;
    session.Start();
    session.Player().Handling()->RefillBoost(1);
    session.Player().Handling()->TriggerBoost();
    world::Play(longerThanAnyBoost);
    EXPECT_EQ(session.Player().Handling()->IsBoosting(), isEndless);
  }
}

// Takedown targets start near the player and boost, which must not be heard while the race loads.
TEST(WholeRace, CarsAreSilentWhileTheRaceLoads) {
  KovraAudio::AudioManager::Initialize();
  WholeRace session;
  session.rules.requiredTakedowns = 3;
  session.rules.requiredPlacement = 0;
  session.Load();
  world::Play(2);
  EXPECT_EQ(AudioHost::Find()->SoundCount(), 0);
}

TEST(WholeRace, TheMainMusicReplacesThatOfTheRaceAfterwards) {
  KovraAudio::AudioManager::Initialize();
  WholeRace session;
  session.Load();
  const Row<DEnvironmentAudio> raceMusic = session.rules.Level()->GetEnvironment();
  session.race->StartRace();
  EXPECT_TRUE(raceMusic->isPlaying());
  session.race->SetEngineState(suspended);
  EXPECT_FALSE(raceMusic->isPlaying());
  EXPECT_TRUE(Data_Audio::music().MusicMain()->IsPlaying());
}

TEST(WholeRace, ShowsTheGoalOnceAndTheRankingToTheEnd) {
  WholeRace session;
  std::array<int, 2> shownRanking{};  // position, and number of cars
  int briefs = 0;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::showMissionBrief) ++briefs;
    if (event.eventType == HUD_EVENT_TYPE::racePositionsUpdate) shownRanking = std::any_cast<std::array<int, 2>>(event.eventObject);
  });
  session.Start();
  ASSERT_TRUE(session.PlayUntil(suspended));
  EXPECT_EQ(briefs, 1);
  EXPECT_THAT(shownRanking, ElementsAre(LevelGoalCheck::PlayerPlacementAtEnd(), 4));
}

// With a gamepad, or during cinematics, the desktop receives no input and would switch the screen off.
TEST(WholeRace, TheScreenStaysOnUntilTheRaceIsOver) {
  Window::Open(false, "Test");
  EXPECT_FALSE(Window::IsKeptAwake());
  WholeRace session({.rivals = 0});
  session.Load();
  EXPECT_TRUE(Window::IsKeptAwake());
  session.race->Shutdown();
  EXPECT_FALSE(Window::IsKeptAwake());
  Window::Close();
}
