// Tests of the great ramps in the middle of some roads. A jump from one is shown in slow motion.
#include "content/tracks/PieceTemplates.h"
#include "content/tracks/Scheme.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/replays/Replay.h"
#include "game/race/session/RacePreparation.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/SheetRace.h"
#include "tests/race/WholeRace.h"

using namespace engine;
using namespace KovraEngine;

TEST(GreatRamps, ExistInEachAreaAndAtMostOncePerRace) {
  std::map<std::string, int> races;
  for (const Row<DRace> race : SheetRace::All()) {
    int ramps = 0;
    const Ref<LevelController> level = Resources::Load<LevelController>(RacePreparation::LevelPath(race));
    for (const std::string& piece : level->trackManager->fixedTrackPieceIDSequence) {
      const size_t at = piece.find("_leap_");
      if (at == piece.npos) continue;
      ++ramps;
      ++races[piece.substr(at - 3, 3)];
    }
    EXPECT_LE(ramps, 1) << race->id;
  }
  for (const content::AreaInfo& area : content::Areas())
    if (content::HasSky(area.area) && area.area != content::Area::Ice) {  // races only end in the ice
      EXPECT_GT(races[area.code], 0) << area.code;
    }
}

// Puts the car in front of the next ramp, "lateralOffset" m to the right of the road's centre. Before that, the car stands still for
// "waitingTime" s, since another jump is shown in slow motion only after a while.
static void StartBeforeRamp(DriftCar& car, const std::string& ramp, float lateralOffset, float waitingTime) {
  for (; waitingTime > 0; waitingTime -= 1 / 60.f) {
    car.Handling()->SetVelocity(Vector3Zero);
    world::Frames(1, 1 / 60.);
  }
  const Ref<TrackPiece> piece = GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(car.object)->nextTrackPiece;
  car.RespawnAt(
      piece->object->Transform()->TransformPoint(content::ModelOf(ramp).PositionAt(20, lateralOffset, .3f)), {1, 0, 0, 0});
  car.Handling()->SetVelocity({0, 0, 74});
}

// In all areas. A car that drives past the ramp isn't slowed down.
TEST(GreatRamps, ABoostingCarJumpsHighEnoughForSlowMotion) {
  for (const content::AreaInfo& area : content::Areas()) {
    if (!content::CanBeIn(area.area, content::Shape::Leap)) continue;
    SCOPED_TRACE(area.code);
    Reset();
    WholeRace alone({.rivals = 0});
    alone.rules.level = std::string("track_") + area.region + "_" + area.code + "_Endless";
    const std::string ramp = content::PieceName(area.area, content::Shape::Leap, 0);
    TrackManager::overrideTrackPieces = {ramp};
    alone.Start();
    DriftCar& car = alone.Player();
    car.SwitchToPlayerControlled();
    int respawns = 0;
    const Subscription respawnSubscription = car.DidRespawn.Add([&](Vector3) { ++respawns; });
    for (const bool isOnRamp : {false, true}) {
      StartBeforeRamp(car, ramp, isOnRamp ? 1 : 8, 12);
      car.Handling()->RefillBoost(1);
      car.Handling()->TriggerBoost();
      respawns = 0;  // the car has been placed before the ramp
      bool isLeapShown = false;
      float minSpeed = Infinity;  // m/s
      for (float time = 0; time < 5; time += 1 / 60.f * Clock::scale) {
        world::Frames(1, 1 / 60.);
        const Ref<ScriptedSequence> shot = alone.race->CurrentScriptedSequence();
        isLeapShown |= shot && shot->object->name == "Leap";
        minSpeed = std::min(minSpeed, car.Handling()->VelocityMagnitude());
      }
      EXPECT_EQ(isLeapShown, isOnRamp);
      EXPECT_GT(minSpeed, 30) << (isOnRamp ? "after the leap" : "beside the ramp");
      EXPECT_FALSE(car.DidCrash);
      EXPECT_EQ(respawns, 0);
    }
  }
}

