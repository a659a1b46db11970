// How cars come back to the road.
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/KillZoneAhead.h"
#include "tests/race/PieceRace.h"

using namespace engine;
using namespace KovraEngine;

// Puts the car on the road, as after a fall near this position.
static void PutOnRoad(DriftCar& car, Vector3 position) {
  const auto [roadPosition, rotation] = car.RespawnPoseFor(position, /*overridingTransform=*/nullptr);
  car.RespawnAt(roadPosition, rotation);
}

// A car that drives backwards at the start respawns, facing forwards, before it reaches the end of the road.
TEST(Return, TurnsACarRoundThatDrivesBackAtTheStart) {
  WholeRace session({.rivals = 0, .hasIntro = false});
  session.Start();
  DriftCar& car = session.Player();
  car.SwitchToPlayerControlled();
  const float start = session.race->Level()->FirstPiece()->Entrance->Position().z;
  PutOnRoad(car, {0, 0, start + 15});
  car.RespawnAt(PositionOf(car), AngleAxis(180, Vector3Up));  // turns the car round
  float minZ = PositionOf(car).z;
  for (int i = 0; i < 60 && car.object->Transform()->Forward().z < 0; ++i) {
    car.Handling()->SetVelocity({0, 0, -30});
    world::Frames(1, 1 / 60.);
    minZ = std::min(minZ, PositionOf(car).z);
  }
  EXPECT_GT(minZ, start);
  EXPECT_GT(car.object->Transform()->Forward().z, .8f);
  EXPECT_GT(PositionOf(car).z, start);
}

// A fallen rival respawns only once, even if it falls through several kill zones, or if the road and its kill zones are removed
// meanwhile.
TEST(Return, HappensOncePerFallOfARival) {
  WholeRace session({.rivals = 1, .hasIntro = false});
  session.Start();
  const Ref<DriftCar> rival = session.race->CarManager()->GetRivalCarNonAlloc(0);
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
      else zone->Transform()->SetPosition({0, 500, 0});  // far above the road
    }
    world::Play(5);
    EXPECT_EQ(returns, 1) << isRoadGone;
    EXPECT_FALSE(rival->DidCrash);
  }
}

// The place may be taken by a parked car or by the wreck of a rival.
TEST(Return, AvoidsPlacesTakenByOtherCars) {
  WholeRace session({.rivals = 1, .hasIntro = false});
  session.Start();
  world::Play(3);
  DriftCar& car = session.Player();
  const Ref<DriftCar> rival = session.race->CarManager()->GetRivalCarNonAlloc(0);
  for (bool isWreck : {false, true}) {
    const auto respawnPose = car.GetRespawnPosition(PositionOf(car));
    ASSERT_TRUE(respawnPose);
    const Vector3 respawnPosition = respawnPose->position;
    if (isWreck) rival->TakenDown();
    const Ref<SceneObject> obstacle =
        isWreck ? Ref(rival->object) : Resources::Load<SceneObject>("Vehicle/Parked/Van")->Copy(session.race->object);
    obstacle->Transform()->SetPosition(respawnPosition);
    world::Frames(2);
    car.Respawn({.enableCameraSequence = true});
    EXPECT_GT(Distance(PositionOf(car), respawnPosition), 5) << isWreck;
    EXPECT_LT(Distance(PositionOf(car), respawnPosition), 60) << isWreck;
  }
}

