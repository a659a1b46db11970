// Races from the start to the results on real tracks, with the AI driving every car.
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
  WholeRace whole({.rivals = 0});
  whole.rules.requiredPlacement = 1;
  whole.Start();
  const DriftHandling& car = *whole.Player().Handling();
  float alongWalls = 0;  // s
  while (whole.race->EngineState() == running && whole.race->TimeElapsed() < 100) {
    world::Frames(1, 1 / 60.);
    if (car.IsGrinding()) alongWalls += 1 / 60.f;
  }
  EXPECT_LT(alongWalls, 2.5f);
  EXPECT_EQ(whole.race->EngineState(), wonLevel);
  EXPECT_GT(whole.Player().TrackProgressVal() / whole.race->TimeElapsed(), .7f * car.TopSpeed());
}

// Takedown targets start near the player and boost, which must not be heard while the race loads.
TEST(WholeRace, MakesSoundOnlyFromTheStartToTheResults) {
  KovraAudio::AudioManager::Initialize();
  WholeRace whole;
  whole.rules.requiredTakedowns = 3;
  whole.rules.requiredPlacement = 0;
  whole.Load();
  world::Play(2);
  EXPECT_EQ(AudioHost::Find()->SoundCount(), 0) << "cars are audible while the race loads";
  const Row<DEnvironmentAudio> roadSounds = whole.rules.Level()->GetEnvironment();
  whole.race->StartRace();
  EXPECT_TRUE(roadSounds->isPlaying());
  whole.race->SetEngineState(suspended);
  EXPECT_FALSE(roadSounds->isPlaying());
  EXPECT_TRUE(Data_Audio::music().MusicMain()->IsPlaying());
}

TEST(WholeRace, IsWonByFinishing) {
  WholeRace whole;
  std::array<int, 2> shownRanking{};  // position, and number of cars
  int briefs = 0;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::showMissionBrief) ++briefs;
    if (event.eventType == HUD_EVENT_TYPE::racePositionsUpdate) shownRanking = std::any_cast<std::array<int, 2>>(event.eventObject);
  });
  whole.Start();
  ASSERT_TRUE(whole.DriveTo(whole.FinishZ() - 20));
  whole.Player().SwitchToPlayerControlled();
  ASSERT_TRUE(whole.PlayUntil(wonLevel));
  EXPECT_TRUE(whole.Player().Navigator()->HasControl()) << "the AI doesn't take over at the finish";
  const float finish = whole.race->TimeElapsed();
  ASSERT_TRUE(whole.PlayUntil(suspended, 10));
  EXPECT_THAT(whole.states, ElementsAre(loading, starting, running, wonLevel, suspended));
  EXPECT_THAT(whole.announcements, ElementsAre(HUD_EVENT_TYPE::wonLevel));
  EXPECT_TRUE(LevelGoalCheck::WonLastRace());
  EXPECT_THAT(shownRanking, ElementsAre(LevelGoalCheck::PlayerPlacementAtEnd(), 4));
  EXPECT_EQ(briefs, 1) << "the goal isn't shown exactly once";
  EXPECT_NEAR(whole.Player().Laptime(), finish, .05f);

  const CarManager::Cars order = whole.race->CarManager()->GetCarsFinishingList();
  ASSERT_EQ(order.size(), 4u);
  for (size_t i = 1; i < order.size(); ++i) EXPECT_GE(order[i]->Laptime(), order[i - 1]->Laptime());

  world::Frames(20 * 60, 1 / 60.);  // the player reads the results
  for (const Ref<DriftCar>& car : order) {
    const Vector3 position = PositionOf(*car);
    const std::optional<float> ground = whole.race->Level()->getGroundHeightAt(position, 2);
    EXPECT_LT(Magnitude(car->Handling()->velocity()), 4);
    ASSERT_TRUE(ground) << "the car isn't on the road after the finish";
    EXPECT_NEAR(*ground, position.y, 2);
  }
}

