// Tests of the walls that stop cars: they have to be where players see something solid.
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

// Makes the parts of a piece solid as long as this object exists, each in its layer.
class PieceParts {
 public:
  explicit PieceParts(const Piece& piece)
      : walls(*piece.walls, Solid),
        road(*piece.road, Solid),
        scenery(*piece.scenery, Scenery),
        visibleRoad(*piece.road, Ground),
        visibleLand(*piece.land, Ground) {
    for (const SolidBox& box : piece.boxes) AddBox(box);
  }
  PieceParts(const PieceParts&) = delete;
  ~PieceParts() {
    for (const Ref<SceneObject>& box : boxes) box->Destroy();
  }

 private:
  void AddBox(const SolidBox& box) {
    const Ref<SceneObject> part = boxes.emplace_back(SceneObject::Create("box"));
    part->layer = Solid;
    part->Add<engine::BoxCollider>()->SetSize(box.size);
    part->Transform()->SetLocalPosition(box.center);
    part->Transform()->SetLocalEulerAngles({0, box.yaw * Rad2Deg, 0});
  }
  const SolidMesh walls, road, scenery, visibleRoad, visibleLand;
  std::vector<Ref<SceneObject>> boxes;
};

// A line of sight from above the middle of the road to one side.
struct LineOfSight {
  Vector3 eye;
  Vector3 direction;

  RaycastHit FindNearest(Layer layer) const {
    constexpr float reach = 40;  // m
    return Physics::Raycast(eye, direction, reach, MaskOf(layer));
  }
};

constexpr float bothSides[] = {-1, 1};  // left, right

// z: place along the piece; height: m above the road
LineOfSight LookAside(const Piece& piece, float z, float side, float height) {
  const Vector3 eye = piece.PositionAt(z, 0, height);
  return {.eye = eye, .direction = Normalized(piece.PositionAt(z, side, height) - eye)};
}

}  // namespace

// ---- walls and visible things, at the height of a car

// Returns whether a car would drive into something visible before a wall stops it.
static bool CanDriveThrough(const LineOfSight& sight) {
  constexpr float tolerance = 2;  // m
  const RaycastHit thing = sight.FindNearest(Scenery);
  const RaycastHit wall = sight.FindNearest(Solid);
  return thing && (!wall || wall.distance > thing.distance + tolerance);
}

// Returns whether a wall would stop a car where players see no reason for it.
static bool IsWallInvisible(const LineOfSight& sight) {
  const RaycastHit wall = sight.FindNearest(Solid);
  if (!wall) return false;
  // Returns the nearest visible surface on a line of sight that ends `beyondWall` metres behind the wall. height: m above the eye
  const auto look = [&](float height, float beyondWall) {
    const Vector3 eye = sight.eye + Vector3Up * height;
    return Physics::Raycast(eye, sight.direction, wall.distance + beyondWall, MaskOf(Scenery) | MaskOf(Ground));
  };
  const bool isHighThingVisible = bool(look(/*height=*/.7f, /*beyondWall=*/5));
  if (isHighThingVisible) return false;
  // A low heap of sand looks as if cars could drive over it; only steep things look solid.
  constexpr float maxNormalY = .7f;  // of steep faces
  return std::ranges::none_of(std::array{0.f, -.3f, -.6f}, [&](float height) {
    const RaycastHit hit = look(height, /*beyondWall=*/2.5f);
    return hit && hit.normal.y < maxNormalY;
  });
}

// Returns the length in m of the longest stretch along one side of a piece on which every line of sight has this property.
static int LongestStretch(const Piece& piece, float side, bool (*hasProperty)(const LineOfSight&)) {
  constexpr float carHeight = .8f;  // m
  constexpr float margin = 2;       // m at the ends of the piece, which aren't tested
  int longest = 0, current = 0;
  for (float z = margin; z < piece.length - margin; ++z) {
    current = hasProperty(LookAside(piece, z, side, carHeight)) ? current + 1 : 0;
    longest = std::max(longest, current);
  }
  return longest;
}

