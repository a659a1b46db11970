// Cars that fly off ramps, crests and dips.
#include <algorithm>
#include <cmath>
#include "tests/World.h"
#include "tests/content/TrackPieces.h"
using namespace content;

constexpr float gravity = -Physics::Gravity.y;  // m/s²

// Simulates a car that drives through a dip at a speed in m/s. Returns how far along the piece, in m, the car lands for the last
// time. This may be in the next piece, which is taken to be level.
static float LandingBehindDip(const Piece& piece, float speed) {
  constexpr float step = .5f;                                      // m
  const float seconds = step / speed;                              // duration of a step
  constexpr float lengthOfNextPiece = 200, minFlightHeight = .1f;  // m
  const auto roadHeight = [&](float z) { return z < 0 ? 0 : piece.PositionAt(std::min(z, piece.length), 0).y; };
  float height = 0, climb = 0;  // the car's height in m, and how fast it rises in m/s
  float landing = 0;
  for (float z = step; z < piece.length + lengthOfNextPiece; z += step) {
    climb -= gravity * seconds;
    height += climb * seconds;
    const float road = roadHeight(z);
    if (height > road + minFlightHeight) landing = z;
    if (height > road) continue;
    // While the car touches the road, it follows the slope.
    climb = (road - roadHeight(z - step)) / seconds;
    height = road;
  }
  return landing;
}

// Cars that fly out of a dip would come down in the wall of the next bend.
TEST(TrackPieces, FastCarsDontFlyOutOfADip) {
  constexpr float speed = 100;        // m/s; cars reach 82 to 120
  constexpr float maxOvershoot = 12;  // m by which cars may land in the next piece
  for (const Area area : All<Area>()) {
    const Piece piece = MakePiece(area, Shape::Dip, 1);
    EXPECT_LT(LandingBehindDip(piece, speed), piece.length + maxOvershoot) << CodeOf(area);
  }
}

// Returns the height in m to which a ramp rises shortly before its edge. left, right: m to the right of the road's middle, between
// which the ramp is measured
static float RampHeightBetween(const Piece& piece, float left, float right) {
  constexpr float edge = jumpRampEnd;  // z
  constexpr float before = 8;          // m
  float highest = -Infinity;
  for (const Vertex& vertex : piece.road->vertices) {
    const float aside = vertex.position.x - piece.PositionAt(vertex.position.z, 0).x;
    if (std::abs(vertex.position.z - edge) < before && aside >= left && aside <= right)
      highest = std::max(highest, vertex.position.y);
  }
  const float roadBehindRamp = piece.PositionAt(edge + 2 * before, 0).y;
  return highest - roadBehindRamp;
}

TEST(TrackPieces, WideRampsReachToTheEdgeOfTheRoad) {
  constexpr float roadEdge = 8.1f, minHeight = 1.8f;  // m
  for (const Area area : All<Area>()) {
    const Piece piece = MakePiece(area, Shape::Jump, 1);
    EXPECT_GT(RampHeightBetween(piece, roadEdge - 1.1f, roadEdge), minHeight) << CodeOf(area);
  }
}

TEST(TrackPieces, NarrowRampsLeaveRoomBesideThem) {
  constexpr uint32_t leftRamp = usualVariants + 1 + uint32_t(NarrowRamp::Left);  // narrow ramps follow the wide ones
  constexpr float minHeight = 2.4f, maxHeightBeside = 1;                         // m
  for (const Area area : All<Area>()) {
    SCOPED_TRACE(CodeOf(area));
    const Piece piece = MakePiece(area, Shape::Jump, leftRamp);
    const float center = piece.rampProfile.center;
    EXPECT_LT(center, 0);
    EXPECT_GT(RampHeightBetween(piece, center - 2, center + 2), minHeight);
    EXPECT_LT(RampHeightBetween(piece, -1, 7), maxHeightBeside) << "in the way of a car that doesn't steer";
    EXPECT_LT(RampHeightBetween(piece, -9, -7), maxHeightBeside) << "in the way of a car that drives along the wall";
  }
}

