// A simulated player with slow and imprecise reactions drives with each type of steering, at high and low frame rates.
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "tests/race/SimulatedPlayer.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;

namespace {

struct DriveResult {
  int respawns = 0;
  float standstill = 0;  // s
  float time = 0;        // s
  bool wasWon = false;
};

DriveResult DriveAlong(const std::string& level, Hands hands, int framesPerSecond) {
  Reset();
  Random::Seed(3);
  WholeRace whole({.rivals = 0});
  whole.race->useAIPlayer = false;
  whole.rules.level = level;
  whole.rules.requiredPlacement = 1;
  whole.Load();
  whole.race->StartRace();
  world::Play(1);
  Input::TouchDown(1, {300, 100});  // revs the engine, which starts the countdown
  EXPECT_TRUE(whole.PlayUntil(ENGINESTATE::running, 30));
  Input::TouchUp(1);

  DriveResult drive;
  const float frameTime = 1 / float(framesPerSecond);
  SimulatedPlayer player(hands, frameTime);
  const Subscription respawnSubscription = whole.Player().DidRespawn.Add([&](Vector3) {
    ++drive.respawns;
    player.ReleaseControls();
  });
  while (whole.race->EngineState() == ENGINESTATE::running && whole.race->TimeElapsed() < 150) {
    player.Drive(whole.Player());
    world::Frames(1, frameTime);
    if (Magnitude(whole.Player().Handling()->velocity()) < 5) drive.standstill += frameTime;
  }
  drive.wasWon = whole.race->EngineState() == ENGINESTATE::wonLevel;
  drive.time = whole.race->TimeElapsed();
  return drive;
}

}  // namespace

TEST(SimulatedDriving, FinishesWithoutGettingStuck) {
  int respawns = 0;      // of all nine drives
  float standstill = 0;  // s
  for (Hands hands : {Hands::Tap, Hands::Drag, Hands::PressKeys})
    for (int framesPerSecond : {60, 30, 12}) {
      SCOPED_TRACE(testing::Message() << "hands " << int(hands) << ", " << framesPerSecond << " frames per second");
      const DriveResult drive = DriveAlong("track_LA_RVR_QRY_redRiver", hands, framesPerSecond);
      EXPECT_TRUE(drive.wasWon);
      respawns += drive.respawns;
      standstill += drive.standstill;
    }
  EXPECT_LE(respawns, 3);
  EXPECT_LT(standstill, 14);
}

// Drives every road of the versus races, almost an hour with each type of steering. Runs only on request.
TEST(SimulatedDriving, DISABLED_KnowsEveryRoad) {
  std::set<std::string> roads;
  for (Row<DRace> race : Data_Gameplay::VersusRaces().As<DRace>())
    if (!race->level.empty()) roads.insert(race->level);
  for (Hands hands : {Hands::Tap, Hands::Drag, Hands::PressKeys}) {
    DriveResult total;
    for (const std::string& road : roads) {
      const DriveResult drive = DriveAlong(road, hands, 30);
      std::cout << int(hands) << '\t' << road << '\t' << drive.time << " s\trespawns " << drive.respawns << "\tstanding "
                << drive.standstill << (drive.wasWon ? "" : "\tnot won") << std::endl;
      total.time += drive.time;
      total.respawns += drive.respawns;
      total.standstill += drive.standstill;
    }
    EXPECT_LT(float(total.respawns) / total.time, 1 / 60.f);
    EXPECT_LT(total.standstill / total.time, .03f);
  }
}
