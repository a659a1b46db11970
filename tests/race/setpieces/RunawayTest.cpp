// A lorry with a missile, which the player has to catch. It drives ahead up to the finish, and waits beyond the finish line.
#include "game/race/setpieces/Runaway.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/SheetRace.h"
#include "tests/race/setpieces/ActiveCount.h"

using namespace engine;
using namespace KovraEngine;

namespace {
// The race in which the lorry drives, with the AI at the wheel of the player's car.
struct Chase : SheetRace {
  static constexpr float minLead = 8;      // m; closer to the lorry, the player would catch it before the finish
  static constexpr float maxLead = 90;     // m; further away, the player would lose sight of the lorry
  static constexpr float timeLimit = 120;  // s

  explicit Chase(const std::string& descriptor = "Car=gtx", int level = 5) : SheetRace(Named("HeroEscort_Round_05_Race02")) {
    car = descriptor;
    carLevel = level;
    playerPI = PIOfCar();
  }
  static Vector3 LorryPosition() { return PositionOf(*SceneObject::AllInScenes<Runaway>().front()); }
  // Returns the distance in m by which the lorry is ahead of the player; negative if it is behind.
  static float Lead() { return Dot(LorryPosition() - PositionOf(Player()), Player().GetPlanarTrackForward()); }

  void DriveToTheFinish(const std::function<void()>& afterFrame = [] {}) {
    DriveToTheEnd(*this, /*skill=*/std::nullopt, timeLimit, afterFrame);
    ASSERT_EQ(race->EngineState(), ENGINESTATE::wonLevel);
  }
  static void WaitUntilAllHaveStopped() { world::Play(6); }
};
}  // namespace

TEST(Runaway, DrivesAheadOfAnyCar) {
  const struct {
    const char* car;
    int level;
  } cases[] = {
      {.car = "Car=gtx", .level = 5},         // a car that players have at this stage
      {.car = "Car=vexlander", .level = 19},  // the fastest car
  };
  for (const auto& [car, level] : cases) {
    SCOPED_TRACE(car);
    Reset();
    Chase chase(car, level);
    ASSERT_TRUE(chase.StartAndWait());

    float lowestLead = Infinity, highestLead = 0;  // m
    float previousHeight = Chase::LorryPosition().y;
    float maxDrop = 0;  // m within a frame
    chase.DriveToTheFinish([&] {
      lowestLead = std::min(lowestLead, Chase::Lead());
      highestLead = std::max(highestLead, Chase::Lead());
      maxDrop = std::max(maxDrop, previousHeight - Chase::LorryPosition().y);
      previousHeight = Chase::LorryPosition().y;
    });
    EXPECT_GT(lowestLead, Chase::minLead);
    EXPECT_LT(highestLead, Chase::maxLead);
    EXPECT_LT(maxDrop, .4f) << "the lorry drops faster than it can fall";
  }
}

TEST(Runaway, IsCaughtBeyondTheFinish) {
  Chase chase;
  ASSERT_TRUE(chase.StartAndWait());
  chase.DriveToTheFinish();
  chase.WaitUntilAllHaveStopped();
  EXPECT_LT(Chase::Lead(), 0) << "the player hasn't caught the lorry";

  const Vector3 cabCenter = Chase::LorryPosition() + Vector3(0, 1.5f, 3);
  EXPECT_TRUE(Physics::OverlapSphere(cabCenter, /*radius=*/1.5f, LayerMasks::EngineCivilian).empty())
      << "it overlaps another lorry";
}

TEST(Runaway, SetsOffAgainAfterARestart) {
  Chase chase;
  ASSERT_TRUE(chase.StartAndWait());
  chase.DriveToTheFinish();
  chase.WaitUntilAllHaveStopped();
  chase.race->Reset();
  ASSERT_TRUE(chase.WaitUntilRunning());
  world::Play(2);
  EXPECT_GT(Chase::Lead(), Chase::minLead);
  EXPECT_LT(Chase::Lead(), Chase::maxLead);
}

TEST(Runaway, ExistsOnlyInItsOwnRace) {
  SheetRace another(SheetRace::Named("HeroEscort_Round_01_Race06"));  // another race on the same road
  ASSERT_TRUE(another.StartAndWait());
  EXPECT_EQ(ActiveCount<Runaway>(), 0);
}
