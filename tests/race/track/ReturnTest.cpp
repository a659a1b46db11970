#include "content/tracks/PieceTemplates.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/KillZoneAhead.h"
#include "tests/race/WholeRace.h"

using namespace engine;
using namespace KovraEngine;

// A car that drives backwards at the start is put back on the road, facing forwards, before the road ends.
TEST(Return, TurnsACarRoundThatDrivesBackAtTheStart) {
  WholeRace whole({.rivals = 0});
  whole.rules.introType = "none";
  whole.Start();
  DriftCar& car = whole.Player();
  car.SwitchToPlayerControlled();
  const float start = whole.race->Level()->FirstPiece()->Entrance->Position().z;
  car.RespawnAt(car.RespawnPoseFor({0, 0, start + 15}, nullptr).position, AngleAxis(180, Vector3Up));
  float farthest = PositionOf(car).z;
  for (int i = 0; i < 60 && car.object->Transform()->Forward().z < 0; ++i) {
    car.Handling()->SetVelocity({0, 0, -30});
    world::Frames(1, 1 / 60.);
    farthest = std::min(farthest, PositionOf(car).z);
  }
  EXPECT_GT(farthest, start);
  EXPECT_GT(car.object->Transform()->Forward().z, .8f);
  EXPECT_GT(PositionOf(car).z, start);
}

// Even if the rival falls through several kill zones, and if these are removed meanwhile, as they are together with the road.
TEST(Return, HappensOncePerFallOfARival) {
  WholeRace whole({.rivals = 1});
  whole.rules.introType = "none";
  whole.Start();
  const Ref<DriftCar> rival = whole.race->CarManager()->GetRivalCarNonAlloc(0);
  int returns = 0;
  const Subscription respawnSubscription = rival->DidRespawn.Add([&](Vector3) { ++returns; });
  for (bool isRoadGone : {false, true}) {
    world::Play(4);
    returns = 0;
    const Ref<SceneObject> zones[] = {AddKillZoneAhead(*rival, 20), AddKillZoneAhead(*rival, 30)};
    world::Play(1.5);
    ASSERT_TRUE(rival->DidCrash);
    for (auto& zone : zones) {
      if (isRoadGone) zone->Destroy();
      else zone->Transform()->SetPosition({0, 500, 0});
    }
    world::Play(5);
    EXPECT_EQ(returns, 1) << isRoadGone;
    EXPECT_FALSE(rival->DidCrash);
  }
}

// The place may be taken by a parked car or by the wreck of a rival.
TEST(Return, AvoidsPlacesTakenByOtherCars) {
  WholeRace whole({.rivals = 1});
  whole.rules.introType = "none";
  whole.Start();
  world::Play(3);
  DriftCar& car = whole.Player();
  const Ref<DriftCar> rival = whole.race->CarManager()->GetRivalCarNonAlloc(0);
  for (bool isWreck : {false, true}) {
    Vector3 respawnPosition;
    Quaternion respawnRotation;
    bool found = false;
    ASSERT_TRUE(car.GetRespawnPosition(PositionOf(car), respawnPosition, respawnRotation, found));
    if (isWreck) {
      rival->TakenDown();
      rival->object->Transform()->SetPosition(respawnPosition);
    } else Resources::Load<SceneObject>("Vehicle/Parked/Van")->Copy(whole.race->object)->Transform()->SetPosition(respawnPosition);
    world::Frames(2);
    car.Respawn({.enableCameraSequence = true});
    EXPECT_GT(Distance(PositionOf(car), respawnPosition), 5) << isWreck;
    EXPECT_LT(Distance(PositionOf(car), respawnPosition), 60) << isWreck;
  }
}

