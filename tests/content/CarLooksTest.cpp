// Tests of the paints, rims and wings that players choose for their cars.
#include "content/cars/Colors.h"
#include "content/cars/PartLooks.h"
#include "content/cars/Wheels.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/data/Sheet.h"
#include "game/data/cars/DPart.h"
#include "tests/World.h"
using namespace content;

// ---- paints

static bool AreDistinct(Color a, Color b) {
  constexpr float visibleDifference = .1f;  // sum over red, green and blue, each from 0 to 1
  return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > visibleDifference;
}

TEST(Paints, CanBeToldApart) {
  std::map<Row<DCopy>, std::vector<Ref<Material>>> lists;  // by the headings of the lists from which players choose
  for (const Row<DPart> paint : DPart::GetParts(DPart::ePartType::Paint)) {
    if (!paint->filterWhite.empty()) continue;  // this paint is only for certain cars
    const Ref<Material> look = Resources::Load<Material>("Vehicle/Paint/" + paint->id);
    std::vector<Ref<Material>>& others = lists[paint->subCategory];
    for (const Ref<Material>& other : others)
      EXPECT_TRUE(AreDistinct(look->GetColor("_MainColor"), other->GetColor("_MainColor")) ||
          AreDistinct(look->GetColor("_SpecColor"), other->GetColor("_SpecColor")))
          << look->name << " looks like " << other->name;
    others.push_back(look);
  }
}

// The id of a paint can contain the name of a car, and this can contain the word for a colour, such as "sky" in "skyline".
TEST(Paints, NamesOfCarsDontChangeTheirColor) {
  EXPECT_EQ(PaintColorsNamed("paint_custom_skylineR35jetblack").base, PaintColorsNamed("paint_custom_jetblack").base);
}

// ---- rims. Their axle runs along y, and the outer face looks to +y.

// Rims for a single car have one of these words in their id.
static bool IsForOneCar(Row<DPart> rim) { return rim->id.find("Custom") != rim->id.npos || rim->id.find("Tank") != rim->id.npos; }

TEST(CarMaker, RimsCanBeToldApart) {
  std::map<std::vector<float>, std::string> seen;  // ids of the rims, by what is visible of them from the side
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
  constexpr float outerSide = modelTyreWidth / 2 - .05f;  // y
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

// ---- wings

constexpr CarClass wingedClass = CarClass::Sport;
constexpr int wingedTier = 2;

// Returns the height in m to which a car's wing reaches.
static float WingHeight(const std::string& car, int look) {
  float top = 0;
  for (const CarPiece& piece : MakeCar(car, wingedClass, wingedTier, {.wing = look}).pieces)
    if (piece.part == CarPart::Wing) top = std::max(top, piece.mesh->bounds.Max().y);
  return top;
}

TEST(CarMaker, WingsThatAreEarnedLaterAreHigher) {
  constexpr float visibleDifference = .05f;  // m
  std::vector<EarnedPart> wings;
  for (int level = 8; level > 0; --level) wings.push_back({.id = "", .name = "", .level = level});
  for (const char* car : {"gtx", "rx8", "fairladyz", "slr300"}) {
    const std::vector<int> looks = ChooseLooks(ShapeOf(car, wingedClass, wingedTier), CarPart::Wing, wings);
    const int lateLook = looks[1];  // the first wing keeps the original look on cars that have a wing of their own
    const int earlyLook = looks.back();
    EXPECT_GT(WingHeight(car, lateLook), WingHeight(car, earlyLook) + visibleDifference) << car;
  }
}
