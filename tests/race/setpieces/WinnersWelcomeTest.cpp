// The people who greet the winner at the finish.
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "game/race/setpieces/WinnersWelcome.h"
#include "tests/race/WholeRace.h"
#include "tools/BringToFinish.h"

using namespace engine;
using KovraEngine::WinnersWelcome;

// Returns the visible greetings of all WinnersWelcome objects on the road.
static std::string Greeting() {
  std::string all;
  for (const Ref<WinnersWelcome>& welcome : SceneObject::AllInScenes<WinnersWelcome>())
    for (const Ref<SceneObject>& place : welcome->places)
      if (place->IsActive()) all += place->name;
  return all;
}

// Ends the race with a victory while the player is this many m before the finish line. place: 1 for the first place
static void Win(WholeRace& whole, int place, float distanceBeforeFinish) {
  const Vector3 finish = whole.race->Level()->GetFinishLine()->Position();
  whole.Player().RespawnAt(finish - Vector3Forward * distanceBeforeFinish, LookRotation(Vector3Forward));
  TriggerRaceEnd::FinishPlayer(place, /*playVictorySequence=*/true);
  // FinishPlayer has stored the place that the car really had. FinishPosition counts from 0.
  whole.Player().FinishPosition = place - 1;
  whole.race->SetEngineState(ENGINESTATE::wonLevel);
}

TEST(Winners, AreGreetedAtTheLineWithTheirPlace) {
  for (const auto& [place, greeting] : {std::pair(1, "First"), {2, "Second"}}) {
    Reset();
    WholeRace whole;
    whole.Start();
    EXPECT_EQ(Greeting(), "");
    Win(whole, place, /*distanceBeforeFinish=*/12);
    EXPECT_EQ(Greeting(), greeting);

    whole.race->Reset();
    EXPECT_EQ(Greeting(), "") << "the greeting remains after a restart";
  }
}

TEST(Winners, AreNotGreetedFarFromTheFinish) {
  WholeRace whole;
  whole.Start();
  Win(whole, /*place=*/1, /*distanceBeforeFinish=*/900);
  EXPECT_EQ(Greeting(), "");
}

TEST(WinnersFilm, IsTakenFromBelowABridge) {
  WholeRace whole;
  whole.rules.level = "track_LA_DTN_TUN_RFW_RVR_versusUltimateUltimatum";
  whole.Start();
  BringToFinish();  // which is under a bridge
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::wonLevel, 5));
  world::Frames(60, 1 / 60.);
  EXPECT_LT(PositionOf(*whole.race->Camera()->Camera()).y - PositionOf(whole.Player()).y, 1.5f) << "the camera is above the bridge";
}