// Cars can respawn on only one branch of a fork. From there, the AI has to follow that branch.
TEST(Return, TheAIFollowsTheBranchWhereTheCarRespawns) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_SI_MTN_mountainInAndOut";
  whole.rules.introType = "none";
  whole.Start();
  DriftCar& car = whole.Player();
  int forks = 0;
  for (const Ref<TrackPiece>& piece : whole.race->Level()->trackManager->ActiveTrackPieces()) {
    std::vector<Ref<AISteeringNode>> other = piece->object->All<AISteeringNode>(Scope::Descendants, Inactive::Include);
    std::erase_if(other, [](const auto& node) { return !node->isAltPath; });
    if (other.empty()) continue;
    ++forks;
    for (float from : {-30.f, 10.f}) {  // m from the beginning of the other branch; the first place is before the fork
      const auto [place, turn] = car.RespawnPoseFor(other[0]->Position() + Vector3Forward * from, nullptr);
      car.RespawnAt(place, turn);
      world::Play(from < 0 ? 1 : 3);
    }
    EXPECT_GT(car.Handling()->VelocityMagnitude(), 30) << piece->object->name;
    // where a rewind may put the car
    car.RespawnAt(other[0]->Position() + Vector3Up, other[0]->object->Transform()->Rotation());
    world::Play(3);
    EXPECT_GT(car.Handling()->VelocityMagnitude(), 30) << piece->object->name;
  }
  EXPECT_GT(forks, 0);
}

// Near the end of a tunnel, a car may leave the road outside and respawn inside, or the other way round.
TEST(Return, TurnsOnTunnelSoundOnlyInsideTunnels) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_LA_IND_RVR_DTN_warpDriveEngaged";
  whole.rules.introType = "none";
  whole.Start();
  DriftCar& car = whole.Player();
  std::map<float, bool> mouths;  // by z: true where a tunnel begins, false where it ends
  for (const Ref<GenericEventNode>& node :
      whole.race->Level()->object->All<GenericEventNode>(Scope::Descendants, Inactive::Include))
    if (node->nodeType == NODE_TYPE::tunnelEntrance || node->nodeType == NODE_TYPE::tunnelExit)
      mouths[PositionOf(*node).z] = node->nodeType == NODE_TYPE::tunnelEntrance;
  ASSERT_FALSE(mouths.empty());
  for (const auto& [mouth, isEntrance] : mouths)
    for (const float from : {-25.f, -15.f, -5.f, 5.f, 15.f, 25.f}) {
      const auto [place, turn] = car.RespawnPoseFor({0, 0, mouth + from}, nullptr);
      car.RespawnAt(place, turn);
      const auto ahead = mouths.upper_bound(place.z);
      const bool isInside = ahead != mouths.begin() && std::prev(ahead)->second;
      EXPECT_EQ(KovraAudio::AudioManager::isInTunnel(), isInside) << from << " m from " << mouth;
    }
}

// The gap between a ramp and the wall is either wide enough for a car or closed, so that no car gets stuck on the ramp's edge.
TEST(Return, ASlowCarDoesNotGetStuckBesideARamp) {
  for (const content::AreaInfo& area : content::Areas()) {
    SCOPED_TRACE(area.code);
    Reset();
    WholeRace alone({.rivals = 0});
    alone.rules.level = std::string("track_") + area.region + "_" + area.code + "_Endless";
    alone.rules.introType = "none";
    const std::string ramp = content::PieceName(area.area, content::Shape::Jump, 0);
    TrackManager::overrideTrackPieces = {ramp, content::PieceName(area.area, content::Shape::Straight, 0)};
    alone.Start();
    DriftCar& car = alone.Player();
    for (const float lateralOffset : {-8.f, 8.f}) {
      Ref<TrackPiece> piece = alone.race->Level()->trackManager->GetTrackPieceUnderObject(car.object)->nextTrackPiece;
      if (piece->object->name.find(ramp) == std::string::npos) piece = piece->nextTrackPiece;
      const Vector3 edge = piece->object->Transform()->TransformPoint(content::ModelOf(ramp).PositionAt(92, lateralOffset, .5f));
      car.RespawnAt(edge, {1, 0, 0, 0});
      car.Handling()->SetVelocity({0, 0, 2});
      world::Play(4);
      EXPECT_GT(PositionOf(car).z, edge.z + 20) << lateralOffset;
    }
  }
}