// With a gamepad, or during cinematics, the desktop receives no input and would switch the screen off.
TEST(WholeRace, TheScreenStaysOnUntilTheRaceIsOver) {
  Window::Open(false, "Test");
  EXPECT_FALSE(Window::IsKeptAwake());
  WholeRace whole({.rivals = 0});
  whole.Load();
  EXPECT_TRUE(Window::IsKeptAwake());
  whole.race->Shutdown();
  EXPECT_FALSE(Window::IsKeptAwake());
  Window::Close();
}

// Returns the lap times of the rivals at the end of the race, the fastest one first.
static std::vector<float> FinalTimesOfRivals(const WholeRace& whole) {
  EXPECT_TRUE(whole.PlayUntil(suspended));
  std::vector<float> times;
  for (const Ref<DriftCar>& car : whole.race->CarManager()->GetCarsFinishingList())
    if (!car->IsPlayer) times.push_back(car->Laptime());
  return times;
}

TEST(WholeRace, AnEarlyWreckDoesNotChangeTheTimesOfRivals) {
  std::optional<WholeRace> whole(std::in_place);
  whole->Start();
  const float usualTime = FinalTimesOfRivals(*whole).at(0);
  const float tolerance = .4f * usualTime;          // the rivals race against each other
  for (const float wreckTime : {2.f, 6.f, 20.f}) {  // s
    whole.reset();
    Reset();
    whole.emplace().Start();
    world::Play(wreckTime);
    whole->Player().Crash();
    world::Play(2);
    whole->race->RaceExtenderReject();
    EXPECT_THAT(FinalTimesOfRivals(*whole), testing::Each(testing::FloatNear(usualTime, tolerance))) << wreckTime;
  }
}

TEST(WholeRace, TakedownTargetsStartAhead) {
  WholeRace whole;
  whole.rules.requiredTakedowns = 3;
  whole.rules.requiredPlacement = 0;
  whole.Load();
  for (const auto& target : whole.race->CarManager()->GetRivalCarsNonAlloc())
    EXPECT_GT(PositionOf(*target).z, PositionOf(whole.Player()).z + 15);
}

TEST(WholeRace, ATakedownRaceHandsOverControlOnAStraight) {
  for (const int seed : {11, 12}) {  // with these seeds, the road after the start has a long bend and a short one
    Reset();
    SheetRace whole(SheetRace::Named("Campaign_Chapter01_Mission01"));
    ASSERT_TRUE(whole.StartForSimulatedPlayer(seed));
    KovraEngine::AISteering::AheadPointData there;
    ASSERT_TRUE(whole.Player().Navigator()->TryFindPointAheadOnSteeringPath(80, there));  // m
    EXPECT_LT(Angle(there.Forward, whole.Player().GetPlanarTrackForward()), 5) << seed;
  }
}

TEST(WholeRace, AWreckInTheFirstLessonsIsRepairedAtOnce) {
  WholeRace whole({.rivals = 0});
  whole.Start();
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, 0, {.forceIfLess = true});
  world::Play(3);
  whole.Player().ApplyDamage(100);
  ASSERT_EQ(whole.race->EngineState(), playerDied);
  ASSERT_TRUE(whole.PlayUntil(running, 5));
  EXPECT_EQ(whole.Player().HealthP(), 1);
  EXPECT_TRUE(whole.announcements.empty()) << "a wreck during the lessons is announced";
}

TEST(WholeRace, SomeRacesHaveEndlessBoost) {
  for (const bool isEndless : {false, true}) {
    Reset();
    WholeRace whole({.rivals = 0});
    whole.rules.isMoostMode = isEndless;
    whole.Start();
    whole.Player().Handling()->RefillBoost(1);
    whole.Player().Handling()->TriggerBoost();
    world::Play(12);
    EXPECT_EQ(whole.Player().Handling()->IsBoosting(), isEndless);
  }
}