// Expects that no piece has a stretch of this length in m, or a longer one, on which every line of sight has the property.
static void ExpectOnlyShortStretches(int length, bool (*hasProperty)(const LineOfSight&)) {
  for (const Area area : All<Area>())
    for (const Shape shape : {Shape::Straight, Shape::BendLeft, Shape::S, Shape::Tunnel, Shape::Sweep}) {
      const Piece piece = MakePiece(area, shape, 1);
      const PieceParts parts(piece);
      for (const float side : bothSides)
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

// ---- walls for cars that fly

TEST(TrackPieces, CarsCannotFlyIntoTheHousesOfACity) {
  constexpr float flightHeight = 12, signDepth = 2;  // m; signs reach out from the houses
  const Piece piece = MakePiece(Area::Downtown, Shape::Straight, 1);
  const SolidMesh walls(*piece.walls, Solid), scenery(*piece.scenery, Scenery);
  int houses = 0;
  for (float z = 10; z < piece.exit.z; z += 10)
    for (const float side : bothSides) {
      const LineOfSight sight = LookAside(piece, z, side, flightHeight);
      const RaycastHit house = sight.FindNearest(Scenery);
      if (!house) continue;
      const float maxWallDistance = house.distance + signDepth;
      EXPECT_TRUE(Physics::Raycast(sight.eye, sight.direction, maxWallDistance, MaskOf(Solid))) << z << ' ' << side;
      ++houses;
    }
  EXPECT_GT(houses, 10);
}

TEST(TrackPieces, CarsCannotFlyOverTheWalls) {
  constexpr float z = 150;                    // in the air after the ramp
  constexpr float farthestWall = 25;          // m from the road's middle
  const float seam = AreaStyle{}.wallHeight;  // m; height at which `walls` ends and `aboveWalls` begins, in most areas
  for (const Area area : All<Area>()) {
    if (StyleOf(area).closed) continue;
    const Piece piece = MakePiece(area, Shape::Jump, 1);
    const SolidMesh walls(*piece.walls), aboveWalls(*piece.aboveWalls);
    for (const float height : {1.f, seam - .1f, seam + .1f, 13.f})
      for (const Vector3& direction : {-Vector3Right, Vector3Right})
        EXPECT_TRUE(Physics::Raycast(piece.PositionAt(z, 0, height), direction, farthestWall)) << CodeOf(area) << ' ' << height;
  }
}

// ---- boards and panels on the walls

// Returns whether a vertex belongs to the painted panels by the river, or to the boards with arrows in a bend.
static bool IsBoardOrPanel(const Vertex& vertex, Shape shape) {
  if (vertex.surface == float(Surface::Bank)) return true;
  return vertex.surface == float(Surface::Chevron) && shape != Shape::Fork;  // a fork's island has some, too
}

// Returns whether a car could touch the vertex before the walls stop it.
static bool IsInFrontOfWalls(const Vertex& vertex, const Piece& piece) {
  constexpr float eyeHeight = 1.5f;  // m above the road
  constexpr float aboveCars = 2.5f;  // m above the eye; cars pass below things at this height
  const Vector3 eye = piece.PositionAt(vertex.position.z, 0, eyeHeight);
  return vertex.position.y < eye.y + aboveCars && !Physics::Linecast(eye, vertex.position);
}

// Cars slide along the wall, and would drive through anything drawn in front of it.
TEST(TrackPieces, BoardsAndPaintedPanelsStandBehindTheWall) {
  for (const Area area : All<Area>())
    for (const Shape shape : {Shape::BendLeft, Shape::BendRight, Shape::S, Shape::Fork})
      for (uint32_t variant = 1; variant <= usualVariants; ++variant) {
        const Piece piece = MakePiece(area, shape, variant);
        const SolidMesh walls(*piece.walls);
        const auto isMisplaced = [&](const Vertex& vertex) {
          return IsBoardOrPanel(vertex, shape) && IsInFrontOfWalls(vertex, piece);
        };
        EXPECT_EQ(std::ranges::count_if(piece.scenery->vertices, isMisplaced), 0) << Describe(piece) << ' ' << variant;
      }
}