// A sign or a bridge in the flight path would hide the car from the camera behind it.
TEST(TrackPieces, NothingBlocksTheFlightFromARamp) {
  for (const Area area : All<Area>())
    for (uint32_t variant = 1; variant <= uint32_t(VariantsOf(Shape::Jump)); ++variant) {
      const Piece piece = MakePiece(area, Shape::Jump, variant);
      const Ref<SceneObject> scenery = AddCollider(*piece.scenery);
      const bool isOpen = piece.roof->triangles.empty();
      // Below a roof, only flights close to the road are allowed.
      for (const float height : isOpen ? std::vector{4.f, 7.f, 12.f} : std::vector{4.f})
        for (const float aside : {-5.f, 0.f, 5.f}) {
          const Vector3 from = piece.PositionAt(jumpRampEnd + 4, aside, height);
          const Vector3 to = piece.PositionAt(piece.exit.z - 1, aside, height);
          EXPECT_FALSE(Physics::Linecast(from, to)) << CodeOf(area) << variant << ' ' << height << ' ' << aside;
        }
      scenery->Destroy();
    }
}

// Where cars fly, the roof of a bunker is higher, with all its beams and pipes. Otherwise they would hide the cars.
TEST(TrackPieces, NothingBlocksAHighFlightInABunker) {
  constexpr float height = 7.2f;         // m
  constexpr float from = 130, to = 185;  // z, where fast cars fly highest
  for (uint32_t variant = 1; variant <= uint32_t(VariantsOf(Shape::Jump)); ++variant) {
    const Piece piece = MakePiece(Area::Bunker, Shape::Jump, variant);
    const Ref<SceneObject> scenery = AddCollider(*piece.scenery);
    EXPECT_FALSE(Physics::Linecast(piece.PositionAt(from, 0, height), piece.PositionAt(to, 0, height))) << variant;
    scenery->Destroy();
  }
}

TEST(TrackPieces, NothingBlocksTheFlightFromACrest) {
  constexpr float crest = 110;  // z of the highest point
  constexpr float step = 10;    // m
  for (const Area area : All<Area>())
    for (uint32_t variant = 1; variant <= usualVariants; ++variant) {
      const Piece piece = MakePiece(area, Shape::Crest, variant);
      if (!piece.roof->triangles.empty()) continue;
      const Ref<SceneObject> scenery = AddCollider(*piece.scenery);
      for (const float height : {7.f, 12.f})
        for (const float aside : {-5.f, 0.f, 5.f})
          for (float z = crest; z + step < piece.length; z += step)
            EXPECT_FALSE(Physics::Linecast(piece.PositionAt(z, aside, height), piece.PositionAt(z + step, aside, height)))
                << CodeOf(area) << variant << ' ' << height << ' ' << z;
      scenery->Destroy();
    }
}

TEST(TrackPieces, FastCarsFlyBelowTheRoofBehindARamp) {
  constexpr float edge = jumpRampEnd - 4;  // z, still on the ramp
  constexpr float speed = 120;             // m/s
  constexpr float clearance = 1;           // m of free height for objects that hang from the roof
  for (const Area area : {Area::Tunnel, Area::Bunker, Area::Cave}) {
    const Piece piece = MakePiece(area, Shape::Jump, 1);
    const Ref<SceneObject> roof = AddCollider(*piece.roof);
    const float edgeHeight = piece.PositionAt(edge, 0).y;
    const float climb = (edgeHeight - piece.PositionAt(edge - 4, 0).y) / 4 * speed;  // m/s
    for (float z = edge + 1; z < piece.length; z += 4) {  // + 1, so that the rays don't hit the edges between two faces
      const float time = (z - edge) / speed;
      const float height = edgeHeight + climb * time - gravity / 2 * time * time;
      const Vector3 road = piece.PositionAt(z, 1), car(road.x, height, road.z);
      EXPECT_FALSE(Physics::Linecast(car, car + Vector3Up * clearance)) << CodeOf(area) << ' ' << z;
      EXPECT_TRUE(Physics::Linecast(car, car + Vector3Up * 20.f)) << CodeOf(area) << ' ' << z << ": there is no roof";
    }
    roof->Destroy();
  }
}
