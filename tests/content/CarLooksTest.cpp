// Tests of the paints, rims, parts and decals that players choose for their cars.
#include "content/cars/Colors.h"
#include "content/cars/DecalMapping.h"
#include "content/cars/PartLooks.h"
#include "content/cars/Wheels.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/data/Sheet.h"
#include "game/data/cars/DPart.h"
#include "tests/World.h"
#include "tests/content/CarTriangles.h"
using namespace content;

// Paints must differ both in their list and on the car.
TEST(Paints, CanBeToldApart) {
  const auto differ = [](Color a, Color b) { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > .1f; };
  std::map<Row<DCopy>, std::vector<Ref<Material>>> lists;
  for (const Row<DPart> paint : DPart::GetParts(DPart::ePartType::Paint)) {
    if (!paint->filterWhite.empty()) continue;  // this paint is only for certain cars
    const Ref<Material> look = Resources::Load<Material>("Vehicle/Paint/" + paint->id);
    std::vector<Ref<Material>>& others = lists[paint->subCategory];
    for (const Ref<Material>& other : others)
      EXPECT_TRUE(differ(look->GetColor("_MainColor"), other->GetColor("_MainColor")) ||
          differ(look->GetColor("_SpecColor"), other->GetColor("_SpecColor")))
          << look->name << " looks like " << other->name;
    others.push_back(look);
  }
}

// The id of a paint can contain the name of a car, and this can contain the word for a colour, such as "sky" in "skyline".
TEST(Paints, NamesOfCarsDontChangeTheirColor) {
  EXPECT_EQ(PaintColorsNamed("paint_custom_skylineR35jetblack").base, PaintColorsNamed("paint_custom_jetblack").base);
}

// ---- rims

// Rims for a single car have one of these words in their id.
static bool IsForOneCar(Row<DPart> rim) { return rim->id.find("Custom") != rim->id.npos || rim->id.find("Tank") != rim->id.npos; }

TEST(CarMaker, RimsCanBeToldApart) {
  std::map<std::vector<float>, std::string> seen;  // rims by their vertices
  for (const Row<DPart> rim : DPart::GetParts(DPart::ePartType::Rim)) {
    if (IsForOneCar(rim)) continue;
    const Ref<SceneObject> model = Resources::Load<SceneObject>("Vehicle/Model/Rims/model_" + rim->id);
    std::vector<float> look;
    for (const Vertex& v : model->All<MeshRenderer>(Scope::Descendants, Inactive::Include).at(0)->mesh->vertices)
      look.insert(look.end(), {v.position.x, v.position.z, v.detail.x, v.detail.y, v.detail.z, float(v.color & 0xFFFFFF)});
    const auto [other, isNew] = seen.try_emplace(look, rim->id);
    EXPECT_TRUE(isNew) << rim->id << " looks like " << other->second;
  }
}

// Returns the distances from the axle of all vertices on the outer side of a wheel.
static std::vector<float> OuterRadii(const std::vector<CarPiece>& pieces) {
  constexpr float outerSide = .15f;  // along the axle, relative to the diameter of the tyre, which reaches to .2
  std::vector<float> radii;
  for (const CarPiece& piece : pieces)
    for (const Vertex& vertex : piece.mesh->vertices)
      if (vertex.position.y > outerSide) radii.push_back(Magnitude(Vector2(vertex.position.x, vertex.position.z)));
  return radii;
}

TEST(CarMaker, RimsLeaveNoGapToTheTyre) {
  const float innerEdgeOfTyre = std::ranges::min(OuterRadii(MakeTyre()));
  for (int family = 0; family < int(RimFamily::Count); ++family)
    EXPECT_GT(std::ranges::max(OuterRadii(MakeRim(RimFamily(family)))), innerEdgeOfTyre) << "rim " << family;
}

// ---- parts

TEST(CarMaker, WingsThatAreEarnedLaterAreHigher) {
  std::vector<EarnedPart> wings;  // from the one that is earned last to the first
  for (int level = 8; level > 0; --level) wings.push_back({"", "", level});
  for (const char* id : {"gtx", "rx8", "fairladyz", "slr300"}) {
    const CarShape shape = ShapeOf(id, CarClass::Sport, 2);
    const std::vector<int> looks = ChooseLooks(shape, CarPart::Wing, wings);
    const auto heightOf = [&](int look) {
      float top = 0;
      for (const CarPiece& piece : MakeCar(id, CarClass::Sport, 2, {.wing = look}).pieces)
        if (piece.part == CarPart::Wing) top = std::max(top, piece.mesh->bounds.Max().y);
      return top;
    };
    const int late = looks[1], early = looks.back();  // the first one may be the car's original wing
    EXPECT_GT(heightOf(late), heightOf(early) + .05f) << id;
  }
}

// ---- decals

constexpr const char* decalCars[] = {"gtx", "mini", "agera", "civic", "suv"};

static std::vector<CarTriangle> LacqueredTriangles(const Car& car) {
  std::vector<CarTriangle> all;
  for (const CarPiece& piece : car.pieces) {
    if (!IsLacquer(piece.finish)) continue;
    const std::vector<CarTriangle> triangles = TrianglesOf(*piece.mesh);
    all.insert(all.end(), triangles.begin(), triangles.end());
  }
  return all;
}

static float AreaOf(const CarTriangle& triangle) {  // m²
  const auto& [a, b, c] = triangle;
  return Magnitude(Cross(b->position - a->position, c->position - a->position)) / 2;
}

// Returns the area that a triangle takes in a decal's picture, in m².
static float AreaInPicture(const CarTriangle& triangle) {
  const auto& [a, b, c] = triangle;
  const Vector2 u = b->uv - a->uv, v = c->uv - a->uv;
  return std::abs(u.x * v.y - u.y * v.x) / 2 * DecalMapping::unit * DecalMapping::unit;
}

// A meter of a decal's picture covers about a meter of paint, on flanks and noses, too.
TEST(CarMaker, DecalsAreNotStretched) {
  for (const char* id : decalCars) {
    float total = 0, stretched = 0;  // m²
    for (const CarTriangle& triangle : LacqueredTriangles(MakeCar(id, CarClass::Sport, 2))) {
      const float area = AreaOf(triangle), inPicture = AreaInPicture(triangle);
      total += area;
      if (inPicture < area * .3f || inPicture > area * 3) stretched += area;
    }
    EXPECT_LT(stretched, total * .05f) << id;
  }
}

TEST(CarMaker, DecalsBeginAtTheNoseAndAreCentered) {
  for (const char* id : decalCars) {
    float forwards = 0;  // positive if uv.x grows from the nose to the tail
    for (const auto& [a, b, c] : LacqueredTriangles(MakeCar(id, CarClass::Sport, 2))) {
      forwards += (a->position.z - b->position.z) * (b->uv.x - a->uv.x);
      const bool isInTheMiddle = std::abs(a->position.x) < .001f;
      if (isInTheMiddle) {
        EXPECT_NEAR(a->uv.y, 0, .001f) << id << ": a stripe down the middle would be off-centre";
      }
    }
    EXPECT_GT(forwards, 0) << id;
  }
}

TEST(CarMaker, BonnetsHaveRoomForDecals) {
  for (const char* id : decalCars) {
    float area = 0;  // m²
    for (const CarPiece& piece : MakeCar(id, CarClass::Sport, 2).pieces) {
      if (piece.part != CarPart::Hood || !IsLacquer(piece.finish)) continue;
      for (const CarTriangle& triangle : TrianglesOf(*piece.mesh)) area += AreaOf(triangle);
    }
    EXPECT_GT(area, .5f) << id;
  }
}
