// Tests when a car respawns automatically, and when the player is offered a respawn.
#include <gmock/gmock.h>
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

// Listens to whether the player is offered a respawn.
struct RespawnOffer {
  bool isOpen = false;
  // The lambda writes to isOpen through this, so the object has to stay where it was constructed
  // for as long as it listens.
  engine::Subscription listening = GameEvents::EngineHUDEventTriggered.Add([this](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::showManualRespawnButton) isOpen = true;
    if (event.eventType == HUD_EVENT_TYPE::hideManualRespawnButton) isOpen = false;
  });
};

// A car that lies on its roof respawns after 4 s.
TEST(Respawn, FollowsAfterLyingOnTheRoof) {
  RaceBench bench;
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  int respawns = 0;
  const auto counting = car->DidRespawn.Add([&](Vector3) { ++respawns; });
  auto lieOnTheRoof = [&](float seconds) {  // held upside down in the air, so that it can't roll over
    // Sets the pose again before every frame, because the car would otherwise fall between frames.
    // The loop ends at the first respawn, so the car isn't turned over again and can't be counted
    // twice.
    for (float time = 0; time < seconds && !respawns; time += 1 / 60.f) {
      car->object->Transform()->SetPositionAndRotation({0, 3, 0}, AngleAxis(180, Vector3Forward));
      bench.Run(1 / 60.f);
    }
  };
  // The time on the roof adds up over both calls, as no frame runs between them: 3.5 s stay below
  // the limit of 4 s, and another 1 s passes it.
  lieOnTheRoof(3.5f);
  EXPECT_EQ(respawns, 0);
  lieOnTheRoof(1);
  EXPECT_EQ(respawns, 1);
}

TEST(Respawn, FollowsTwoSecondsAfterFallingThroughTheRoad) {
  RaceBench bench;
  bench.AddRoad(2000);
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  bench.SetSpeed(40);
  bench.Run(2);
  // Puts the car 20 m below where it has driven. Its height can then exceed 0 only once it is put
  // back, so the time that RunUntil returns is the delay of the respawn.
  car->object->Transform()->SetPosition(bench.Position() - Vector3Up * 20.f);
  EXPECT_NEAR(bench.RunUntil([&] { return bench.Position().y > 0; }), 2, .5f);
}

TEST(Respawn, IsOfferedToAStuckPlayerUntilTheCarDrivesAgain) {
  for (const bool respawns : {false, true}) {
    SCOPED_TRACE(respawns ? "after a respawn" : "without a respawn");
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    bench.AddSurface(Layers::EngineWall, {-20, -1, 10}, {40, 0, 0}, {0, 6, 0});  // a wall 10 m ahead
    // Listens before the car moves, so that the offer can't be missed. At 10 m/s the car needs
    // about 1 s to the wall, which leaves about 2 of the 3 s for the offer.
    const RespawnOffer offer;
    bench.SetSpeed(10);
    bench.RunUntil([&] { return offer.isOpen; }, 3);
    EXPECT_TRUE(offer.isOpen);
    if (respawns) bench.player->Respawn();
    // Behind the wall, which is at z = 10, so that nothing stops the car from driving on.
    bench.player->object->Transform()->SetPositionAndRotation({0, .5f, 50}, {1, 0, 0, 0});
    bench.SetSpeed(40);
    bench.Run(3);
    EXPECT_FALSE(offer.isOpen);
    // From z = 50, a steady 40 m/s for 3 s would lead to z = 170. The limit of 130 tolerates a
    // loss of speed, but not a late respawn.
    EXPECT_GT(bench.Position().z, 130) << "a car that drove again was put back";
  }
}

TEST(Respawn, FollowsAWarningWhenDrivingTheWrongWay) {
  RaceBench bench;
  bench.AddRoad(6000);
  const Ref<DriftCar> car = bench.AddPlayer("skylineR34", middling, {0, 0, 3000}, /*yaw=*/180);
  std::vector<HUD_EVENT_TYPE> events;
  const auto listening = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    using enum HUD_EVENT_TYPE;
    // ElementsAre compares the whole list, so other HUD events must be left out.
    if (event.eventType == wrongWay || event.eventType == showManualRespawnButton || event.eventType == respawn)
      events.push_back(event.eventType);
  });
  bench.SetSpeed(15);
  const float warningTime = bench.RunUntil([&] { return !events.empty(); });
  // Needs the warning from the wait above, since back() requires a vector that isn't empty. The
  // time counts from that warning, not from the start.
  const float respawnTime = bench.RunUntil([&] { return events.back() == HUD_EVENT_TYPE::respawn; });
  // At 15 m/s, 10 m take about 0.67 s. With the further second that makes 1.67 s, which is within
  // the tolerance.
  EXPECT_NEAR(warningTime, 1.6f, .3f) << "s after the start: 10 m without a warning, and then 1 s";
  EXPECT_NEAR(respawnTime, 6.1f, .3f) << "s after the warning";
  EXPECT_THAT(
      events, testing::ElementsAre(HUD_EVENT_TYPE::wrongWay, HUD_EVENT_TYPE::showManualRespawnButton, HUD_EVENT_TYPE::respawn));
  bench.Run(.1f);
  EXPECT_TRUE(car->IsFacingCorrectDirection());
}

TEST(Respawn, TurningRoundOrACrashEndsTheWarning) {
  for (const bool crashes : {false, true}) {
    SCOPED_TRACE(crashes ? "crash" : "turn");
    Reset();
    RaceBench bench;
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // in the tutorials, players can't wreck their car
    bench.AddRoad(6000);
    bench.AddPlayer("skylineR34", middling, {0, 0, 3000}, /*yaw=*/180);
    const RespawnOffer offer;
    bool isWarned = false;
    const auto listening = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
      if (event.eventType == HUD_EVENT_TYPE::wrongWay) isWarned = true;
      if (event.eventType == HUD_EVENT_TYPE::wrongWayCorrected) isWarned = false;
    });
    bench.SetSpeed(15);
    bench.RunUntil([&] { return isWarned; });
    EXPECT_TRUE(isWarned);
    // A crash leaves the car's heading alone, so here the warning has to end because of the crash
    // itself. In the other case the car is turned from yaw 180 to 0, along the road, and then gets
    // its speed again.
    if (crashes) bench.player->Crash();
    else {
      bench.player->object->Transform()->SetEulerAngles(Vector3Zero);
      bench.SetSpeed(15);
    }
    bench.Run(1);
    EXPECT_FALSE(isWarned);
    // Holds both if no offer was made and if one was withdrawn within the second.
    EXPECT_FALSE(offer.isOpen);
  }
}
