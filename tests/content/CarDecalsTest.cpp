// Tests of the mapping by which decals lie on cars. Decals cover the lacquer; Vertex::uv is a place on the car's unfolded skin.
#include "content/cars/DecalMapping.h"
#include "tests/World.h"
#include "tests/content/Triangles.h"
using namespace content;

constexpr const char* decalCars[] = {"gtx", "mini", "agera", "civic", "suv"};

static Car MakeDecalCar(const char* id) { return MakeCar(id, CarClass::Sport, /*tier=*/2); }

static std::vector<MeshTriangle> LacqueredTriangles(const Car& car) {
  std::vector<MeshTriangle> all;
  for (const CarPiece& piece : car.pieces) {
    if (!IsLacquer(piece.finish)) continue;
    const std::vector<MeshTriangle> triangles = TrianglesOf(*piece.mesh);
    all.insert(all.end(), triangles.begin(), triangles.end());
  }
  return all;
}

static float AreaOf(const MeshTriangle& triangle) {  // m²
  const auto& [a, b, c] = triangle;
  return Magnitude(Cross(b->position - a->position, c->position - a->position)) / 2;
}

// Returns the area that a triangle takes in a decal's picture, in m².
static float AreaInPicture(const MeshTriangle& triangle) {
  const auto& [a, b, c] = triangle;
  return std::abs(CrossProduct(b->uv - a->uv, c->uv - a->uv)) / 2 * DecalMapping::unit * DecalMapping::unit;
}

TEST(CarMaker, DecalsAreNotStretched) {
  constexpr float minScale = .3f, maxScale = 3;  // area in the picture, relative to the area on the car
  constexpr float maxStretchedShare = .05f;      // of the car's lacquer
  for (const char* id : decalCars) {
    const Car car = MakeDecalCar(id);
    float total = 0, stretched = 0;  // m²
    for (const MeshTriangle& triangle : LacqueredTriangles(car)) {
      const float area = AreaOf(triangle), inPicture = AreaInPicture(triangle);
      total += area;
      if (inPicture < area * minScale || inPicture > area * maxScale) stretched += area;
    }
    EXPECT_LT(stretched, total * maxStretchedShare) << id;
  }
}

TEST(CarMaker, DecalsBeginAtTheNose) {
  for (const char* id : decalCars) {
    const Car car = MakeDecalCar(id);
    float towardsTail = 0;  // the sum is positive if uv.x mostly grows from the nose to the tail
    for (const auto& [a, b, c] : LacqueredTriangles(car)) towardsTail += (a->position.z - b->position.z) * (b->uv.x - a->uv.x);
    EXPECT_GT(towardsTail, 0) << id;
  }
}

TEST(CarMaker, DecalsAreCentered) {
  constexpr float tolerance = .001f;
  for (const char* id : decalCars) {
    const Car car = MakeDecalCar(id);
    for (const auto& [a, b, c] : LacqueredTriangles(car)) {
      const bool isInTheMiddle = std::abs(a->position.x) < tolerance;
      if (!isInTheMiddle) continue;
      EXPECT_NEAR(a->uv.y, 0, tolerance) << id << ": a stripe down the middle would be off-centre";
    }
  }
}

TEST(CarMaker, BonnetsHaveRoomForDecals) {
  constexpr float minArea = .5f;  // m²
  for (const char* id : decalCars) {
    float area = 0;
    for (const CarPiece& piece : MakeDecalCar(id).pieces) {
      if (piece.part != CarPart::Hood || !IsLacquer(piece.finish)) continue;
      for (const MeshTriangle& triangle : TrianglesOf(*piece.mesh)) area += AreaOf(triangle);
    }
    EXPECT_GT(area, minArea) << id;
  }
}
