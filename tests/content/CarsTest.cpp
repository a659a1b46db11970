#define GLM_ENABLE_EXPERIMENTAL  // needed for GLM's intersection functions
#include <glm/gtx/intersect.hpp>
#include <optional>
#include "content/cars/CarMeshes.h"
#include "tests/World.h"
#include "tests/content/CarTriangles.h"
#include "tests/content/MeshChecks.h"
using namespace content;

constexpr const char* differentCars[] = {"challenger1970", "yambo", "truckTanker", "never heard of"};

static float Cross(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }

TEST(CarMaker, MakesTheSameCarEachTime) {
  for (const char* id : differentCars) {
    const Car car = MakeCar(id, CarClass::Sport, 3), again = MakeCar(id, CarClass::Sport, 3);
    ASSERT_EQ(car.pieces.size(), again.pieces.size());
    for (size_t i = 0; i < car.pieces.size(); ++i) EXPECT_TRUE(AreSame(*car.pieces[i].mesh, *again.pieces[i].mesh)) << id;
  }
}

TEST(CarMaker, CarsStandOnTheirWheels) {
  for (const char* id : differentCars) {
    const Car car = MakeCar(id, CarClass::Sport, 3);
    EXPECT_GE(car.wheels.size(), 4u) << id;
    const Owned<Mesh> whole = MakeWholeCar(car);
    EXPECT_TRUE(IsValidMesh(*whole)) << id;
    EXPECT_NEAR(whole->bounds.Min().y, 0, .03f) << id;
  }
}

TEST(CarMaker, ShadowsComeFromASimplerMeshOfTheSameSize) {
  for (const char* id : differentCars) {
    const Owned<Mesh> whole = MakeWholeCar(MakeCar(id, CarClass::Sport, 3));
    EXPECT_LT(whole->shadow->triangles.size(), whole->triangles.size() / 3) << id;
    EXPECT_LT(Distance(whole->shadow->bounds.Size(), whole->bounds.Size()), .3f) << id;
  }
}

// Returns whether something other than a door or a window is visible from the car's left at this place (z and y).
static bool IsClosedBehindTheDoor(const Car& car, Vector2 place) {
  for (const CarPiece& piece : car.pieces) {
    if (piece.part == CarPart::DoorL || piece.part == CarPart::DoorR || piece.finish == Finish::Glass) continue;
    for (const CarTriangle& triangle : TrianglesOf(*piece.mesh)) {
      Vector2 corners[3];
      for (size_t i = 0; i < 3; ++i) {
        const Vector3 position = triangle[i]->position;
        corners[i] = Vector2(position.z, position.y) - place;
      }
      const auto isOutside = [&](size_t from, size_t to) { return Cross(corners[from], corners[to]) < 0; };
      if (!isOutside(0, 1) && !isOutside(1, 2) && !isOutside(2, 0)) return true;
    }
  }
  return false;
}

// A wreck's windows have burst, and its doors hang open. Behind them, its inside has to show, not the road beyond.
TEST(CarMaker, AWreckIsNotSeeThrough) {
  for (const char* id : {"civic", "gtx", "agera", "mini", "suv"}) {
    const Car car = MakeCar(id, CarClass::Sport, 2);
    for (const float z : {-.5f, -.3f, -.1f, .1f})
      for (const float relativeHeight : {.3f, .5f, .7f})
        EXPECT_TRUE(IsClosedBehindTheDoor(car, {z, car.height * relativeHeight})) << id << ' ' << z << ' ' << relativeHeight;
  }
}

// Returns the piece that hides a place from the eye, or null.
static const CarPiece* FindObstacle(const Car& car, Vector3 eye, Vector3 place) {
  constexpr float beforePlace = .99f;  // fraction of the distance
  const Vector3 ray = place - eye;
  for (const CarPiece& piece : car.pieces)
    for (const CarTriangle& triangle : TrianglesOf(*piece.mesh)) {
      Vector2 placeInTriangle;
      float distance = 0;  // from the eye to the triangle, as a multiple of the ray's length
      const bool isHit = glm::intersectRayTriangle(
          eye, ray, triangle[0]->position, triangle[1]->position, triangle[2]->position, placeInTriangle, distance);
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
    const Car car = MakeCar(id, CarClass::Sport, 2);
    const Wheel& wheel = car.wheels.at(Car::RearRight);
    // Horizontal distance in m from the wheel's centre to the rear of its tread, at this height
    const float behindCenter = std::sqrt(height * (2 * wheel.radius - height));
    const Vector3 tread(wheel.center.x, height, wheel.center.z - behindCenter);
    const CarPiece* obstacle = FindObstacle(car, raceCamera, tread);
    EXPECT_FALSE(obstacle) << id << " hides them behind part " << int(obstacle->part);
  }
}

// Returns the normal of a car's painted tail at a point seen from behind (x and y), or none if another surface is there.
static std::optional<Vector3> TailNormal(const Car& car, Vector2 place) {
  for (const CarPiece& piece : car.pieces) {
    if (piece.part != CarPart::Rear || piece.finish != Finish::Paint) continue;
    for (const auto& [a, b, c] : TrianglesOf(*piece.mesh)) {
      if (a->normal.z >= -.8f) continue;
      // The place in barycentric coordinates: its weights for b and c.
      const Vector2 origin(a->position), toB = Vector2(b->position) - origin, toC = Vector2(c->position) - origin;
      const float area = Cross(toB, toC);
      const float weightB = Cross(place - origin, toC) / area, weightC = Cross(toB, place - origin) / area;
      const float weightA = 1 - weightB - weightC;
      if (weightA < 0 || weightB < 0 || weightC < 0) continue;
      return Normalized(a->normal * weightA + b->normal * weightB + c->normal * weightC);
    }
  }
  return {};
}

// The paint reflects the horizon. Abrupt changes of the normals would break the reflected line.
TEST(CarMaker, ReflectionsRunLevelAcrossTheTail) {
  for (const char* id : {"focus", "rx500", "cerbera"}) {
    const Car car = MakeCar(id, CarClass::Street, 2);
    int compared = 0;
    for (float y = .6f; y < .85f; y += .0313f) {  // an uneven step, so that few heights lie on an edge
      const std::optional<Vector3> middle = TailNormal(car, {.01f, y});
      if (!middle) continue;
      for (float x = .05f; x < .35f; x += .05f) {
        const std::optional<Vector3> beside = TailNormal(car, {x, y});
        if (!beside) continue;
        EXPECT_NEAR(beside->y, middle->y, .03f) << id << " at " << x << ' ' << y;
        ++compared;
      }
    }
    EXPECT_GT(compared, 12) << id;
  }
}
