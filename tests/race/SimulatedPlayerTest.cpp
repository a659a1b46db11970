// A simulated player with slow and imprecise reactions drives with each type of steering, at high and low frame rates.
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "tests/race/SimulatedPlayer.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;

namespace {

constexpr std::array allMethods{SteeringMethod::Tap, SteeringMethod::Drag, SteeringMethod::Keys};

struct DriveResult {
  int respawns = 0;
  float standstill = 0;  // s
  float time = 0;        // s
  bool wasWon = false;
};

// Starts a race of the player alone.
void StartRace(WholeRace& session, const std::string& level) {
  session.race->useAIPlayer = false;
  session.rules.level = level;
  session.rules.requiredPlacement = 1;
  session.Load();
  session.race->StartRace();
  world::Play(1);

  // The player touches the screen to rev the engine. This starts the countdown, also for players who then steer with keys.
  Input::TouchDown(1, {300, 100});
  EXPECT_TRUE(session.PlayUntil(ENGINESTATE::running, 30));
  Input::TouchUp(1);
}

// Drives the road from its start to its end.
DriveResult DriveAlong(const std::string& level, SteeringMethod method, int framesPerSecond) {
  Reset();
  Random::Seed(3);
  WholeRace session({.rivals = 0});
  StartRace(session, level);

  DriveResult drive;
  const float frameTime = 1 / float(framesPerSecond);
  SimulatedPlayer player(method, frameTime);
  const Subscription respawnSubscription = session.Player().DidRespawn.Add([&](Vector3) {
    ++drive.respawns;
    player.ReleaseControls();
  });
  constexpr float maxTime = 150;        // s
  constexpr float standstillSpeed = 5;  // m/s
  while (session.race->EngineState() == ENGINESTATE::running && session.race->TimeElapsed() < maxTime) {
    player.Drive(session.Player());
    world::Frames(1, frameTime);
    if (Magnitude(session.Player().Handling()->velocity()) < standstillSpeed) drive.standstill += frameTime;
  }
  drive.wasWon = session.race->EngineState() == ENGINESTATE::wonLevel;
  drive.time = session.race->TimeElapsed();
  return drive;
}

}  // namespace

TEST(SimulatedPlayer, FinishesWithoutGettingStuck) {
  DriveResult total;
  for (const SteeringMethod method : allMethods)
    for (const int framesPerSecond : {60, 30, 12}) {
      SCOPED_TRACE(testing::Message() << EnumNames<SteeringMethod>::Of(method) << ", " << framesPerSecond << " frames per second");
      const DriveResult drive = DriveAlong("track_LA_RVR_QRY_redRiver", method, framesPerSecond);
      EXPECT_TRUE(drive.wasWon);
      total.respawns += drive.respawns;
      total.standstill += drive.standstill;
    }
  // Some accidents are normal, since the player is imprecise.
  EXPECT_LE(total.respawns, 3) << "in all nine drives";
  EXPECT_LT(total.standstill, 14) << "in all nine drives";
}

// Drives every road of the versus races, almost an hour with each type of steering. Runs only on request:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*KnowsEveryRoad'
TEST(SimulatedPlayer, DISABLED_KnowsEveryRoad) {
  std::set<std::string> roads;
  for (Row<DRace> race : Data_Gameplay::VersusRaces().As<DRace>())
    if (!race->level.empty()) roads.insert(race->level);
  for (const SteeringMethod method : allMethods) {
    DriveResult total;
    for (const std::string& road : roads) {
      const DriveResult drive = DriveAlong(road, method, /*framesPerSecond=*/30);
      std::cout << EnumNames<SteeringMethod>::Of(method) << '\t' << road << '\t' << drive.time << " s\trespawns " << drive.respawns
                << "\tstanding " << drive.standstill << (drive.wasWon ? "" : "\tnot won") << std::endl;
      total.time += drive.time;
      total.respawns += drive.respawns;
      total.standstill += drive.standstill;
    }
    EXPECT_LT(float(total.respawns) / total.time, 1 / 60.f) << "more than one respawn per minute";
    EXPECT_LT(total.standstill / total.time, .03f) << "the car stands still for more than 3 % of the time";
  }
}
