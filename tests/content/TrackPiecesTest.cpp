#include <algorithm>
#include <cmath>
#include <stdexcept>
#include "content/tracks/PieceParts.h"
#include "engine/render/Display.h"
#include "tests/World.h"
#include "tests/content/MeshChecks.h"
#include "tests/content/TrackPieces.h"
using namespace content;

constexpr uint32_t anyVariant = 7;  // every number gives a piece, also above those that roads use

// Returns the road's profile at an end of a piece, as points from left to right. end: the origin or the piece's exit
static std::vector<Vector2> ProfileAt(Vector3 end, const Piece& piece) {
  constexpr float halfWidth = 9, tolerance = .01f;  // m; halfWidth: of the road with its kerbs
  std::vector<Vector2> points;
  for (const Vertex& vertex : piece.road->vertices) {
    const Vector3 fromEnd = vertex.position - end;
    if (std::abs(fromEnd.z) < tolerance && std::abs(fromEnd.x) < halfWidth) points.push_back(Vector2(fromEnd));
  }
  std::ranges::sort(points, {}, &Vector2::x);
  return points;
}

TEST(TrackMaker, PiecesOfAnAreaFitTogetherWhateverTheirShape) {
  constexpr float tolerance = .02f;  // m
  for (const Area area : AllAreas()) {
    const std::vector<Vector2> expected = ProfileAt(Vector3Zero, MakePiece(area, Shape::Straight, 1));
    ASSERT_GT(expected.size(), 5u);
    for (const Shape shape : AllShapes()) {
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

TEST(TrackMaker, PiecesHaveValidMeshes) {
  for (const Area area : AllAreas())
    for (const Shape shape : AllShapes()) {
      const Piece piece = MakePiece(area, shape, anyVariant);
      for (const Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()})
        EXPECT_TRUE(IsValidMesh(*mesh)) << Describe(piece);
    }
}

TEST(TrackMaker, TheSameVariantGivesTheSamePiece) {
  const Piece piece = MakePiece(Area::River, Shape::S, 3), again = MakePiece(Area::River, Shape::S, 3);
  const Piece other = MakePiece(Area::River, Shape::S, 4);
  EXPECT_TRUE(AreSame(*piece.road, *again.road));
  EXPECT_TRUE(AreSame(*piece.scenery, *again.scenery));
  EXPECT_FALSE(AreSame(*piece.road, *other.road));
}

TEST(TrackMaker, RejectsNamesOfUnknownVariants) {
  EXPECT_EQ(ReadPieceName("trackPiece_LA_RVR_bendLeft_B").variant, 2u);
  for (const char* variant : {"b", "1", "@", "Z"})
    EXPECT_THROW(ReadPieceName(std::string("trackPiece_LA_RVR_bendLeft_") + variant), std::invalid_argument) << variant;
}

TEST(TrackMaker, BendsLeanInwards) {
  for (const Area area : AllAreas()) {
    const Piece bend = MakePiece(area, Shape::S, 1);
    float inwards = 0;
    for (float z = 20; z < bend.exit.z - 20; z += 4) {
      const float turnToTheRight = bend.Yaw(z + 4) - bend.Yaw(z - 4);
      const float leanToTheRight = bend.PositionAt(z, -6).y - bend.PositionAt(z, 6).y;
      inwards += turnToTheRight * leanToTheRight;
    }
    EXPECT_GT(inwards, .1f) << CodeOf(area);
  }
}

// ---- light

// Returns the largest difference in lamp light between an end of a piece and the beginning of the next one.
static float LightDifference(const Piece& piece, Vector3 end, const Piece& next) {
  const Vector3 roadMiddle(0, 3, 0);
  // Places on the ground, on walls and a ceiling
  const Vector3 places[] = {{-8, 0, 0}, {8, 0, 0}, {-13, 4, 0}, {13, 4, 0}, {0, 6, 0}};
  float largest = 0;
  for (const Vector3& place : places) {
    const Vector3 normal = place.y > 0 ? Normalized(roadMiddle - place) : Vector3Up;
    const auto lightOf = [&](const Piece& source, Vector3 position) {
      return glm::min(LampLight(source.lamps, position, normal), 2.f);  // brighter places look the same
    };
    largest = std::max(largest, Distance(lightOf(piece, end + place), lightOf(next, place)));
  }
  return largest;
}

constexpr float maxLightDifference = .3f;

TEST(TrackMaker, LampLightIsContinuousBetweenPieces) {
  for (const Area area : AllAreas()) {
    const Piece next = MakePiece(area, Shape::Straight, 1);
    for (const Shape shape : AllShapes()) {
      const Piece piece = MakePiece(area, shape, anyVariant);
      for (const Vector3& end : {Vector3Zero, piece.exit})
        EXPECT_LT(LightDifference(piece, end, next), maxLightDifference) << Describe(piece);
    }
  }
}

TEST(TrackMaker, LampLightIsContinuousAtTransitions) {
  for (const Area area : AllAreas()) {
    const Piece neighbour = MakePiece(area, Shape::Straight, 1);
    const Piece from = MakeTransition(area, Area::Docks, 1), to = MakeTransition(Area::Docks, area, 1);
    EXPECT_LT(LightDifference(from, Vector3Zero, neighbour), maxLightDifference) << "from " << CodeOf(area);
    EXPECT_LT(LightDifference(to, to.exit, neighbour), maxLightDifference) << "to " << CodeOf(area);
  }
}

// ---- distant meshes

TEST(TrackMaker, DistantMeshesAreCoarserWithoutGapsBetweenPieces) {
  Display::Open(Display::Kind::OffScreen);  // pieces only have levels of detail if they are drawn
  const Piece piece = MakePiece(Area::Mountain, Shape::S, 3);
  for (const Mesh* mesh : {piece.road.get(), piece.land.get()}) {
    ASSERT_TRUE(mesh->nextLod);
    for (; mesh->nextLod; mesh = mesh->nextLod.get()) {
      const Mesh& coarser = *mesh->nextLod;
      EXPECT_LT(coarser.triangles.size(), mesh->triangles.size() * .7f);
      EXPECT_GT(coarser.gridSize, mesh->gridSize);
      for (const Vertex& vertex : mesh->vertices) {
        const bool isAtEnd = vertex.position.z == 0 || vertex.position.z == piece.exit.z;
        if (!isAtEnd) continue;
        EXPECT_TRUE(std::ranges::count(coarser.vertices, vertex.position, &Vertex::position)) << "a gap at an end";
      }
    }
  }
  Display::Close();
}
