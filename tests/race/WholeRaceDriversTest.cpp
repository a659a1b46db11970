// How the AI, rivals, escorts and simulated players fare in whole races on real tracks.
#include "game/race/opponents/AISteering.h"
#include "tests/race/DriveToTheEnd.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

// ---- the AI

TEST(WholeRace, TheAIIsFastAndHardlyTouchesWalls) {
  WholeRace session({.rivals = 0});
  session.rules.requiredPlacement = 1;
  session.Start();
  const DriftHandling& car = *session.Player().Handling();
  float timeAlongWalls = 0;  // s
  while (session.race->EngineState() == running && session.race->TimeElapsed() < 100) {
    world::Frames(1, 1 / 60.);
    if (car.IsGrinding()) timeAlongWalls += 1 / 60.f;
  }
  EXPECT_LT(timeAlongWalls, 2.5f);
  EXPECT_EQ(session.race->EngineState(), wonLevel);
  const float averageSpeed = session.Player().TrackProgressVal() / session.race->TimeElapsed();
  EXPECT_GT(averageSpeed, .7f * car.TopSpeed());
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

// ---- rivals

// Weaker rivals catch up with the player, and stronger rivals wait for the player.
TEST(WholeRace, RivalsStayNearThePlayer) {
  for (const int relativePI : {-40, 150}) {
    Reset();
    WholeRace session;
    session.rules.IdealPI += relativePI;
    session.rules.SetupOpponents();
    session.Start();
    ASSERT_TRUE(session.PlayUntil(wonLevel));
    std::vector<float> distances;  // m
    for (auto& rival : session.race->CarManager()->GetRivalCarsNonAlloc())
      distances.push_back(std::abs(rival->TrackProgressVal() - session.Player().TrackProgressVal()));
    std::ranges::sort(distances);
    EXPECT_LT(distances[0], 350) << relativePI;
    EXPECT_LT(distances[1], 600) << relativePI;  // the third rival may have been knocked off the road
  }
}

// Returns the lap times of the rivals at the end of a race, the fastest one first. wreckTime: s after which the player wrecks the
// car and gives up
static std::vector<float> TimesOfRivals(std::optional<float> wreckTime = {}) {
  Reset();
  WholeRace session;
  session.Start();
  if (wreckTime) {
    world::Play(*wreckTime);
    session.Player().Crash();
    world::Play(2);
    session.race->RaceExtenderReject();
  }
  EXPECT_TRUE(session.PlayUntil(suspended));
  std::vector<float> times;
  for (const Ref<DriftCar>& car : session.race->CarManager()->GetCarsFinishingList())
    if (!car->IsPlayer) times.push_back(car->Laptime());
  return times;
}

TEST(WholeRace, AnEarlyWreckDoesNotChangeTheTimesOfRivals) {
  const float usualTime = TimesOfRivals().at(0);
  // Without the player, the rivals hinder each other in other ways. Rivals that stop or wait would take much longer.
  const float tolerance = .4f * usualTime;
  for (const float wreckTime : {2.f, 6.f, 20.f})
    EXPECT_THAT(TimesOfRivals(wreckTime), testing::Each(testing::FloatNear(usualTime, tolerance))) << wreckTime;
}

TEST(WholeRace, EndsWithAllCarsRankedByTime) {
  WholeRace session;
  session.Start();
  ASSERT_TRUE(session.PlayUntil(suspended));
  const CarManager::Cars order = session.race->CarManager()->GetCarsFinishingList();
  ASSERT_EQ(order.size(), 4u);
  EXPECT_TRUE(std::ranges::is_sorted(order, {}, [](const Ref<DriftCar>& car) { return car->Laptime(); }));
}

TEST(WholeRace, AllCarsStopOnTheRoadAfterTheFinish) {
  WholeRace session;
  session.Start();
  ASSERT_TRUE(session.PlayUntil(suspended));
  world::Frames(20 * 60, 1 / 60.);  // the player reads the results
  for (const Ref<DriftCar>& car : session.race->CarManager()->GetCarsFinishingList()) {
    EXPECT_LT(Magnitude(car->Handling()->velocity()), 4) << "the car hasn't stopped";
    const Vector3 position = PositionOf(*car);
    const std::optional<float> ground = session.race->Level()->getGroundHeightAt(position, 2);
    ASSERT_TRUE(ground) << "the car isn't on the road";
    EXPECT_NEAR(*ground, position.y, 2);
  }
}

// ---- escorts

// Changes the rules to those of a time trial without rivals, but with an escort.
static void SetEscort(DRace& rules) {
  rules.level = "track_SI_MTN_ridgeClimb";
  rules.StoryID = "L";  // the story with an escort
  rules.raceMode = DRace::eRaceMode::TimeTrial;
  rules.timeLimit = 90;
  rules.requiredPlacement = 0;
  rules.opponents.clear();
}

TEST(WholeRace, AnEscortStaysNearThePlayerToTheEnd) {
  WholeRace session({.rivals = 0});
  SetEscort(session.rules);
  session.Start();
  const auto rivals = session.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(rivals.size(), 1u);
  for (int i = 0; i < 4; ++i) {
    world::Play(6);
    const float lead = rivals[0]->TrackProgressVal() - session.Player().TrackProgressVal();  // m
    EXPECT_GT(lead, -50);
    EXPECT_LT(lead, 150);
  }

  // The race ends shortly before the end of the track.
  ASSERT_TRUE(session.PlayUntil(wonLevel));
  const float trackLength = session.race->Level()->EndNodeDistanceValue();
  EXPECT_LT(session.Player().TrackProgress(), trackLength);
  EXPECT_GT(session.Player().TrackProgress(), trackLength - 50);
}

// ---- simulated players

// Returns the share of the time limit that a practised player has left at the first victory; nothing if six tries fail.
static std::optional<float> TimeLeftAtVictory(const char* raceId) {
  for (int seed = 1; seed <= 6; ++seed) {
    Reset();
    SheetRace session(SheetRace::Named(raceId));
    session.car = "Car=civic";  // a slow car; fast cars have much time left, since the length of the road is limited
    session.race->useAIPlayer = false;
    session.FitRivalsToCar();
    EXPECT_TRUE(session.StartAndWait(seed));
    Random::Seed(uint64_t(seed));
    DriveToTheEnd(session, practised, /*timeLimit=*/200);
    if (session.race->EngineState() == wonLevel) return session.race->TimeLeft() / session.row.timeLimit;
  }
  return {};
}

// The length of the road depends on the time limit: a practised player succeeds, and must use more than half of the time.
TEST(WholeRace, PractisedPlayersCanWinTimeTrialsButNotEasily) {
  for (const char* id : {"Campaign_Chapter01_Mission05", "HeroEscort_Round_03_Race04", "Random_Chapter01_Mission36"}) {
    const std::optional<float> timeLeft = TimeLeftAtVictory(id);
    ASSERT_TRUE(timeLeft) << id << " can't be won";
    EXPECT_LT(*timeLeft, .45f) << id;
  }
}
