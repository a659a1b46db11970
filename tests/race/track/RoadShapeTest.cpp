// The shape of the road and its walls: cars neither get stuck nor land badly.
#include "content/tracks/PieceTemplates.h"
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/storage/Resources.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/gameplay/Level.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/track/LoadedLevel.h"

using namespace engine;
using KovraEngine::TrackManager, KovraEngine::TrackPiece;

// Where the road narrows at the mouth of a tunnel, walls keep cars from driving past it.
TEST(RoadShape, WallsBlockTheWayPastATunnelEntrance) {
  for (const char* name :
      {"track_LA_RVR_QRY_redRiver", "track_LA_RVR_DTN_FWY_bigCityLife", "track_LA_IND_RVR_DTN_warpDriveEngaged"}) {
    LoadedLevel race(name);
    int mouths = 0;
    for (Ref<TrackPiece> piece : race.Track().ActiveTrackPieces()) {
      if (piece->object->name.find("transition") == std::string::npos) continue;
      ++mouths;
      const Vector3 road = piece->Entrance->Position() + Vector3(0, 1, 12);
      for (float side : {-1.f, 1.f}) {
        const RaycastHit edge = Physics::Raycast(road, {side, 0, 0}, 60, LayerMasks::EngineWall);
        ASSERT_TRUE(edge) << piece->object->name;
        const Vector3 beside = edge.point - Vector3(side, 0, 0);
        float ground = 0;  // height of the ground beyond the mouth, if no wall is in the way
        EXPECT_TRUE(Physics::Raycast(beside, Vector3Forward, 80, LayerMasks::EngineWall) ||
            race.level->TryGetGroundHeightAt(beside + Vector3(0, 0, 80), ground, {.heightOffset = 2}))
            << piece->object->name << " " << side;
      }
    }
    EXPECT_GT(mouths, 0) << name;
    race.race->object->Destroy();
  }
}

// Barriers and rails guide cars that slide along a wall back onto the road. Nothing may stick out and stop them.
TEST(RoadShape, WallsHaveNoObstaclesForSlidingCars) {
  int walls = 0;
  // Looks for the wall beside the road, and then along it. side: 1 for right, -1 for left
  const auto checkWall = [&](const std::string& name, Vector3 from, Vector3 forward, float side) {
    const RaycastHit wall = Physics::Raycast(from, Cross(Vector3Up, forward) * side, 40, LayerMasks::EngineWall);
    const Vector3 along = Cross(Vector3Up, wall.normal) * side;
    if (!wall || Dot(along, forward) < 0.7f) return;
    ++walls;
    const RaycastHit next = Physics::Raycast(wall.point + wall.normal * 0.1f, along, 6, LayerMasks::EngineWall);
    EXPECT_FALSE(next && Dot(next.normal, along) < -0.6f) << name << " " << next.point.x << " " << next.point.z;
  };
  for (const content::AreaInfo& area : content::Areas())
    for (int shape = 0; shape < int(content::Shape::Count); ++shape) {
      if (!content::CanBeIn(area.area, content::Shape(shape))) continue;
      const std::string name = content::PieceName(area.area, content::Shape(shape), 0);
      const Ref<SceneObject> piece = Resources::Load<SceneObject>("Development/Trackpieces/" + name)->Copy();
      for (const auto& node : piece->All<AISteeringNode>(Scope::Descendants, Inactive::Include)) {
        if (!node->nextNode) continue;
        const Vector3 segment = node->nextNode->Position() - node->Position();
        for (float ahead = 0; ahead < Magnitude(segment); ahead += 4)
          for (float side : {-1.f, 1.f})
            checkWall(name, node->Position() + Normalized(segment) * ahead + Vector3(0, 0.6f, 0), Normalized(segment), side);
      }
      piece->Destroy();
    }
  EXPECT_GT(walls, 1000);
}

// Returns the distance in m from the road's centre to the nearest wall on either side, around the middle of a track piece.
static float DistanceToWall(const std::string& name) {
  const Ref<SceneObject> piece = Resources::Load<SceneObject>("Development/Trackpieces/" + name)->Copy();
  const content::Piece& road = content::ModelOf(name);
  float minDistance = Infinity;
  for (float z = road.length * .4f; z < road.length * .6f; z += 4)
    for (float side : {-1.f, 1.f}) {
      const Vector3 middle = road.PositionAt(z, 0, 1), direction = Normalized(road.PositionAt(z, side, 1) - middle);
      if (const RaycastHit wall = Physics::Raycast(middle, direction, 99, LayerMasks::EngineWall))
        minDistance = std::min(minDistance, wall.distance);
    }
  piece->Destroy();
  return minDistance;
}

