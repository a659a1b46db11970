// Cars that fly off ramps, crests and dips. Places are given as in Piece::PositionAt, in m: z along the piece, d to the right of
// the road's middle, h above the road.
#include <algorithm>
#include <cmath>
#include "tests/World.h"
#include "tests/content/TrackPieces.h"
using namespace content;

constexpr float gravity = -Physics::Gravity.y;  // m/s²

// ---- dips

// Simulates a car that drives through a dip at this speed, in m/s. Returns the last z at which it is in the air. This can be in the
// next piece, which is taken to be level.
static float LastAirborneZ(const Piece& dip, float speed) {
  constexpr float step = .5f, lengthOfNextPiece = 200, minFlightHeight = .1f;  // m
  const float stepDuration = step / speed;                                     // s
  const auto roadHeight = [&](float z) { return z < 0 ? 0 : dip.PositionAt(std::min(z, dip.length), 0).y; };
  float height = 0;     // m
  float climbRate = 0;  // m/s
  float lastAirborneZ = 0;
  for (float z = step; z < dip.length + lengthOfNextPiece; z += step) {
    climbRate -= gravity * stepDuration;
    height += climbRate * stepDuration;
    const float road = roadHeight(z);
    if (height > road + minFlightHeight) lastAirborneZ = z;
    if (height > road) continue;
    // While the car touches the road, it follows the slope.
    climbRate = (road - roadHeight(z - step)) / stepDuration;
    height = road;
  }
  return lastAirborneZ;
}

// Cars that fly out of a dip would come down in the wall of the next bend.
TEST(TrackPieces, FastCarsDontFlyOutOfADip) {
  constexpr float speed = 100;        // m/s; cars reach 82 to 120
  constexpr float maxOvershoot = 12;  // m by which cars may fly into the next piece
  for (const Area area : All<Area>()) {
    const Piece piece = MakePiece(area, Shape::Dip, 1);
    EXPECT_LT(LastAirborneZ(piece, speed), piece.length + maxOvershoot) << CodeOf(area);
  }
}

// ---- the shape of ramps

// Returns the height to which a ramp rises shortly before its edge. left, right: the d between which the ramp is measured
static float RampHeightBetween(const Piece& piece, float left, float right) {
  constexpr float nearEdge = 8;  // m
  float highest = -Infinity;
  for (const Vertex& vertex : piece.road->vertices) {
    const float d = vertex.position.x - piece.PositionAt(vertex.position.z, 0).x;
    const bool isNearEdge = std::abs(vertex.position.z - jumpRampEnd) < nearEdge;
    if (isNearEdge && d >= left && d <= right) highest = std::max(highest, vertex.position.y);
  }
  const float levelRoad = piece.PositionAt(jumpRampEnd + 2 * nearEdge, 0).y;  // after the ramp
  return highest - levelRoad;
}

TEST(TrackPieces, WideRampsReachToTheEdgeOfTheRoad) {
  constexpr float roadEdge = 8.1f, minHeight = 1.8f;  // m
  for (const Area area : All<Area>()) {
    const Piece piece = MakePiece(area, Shape::Jump, 1);
    EXPECT_GT(RampHeightBetween(piece, roadEdge - 1.1f, roadEdge), minHeight) << CodeOf(area);
  }
}

