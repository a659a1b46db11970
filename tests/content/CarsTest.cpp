#define GLM_ENABLE_EXPERIMENTAL  // for its intersection functions
#include <glm/gtx/intersect.hpp>
#include <optional>
#include "content/cars/DecalMapping.h"
#include "content/cars/PartLooks.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/data/Sheet.h"
#include "game/data/cars/DPart.h"
#include "tests/World.h"
#include "tests/content/MeshChecks.h"
using namespace content;

TEST(CarMaker, MakesTheSameValidCarEachTime) {
  for (const char* id : {"challenger1970", "yambo", "truckTanker", "never heard of"}) {
    const Car car = MakeCar(id, CarClass::Sport, 3), again = MakeCar(id, CarClass::Sport, 3);
    ASSERT_EQ(car.pieces.size(), again.pieces.size());
    for (size_t i = 0; i < car.pieces.size(); ++i) EXPECT_TRUE(AreSame(*car.pieces[i].mesh, *again.pieces[i].mesh));
    EXPECT_GE(car.wheels.size(), 4u);
    Owned<Mesh> whole = MakeWholeCar(car);
    EXPECT_TRUE(IsValidMesh(*whole)) << id;
    EXPECT_NEAR(whole->bounds.Min().y, 0, .03f) << id;  // it stands on the ground
    EXPECT_LT(whole->shadow->triangles.size(), whole->triangles.size() / 3);
    EXPECT_LT(Distance(whole->shadow->bounds.Size(), whole->bounds.Size()), .3f);
  }
}

TEST(CarMaker, RimsLeaveNoGapToTheTyre) {
  const auto radius = [](const std::vector<CarPiece>& pieces, bool isLeast) {
    float found = isLeast ? 1 : 0;
    for (const CarPiece& piece : pieces)
      for (const Vertex& v : piece.mesh->vertices) {
        const float far = Magnitude(Vector2(v.position.x, v.position.z));
        if (v.position.y > .15f) found = isLeast ? std::min(found, far) : std::max(found, far);
      }
    return found;
  };
  for (int family = 0; family < int(RimFamily::Count); ++family)
    EXPECT_GT(radius(MakeRim(RimFamily(family)), false), radius(MakeTyre(), true)) << "between rim " << family << " and its tyre";
}

// A wreck's windows have burst, and its doors hang open.
TEST(CarMaker, AWreckIsNotSeeThrough) {
  for (const char* id : {"civic", "gtx", "agera", "mini", "suv"}) {
    const Car car = MakeCar(id, CarClass::Sport, 2);
    const auto isSeenFromTheLeft = [&](Vector2 at) {  // z and y
      for (const CarPiece& piece : car.pieces) {
        if (piece.part == CarPart::DoorL || piece.part == CarPart::DoorR || piece.finish == Finish::Glass) continue;
        for (size_t i = 0; i < piece.mesh->triangles.size(); i += 3) {
          Vector2 corners[3];
          for (size_t k = 0; k < 3; ++k) {
            const Vector3 place = piece.mesh->vertices[piece.mesh->triangles[i + k]].position;
            corners[k] = Vector2(place.z, place.y) - at;
          }
          const auto turnsRight = [&](size_t a, size_t b) { return corners[a].x * corners[b].y < corners[a].y * corners[b].x; };
          if (!turnsRight(0, 1) && !turnsRight(1, 2) && !turnsRight(2, 0)) return true;
        }
      }
      return false;
    };
    for (float z : {-.5f, -.3f, -.1f, .1f})
      for (float height : {.3f, .5f, .7f})
        EXPECT_TRUE(isSeenFromTheLeft({z, car.height * height})) << id << ' ' << z << ' ' << height;
  }
}

// Seen from the camera in races. A car without visible tyres seems to hover.
TEST(CarMaker, TyresAreVisibleFromBehind) {
  const Vector3 eye(0, 3.4f, -7.5f);
  for (const char* id : {"gtx", "charger1970", "crown", "camaro", "mini", "agera", "yambo", "skylineR34", "wrx", "amg", "m4",
           "vipersrt", "supra", "daytona2017"}) {
    const Car car = MakeCar(id, CarClass::Sport, 2);
    const Wheel& wheel = car.wheels.at(3);
    const float height = .06f, back = std::sqrt(height * (2 * wheel.radius - height));
    const Vector3 view = Vector3(wheel.centre.x, height, wheel.centre.z - back) - eye;
    for (const CarPiece& piece : car.pieces)
      for (size_t i = 0; i < piece.mesh->triangles.size(); i += 3) {
        const auto corner = [&](size_t k) { return piece.mesh->vertices[piece.mesh->triangles[i + k]].position; };
        Vector2 place;
        float share = 2;  // of the ray's length
        glm::intersectRayTriangle(eye, view, corner(0), corner(1), corner(2), place, share);
        EXPECT_FALSE(share > 0 && share < .99f) << id << " hides them behind part " << int(piece.part);
      }
  }
}

// Paints must differ both in their list and on the car.
TEST(Paints, CanBeToldApart) {
  const auto differ = [](Color a, Color b) { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > .1f; };
  std::map<Row<DCopy>, std::vector<Ref<Material>>> lists;
  for (const Row<DPart> paint : DPart::GetParts(DPart::ePartType::Paint)) {
    if (!paint->filterWhite.empty()) continue;  // only for one car
    const Ref<Material> look = Resources::Load<Material>("Vehicle/Paint/" + paint->id);
    std::vector<Ref<Material>>& others = lists[paint->subCategory];
    for (const Ref<Material>& other : others)
      EXPECT_TRUE(differ(look->GetColor("_MainColor"), other->GetColor("_MainColor")) ||
          differ(look->GetColor("_SpecColor"), other->GetColor("_SpecColor")))
          << look->name << " looks like " << other->name;
    others.push_back(look);
  }
}