TEST(WholeRace, IsLostWhenTheTimeIsUp) {
  WholeRace whole({.rivals = 0});
  whole.rules.requiredPlacement = 0;
  whole.rules.timeLimit = 20;
  whole.Start();
  ASSERT_TRUE(whole.PlayUntil(lostLevel, 30));
  EXPECT_NEAR(whole.race->TimeElapsed(), 21, .1f);  // players get one second more than the time limit
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::outOftime);
  ASSERT_TRUE(whole.PlayUntil(suspended, 20));
  EXPECT_THAT(whole.announcements, ElementsAre(HUD_EVENT_TYPE::lostLevel));
}

TEST(WholeRace, ARestartResetsEverything) {
  WholeRace whole({.rivals = 1});
  whole.rules.timeLimit = 60;
  whole.Start();
  whole.race->AddTime(10);
  world::Frames(180, 1 / 60.);
  whole.race->CarManager()->GetRivalCarNonAlloc(0)->TakenDown();
  Storage::User().ProgressData().extendersUsed = 1;
  whole.race->QuitRace();
  whole.race->RaceExtenderReject();
  EXPECT_GT(GameEngine::lastPlayerPosition.value, 20);  // m
  EXPECT_TRUE(whole.race->DidQuitRace());
  EXPECT_TRUE(whole.race->DidPlayerCrashAndLose());
  whole.race->Reset();
  ASSERT_TRUE(whole.PlayUntil(running, 20));
  EXPECT_LT(whole.race->TimeElapsed(), 1);
  EXPECT_NEAR(whole.race->TimeLeft(), 60, 1);
  EXPECT_FALSE(whole.race->DidQuitRace());
  EXPECT_FALSE(whole.race->DidPlayerCrashAndLose());
  EXPECT_EQ(GameEngine::lastPlayerPosition.value, 0);
  // m driven since the restart
  EXPECT_LT(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().DistanceDriven()), 20);
  EXPECT_EQ(whole.race->TakedownEventManager()->Scores()->TotalTakedownCount(), 0);
  EXPECT_EQ(Storage::User().ProgressData().extendersUsed, 0);
}

TEST(WholeRace, ALostLessonStartsAgain) {
  WholeRace whole({.rivals = 1});
  whole.Start();
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Training, 0, {.forceIfLess = true});
  whole.race->SetEngineState(lostLevel);
  EXPECT_TRUE(whole.PlayUntil(running, 20));
}

// The length of the road depends on the time limit: a practised player succeeds, but not by far.
TEST(WholeRace, PractisedPlayersWinTimeTrialsNarrowly) {
  for (const char* id : {"Campaign_Chapter01_Mission05", "HeroEscort_Round_03_Race04", "Random_Chapter01_Mission36"}) {
    std::optional<float> shareOfTimeLeft;  // share of the time limit that was left at the first victory
    for (int seed = 1; seed <= 6 && !shareOfTimeLeft; ++seed) {
      Reset();
      SheetRace whole(SheetRace::Named(id));
      whole.car = "Car=civic";  // roads for fast cars are shorter than the time limit
      whole.race->useAIPlayer = false;
      whole.FitRivalsToCar();
      ASSERT_TRUE(whole.StartAndWait(seed));
      Random::Seed(uint64_t(seed));
      DriveToTheEnd(whole, practised, 200);
      if (whole.race->EngineState() == wonLevel) shareOfTimeLeft = whole.race->TimeLeft() / whole.row.timeLimit;
    }
    ASSERT_TRUE(shareOfTimeLeft) << id << " can't be won";
    EXPECT_LT(*shareOfTimeLeft, .45f) << id;
  }
}

TEST(WholeRace, IsReproducibleFromItsSeed) {
  const auto driveRace = [] {
    Reset();
    Random::Seed(7);
    WholeRace whole;
    whole.Start();
    EXPECT_TRUE(whole.PlayUntil(wonLevel));
    std::vector<float> lapTimes;
    for (auto& car : whole.race->CarManager()->GetCarsFinishingList()) lapTimes.push_back(car->Laptime());
    return lapTimes;
  };
  EXPECT_EQ(driveRace(), driveRace());
}