// There are four shots, and each of them has to show the whole car.
TEST(GreatRamps, EachShotShowsTheWholeFlyingCar) {
  for (const bool isUpright : {false, true}) {
    SCOPED_TRACE(isUpright ? "upright" : "wide");
    Reset();
    SetScreenFormat(isUpright);
    WholeRace alone({.rivals = 0});
    alone.rules.level = "track_LA_RVR_Endless";
    const std::string ramp = content::PieceName(content::Area::River, content::Shape::Leap, 0);
    TrackManager::overrideTrackPieces = {ramp};
    alone.Start();
    DriftCar& car = alone.Player();
    car.SwitchToPlayerControlled();
    std::map<const ScriptedSequence*, int> cutOffFrames;  // frames of each shot in which a part of the car is cut off
    for (int flight = 0; flight < 4; ++flight) {
      StartBeforeRamp(car, ramp, 1, 16);
      for (float time = 0; time < 5; time += 1 / 60.f * Clock::scale) {
        world::Frames(1, 1 / 60.);
        const Ref<ScriptedSequence> shot = alone.race->CurrentScriptedSequence();
        if (!shot || shot->object->name != "Leap" || shot->SequenceP() < .15f || shot->SequenceP() > .75f) continue;
        const Bounds hull = car.vehicle->MeshCollider->WorldBounds();
        const auto isSeen = [&](Vector3 corner) {
          return IsInPicture(*alone.race->Camera()->Camera(), hull.center + hull.extents * corner);
        };
        cutOffFrames[shot.Get()] += !isSeen({-1, 0, -1}) || !isSeen({1, 0, -1}) || !isSeen({-1, 0, 1}) || !isSeen({1, 0, 1});
      }
    }
    EXPECT_EQ(cutOffFrames.size(), 4);
    for (const auto& [shot, frames] : cutOffFrames)
      EXPECT_EQ(frames, 0) << testing::PrintToString(shot->cameraDeviationPositionA.x);
  }
}

// Drives that were recorded before the ramp was built would lead through it.
TEST(GreatRamps, RecordedDrivesThroughARampAreRejected) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_LA_DTN_jumpCity";
  whole.Load();
  const LevelController& level = *whole.race->Level();
  for (const auto& [height, matches] : {std::pair(0.f, false), {8.f, true}}) {  // m above the road: through the ramp, or over it
    Replays::Replay drive;
    for (const Ref<TrackPiece>& piece : level.trackManager->ActiveTrackPieces())
      for (const Ref<AISteeringNode>& node : piece->aiNodes()) {
        const bool isOnRamp =
            node->Position().y > piece->Entrance->Position().y + 1 && piece->object->name.find("_leap_") != std::string::npos;
        const float y = isOnRamp ? piece->Entrance->Position().y + height : node->Position().y;
        drive.Keyframes.insert(drive.Keyframes.end(), 10, {.Position = {node->Position().x, y, node->Position().z}});
      }
    EXPECT_EQ(drive.MatchesRoad(level), matches) << height;
  }
}

// A bend may have been straighter when the drive was recorded, which would now lead through a wall.
TEST(GreatRamps, RecordedDrivesThatCutABendAreRejected) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_LA_RVR_easyPeasyRemade";
  whole.Load();
  const LevelController& level = *whole.race->Level();
  // curvature: of the recorded bends, relative to today's road.
  for (const auto& [curvature, matches] : {std::pair(1.f, true), {.8f, false}}) {
    Replays::Replay drive;
    for (const Ref<TrackPiece>& piece : level.trackManager->ActiveTrackPieces())
      for (const Ref<AISteeringNode>& node : piece->aiNodes()) {
        const bool isInBend = piece->object->name.find("_sweep_") != std::string::npos;
        const float entranceX = piece->Entrance->Position().x;
        const float lateralOffset = (node->Position().x - entranceX) * (isInBend ? curvature : 1);
        const Vector3 position(entranceX + lateralOffset, node->Position().y, node->Position().z);
        if (!drive.Keyframes.empty()) drive.Keyframes.push_back({.Position = (drive.Keyframes.back().Position + position) * .5f});
        drive.Keyframes.push_back({.Position = position});
      }
    EXPECT_EQ(drive.MatchesRoad(level), matches) << curvature;
  }
}

// The car is beside the ramp and steers towards the middle of the road, so it slides along the ramp's side.
TEST(GreatRamps, SteeringIntoTheSideOfARampDoesNotSlowTheCar) {
  WholeRace alone({.rivals = 0});
  alone.rules.level = "track_SI_MTN_Endless";
  const std::string ramp = content::PieceName(content::Area::Mountain, content::Shape::Leap, 0);
  TrackManager::overrideTrackPieces = {ramp};
  alone.Start();
  DriftCar& car = alone.Player();
  car.SwitchToPlayerControlled();
  for (const float lateralOffset : {8.f, -8.f}) {
    const Ref<TrackPiece> piece = alone.race->Level()->trackManager->GetTrackPieceUnderObject(car.object)->nextTrackPiece;
    const Vector3 position = content::ModelOf(ramp).PositionAt(70, lateralOffset, .3f);
    car.RespawnAt(piece->object->Transform()->TransformPoint(position), {1, 0, 0, 0});
    car.Handling()->SetVelocity({0, 0, 45});
    for (int frames = 0; frames < 120; ++frames) {
      car.Handling()->ApplyPlayerSteering(lateralOffset > 0 ? -.3f : .3f);
      world::Frames(1, 1 / 60.);
    }
    EXPECT_GT(car.Handling()->VelocityMagnitude(), 45) << lateralOffset;
  }
}
