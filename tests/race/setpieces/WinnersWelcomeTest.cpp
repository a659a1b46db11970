// The people who greet the winner at the finish.
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "game/race/setpieces/WinnersWelcome.h"
#include "tests/race/WholeRace.h"
#include "tools/BringToFinish.h"

using namespace engine;
using KovraEngine::WinnersWelcome;

struct Win {
  float distanceBeforeFinish;  // m; the welcome appears only near the finish
  int place;
  std::string greeting;
};
struct Winners : testing::TestWithParam<Win> {};

// Returns the visible greetings of all WinnersWelcome objects on the road.
static std::string Greeting() {
  std::string all;
  for (const Ref<WinnersWelcome>& welcome : SceneObject::AllInScenes<WinnersWelcome>())
    for (const Ref<SceneObject>& place : welcome->places)
      if (place->IsActive()) all += place->name;
  return all;
}

TEST_P(Winners, AreGreetedAtTheLineWithTheirPlace) {
  const Win& win = GetParam();
  WholeRace whole;
  whole.Start();
  EXPECT_EQ(Greeting(), "");
  const Vector3 finish = whole.race->Level()->GetFinishLine()->Position();
  whole.Player().RespawnAt(finish - Vector3Forward * win.distanceBeforeFinish, LookRotation(Vector3Forward));
  TriggerRaceEnd::FinishPlayer(win.place, /*playVictorySequence=*/true);
  whole.Player().FinishPosition = win.place - 1;  // counts from 0; FinishPlayer has stored the position that the car really had
  whole.race->SetEngineState(ENGINESTATE::wonLevel);
  EXPECT_EQ(Greeting(), win.greeting);
  whole.race->Reset();
  EXPECT_EQ(Greeting(), "") << "the welcome is shown again";
}

INSTANTIATE_TEST_SUITE_P(Races, Winners,
    testing::Values(Win{.distanceBeforeFinish = 12, .place = 1, .greeting = "First"},
        Win{.distanceBeforeFinish = 12, .place = 2, .greeting = "Second"},
        Win{.distanceBeforeFinish = 900, .place = 1, .greeting = ""}));

TEST(WinnersFilm, IsTakenFromBelowABridge) {
  WholeRace whole;
  whole.rules.level = "track_LA_DTN_TUN_RFW_RVR_versusUltimateUltimatum";
  whole.Start();
  BringToFinish();
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::wonLevel, 5));
  world::Frames(60, 1 / 60.);
  EXPECT_LT(PositionOf(*whole.race->Camera()->Camera()).y - PositionOf(whole.Player()).y, 1.5f) << "the camera is above the bridge";
}
