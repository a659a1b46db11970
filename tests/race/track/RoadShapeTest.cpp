// The shape of the road and its walls: cars neither get stuck nor land badly.
#include "content/tracks/PieceModel.h"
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

// Checks the edge of the road just past the entrance of a piece. Returns false if a car that drives straight on there could fall
// off the road. side: 1 for right, -1 for left
static bool IsEdgeSafe(const LoadedLevel& race, const TrackPiece& piece, float side) {
  constexpr float entranceLength = 12, maxHalfWidth = 60, lookAhead = 80;  // m
  const Vector3 road = piece.Entrance->Position() + Vector3(0, 1, entranceLength);
  const RaycastHit edge = Physics::Raycast(road, {side, 0, 0}, maxHalfWidth, LayerMasks::EngineWall);
  if (!edge) return false;
  const Vector3 besideEdge = edge.point - Vector3(side, 0, 0);  // 1 m inside
  if (Physics::Raycast(besideEdge, Vector3Forward, lookAhead, LayerMasks::EngineWall)) return true;
  float ground = 0;
  return race.level->TryGetGroundHeightAt(besideEdge + Vector3(0, 0, lookAhead), ground, {.heightOffset = 2});
}

// Where the road narrows at the mouth of a tunnel, there is a wall or ground beside it.
TEST(RoadShape, CarsCannotFallOffBesideATunnelEntrance) {
  for (const char* name :
      {"track_LA_RVR_QRY_redRiver", "track_LA_RVR_DTN_FWY_bigCityLife", "track_LA_IND_RVR_DTN_warpDriveEngaged"}) {
    LoadedLevel race(name);
    int mouths = 0;
    for (const Ref<TrackPiece>& piece : race.Track().ActiveTrackPieces()) {
      // Pieces from one area to the next lead through a tunnel.
      const bool leadsThroughTunnel = piece->object->name.find("transition") != std::string::npos;
      if (!leadsThroughTunnel) continue;
      ++mouths;
      for (const float side : {-1.f, 1.f}) EXPECT_TRUE(IsEdgeSafe(race, *piece, side)) << piece->object->name << " " << side;
    }
    EXPECT_GT(mouths, 0) << name;
  }
}

// ---- walls

// Returns the names of pieces of all shapes, in their first variant.
static std::vector<std::string> PiecesOfAllShapes() {
  std::vector<std::string> names;
  for (const content::AreaInfo& area : content::Areas())
    for (int shape = 0; shape < int(content::Shape::Count); ++shape)
      if (content::CanBeIn(area.area, content::Shape(shape)))
        names.push_back(content::PieceName(area.area, content::Shape(shape), /*variant=*/1));
  return names;
}

namespace {
struct PlaceOnRoad {
  Vector3 position;
  Vector3 forward;
};
}  // namespace

// Returns a place every 4 m along the driving line.
static std::vector<PlaceOnRoad> PlacesAlong(SceneObject& piece) {
  constexpr float spacing = 4;   // m
  constexpr float height = .6f;  // m above the road, as high as a bumper
  std::vector<PlaceOnRoad> places;
  for (const auto& node : piece.All<AISteeringNode>(Scope::Descendants, Inactive::Include)) {
    if (!node->nextNode) continue;
    const Vector3 segment = node->nextNode->Position() - node->Position();
    const Vector3 forward = Normalized(segment);
    for (float ahead = 0; ahead < Magnitude(segment); ahead += spacing)
      places.push_back({node->Position() + forward * ahead + Vector3(0, height, 0), forward});
  }
  return places;
}

