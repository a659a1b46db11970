// Tests of single track pieces, and of the seams between them. See also FlightsTest, TrackWallsTest and TrackSceneryTest.
#include <algorithm>
#include <cmath>
#include <stdexcept>
#include "content/tracks/PieceParts.h"
#include "tests/World.h"
#include "tests/content/MeshChecks.h"
#include "tests/content/OffscreenDisplay.h"
#include "tests/content/TrackPieces.h"
using namespace content;

constexpr uint32_t anyVariant = 7;  // any number gives a valid piece; roads only use the first three or six

// ---- shape

// Returns the road's profile at an end of a piece, as points from left to right. end: the origin or the piece's exit
static std::vector<Vector2> ProfileAt(Vector3 end, const Piece& piece) {
  constexpr float halfWidth = 9;  // m, of the road with its kerbs
  constexpr float tolerance = .01f;
  std::vector<Vector2> points;
  for (const Vertex& vertex : piece.road->vertices) {
    const Vector3 fromEnd = vertex.position - end;
    if (std::abs(fromEnd.z) < tolerance && std::abs(fromEnd.x) < halfWidth) points.push_back(Vector2(fromEnd));
  }
  std::ranges::sort(points, {}, &Vector2::x);
  return points;
}

TEST(TrackPieces, PiecesOfAnAreaFitTogetherWhateverTheirShape) {
  constexpr float tolerance = .02f;  // m
  for (const Area area : All<Area>()) {
    const std::vector<Vector2> expected = ProfileAt(Vector3Zero, MakePiece(area, Shape::Straight, 1));
    ASSERT_GT(expected.size(), 5u);  // makes sure that ProfileAt has found the whole cross-section
    for (const Shape shape : All<Shape>()) {
      const Piece piece = MakePiece(area, shape, anyVariant);
      SCOPED_TRACE(Describe(piece));
      for (const Vector3& end : {Vector3Zero, piece.exit}) {
        const std::vector<Vector2> points = ProfileAt(end, piece);
        ASSERT_FALSE(points.empty());
        EXPECT_NEAR(points.front().x, expected.front().x, tolerance) << "at z = " << end.z;
        EXPECT_NEAR(points.back().x, expected.back().x, tolerance) << "at z = " << end.z;
        EXPECT_NEAR(points.front().y, expected.front().y, tolerance) << "at z = " << end.z;
      }
    }
  }
}

TEST(TrackPieces, PiecesHaveValidMeshes) {
  for (const Area area : All<Area>())
    for (const Shape shape : All<Shape>()) {
      const Piece piece = MakePiece(area, shape, anyVariant);
      for (const Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()})
        EXPECT_TRUE(IsValidMesh(*mesh)) << Describe(piece);
    }
}

TEST(TrackPieces, TheSameVariantGivesTheSamePiece) {
  const Piece piece = MakePiece(Area::River, Shape::S, 3), again = MakePiece(Area::River, Shape::S, 3);
  const Piece other = MakePiece(Area::River, Shape::S, 4);
  EXPECT_TRUE(AreSame(*piece.road, *again.road));
  EXPECT_TRUE(AreSame(*piece.scenery, *again.scenery));
  EXPECT_FALSE(AreSame(*piece.road, *other.road));
}

TEST(TrackPieces, RejectsNamesOfUnknownVariants) {
  EXPECT_EQ(ReadPieceName("trackPiece_LA_RVR_bendLeft_B").variant, 2u);
  for (const char* variant : {"b", "1", "@", "Z"})
    EXPECT_THROW(ReadPieceName(std::string("trackPiece_LA_RVR_bendLeft_") + variant), std::invalid_argument) << variant;
}

TEST(TrackPieces, BendsLeanInwards) {
  for (const Area area : All<Area>()) {
    const Piece bend = MakePiece(area, Shape::S, 1);
    float inwards = 0;  // the sum is positive if the road mostly turns and leans to the same side
    for (float z = 20; z < bend.exit.z - 20; z += 4) {
      const float turnToTheRight = bend.Yaw(z + 4) - bend.Yaw(z - 4);
      const float leanToTheRight = bend.PositionAt(z, -6).y - bend.PositionAt(z, 6).y;
      inwards += turnToTheRight * leanToTheRight;
    }
    constexpr float clearlyInwards = .1f;  // a flat road has 0
    EXPECT_GT(inwards, clearlyInwards) << CodeOf(area);
  }
}

