// Rocks that roll down a slope and across the road.
#include "game/race/setpieces/Avalanche.h"
#include "tests/World.h"
#include "tests/race/setpieces/RestingRocks.h"
#include "tests/race/track/SteadyDrive.h"

using namespace engine;
using namespace KovraEngine;

// A slope with three rocks beside a standing car.
struct RockyRoad : SteadyDrive {
  Ref<SceneObject> slope = Add("Track/rocks/trackPiece_SI_MTN_straight_A", {0, 0, 0});
  Ref<Avalanche> avalanche = slope->Get<Avalanche>(Scope::Descendants);
  std::vector<Ref<AvalancheRock>> rocks = slope->All<AvalancheRock>(Scope::Descendants, Inactive::Include);
  void Wait(float seconds) { Go(seconds, /*speed=*/0); }
};

TEST(Avalanche, RocksRollOneAfterAnother) {
  RockyRoad road;
  ASSERT_EQ(road.rocks.size(), 3u);
  const AvalancheRock& first = *road.rocks[0];
  const AvalancheRock& second = *road.rocks[1];
  road.avalanche->Trigger();
  road.Wait(.3f);  // the second rock follows .35 to .45 s after the first
  EXPECT_TRUE(first.IsTravelling());
  EXPECT_FALSE(second.IsTravelling());
  road.Wait(.3f);
  EXPECT_TRUE(second.IsTravelling());
}

TEST(Avalanche, AIDriversOnlyAvoidRollingRocks) {
  RockyRoad road;
  road.rocks[0]->TriggerTravel();
  EXPECT_TRUE(road.rocks[0]->m_Warning->IsActive());
  EXPECT_FALSE(road.rocks[1]->m_Warning->IsActive());
}

TEST(Avalanche, RocksBreakAtTheEndUntilAReset) {
  RockyRoad road;
  road.avalanche->Trigger();
  road.Wait(5);  // the third rock starts after .9 s at most, and rolls for 3 s
  for (const auto& rock : road.rocks) {
    EXPECT_FALSE(rock->m_SolidRock->IsActive());
    EXPECT_TRUE(rock->m_BrokenRock->IsActive());
  }
  road.avalanche->Reset();
  for (const auto& rock : road.rocks) {
    EXPECT_TRUE(rock->m_SolidRock->IsActive());
    EXPECT_FALSE(rock->m_BrokenRock->IsActive());
  }
}

TEST(Avalanche, ARollingRockThatIsTriggeredBreaksAtOnce) {
  RockyRoad road;
  AvalancheRock& rock = *road.rocks[0];
  rock.TriggerTravel();
  road.Wait(.5f);
  ASSERT_TRUE(rock.IsTravelling());
  rock.Trigger();
  EXPECT_FALSE(rock.IsTravelling());
  EXPECT_FALSE(rock.m_Warning->IsActive()) << "AI drivers still avoid the rock";
  EXPECT_TRUE(rock.m_BrokenRock->IsActive());
}

TEST(Avalanche, ARockDamagesThePlayerAndBreaks) {
  RockyRoad road;
  road.Wait(5);  // just after the start, rocks are harmless
  const float health = road.player->Health();
  bool isHitShown = false;  // dirt on the lens shows the hit
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add(
      [&](const EngineHUDEvent& event) { isHitShown |= event.eventType == HUD_EVENT_TYPE::explosionHit; });

  const AvalancheRock& rock = *road.rocks[0];
  road.avalanche->Trigger();
  road.Wait(.1f);  // the first rock starts to roll at once
  ASSERT_TRUE(rock.IsTravelling());
  for (int frame = 0; frame < 60 && rock.IsTravelling(); ++frame) {  // keeps the car in the rock's way, wherever it rolls
    road.player->object->Transform()->SetPosition(rock.m_SolidRock->Transform()->Position() + Vector3(0, .2f, 0));
    world::Frames();
  }
  EXPECT_LT(road.player->Health(), health);
  EXPECT_TRUE(isHitShown);
  EXPECT_FALSE(rock.IsTravelling());
}

TEST(Avalanche, LeavesOneSideOfTheRoadFree) {
  constexpr float tolerance = 2;  // m; a rock in the middle leaves room for a car on either side
  for (const char* shape : {"straight_A", "straight_B", "straight_C"}) {
    const std::vector<float> rocks = RestingRocks(std::string("trackPiece_SI_MTN_") + shape);
    ASSERT_FALSE(rocks.empty()) << shape;
    const bool isLeftFree = std::ranges::min(rocks) > -tolerance;
    const bool isRightFree = std::ranges::max(rocks) < tolerance;
    EXPECT_TRUE(isLeftFree || isRightFree) << shape << ": " << testing::PrintToString(rocks);
  }
}