TEST(TrackPieces, NarrowRampsLeaveRoomBesideThem) {
  constexpr uint32_t leftRamp = VariantWith(NarrowRamp::Left);
  constexpr float minHeight = 2.4f, maxHeightBeside = 1;  // m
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

// ---- the space in which cars fly. A sign or a bridge there would hide the car from the camera behind it.

constexpr float flightOffsets[] = {-5, 0, 5};  // d of flights on the left, in the middle and on the right

TEST(TrackPieces, NothingBlocksTheFlightFromARamp) {
  for (const Area area : All<Area>())
    for (uint32_t variant = 1; variant <= uint32_t(VariantsOf(Shape::Jump)); ++variant) {
      const Piece piece = MakePiece(area, Shape::Jump, variant);
      const SolidMesh scenery(*piece.scenery);
      const bool hasRoof = !piece.roof->triangles.empty();
      const std::vector<float> heights = hasRoof ? std::vector{4.f} : std::vector{4.f, 7.f, 12.f};
      for (const float h : heights)
        for (const float d : flightOffsets) {
          const Vector3 takeOff = piece.PositionAt(jumpRampEnd + 4, d, h);
          const Vector3 end = piece.PositionAt(piece.exit.z - 1, d, h);
          EXPECT_FALSE(Physics::Linecast(takeOff, end)) << CodeOf(area) << variant << ' ' << h << ' ' << d;
        }
    }
}

// In a bunker, the roof with its beams and pipes is higher where cars fly, so that they don't hit it.
TEST(TrackPieces, NothingBlocksAHighFlightInABunker) {
  constexpr float h = 7.2f;
  constexpr float from = 130, to = 185;  // z, where fast cars fly highest
  for (uint32_t variant = 1; variant <= uint32_t(VariantsOf(Shape::Jump)); ++variant) {
    const Piece piece = MakePiece(Area::Bunker, Shape::Jump, variant);
    const SolidMesh scenery(*piece.scenery);
    EXPECT_FALSE(Physics::Linecast(piece.PositionAt(from, 0, h), piece.PositionAt(to, 0, h))) << variant;
  }
}

TEST(TrackPieces, NothingBlocksTheFlightFromACrest) {
  constexpr float crest = 110;  // z of the highest point
  constexpr float step = 10;    // m
  for (const Area area : All<Area>())
    for (uint32_t variant = 1; variant <= usualVariants; ++variant) {
      const Piece piece = MakePiece(area, Shape::Crest, variant);
      const bool hasRoof = !piece.roof->triangles.empty();
      if (hasRoof) continue;
      const SolidMesh scenery(*piece.scenery);
      for (const float h : {7.f, 12.f})
        for (const float d : flightOffsets)
          for (float z = crest; z + step < piece.length; z += step)
            EXPECT_FALSE(Physics::Linecast(piece.PositionAt(z, d, h), piece.PositionAt(z + step, d, h)))
                << CodeOf(area) << variant << ' ' << h << ' ' << z;
    }
}

TEST(TrackPieces, FastCarsFlyBelowTheRoofAfterARamp) {
  constexpr float takeOffZ = jumpRampEnd - 4;  // still on the ramp
  constexpr float speed = 120;                 // m/s
  constexpr float clearance = 1;               // m of free height for objects that hang from the roof
  constexpr float maxRoofHeight = 20;          // m above the car
  for (const Area area : {Area::Tunnel, Area::Bunker, Area::Cave}) {
    const Piece piece = MakePiece(area, Shape::Jump, 1);
    const SolidMesh roof(*piece.roof);
    const float takeOffHeight = piece.PositionAt(takeOffZ, 0).y;
    const float slope = (takeOffHeight - piece.PositionAt(takeOffZ - 4, 0).y) / 4;
    const float climbRate = slope * speed;                    // m/s
    for (float z = takeOffZ + 1; z < piece.length; z += 4) {  // + 1, so that the rays don't hit the edges between two faces
      const float time = (z - takeOffZ) / speed;
      const float height = takeOffHeight + climbRate * time - gravity / 2 * time * time;
      const Vector3 road = piece.PositionAt(z, 1);
      const Vector3 car(road.x, height, road.z);
      EXPECT_FALSE(Physics::Linecast(car, car + Vector3Up * clearance)) << CodeOf(area) << ' ' << z;
      EXPECT_TRUE(Physics::Linecast(car, car + Vector3Up * maxRoofHeight)) << CodeOf(area) << ' ' << z << ": there is no roof";
    }
  }
}
