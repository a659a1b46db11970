// Tests of the generated models of cars.
#define GLM_ENABLE_EXPERIMENTAL  // needed for GLM's intersection functions
#include <glm/gtx/intersect.hpp>
#include <optional>
#include "content/cars/CarMeshes.h"
#include "tests/World.h"
#include "tests/content/MeshChecks.h"
#include "tests/content/Triangles.h"
using namespace content;

// ---- all cars

constexpr const char* differentCars[] = {"challenger1970", "yambo", "truckTanker", "never heard of"};
static Car MakeAnyCar(const char* id) { return MakeCar(id, CarClass::Sport, /*tier=*/3); }

TEST(CarMaker, MakesTheSameCarEachTime) {
  for (const char* id : differentCars) {
    const Car car = MakeAnyCar(id), again = MakeAnyCar(id);
    ASSERT_EQ(car.pieces.size(), again.pieces.size());
    for (size_t i = 0; i < car.pieces.size(); ++i) EXPECT_TRUE(AreSame(*car.pieces[i].mesh, *again.pieces[i].mesh)) << id;
  }
}

TEST(CarMaker, CarsStandOnTheirWheels) {
  constexpr float tolerance = .03f;  // m
  for (const char* id : differentCars) {
    const Car car = MakeAnyCar(id);
    EXPECT_GE(car.wheels.size(), 4u) << id;
    const Owned<Mesh> whole = MakeWholeCar(car);
    EXPECT_TRUE(IsValidMesh(*whole)) << id;
    EXPECT_NEAR(whole->bounds.Min().y, 0, tolerance) << id;
  }
}

TEST(CarMaker, ShadowsComeFromASimplerMeshOfTheSameSize) {
  constexpr float tolerance = .3f;  // m
  for (const char* id : differentCars) {
    const Owned<Mesh> whole = MakeWholeCar(MakeAnyCar(id));
    EXPECT_LT(whole->shadow->triangles.size(), whole->triangles.size() / 3) << id;
    EXPECT_LT(Distance(whole->shadow->bounds.Size(), whole->bounds.Size()), tolerance) << id;
  }
}

// ---- what players see. x points to the car's right, y up, z ahead.

// Returns true if the triangle covers the point `place` (z, y) in a side view of the car from the left.
static bool IsVisibleFromLeft(const MeshTriangle& triangle, Vector2 place) {
  const auto toCorner = [&](size_t i) { return Vector2(triangle[i]->position.z, triangle[i]->position.y) - place; };
  const Vector2 a = toCorner(0), b = toCorner(1), c = toCorner(2);
  // The place is on the inner side of all edges. On triangles that face away, the corners run the other way round.
  return CrossProduct(a, b) >= 0 && CrossProduct(b, c) >= 0 && CrossProduct(c, a) >= 0;
}

// Returns whether something other than a door or a window is visible from the car's left at this place (z and y).
static bool IsClosedBehindTheDoor(const Car& car, Vector2 place) {
  for (const CarPiece& piece : car.pieces) {
    if (piece.part == CarPart::DoorL || piece.part == CarPart::DoorR || piece.finish == Finish::Glass) continue;
    for (const MeshTriangle& triangle : TrianglesOf(*piece.mesh))
      if (IsVisibleFromLeft(triangle, place)) return true;
  }
  return false;
}

// A wreck's windows have burst, and its doors hang open. Behind them, its inside has to show, not the road beyond.
TEST(CarMaker, AWreckIsNotSeeThrough) {
  for (const char* id : {"civic", "gtx", "agera", "mini", "suv"}) {
    const Car car = MakeCar(id, CarClass::Sport, /*tier=*/2);
    for (const float z : {-.5f, -.3f, -.1f, .1f})
      for (const float relativeHeight : {.3f, .5f, .7f})
        EXPECT_TRUE(IsClosedBehindTheDoor(car, {z, car.height * relativeHeight})) << id << ' ' << z << ' ' << relativeHeight;
  }
}