// ---- light

// Returns the lamp light on the ground, a wall or the ceiling. place: relative to an end of the piece
static Vector3 LightAt(const Piece& piece, Vector3 end, Vector3 place) {
  const Vector3 aboveRoad(0, 3, 0);    // walls and ceiling face this point
  constexpr float visibleMaximum = 2;  // brighter places look the same
  const bool isOnGround = place.y == 0;
  const Vector3 normal = isOnGround ? Vector3Up : Normalized(aboveRoad - place);
  return glm::min(LampLight(piece.lamps, end + place, normal), visibleMaximum);
}

// Returns the largest difference in lamp light between one end of a piece and the beginning of another piece.
static float LightDifference(const Piece& piece, Vector3 end, const Piece& next) {
  const Vector3 places[] = {
      {-8, 0, 0}, {8, 0, 0},    // on the ground
      {-13, 4, 0}, {13, 4, 0},  // on the walls
      {0, 6, 0},                // on the ceiling
  };
  float largest = 0;
  for (const Vector3& place : places)
    largest = std::max(largest, Distance(LightAt(piece, end, place), LightAt(next, Vector3Zero, place)));
  return largest;
}

constexpr float maxLightDifference = .3f;

TEST(TrackPieces, LampLightIsContinuousBetweenPieces) {
  for (const Area area : All<Area>()) {
    const Piece next = MakePiece(area, Shape::Straight, 1);
    for (const Shape shape : All<Shape>()) {
      const Piece piece = MakePiece(area, shape, anyVariant);
      for (const Vector3& end : {Vector3Zero, piece.exit})
        EXPECT_LT(LightDifference(piece, end, next), maxLightDifference) << Describe(piece);
    }
  }
}

TEST(TrackPieces, LampLightIsContinuousAtTransitions) {
  for (const Area area : All<Area>()) {
    const Piece neighbor = MakePiece(area, Shape::Straight, 1);
    const Piece from = MakeTransition(area, Area::Docks), to = MakeTransition(Area::Docks, area);
    EXPECT_LT(LightDifference(from, Vector3Zero, neighbor), maxLightDifference) << "from " << CodeOf(area);
    EXPECT_LT(LightDifference(to, to.exit, neighbor), maxLightDifference) << "to " << CodeOf(area);
  }
}

// ---- distant meshes. Pieces only have them if a display is open.

TEST(TrackPieces, DistantMeshesAreCoarser) {
  const OffscreenDisplay display;
  const Piece piece = MakePiece(Area::Mountain, Shape::S, 3);
  for (const Mesh* mesh : {piece.road.get(), piece.land.get()}) {
    ASSERT_TRUE(mesh->nextLod);
    for (; mesh->nextLod; mesh = mesh->nextLod.get()) {
      EXPECT_LT(mesh->nextLod->triangles.size(), mesh->triangles.size() * .7f);
      EXPECT_GT(mesh->nextLod->gridSize, mesh->gridSize);
    }
  }
}

TEST(TrackPieces, DistantMeshesHaveNoGapsBetweenPieces) {
  const OffscreenDisplay display;
  const Piece piece = MakePiece(Area::Mountain, Shape::S, 3);
  for (const Mesh* mesh : {piece.road.get(), piece.land.get()})
    for (; mesh->nextLod; mesh = mesh->nextLod.get())
      for (const Vertex& vertex : mesh->vertices) {
        const bool isAtEnd = vertex.position.z == 0 || vertex.position.z == piece.exit.z;
        if (!isAtEnd) continue;
        EXPECT_TRUE(std::ranges::count(mesh->nextLod->vertices, vertex.position, &Vertex::position)) << "a gap at an end";
      }
}
