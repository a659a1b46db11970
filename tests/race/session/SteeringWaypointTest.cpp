#include "game/race/session/tutorials/TutorialSteeringWaypoint.h"
#include "tests/race/RaceBench.h"
using namespace engine;

TEST(SteeringWaypoint, BouncesEquallyHighAtAnyFrameRateAndInSlowMotion) {
  struct Speed {
    double framesPerSecond;
    float timeScale;
  };
  constexpr float bounceHeight = .82f;  // m
  for (const auto& [framesPerSecond, timeScale] : {Speed{60, 1}, {30, 1}, {144, 1}, {60, .2f}}) {
    engine::Reset();  // a new world for each case
    RaceBench bench;
    bench.AddPlayer("gtx");
    bench.race->SetEngineState(ENGINESTATE::loading);  // keeps car and camera still
    bench.Run(1);
    bench.race->manualTimeScaleControl = true;  // otherwise the race would reset the time scale
    Clock::scale = timeScale;
    const Ref<TutorialSteeringWaypoint> waypoint = SceneObject::Create("waypoint")->Add<TutorialSteeringWaypoint>();
    waypoint->arrowIndicator = SceneObject::Create("arrow")->Transform();
    float lowest = Infinity, highest = 0;      // m
    const double wholeBounce = 2 / timeScale;  // real time in s
    for (double time = 0; time < wholeBounce; time += 1 / framesPerSecond) {
      world::Frames(1, 1 / framesPerSecond);
      const float height = waypoint->arrowIndicator->Position().y;
      lowest = std::min(lowest, height);
      highest = std::max(highest, height);
    }
    EXPECT_NEAR(highest - lowest, bounceHeight, .04f) << framesPerSecond << " frames per second, time scale " << timeScale;
  }
}