// Barriers and rails guide cars that slide along a wall back onto the road. Nothing may stick out and stop them.
TEST(RoadShape, WallsHaveNoObstaclesForSlidingCars) {
  constexpr float maxWallDistance = 40;    // m from the driving line
  constexpr float followedLength = 6;      // m along the wall
  constexpr float distanceFromWall = .1f;  // m, so that the search along the wall doesn't hit the wall itself
  constexpr float minAlongRoad = .7f;      // cosine of 45 degrees; walls at a larger angle don't guide cars
  constexpr float minAgainstCar = .6f;     // cosine of 53 degrees; surfaces at a larger angle turn cars aside
  int walls = 0;
  // Finds the wall beside the place, then follows it. Any surface there that faces the car would stop it. side: 1 for right, -1 for
  // left
  const auto checkWallBeside = [&](const PlaceOnRoad& place, float side) {
    const Vector3 sideways = Cross(Vector3Up, place.forward) * side;
    const RaycastHit wall = Physics::Raycast(place.position, sideways, maxWallDistance, LayerMasks::EngineWall);
    const Vector3 along = Cross(Vector3Up, wall.normal) * side;
    const bool isParallelToRoad = wall && Dot(along, place.forward) >= minAlongRoad;
    if (!isParallelToRoad) return;
    ++walls;
    const Vector3 besideWall = wall.point + wall.normal * distanceFromWall;
    const RaycastHit next = Physics::Raycast(besideWall, along, followedLength, LayerMasks::EngineWall);
    const bool stopsCars = next && Dot(next.normal, along) < -minAgainstCar;
    EXPECT_FALSE(stopsCars) << next.point.x << " " << next.point.z;
  };
  for (const std::string& name : PiecesOfAllShapes()) {
    SCOPED_TRACE(name);
    const Ref<SceneObject> piece = LoadPiece(name)->Copy();
    for (const PlaceOnRoad& place : PlacesAlong(*piece))
      for (const float side : {-1.f, 1.f}) checkWallBeside(place, side);
    piece->Destroy();
  }
  EXPECT_GT(walls, 1000);
}

// Returns the distance in m from the road's centre to the nearest wall on either side, around the middle of a track piece.
static float DistanceToWall(const std::string& name) {
  const Ref<SceneObject> piece = LoadPiece(name)->Copy();  // the piece's walls are in the scene until the piece is destroyed
  const content::Piece& model = content::LoadPiece(name);
  constexpr float step = 4, maxDistance = 99, height = 1;  // m
  float minDistance = Infinity;
  for (float z = model.length * .4f; z < model.length * .6f; z += step)
    for (float side : {-1.f, 1.f}) {
      const Vector3 middle = model.PositionAt(z, 0, height);
      const Vector3 direction = Normalized(model.PositionAt(z, side, height) - middle);
      if (const RaycastHit wall = Physics::Raycast(middle, direction, maxDistance, LayerMasks::EngineWall))
        minDistance = std::min(minDistance, wall.distance);
    }
  piece->Destroy();
  return minDistance;
}

TEST(RoadShape, BendsAreWiderThanStraights) {
  using content::Shape;
  constexpr float minDifference = 3.4f;  // m
  for (const content::AreaInfo& area : content::Areas()) {
    const float usual = DistanceToWall(content::PieceName(area.area, Shape::Straight, /*variant=*/1));
    for (Shape shape : {Shape::BendLeft, Shape::BendRight, Shape::S, Shape::Sweep})
      for (int variant = 1; variant <= content::usualVariants; ++variant) {
        const std::string name = content::PieceName(area.area, shape, variant);
        EXPECT_GT(DistanceToWall(name), usual + minDifference) << name;
      }
  }
}

// Returns the lowest second derivative of the height along an edge of the road, in 1/m. It is below 0 on a crest.
static float MinCurvature(const std::vector<Vector3>& edge) {
  constexpr float distance = 2 * content::Piece::edgeStep;  // m between the points that are compared
  float minCurvature = 0;
  for (size_t i = 2; i + 2 < edge.size(); ++i)
    minCurvature = std::min(minCurvature, (edge[i - 2].y + edge[i + 2].y - 2 * edge[i].y) / (distance * distance));
  return minCurvature;
}

// The road never drops faster than a car falls. Crests and ramps, from which cars are meant to fly, aren't tested.
TEST(RoadShape, FastCarsStayOnTheRoadInBends) {
  using content::Shape;
  constexpr float speed = 70;  // m/s
  for (Shape shape : {Shape::BendLeft, Shape::BendRight, Shape::S, Shape::Dip, Shape::Sweep})
    for (content::Area area : {content::Area::Downtown, content::Area::Mountain})  // a flat one and a hilly one
      for (int variant = 1; variant <= content::VariantsOf(shape); ++variant) {
        const std::string name = content::PieceName(area, shape, variant);
        const content::Piece& piece = content::LoadPiece(name);
        for (const auto* edge : {&piece.leftEdge, &piece.rightEdge})
          EXPECT_GT(MinCurvature(*edge) * speed * speed, Physics::Gravity.y) << name;
      }
}

