// Races from the start to the results on real tracks. Most cars are driven by the AI.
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
#include "tests/race/DriveToTheEnd.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;
using testing::ElementsAre;

TEST(WholeRace, TheAIStaysOnTheRoad) {
  WholeRace session({.rivals = 0});
  session.rules.requiredPlacement = 1;
  session.Start();
  const DriftHandling& car = *session.Player().Handling();
  float alongWalls = 0;  // s
  while (session.race->EngineState() == running && session.race->TimeElapsed() < 100) {
    world::Frames(1, 1 / 60.);
    if (car.IsGrinding()) alongWalls += 1 / 60.f;
  }
  EXPECT_LT(alongWalls, 2.5f);
  EXPECT_EQ(session.race->EngineState(), wonLevel);
  EXPECT_GT(session.Player().TrackProgressVal() / session.race->TimeElapsed(), .7f * car.TopSpeed());
}

// Takedown targets start near the player and boost, which must not be heard while the race loads.
TEST(WholeRace, MakesSoundOnlyFromTheStartToTheResults) {
  KovraAudio::AudioManager::Initialize();
  WholeRace session;
  session.rules.requiredTakedowns = 3;
  session.rules.requiredPlacement = 0;
  session.Load();
  world::Play(2);
  EXPECT_EQ(AudioHost::Find()->SoundCount(), 0) << "cars are audible while the race loads";
  const Row<DEnvironmentAudio> roadSounds = session.rules.Level()->GetEnvironment();
  session.race->StartRace();
  EXPECT_TRUE(roadSounds->isPlaying());
  session.race->SetEngineState(suspended);
  EXPECT_FALSE(roadSounds->isPlaying());
  EXPECT_TRUE(Data_Audio::music().MusicMain()->IsPlaying());
}

