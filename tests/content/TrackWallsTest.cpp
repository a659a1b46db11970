#include <algorithm>
#include <array>
#include "content/tracks/AreaStyle.h"
#include "tests/World.h"
#include "tests/content/TrackPieces.h"
using namespace content;

namespace {

// Layers that tell a piece's parts apart in these tests. Their numbers have no meaning.
enum Layer {
  Solid = 8,    // stops cars
  Scenery = 9,  // visible
  Ground = 10,  // road and land; looks like a wall where it is steep
};
constexpr int MaskOf(Layer layer) { return 1 << layer; }

// Adds colliders for the solid and the visible parts of a piece, and removes them when it is destroyed.
class PieceParts {
 public:
  explicit PieceParts(const Piece& piece) {
    parts = {AddCollider(*piece.walls, Solid), AddCollider(*piece.road, Solid), AddCollider(*piece.scenery, Scenery),
        AddCollider(*piece.road, Ground), AddCollider(*piece.land, Ground)};
    for (const SolidBox& box : piece.boxes) {
      const Ref<SceneObject> part = SceneObject::Create("box");
      part->layer = Solid;
      part->Add<engine::BoxCollider>()->SetSize(box.size);
      part->Transform()->SetLocalPosition(box.center);
      part->Transform()->SetLocalEulerAngles({0, box.yaw * Rad2Deg, 0});
      parts.push_back(part);
    }
  }
  ~PieceParts() {
    for (const Ref<SceneObject>& part : parts) part->Destroy();
  }

 private:
  std::vector<Ref<SceneObject>> parts;
};

// A line of sight from the middle of the road to one side, at the height of a car.
struct LineOfSight {
  Vector3 eye;
  Vector3 direction;
};
constexpr float reach = 40;  // m

}  // namespace

// Returns whether a car would drive into something visible before a wall stops it.
static bool CanDriveThrough(const LineOfSight& sight) {
  constexpr float tolerance = 2;  // m
  const RaycastHit thing = Physics::Raycast(sight.eye, sight.direction, reach, MaskOf(Scenery));
  const RaycastHit wall = Physics::Raycast(sight.eye, sight.direction, reach, MaskOf(Solid));
  return thing && (!wall || wall.distance > thing.distance + tolerance);
}

// Returns whether a wall would stop a car where players see no reason for it.
static bool IsWallInvisible(const LineOfSight& sight) {
  const RaycastHit wall = Physics::Raycast(sight.eye, sight.direction, reach, MaskOf(Solid));
  if (!wall) return false;
  // Returns what is visible past the wall, from `height` m above the eye.
  const auto see = [&](float height, float beyondWall) {
    return Physics::Raycast(
        sight.eye + Vector3Up * height, sight.direction, wall.distance + beyondWall, MaskOf(Scenery) | MaskOf(Ground));
  };
  if (see(/*height=*/.7f, /*beyondWall=*/5)) return false;
  // A low heap of sand looks as if cars could drive over it; only steep things look solid.
  return std::ranges::none_of(std::array{0.f, -.3f, -.6f}, [&](float height) {
    const RaycastHit hit = see(height, /*beyondWall=*/2.5f);
    return hit && hit.normal.y < .7f;
  });
}

// Returns the length in m of the longest stretch along one side of a piece on which every line of sight has this property.
static int LongestStretch(const Piece& piece, float side, bool (*hasProperty)(const LineOfSight&)) {
  constexpr float height = .8f;  // m
  int longest = 0, current = 0;
  for (float z = 2; z < piece.length - 2; ++z) {
    const Vector3 eye = piece.PositionAt(z, 0, height);
    const LineOfSight sight{eye, Normalized(piece.PositionAt(z, side, height) - eye)};
    current = hasProperty(sight) ? current + 1 : 0;
    longest = std::max(longest, current);
  }
  return longest;
}

// Expects that no piece has a stretch of this length, in m, on which every line of sight has the property.
static void ExpectOnlyShortStretches(int length, bool (*hasProperty)(const LineOfSight&)) {
  for (const Area area : All<Area>())
    for (const Shape shape : {Shape::Straight, Shape::BendLeft, Shape::S, Shape::Tunnel, Shape::Sweep}) {
      const Piece piece = MakePiece(area, shape, 1);
      const PieceParts parts(piece);
      for (const float side : {-1.f, 1.f})
        EXPECT_LT(LongestStretch(piece, side, hasProperty), length) << Describe(piece) << ", side " << side;
    }
}

TEST(TrackPieces, VisibleWallsAreSolid) {
  constexpr int longestOverhang = 4;  // m; trees and rocks may reach over the verge
  ExpectOnlyShortStretches(longestOverhang, CanDriveThrough);
}

