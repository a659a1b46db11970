// Rocks that roll down a slope and across the road.
#include "content/tracks/PieceModel.h"
#include "core/splines/BezierSpline.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/Avalanche.h"
#include "tests/World.h"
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

TEST(Avalanche, RocksRollOneAfterAnotherAndBreak) {
  RockyRoad road;
  ASSERT_EQ(road.rocks.size(), 3u);
  road.avalanche->Trigger();
  road.Wait(.3f);  // the second rock follows .5 s after the first
  EXPECT_TRUE(road.rocks[0]->IsTravelling());
  EXPECT_TRUE(road.rocks[0]->m_Warning->IsActive());
  EXPECT_FALSE(road.rocks[1]->IsTravelling());
  EXPECT_FALSE(road.rocks[1]->m_Warning->IsActive());
  road.Wait(.5f);
  EXPECT_TRUE(road.rocks[1]->IsTravelling());
  road.Wait(4);  // each rock rolls for 3 s
  for (const auto& rock : road.rocks) {
    EXPECT_FALSE(rock->m_SolidRock->IsActive());
    EXPECT_TRUE(rock->m_BrokenRock->IsActive());
  }
  road.avalanche->Reset();
  EXPECT_TRUE(road.rocks[0]->m_SolidRock->IsActive());
}

TEST(Avalanche, ARollingRockThatIsTriggeredBreaksAtOnce) {
  RockyRoad road;
  AvalancheRock& rock = *road.rocks[0];
  rock.TriggerTravel();
  road.Wait(.5f);
  ASSERT_TRUE(rock.IsTravelling());
  rock.Trigger();
  EXPECT_FALSE(rock.IsTravelling());
  EXPECT_FALSE(rock.m_Warning->IsActive()) << "other cars still avoid the rock";
  EXPECT_TRUE(rock.m_BrokenRock->IsActive());
}

TEST(Avalanche, ARockDamagesThePlayerAndBreaks) {
  RockyRoad road;
  road.Wait(5);  // just after the start, rocks are harmless
  const float health = road.player->Health();
  bool isHitShown = false;  // dirt on the lens shows the hit
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add(
      [&](const EngineHUDEvent& event) { isHitShown |= event.eventType == HUD_EVENT_TYPE::explosionHit; });
  road.avalanche->Trigger();
  const AvalancheRock& rock = *road.rocks[0];
  world::Frames(5);
  ASSERT_TRUE(rock.IsTravelling());
  for (int i = 0; i < 60 && rock.IsTravelling(); ++i) {  // keeps the car in the rock's way, wherever it rolls
    road.player->object->Transform()->SetPosition(rock.m_SolidRock->Transform()->Position() + Vector3(0, .2f, 0));
    world::Frames();
  }
  EXPECT_LT(road.player->Health(), health);
  EXPECT_TRUE(isHitShown);
  EXPECT_FALSE(rock.IsTravelling());
}

TEST(Avalanche, LeavesOneSideOfTheRoadFree) {
  for (const char* variant : {"A", "B", "C"}) {
    const std::string name = std::string("trackPiece_SI_MTN_straight_") + variant;
    // The range in which the rocks come to rest, in m to the right of the road's centre.
    float minOffset = Infinity, maxOffset = -Infinity;
    const Ref<SceneObject> slope = Resources::Load<SceneObject>("Track/rocks/" + name);
    for (const auto& path : slope->All<Norv::Splines::BezierSpline>(Scope::Descendants, Inactive::Include)) {
      const Vector3 end = path->GetPoint(1);
      const float offset = end.x - content::LoadPiece(name).PositionAt(end.z, 0).x;
      minOffset = std::min(minOffset, offset);
      maxOffset = std::max(maxOffset, offset);
    }
    constexpr float tolerance = 2;  // m; a rock in the middle leaves room for a car on either side
    const bool isLeftFree = minOffset > -tolerance, isRightFree = maxOffset < tolerance;
    EXPECT_TRUE(isLeftFree || isRightFree) << name << ": " << minOffset << " to " << maxOffset;
  }
}