TEST(RoadShape, BendsAreWiderThanStraights) {
  using content::Shape;
  constexpr float minDifference = 3.4f;  // m
  for (const content::AreaInfo& area : content::Areas()) {
    const float usual = DistanceToWall(content::PieceName(area.area, Shape::Straight, 0));
    for (Shape shape : {Shape::BendLeft, Shape::BendRight, Shape::S, Shape::Sweep})
      for (int variant = 0; variant < content::variants; ++variant) {
        const std::string name = content::PieceName(area.area, shape, variant);
        EXPECT_GT(DistanceToWall(name), usual + minDifference) << name;
      }
  }
}

// The road never drops faster than a car falls. Crests and ramps, from which cars are meant to fly, aren't tested.
TEST(RoadShape, FastCarsStayOnTheRoadInBends) {
  using content::Shape;
  constexpr float speed = 70, step = content::Piece::edgeStep;  // m/s; m
  for (Shape shape : {Shape::BendLeft, Shape::BendRight, Shape::S, Shape::Dip, Shape::Sweep})
    for (content::Area area : {content::Area::Downtown, content::Area::Mountain})
      for (int variant = 0; variant < content::VariantsOf(shape); ++variant) {
        const std::string name = content::PieceName(area, shape, variant);
        const content::Piece& piece = content::ModelOf(name);
        for (const auto* edge : {&piece.leftEdge, &piece.rightEdge})
          for (size_t i = 2; i + 2 < edge->size(); ++i) {
            // the second derivative of the height
            const float bend = ((*edge)[i - 2].y + (*edge)[i + 2].y - 2 * (*edge)[i].y) / (4 * step * step);
            ASSERT_GT(bend * speed * speed, Physics::Gravity.y) << name << " at " << float(i) * step << " m";
          }
      }
}

TEST(RoadShape, FixedRoadsVaryAndHaveSafeLandings) {
  int ramps = 0;
  for (const Row<DLevel> level : Data_Gameplay::Level().ToArray()) {
    SCOPED_TRACE(level->id);
    const auto& pieces = Resources::Load<LevelController>("Tracks/" + DLevel::GetLevelLoadPath(level->id, level->environment))
                             ->trackManager->fixedTrackPieceIDSequence;
    const bool beginsWithWideRamps = level->id.find("Leapfrog") == std::string::npos;
    int rampsOfLevel = 0;
    for (size_t i = 1; i < pieces.size(); ++i) {
      const auto shape = [&](size_t at) { return pieces[at].substr(0, pieces[at].size() - 2); };  // without its variant
      EXPECT_NE(pieces[i], pieces[i - 1]);
      EXPECT_TRUE(shape(i) != shape(i - 1) || shape(i).ends_with("_straight") || shape(i).ends_with("_sweep"))
          << shape(i) << " twice";
      if (pieces[i - 1].find("_jump") == std::string::npos) continue;
      EXPECT_EQ(pieces[i].find("_bend"), std::string::npos) << "cars land in the ramp's wall";
      EXPECT_EQ(pieces[i].find("_sweep"), std::string::npos) << "cars land in the ramp's wall";
      const bool isNarrow = pieces[i - 1].back() - 'A' >= content::variants;
      EXPECT_FALSE(isNarrow && beginsWithWideRamps && rampsOfLevel < 2) << "the first ramp is a narrow one";
      ++rampsOfLevel;
      ++ramps;
    }
  }
  EXPECT_GT(ramps, 20);
}

TEST(RoadShape, RoadsDoNotBeginWithALongStraight) {
  using enum content::Shape;
  const auto isDemanding = [](const content::Piece& piece) {
    const auto bends = [](const content::TrackNode& node) { return std::abs(node.forward.x) > .25f; };
    return content::IsRamp(piece.shape) || piece.shape == Fork || piece.shape == Chicane ||
        std::ranges::any_of(piece.drivingLine, bends);
  };
  for (const Row<DLevel> level : Data_Gameplay::Level().ToArray()) {
    const auto& pieces = Resources::Load<LevelController>("Tracks/" + DLevel::GetLevelLoadPath(level->id, level->environment))
                             ->trackManager->fixedTrackPieceIDSequence;
    if (!pieces.empty()) {
      EXPECT_TRUE(isDemanding(content::ModelOf(pieces[1]))) << level->id << ": " << pieces[1];
    }
  }
}