TEST(TrackPieces, SolidWallsAreVisible) {
  constexpr int widestGap = 8;  // m; between houses, the wall is invisible
  ExpectOnlyShortStretches(widestGap, IsWallInvisible);
}

TEST(TrackPieces, CarsCannotFlyIntoTheHousesOfACity) {
  constexpr float height = 12, signDepth = 2;  // m; signs reach out from the houses
  const Piece piece = MakePiece(Area::Downtown, Shape::Straight, 1);
  AddCollider(*piece.walls, Solid);
  AddCollider(*piece.scenery, Scenery);
  int houses = 0;
  for (float z = 10; z < piece.exit.z; z += 10)
    for (const float side : {-1.f, 1.f}) {
      const Vector3 car = piece.PositionAt(z, 0, height), direction = Normalized(piece.PositionAt(z, side, height) - car);
      const RaycastHit house = Physics::Raycast(car, direction, reach, MaskOf(Scenery));
      if (!house) continue;
      EXPECT_TRUE(Physics::Raycast(car, direction, house.distance + signDepth, MaskOf(Solid))) << z << ' ' << side;
      ++houses;
    }
  EXPECT_GT(houses, 10);
}

TEST(TrackPieces, CarsCannotFlyOverTheWalls) {
  for (const Area area : All<Area>()) {
    if (StyleOf(area).closed) continue;
    const Piece piece = MakePiece(area, Shape::Jump, 1);
    const Ref<SceneObject> walls = AddCollider(*piece.walls), aboveWalls = AddCollider(*piece.aboveWalls);
    const float seam = AreaStyle{}.wallHeight;  // m; height at which `walls` ends and `aboveWalls` begins, in most areas
    for (const float height : {1.f, seam - .1f, seam + .1f, 13.f})
      for (const Vector3& direction : {-Vector3Right, Vector3Right})
        EXPECT_TRUE(Physics::Raycast(piece.PositionAt(150, 0, height), direction, 25)) << CodeOf(area) << ' ' << height;
    walls->Destroy();
    aboveWalls->Destroy();
  }
}

// Cars slide along the wall, and would drive through anything drawn in front of it.
TEST(TrackPieces, BoardsAndPaintedPanelsStandBehindTheWall) {
  constexpr float eyeHeight = 1.5f;  // m above the road
  constexpr float aboveCars = 2.5f;  // m above the eye; cars pass below boards at this height
  const auto isBoardOrPanel = [](const Vertex& vertex, Shape shape) {
    if (vertex.surface == float(Surface::Bank)) return true;
    return vertex.surface == float(Surface::Chevron) && shape != Shape::Fork;  // a fork's island has some, too
  };
  for (const Area area : All<Area>())
    for (const Shape shape : {Shape::BendLeft, Shape::BendRight, Shape::S, Shape::Fork})
      for (uint32_t variant = 1; variant <= usualVariants; ++variant) {
        const Piece piece = MakePiece(area, shape, variant);
        const Ref<SceneObject> walls = AddCollider(*piece.walls);
        const auto isInFrontOfTheWall = [&](const Vertex& vertex) {
          if (!isBoardOrPanel(vertex, shape)) return false;
          const Vector3 eye = piece.PositionAt(vertex.position.z, 0, eyeHeight);
          return vertex.position.y < eye.y + aboveCars && !Physics::Linecast(eye, vertex.position);
        };
        EXPECT_EQ(std::ranges::count_if(piece.scenery->vertices, isInFrontOfTheWall), 0) << Describe(piece) << ' ' << variant;
        walls->Destroy();
      }
}

// ---- tunnels

TEST(TrackPieces, NoSkyIsSeenThroughTheRimOfATunnel) {
  constexpr float eyeHeight = 2.5f;  // m
  constexpr float mouth = 60;        // z, see Course::LayOutTransition
  constexpr float middleHeight = 2;  // m; of the arch, see Portal::center in TransitionProps.cpp
  constexpr float farAway = 1000;    // m
  const Piece piece = MakeTransition(Area::Industry, Area::Quarry);
  for (Mesh* visible : {piece.road.get(), piece.land.get(), piece.scenery.get()}) AddCollider(*visible);
  const Vector3 eye = piece.PositionAt(mouth - 15, 0, eyeHeight);
  for (const SectionPoint& point : StyleOf(Area::Tunnel).right)
    for (const float side : {-1.f, 1.f})
      for (const float scale : {.96f, .98f, 1.02f, 1.04f}) {  // a little inside and outside of the rim
        const float height = middleHeight + (point.h - middleHeight) * scale;
        const Vector3 direction = Normalized(piece.PositionAt(mouth, side * point.d * scale, height) - eye);
        EXPECT_TRUE(Physics::Raycast(eye, direction, farAway)) << point.d << ' ' << point.h << ' ' << side << ' ' << scale;
      }
}