TEST(WholeRace, IsWonByFinishing) {
  WholeRace session;
  session.Start();
  ASSERT_TRUE(session.DriveTo(session.FinishZ() - 20));
  session.Player().SwitchToPlayerControlled();
  ASSERT_TRUE(session.PlayUntil(wonLevel));
  EXPECT_TRUE(session.Player().Navigator()->HasControl()) << "the AI doesn't take over at the finish";
  const float finish = session.race->TimeElapsed();

  ASSERT_TRUE(session.PlayUntil(suspended, 10));
  EXPECT_THAT(session.states, ElementsAre(loading, starting, running, wonLevel, suspended));
  EXPECT_THAT(session.announcements, ElementsAre(HUD_EVENT_TYPE::wonLevel));
  EXPECT_TRUE(LevelGoalCheck::WonLastRace());
  EXPECT_NEAR(session.Player().Laptime(), finish, .05f);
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

TEST(WholeRace, EndsWithAllCarsRankedByTimeAndStoppedOnTheRoad) {
  WholeRace session;
  session.Start();
  ASSERT_TRUE(session.PlayUntil(suspended));
  const CarManager::Cars order = session.race->CarManager()->GetCarsFinishingList();
  ASSERT_EQ(order.size(), 4u);
  for (size_t i = 1; i < order.size(); ++i) EXPECT_GE(order[i]->Laptime(), order[i - 1]->Laptime());

  world::Frames(20 * 60, 1 / 60.);  // the player reads the results
  for (const Ref<DriftCar>& car : order) {
    const Vector3 position = PositionOf(*car);
    const std::optional<float> ground = session.race->Level()->getGroundHeightAt(position, 2);
    EXPECT_LT(Magnitude(car->Handling()->velocity()), 4) << "the car hasn't stopped";
    ASSERT_TRUE(ground) << "the car isn't on the road after the finish";
    EXPECT_NEAR(*ground, position.y, 2);
  }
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

// Returns the lap times of the rivals at the end of the race, the fastest one first.
static std::vector<float> FinalTimesOfRivals(const WholeRace& session) {
  EXPECT_TRUE(session.PlayUntil(suspended));
  std::vector<float> times;
  for (const Ref<DriftCar>& car : session.race->CarManager()->GetCarsFinishingList())
    if (!car->IsPlayer) times.push_back(car->Laptime());
  return times;
}

TEST(WholeRace, AnEarlyWreckDoesNotChangeTheTimesOfRivals) {
  std::optional<WholeRace> session(std::in_place);  // each race has to end before the next one begins
  session->Start();
  const float usualTime = FinalTimesOfRivals(*session).at(0);
  // Without the player, the rivals hinder each other in other ways. Rivals that stop or wait would take much longer.
  const float tolerance = .4f * usualTime;
  for (const float wreckTime : {2.f, 6.f, 20.f}) {  // s
    session.reset();
    Reset();
    session.emplace().Start();
    world::Play(wreckTime);
    session->Player().Crash();
    world::Play(2);
    session->race->RaceExtenderReject();
    EXPECT_THAT(FinalTimesOfRivals(*session), testing::Each(testing::FloatNear(usualTime, tolerance))) << wreckTime;
  }
}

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

TEST(WholeRace, SomeRacesHaveEndlessBoost) {
  for (const bool isEndless : {false, true}) {
    Reset();
    WholeRace session({.rivals = 0});
    session.rules.isMoostMode = isEndless;
    session.Start();
    session.Player().Handling()->RefillBoost(1);
    session.Player().Handling()->TriggerBoost();
    world::Play(12);
    EXPECT_EQ(session.Player().Handling()->IsBoosting(), isEndless);
  }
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

TEST(WholeRace, ARestartResetsEverything) {
  WholeRace session({.rivals = 1});
  session.rules.timeLimit = 60;
  session.Start();

  // Changes everything that the restart has to reset.
  session.race->AddTime(10);
  world::Frames(180, 1 / 60.);
  session.race->CarManager()->GetRivalCarNonAlloc(0)->TakenDown();
  Storage::User().ProgressData().extendersUsed = 1;
  session.race->QuitRace();
  session.race->RaceExtenderReject();
  EXPECT_GT(GameEngine::lastPlayerPosition.value, 20);  // m
  EXPECT_TRUE(session.race->DidQuitRace());
  EXPECT_TRUE(session.race->DidPlayerCrashAndLose());

  session.race->Reset();
  ASSERT_TRUE(session.PlayUntil(running, 20));
  EXPECT_LT(session.race->TimeElapsed(), 1);
  EXPECT_NEAR(session.race->TimeLeft(), 60, 1);
  EXPECT_FALSE(session.race->DidQuitRace());
  EXPECT_FALSE(session.race->DidPlayerCrashAndLose());
  EXPECT_EQ(GameEngine::lastPlayerPosition.value, 0);
  const float distanceDriven = GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().DistanceDriven());
  EXPECT_LT(distanceDriven, 20);  // m
  EXPECT_EQ(session.race->TakedownEventManager()->Scores()->TotalTakedownCount(), 0);
  EXPECT_EQ(Storage::User().ProgressData().extendersUsed, 0);
}

TEST(WholeRace, ALostLessonStartsAgain) {
  WholeRace session({.rivals = 1});
  session.Start();
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Training, 0, {.forceIfLess = true});
  session.race->SetEngineState(lostLevel);
  EXPECT_TRUE(session.PlayUntil(running, 20));
}

// The length of the road depends on the time limit: a practised player succeeds, and must use more than half of the time.
TEST(WholeRace, PractisedPlayersCanWinTimeTrialsButNotEasily) {
  for (const char* id : {"Campaign_Chapter01_Mission05", "HeroEscort_Round_03_Race04", "Random_Chapter01_Mission36"}) {
    std::optional<float> shareOfTimeLeft;  // share of the time limit that was left at the first victory
    for (int seed = 1; seed <= 6 && !shareOfTimeLeft; ++seed) {
      Reset();
      SheetRace session(SheetRace::Named(id));
      session.car = "Car=civic";  // a slow car; for fast ones, the length of the road is limited, so that much time is left
      session.race->useAIPlayer = false;
      session.FitRivalsToCar();
      ASSERT_TRUE(session.StartAndWait(seed));
      Random::Seed(uint64_t(seed));
      DriveToTheEnd(session, practised, 200);
      if (session.race->EngineState() == wonLevel) shareOfTimeLeft = session.race->TimeLeft() / session.row.timeLimit;
    }
    ASSERT_TRUE(shareOfTimeLeft) << id << " can't be won";
    EXPECT_LT(*shareOfTimeLeft, .45f) << id;
  }
}

TEST(WholeRace, IsReproducibleFromItsSeed) {
  const auto driveRace = [] {
    Reset();
    Random::Seed(7);
    WholeRace session;
    session.Start();
    EXPECT_TRUE(session.PlayUntil(wonLevel));
    std::vector<float> lapTimes;
    for (auto& car : session.race->CarManager()->GetCarsFinishingList()) lapTimes.push_back(car->Laptime());
    return lapTimes;
  };
  EXPECT_EQ(driveRace(), driveRace());
}

// Weaker rivals catch up with the player, and stronger rivals wait for the player.
TEST(WholeRace, RivalsStayNearThePlayer) {
  for (const int relativePI : {-40, 150}) {
    Reset();
    WholeRace session;
    session.rules.IdealPI += relativePI;
    session.rules.SetupOpponents();
    session.Start();
    ASSERT_TRUE(session.PlayUntil(wonLevel));
    std::vector<float> distances;
    for (auto& rival : session.race->CarManager()->GetRivalCarsNonAlloc())
      distances.push_back(std::abs(rival->TrackProgressVal() - session.Player().TrackProgressVal()));
    std::ranges::sort(distances);
    EXPECT_LT(distances[0], 350) << relativePI;
    EXPECT_LT(distances[1], 600) << relativePI;  // the third rival may have been knocked off the road
  }
}

// A time trial without rivals, but with an escort.
TEST(WholeRace, AnEscortLeadsTheWayToTheEnd) {
  WholeRace session({.rivals = 0});
  session.rules.level = "track_SI_MTN_ridgeClimb";
  session.rules.StoryID = "L";  // the story with an escort
  session.rules.raceMode = DRace::eRaceMode::TimeTrial;
  session.rules.timeLimit = 90;
  session.rules.requiredPlacement = 0;
  session.rules.opponents.clear();
  session.Start();
  const auto rivals = session.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(rivals.size(), 1u);
  for (int i = 0; i < 4; ++i) {
    world::Play(6);
    const float lead = rivals[0]->TrackProgressVal() - session.Player().TrackProgressVal();
    EXPECT_GT(lead, -50);
    EXPECT_LT(lead, 150);
  }
  ASSERT_TRUE(session.PlayUntil(wonLevel));
  const float trackLength = session.race->Level()->EndNodeDistanceValue();
  EXPECT_LT(session.Player().TrackProgress(), trackLength);  // the finish line itself needn't be reached
  EXPECT_GT(session.Player().TrackProgress(), trackLength - 50);
}

TEST(WholeRace, IsLostInSecondPlaceIfAVictoryIsRequired) {
  WholeRace session({.rivals = 1});
  session.rules.requiredPlacement = 1;
  session.Start();
  const auto putBeforeLine = [&](DriftCar& car, float distance) {
    const auto [position, rotation] = car.RespawnPoseFor({0, 0, session.FinishZ() - distance}, /*overridingTransform=*/nullptr);
    car.RespawnAt(position, rotation);
  };
  putBeforeLine(*session.race->CarManager()->GetRivalCarNonAlloc(0), 100);
  putBeforeLine(session.Player(), 300);
  ASSERT_TRUE(session.PlayUntil(lostLevel, 30));
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::lostRace);
  EXPECT_EQ(LevelGoalCheck::PlayerPlacementAtEnd(), 2);
}