// A fork has a main line and a side branch (nodes with isAltPath). After a respawn on either of them, the AI has to follow it.
TEST(Return, TheAIFollowsTheBranchWhereTheCarRespawns) {
  WholeRace session({.rivals = 0, .hasIntro = false});
  session.rules.level = "track_SI_MTN_mountainInAndOut";
  session.Start();
  DriftCar& car = session.Player();
  int forks = 0;
  for (const Ref<TrackPiece>& piece : session.race->Level()->trackManager->ActiveTrackPieces()) {
    std::vector<Ref<AISteeringNode>> sideBranch = piece->object->All<AISteeringNode>(Scope::Descendants, Inactive::Include);
    std::erase_if(sideBranch, [](const auto& node) { return !node->isAltPath; });
    if (sideBranch.empty()) continue;
    const AISteeringNode& firstNode = *sideBranch[0];  // the nodes are in the order of the road
    ++forks;
    const Vector3 branchStart = firstNode.Position();
    PutOnRoad(car, branchStart - Vector3Forward * 30.f);  // the car is before the fork
    world::Play(1);
    PutOnRoad(car, branchStart + Vector3Forward * 10.f);
    world::Play(3);
    EXPECT_GT(car.Handling()->VelocityMagnitude(), 30) << piece->object->name;

    // A rewind may put the car at the start of the side branch.
    car.RespawnAt(branchStart + Vector3Up, firstNode.object->Transform()->Rotation());
    world::Play(3);
    EXPECT_GT(car.Handling()->VelocityMagnitude(), 30) << piece->object->name;
  }
  EXPECT_GT(forks, 0);
}

// Near the end of a tunnel, a car may leave the road outside and respawn inside, or the other way round.
TEST(Return, TurnsOnTunnelSoundOnlyInsideTunnels) {
  WholeRace session({.rivals = 0, .hasIntro = false});
  session.rules.level = "track_LA_IND_RVR_DTN_warpDriveEngaged";
  session.Start();
  DriftCar& car = session.Player();
  enum class Mouth { Entrance, Exit };
  std::map<float, Mouth> mouths;  // entrances and exits, by their z coordinate
  SceneObject& level = *session.race->Level()->object;
  for (const Ref<GenericEventNode>& node : level.All<GenericEventNode>(Scope::Descendants, Inactive::Include)) {
    const float z = PositionOf(*node).z;
    if (node->nodeType == NODE_TYPE::tunnelEntrance) mouths[z] = Mouth::Entrance;
    else if (node->nodeType == NODE_TYPE::tunnelExit) mouths[z] = Mouth::Exit;
  }
  ASSERT_FALSE(mouths.empty());
  for (const auto& [mouthZ, kind] : mouths)
    for (const float distance : {-25.f, -15.f, -5.f, 5.f, 15.f, 25.f}) {  // m beyond the mouth; below 0: before it
      PutOnRoad(car, {0, 0, mouthZ + distance});
      const auto nextMouth = mouths.upper_bound(PositionOf(car).z);
      const bool isInside = nextMouth != mouths.begin() && std::prev(nextMouth)->second == Mouth::Entrance;
      EXPECT_EQ(KovraAudio::AudioManager::isInTunnel(), isInside) << distance << " m from " << mouthZ;
    }
}

// The gap between a ramp and the wall is either wide enough for a car or closed, so that no car gets stuck on the ramp's edge.
TEST(Return, ASlowCarDoesNotGetStuckBesideARamp) {
  for (const content::AreaInfo& area : content::Areas()) {
    SCOPED_TRACE(area.code);
    Reset();
    constexpr float rampEnd = 92;  // m from the start of its track piece
    WholeRace session({.rivals = 0, .hasIntro = false});
    session.rules.level = EndlessLevelOf(area.area);
    const std::string ramp = content::PieceName(area.area, content::Shape::Jump, /*variant=*/1);
    TrackManager::overrideTrackPieces = {ramp, content::PieceName(area.area, content::Shape::Straight, /*variant=*/1)};
    session.Start();
    DriftCar& car = session.Player();
    for (const float lateralOffset : {-8.f, 8.f}) {
      // The next ramp; ramps and straights alternate.
      Ref<TrackPiece> piece = session.race->Level()->trackManager->GetTrackPieceUnderObject(car.object)->nextTrackPiece;
      if (piece->object->name.find(ramp) == std::string::npos) piece = piece->nextTrackPiece;
      const Vector3 edge =
          piece->object->Transform()->TransformPoint(content::LoadPiece(ramp).PositionAt(rampEnd, lateralOffset, .5f));
      car.RespawnAt(edge, LookRotation(Vector3Forward));
      car.Handling()->SetVelocity({0, 0, 2});
      world::Play(4);
      EXPECT_GT(PositionOf(car).z, edge.z + 20) << lateralOffset;
    }
  }
}