TEST(CarMaker, RimsCanBeToldApart) {
  std::map<std::vector<float>, std::string> seen;  // rims by their vertices
  for (const Row<DPart> rim : DPart::GetParts(DPart::ePartType::Rim)) {
    if (rim->id.find("Custom") != rim->id.npos || rim->id.find("Tank") != rim->id.npos) continue;  // only for one car
    const Ref<SceneObject> model = Resources::Load<SceneObject>("Vehicle/Model/Rims/model_" + rim->id);
    std::vector<float> look;
    for (const Vertex& v : model->All<MeshRenderer>(Scope::Descendants, Inactive::Include).at(0)->mesh->vertices)
      look.insert(look.end(), {v.position.x, v.position.z, v.detail.x, v.detail.y, v.detail.z, float(v.color & 0xFFFFFF)});
    const auto [other, isNew] = seen.try_emplace(look, rim->id);
    EXPECT_TRUE(isNew) << rim->id << " looks like " << other->second;
  }
}

TEST(CarMaker, PartsThatAreEarnedLaterLookFiercer) {
  std::vector<EarnedPart> wings;
  for (int level = 8; level > 0; --level) wings.push_back({"", "", level});
  for (const char* id : {"gtx", "rx8", "fairladyz", "slr300"}) {
    const CarShape shape = ShapeOf(id, CarClass::Sport, 2);
    const std::vector<int> looks = ChooseLooks(shape, CarPart::Wing, wings);
    const auto height = [&](int look) {
      float top = 0;
      for (const CarPiece& piece : MakeCar(id, CarClass::Sport, 2, {.wing = look}).pieces)
        if (piece.part == CarPart::Wing) top = std::max(top, piece.mesh->bounds.Max().y);
      return top;
    };
    EXPECT_GT(height(looks[1]), height(looks.back()) + .05f) << id;
  }
}

// A metre of a decal's picture covers about a metre of paint, on flanks and noses, too.
TEST(CarMaker, DecalsAreNotStretched) {
  for (const char* id : {"gtx", "mini", "agera", "civic", "suv"}) {
    float whole = 0, smeared = 0;  // m2
    float bonnet = 0;              // m2, in any colour
    float forward = 0;             // positive if decals begin at the nose
    for (const CarPiece& piece : MakeCar(id, CarClass::Sport, 2).pieces) {
      if (!IsLacquer(piece.finish)) continue;
      for (size_t i = 0; i < piece.mesh->triangles.size(); i += 3) {
        const Vertex *a = &piece.mesh->vertices[piece.mesh->triangles[i]], *b = &piece.mesh->vertices[piece.mesh->triangles[i + 1]],
                     *c = &piece.mesh->vertices[piece.mesh->triangles[i + 2]];
        const Vector2 u = b->uv - a->uv, v = c->uv - a->uv;
        const float area = Magnitude(Cross(b->position - a->position, c->position - a->position)) / 2,
                    shown = std::abs(u.x * v.y - u.y * v.x) / 2 * DecalMapping::unit * DecalMapping::unit;
        whole += area;
        if (piece.part == CarPart::Hood) bonnet += area;
        forward += (a->position.z - b->position.z) * (b->uv.x - a->uv.x);
        if (shown < area * .3f || shown > area * 3) smeared += area;
        if (std::abs(a->position.x) < .001f) {
          EXPECT_NEAR(a->uv.y, 0, .001f) << id;  // a stripe down the middle stays centred
        }
      }
    }
    EXPECT_LT(smeared, whole * .05f) << id;
    EXPECT_GT(bonnet, .5f) << id;
    EXPECT_GT(forward, 0) << id;
  }
}

// Returns the normal of a car's painted tail at a point seen from behind, or none if another surface is there.
static std::optional<Vector3> TailNormal(const Car& car, Vector2 at) {
  for (const CarPiece& piece : car.pieces) {
    if (piece.part != CarPart::Rear || piece.finish != Finish::Paint) continue;
    const Mesh& mesh = *piece.mesh;
    for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
      const Vertex &a = mesh.vertices[mesh.triangles[i]], &b = mesh.vertices[mesh.triangles[i + 1]],
                   &c = mesh.vertices[mesh.triangles[i + 2]];
      const auto turn = [](Vector2 from, Vector2 to) { return from.x * to.y - from.y * to.x; };
      const Vector2 p(a.position), q = Vector2(b.position) - p, r = Vector2(c.position) - p, from = at - p;
      const float size = turn(q, r), u = turn(from, r) / size, v = turn(q, from) / size;
      if (a.normal.z < -.8f && u >= 0 && v >= 0 && u + v <= 1)
        return Normalized(a.normal * (1 - u - v) + b.normal * u + c.normal * v);
    }
  }
  return {};
}

// Lacquer reflects the horizon, whose line would be broken where normals change abruptly.
TEST(CarMaker, ReflectionsRunLevelAcrossTheTail) {
  for (const char* id : {"focus", "rx500", "cerbera"}) {
    const Car car = MakeCar(id, CarClass::Street, 2);
    int seen = 0;
    for (float y = .6f; y < .85f; y += .0313f) {
      const std::optional<Vector3> middle = TailNormal(car, {.01f, y});
      for (float x = .05f; middle && x < .35f; x += .05f)
        if (const std::optional<Vector3> beside = TailNormal(car, {x, y})) {
          EXPECT_NEAR(beside->y, middle->y, .03f) << id << " at " << x << ' ' << y;
          ++seen;
        }
    }
    EXPECT_GT(seen, 12) << id;
  }
}