// ---- the order of pieces on roads with a finish

// Returns the names of the pieces from the start to the finish. Endless levels have none.
static const std::vector<std::string>& PiecesOf(const DLevel& level) {
  const std::string path = "Tracks/" + DLevel::GetLevelLoadPath(level.id, level.environment);
  return Resources::Load<LevelController>(path)->trackManager->fixedTrackPieceIDSequence;
}

// Calls check for each two consecutive pieces of all levels, with what their names say: area, shape and variant.
template <class F> static void ForEachPairOfPieces(F check) {
  for (const Row<DLevel> level : Data_Gameplay::Level().ToArray()) {
    const std::vector<std::string>& pieces = PiecesOf(*level);
    for (size_t i = 1; i < pieces.size(); ++i) {
      SCOPED_TRACE(level->id + ": " + pieces[i - 1] + ", " + pieces[i]);
      check(content::ReadPieceName(pieces[i - 1]), content::ReadPieceName(pieces[i]));
    }
  }
}

static bool IsRoad(const content::PieceRecipe& piece) { return piece.role == content::PieceRecipe::Role::Road; }
static bool IsJump(const content::PieceRecipe& piece) { return IsRoad(piece) && piece.shape == content::Shape::Jump; }

TEST(RoadShape, OnlyStraightsAndSweepsFollowTheirLike) {
  using content::Shape;
  ForEachPairOfPieces([](const content::PieceRecipe& last, const content::PieceRecipe& piece) {
    const bool isSameShape = IsRoad(last) && IsRoad(piece) && last.area == piece.area && last.shape == piece.shape;
    if (!isSameShape) return;
    EXPECT_TRUE(piece.shape == Shape::Straight || piece.shape == Shape::Sweep);
    EXPECT_NE(piece.variant, last.variant);
  });
}

TEST(RoadShape, CarsDoNotLandInTheWallOfABend) {
  using content::Shape;
  int jumps = 0;
  ForEachPairOfPieces([&](const content::PieceRecipe& last, const content::PieceRecipe& piece) {
    if (!IsJump(last)) return;
    ++jumps;
    for (const Shape bend : {Shape::BendLeft, Shape::BendRight, Shape::Sweep}) EXPECT_NE(piece.shape, bend);
  });
  EXPECT_GT(jumps, 20);
}

TEST(RoadShape, TheFirstTwoRampsAreWide) {
  for (const Row<DLevel> level : Data_Gameplay::Level().ToArray()) {
    const bool hasOnlyNarrowRamps = level->id.find("Leapfrog") != std::string::npos;
    if (hasOnlyNarrowRamps) continue;
    int ramps = 0;
    for (const std::string& name : PiecesOf(*level)) {
      const content::PieceRecipe piece = content::ReadPieceName(name);
      if (!IsJump(piece) || ++ramps > 2) continue;
      // Ramps have additional variants, which are narrow: see content/tracks/Shape.h. Variants are counted from 1.
      const bool isWide = piece.variant <= uint32_t(content::usualVariants);
      EXPECT_TRUE(isWide) << level->id << ": " << name;
    }
  }
}

TEST(RoadShape, RoadsBeginWithADemandingPiece) {
  using enum content::Shape;
  const auto isDemanding = [](const content::Piece& piece) {
    const auto bends = [](const content::TrackNode& node) { return std::abs(node.forward.x) > .25f; };
    return content::IsRamp(piece.shape) || piece.shape == Fork || piece.shape == Chicane ||
        std::ranges::any_of(piece.drivingLine, bends);
  };
  for (const Row<DLevel> level : Data_Gameplay::Level().ToArray()) {
    const std::vector<std::string>& pieces = PiecesOf(*level);
    if (pieces.empty()) continue;
    const std::string& first = pieces.at(1);  // first piece after the start
    EXPECT_TRUE(isDemanding(content::LoadPiece(first))) << level->id << ": " << first;
  }
}