// Weaker rivals catch up, stronger ones wait.
TEST(WholeRace, RivalsStayNearThePlayer) {
  for (const int relativePI : {-40, 150}) {
    Reset();
    WholeRace whole;
    whole.rules.IdealPI += relativePI;
    whole.rules.SetupOpponents();
    whole.Start();
    ASSERT_TRUE(whole.PlayUntil(wonLevel));
    std::vector<float> distances;
    for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc())
      distances.push_back(std::abs(rival->TrackProgressVal() - whole.Player().TrackProgressVal()));
    std::ranges::sort(distances);
    EXPECT_LT(distances[0], 350) << relativePI;
    EXPECT_LT(distances[1], 600) << relativePI;  // the others may have been knocked off the road
  }
}

// A time trial without rivals, but with an escort.
TEST(WholeRace, AnEscortLeadsTheWayToTheEnd) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_SI_MTN_ridgeClimb";
  whole.rules.StoryID = "L";  // the story with an escort
  whole.rules.raceMode = DRace::eRaceMode::TimeTrial;
  whole.rules.timeLimit = 90;
  whole.rules.requiredPlacement = 0;
  whole.rules.opponents.clear();
  whole.Start();
  const auto rivals = whole.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(rivals.size(), 1u);
  for (int i = 0; i < 4; ++i) {
    world::Play(6);
    const float lead = rivals[0]->TrackProgressVal() - whole.Player().TrackProgressVal();
    EXPECT_GT(lead, -50);
    EXPECT_LT(lead, 150);
  }
  ASSERT_TRUE(whole.PlayUntil(wonLevel));
  const float trackLength = whole.race->Level()->EndNodeDistanceValue();
  EXPECT_LT(whole.Player().TrackProgress(), trackLength);  // the finish line itself needn't be reached
  EXPECT_GT(whole.Player().TrackProgress(), trackLength - 50);
}

TEST(WholeRace, IsLostInSecondPlaceIfAVictoryIsRequired) {
  WholeRace whole({.rivals = 1});
  whole.rules.requiredPlacement = 1;
  whole.Start();
  const auto putBeforeLine = [&](DriftCar& car, float distance) {
    const auto [position, rotation] = car.RespawnPoseFor({0, 0, whole.FinishZ() - distance}, /*overridingTransform=*/nullptr);
    car.RespawnAt(position, rotation);
  };
  putBeforeLine(*whole.race->CarManager()->GetRivalCarNonAlloc(0), 100);
  putBeforeLine(whole.Player(), 300);
  ASSERT_TRUE(whole.PlayUntil(lostLevel, 30));
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::lostRace);
  EXPECT_EQ(LevelGoalCheck::PlayerPlacementAtEnd(), 2);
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

TEST(WholeRace, IsLostWhenATargetEscapes) {
  WholeRace whole;
  SetTargets(whole.rules, {150});
  whole.Start();
  const auto rivals = whole.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(rivals.size(), 1u);
  EXPECT_GT(rivals[0]->takedownEvasionTimer, 10) << "the target can be caught at once";
  EXPECT_GT(PositionOf(*rivals[0]).z, PositionOf(whole.Player()).z + 100);
  const Vector3 finish = whole.race->Level()->GetFinishLine()->Position();
  rivals[0]->RespawnAt(finish - Vector3Forward * 100.f, LookRotation(Vector3Forward));
  ASSERT_TRUE(whole.PlayUntil(lostLevel, 20));
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::targetEscaped);
}

TEST(WholeRace, TargetsStartWithTheirHeadStart) {
  WholeRace whole;
  whole.rules.level = "track_LA_DTN_downtownEndless";  // its road begins far behind the player
  SetTargets(whole.rules, {100, 200});
  whole.Start();
  const auto rivals = whole.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(rivals.size(), 2u);
  for (int i = 0; i < 2; ++i)
    EXPECT_NEAR(PositionOf(*rivals[i]).z - PositionOf(whole.Player()).z, float(whole.rules.aiHeadStart[i]), 10);
}
