// A truck without a driver, which the player has to catch.
#include "game/race/setpieces/Runaway.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/SheetRace.h"
#include "tests/race/setpieces/ActiveCount.h"

using namespace engine;
using namespace KovraEngine;

TEST(Runaway, DrivesAheadAndIsCaughtAtTheFinish) {
  for (const auto& [car, level] : {std::pair("Car=gtx", 5), {"Car=vexlander", 19}}) {  // the second is the fastest car
    SCOPED_TRACE(car);
    Reset();
    SheetRace whole(SheetRace::Named("HeroEscort_Round_05_Race02"));
    whole.car = car;
    whole.carLevel = level;
    whole.playerPI = whole.PIOfCar();
    ASSERT_TRUE(whole.StartAndWait());
    const auto position = [] { return PositionOf(*SceneObject::AllInScenes<Runaway>().front()); };
    const auto lead = [&] { return Dot(position() - PositionOf(whole.Player()), whole.Player().GetPlanarTrackForward()); };
    float minLead = Infinity, maxLead = 0;             // m
    float maxDrop = 0, previousHeight = position().y;  // m; maxDrop: within a frame
    DriveToTheEnd(whole, std::nullopt, 120, [&] {
      minLead = std::min(minLead, lead());
      maxLead = std::max(maxLead, lead());
      maxDrop = std::max(maxDrop, previousHeight - position().y);
      previousHeight = position().y;
    });
    ASSERT_EQ(whole.race->EngineState(), ENGINESTATE::wonLevel);
    EXPECT_GT(minLead, 8);
    EXPECT_LT(maxLead, 90);
    EXPECT_LT(maxDrop, .4f) << "the truck drops suddenly";

    world::Play(6);
    EXPECT_LT(lead(), 0);
    EXPECT_TRUE(Physics::OverlapSphere(position() + Vector3(0, 1.5f, 3), 1.5f, LayerMasks::EngineCivilian).empty())
        << "the truck overlaps another lorry";

    whole.race->Reset();  // the truck sets off again
    ASSERT_TRUE(whole.WaitUntilRunning());
    world::Play(2);
    EXPECT_GT(lead(), 8);
    EXPECT_LT(lead(), 90);
  }
}

TEST(Runaway, ExistsOnlyInItsOwnRace) {
  SheetRace another(SheetRace::Named("HeroEscort_Round_01_Race06"));  // on the same road
  ASSERT_TRUE(another.StartAndWait());
  EXPECT_EQ(ActiveCount<Runaway>(), 0);
}