// Returns the piece that hides a place from the eye, or null.
static const CarPiece* FindObstacle(const Car& car, Vector3 eye, Vector3 place) {
  constexpr float beforePlace = .99f;  // as a multiple of the ray's length; what lies at the place itself doesn't hide it
  const Vector3 ray = place - eye;
  for (const CarPiece& piece : car.pieces)
    for (const auto& [a, b, c] : TrianglesOf(*piece.mesh)) {
      Vector2 placeInTriangle;
      float distance = 0;  // from the eye to the triangle, as a multiple of the ray's length
      const bool isHit = glm::intersectRayTriangle(eye, ray, a->position, b->position, c->position, placeInTriangle, distance);
      if (isHit && distance > 0 && distance < beforePlace) return &piece;
    }
  return nullptr;
}

// A car without visible tyres seems to hover.
TEST(CarMaker, TyresAreVisibleFromBehind) {
  const Vector3 raceCamera(0, 3.4f, -7.5f);
  constexpr float height = .06f;  // m above the road
  for (const char* id : {"gtx", "charger1970", "crown", "camaro", "mini", "agera", "yambo", "skylineR34", "wrx", "amg", "m4",
           "vipersrt", "supra", "daytona2017"}) {
    const Car car = MakeCar(id, CarClass::Sport, /*tier=*/2);
    const Wheel& wheel = car.wheels.at(Car::RearRight);
    // Horizontal distance in m from the wheel's centre to the rear of its tread, at this height
    const float behindCenter = std::sqrt(height * (2 * wheel.radius - height));
    const Vector3 tread(wheel.center.x, height, wheel.center.z - behindCenter);
    const CarPiece* obstacle = FindObstacle(car, raceCamera, tread);
    EXPECT_FALSE(obstacle) << id << " hides them behind part " << int(obstacle->part);
  }
}

// Returns a triangle's normal at a place seen from behind (x and y), or none if the triangle isn't there.
static std::optional<Vector3> NormalAt(const MeshTriangle& triangle, Vector2 place) {
  const auto& [a, b, c] = triangle;
  const Vector2 origin(a->position);
  const Vector2 toB = Vector2(b->position) - origin;
  const Vector2 toC = Vector2(c->position) - origin;
  // The share of each corner at this place: its barycentric coordinates
  const float area = CrossProduct(toB, toC);
  const float shareOfB = CrossProduct(place - origin, toC) / area;
  const float shareOfC = CrossProduct(toB, place - origin) / area;
  const float shareOfA = 1 - shareOfB - shareOfC;
  if (shareOfA < 0 || shareOfB < 0 || shareOfC < 0) return {};
  return Normalized(a->normal * shareOfA + b->normal * shareOfB + c->normal * shareOfC);
}

// Returns the normal of a car's painted tail at a place seen from behind, or none if another surface is there.
static std::optional<Vector3> TailNormal(const Car& car, Vector2 place) {
  constexpr float maxNormalZ = -.8f;  // z of the normals of faces that look backwards
  for (const CarPiece& piece : car.pieces) {
    if (piece.part != CarPart::Rear || piece.finish != Finish::Paint) continue;
    for (const MeshTriangle& triangle : TrianglesOf(*piece.mesh)) {
      if (triangle[0]->normal.z >= maxNormalZ) continue;
      if (const std::optional<Vector3> normal = NormalAt(triangle, place)) return normal;
    }
  }
  return {};
}

// The paint reflects the horizon. Abrupt changes of the normals would break the reflected line.
TEST(CarMaker, ReflectionsRunLevelAcrossTheTail) {
  constexpr float tolerance = .03f;  // difference in the normals' y
  constexpr float step = .0313f;     // m; uneven, so that few heights lie on an edge
  for (const char* id : {"focus", "rx500", "cerbera"}) {
    const Car car = MakeCar(id, CarClass::Street, /*tier=*/2);
    int compared = 0;
    for (float y = .6f; y < .85f; y += step) {
      const std::optional<Vector3> middle = TailNormal(car, {.01f, y});
      if (!middle) continue;
      for (float x = .05f; x < .35f; x += .05f) {
        const std::optional<Vector3> beside = TailNormal(car, {x, y});
        if (!beside) continue;
        EXPECT_NEAR(beside->y, middle->y, tolerance) << id << " at " << x << ' ' << y;
        ++compared;
      }
    }
    EXPECT_GT(compared, 12) << id << ": too few places have paint";
  }
}
