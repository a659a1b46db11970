#include <algorithm>
#include <cmath>
#include "content/tracks/AreaStyle.h"
#include "content/tracks/PieceTemplates.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Display.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "tests/World.h"
#include "tests/content/MeshChecks.h"
using namespace content;

// Adds an object for raycasts against a mesh.
static Ref<SceneObject> AddCollider(Mesh& mesh, int layer = 0) {
  Ref<SceneObject> object = SceneObject::Create("collider");
  object->layer = layer;
  object->Add<MeshCollider>()->SetMesh(&mesh);
  return object;
}

enum class End { First, Last };

// Returns the road's profile at the beginning or the end of a piece, as points from left to right.
static std::vector<Vector2> ProfileAt(End end, const Piece& piece) {
  const bool last = end == End::Last;
  const float z = last ? piece.exit.z : 0;
  std::vector<Vector2> points;
  for (const Vertex& v : piece.road->vertices)
    if (std::abs(v.position.z - z) < .01f && std::abs(v.position.x - (last ? piece.exit.x : 0)) < 9)
      points.push_back(Vector2(v.position) - (last ? Vector2(piece.exit) : Vector2(0)));
  std::sort(points.begin(), points.end(), [](Vector2 a, Vector2 b) { return a.x < b.x; });
  return points;
}

TEST(TrackMaker, PiecesOfAnAreaFitTogetherWhateverTheirShape) {
  for (int area = 0; area < int(Area::Count); ++area) {
    const std::vector<Vector2> wanted = ProfileAt(End::First, MakePiece(Area(area), Shape::Straight, 1));
    ASSERT_GT(wanted.size(), 5u);
    for (int shape = 0; shape < int(Shape::Count); ++shape) {
      const Piece piece = MakePiece(Area(area), Shape(shape), 7);
      for (const End end : {End::First, End::Last}) {
        const std::vector<Vector2> points = ProfileAt(end, piece);
        EXPECT_NEAR(points.front().x, wanted.front().x, .02f)
            << CodeOf(Area(area)) << ' ' << NameOf(Shape(shape)) << (end == End::First ? ", first end" : ", last end");
        EXPECT_NEAR(points.back().x, wanted.back().x, .02f)
            << CodeOf(Area(area)) << ' ' << NameOf(Shape(shape)) << (end == End::First ? ", first end" : ", last end");
        EXPECT_NEAR(points.front().y, wanted.front().y, .02f)
            << CodeOf(Area(area)) << ' ' << NameOf(Shape(shape)) << (end == End::First ? ", first end" : ", last end");
      }
      for (const Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()})
        EXPECT_TRUE(IsValidMesh(*mesh)) << CodeOf(Area(area)) << ' ' << NameOf(Shape(shape));
    }
  }
}

// Returns the largest difference in lamp light between an end of a piece and the beginning of the next one.
static float LightDifference(const Piece& piece, Vector3 end, const Piece& next) {
  float largest = 0;
  for (const Vector3& at : {Vector3(-8, 0, 0), {8, 0, 0}, {-13, 4, 0}, {13, 4, 0}, {0, 6, 0}}) {
    const Vector3 normal = at.y > 0 ? Normalized(Vector3(0, 3, 0) - at) : Vector3Up;
    const auto light = [&](const Piece& of, Vector3 place) { return glm::min(LampLight(of.lamps, place, normal), 2.f); };
    largest = std::max(largest, Distance(light(piece, end + at), light(next, at)));
  }
  return largest;
}

TEST(TrackMaker, LampLightIsContinuousBetweenPieces) {
  constexpr float maxDifference = .3f;
  for (int area = 0; area < int(Area::Count); ++area) {
    const Piece next = MakePiece(Area(area), Shape::Straight, 1);
    for (int shape = 0; shape < int(Shape::Count); ++shape) {
      const Piece piece = MakePiece(Area(area), Shape(shape), 7);
      for (const Vector3& end : {Vector3Zero, piece.exit})
        EXPECT_LT(LightDifference(piece, end, next), maxDifference) << CodeOf(Area(area)) << ' ' << NameOf(Shape(shape));
    }
    const Piece from = MakeTransition(Area(area), Area::Docks, 1), to = MakeTransition(Area::Docks, Area(area), 1);
    EXPECT_LT(std::max(LightDifference(from, Vector3Zero, next), LightDifference(to, to.exit, next)), maxDifference)
        << CodeOf(Area(area));
  }
}

TEST(TrackMaker, DistantMeshesAreCoarserWithoutGapsBetweenPieces) {
  Display::Open(Display::Kind::OffScreen);
  const Piece piece = MakePiece(Area::Mountain, Shape::S, 3);
  for (const Mesh* mesh : {piece.road.get(), piece.land.get()}) {
    ASSERT_TRUE(mesh->nextLod);
    for (; mesh->nextLod; mesh = mesh->nextLod.get()) {
      const Mesh& far = *mesh->nextLod;
      EXPECT_LT(far.triangles.size(), mesh->triangles.size() * .7f);
      EXPECT_GT(far.gridSize, mesh->gridSize);
      for (const Vertex& v : mesh->vertices) {
        const bool isAtEnd = v.position.z == 0 || v.position.z == piece.exit.z;
        EXPECT_TRUE(!isAtEnd || std::ranges::any_of(far.vertices, [&](const Vertex& w) { return w.position == v.position; }));
      }
    }
  }
  Display::Close();
}

// The longest stretches along one side of a piece, in m, where cars drive through visible things, or hit invisible ones.
struct Side {
  int through = 0, unseen = 0;
};

static Side MeasureSide(const Piece& piece, float side) {
  constexpr int solid = 8, seen = 9, seenBeyond = 10;  // layers
  std::vector<Ref<SceneObject>> parts;
  const auto add = [&](int layer) {
    parts.emplace_back(SceneObject::Create("part"))->layer = layer;
    return parts.back();
  };
  for (const auto& [mesh, layer] : {std::pair(&piece.walls, solid), {&piece.road, solid}, {&piece.scenery, seen},
           {&piece.road, seenBeyond}, {&piece.land, seenBeyond}})
    add(layer)->Add<MeshCollider>()->SetMesh(mesh->get());
  for (const SolidBox& box : piece.boxes) {
    const Ref<SceneObject> part = add(solid);
    part->Add<engine::BoxCollider>()->SetSize(box.size);
    part->Transform()->SetLocalPosition(box.centre);
    part->Transform()->SetLocalEulerAngles({0, box.yaw * Rad2Deg, 0});
  }
  Side found;
  int through = 0, unseen = 0;
  for (float z = 2; z < piece.length - 2; ++z) {
    const Vector3 from = piece.PositionAt(z, 0, .8f), way = Normalized(piece.PositionAt(z, side, .8f) - from);
    const RaycastHit thing = Physics::Raycast(from, way, 40, 1 << seen), wall = Physics::Raycast(from, way, 40, 1 << solid);
    through = thing && (!wall || wall.distance > thing.distance + 2) ? through + 1 : 0;
    found.through = std::max(found.through, through);
    const auto rises = [&](float height, float beyond) {
      return Physics::Raycast(from + Vector3(0, height, 0), way, wall.distance + beyond, 1 << seen | 1 << seenBeyond);
    };
    // A low heap of sand looks as if cars could drive over it.
    const bool isHigh = bool(rises(.7f, 5)), isSteep = std::ranges::any_of(std::array{0.f, -.3f, -.6f}, [&](float height) {
      const RaycastHit hit = rises(height, 2.5f);
      return hit && hit.normal.y < .7f;
    });
    unseen = wall && !isHigh && !isSteep ? unseen + 1 : 0;
    found.unseen = std::max(found.unseen, unseen);
  }
  for (const auto& part : parts) part->Destroy();
  return found;
}

// Trees and rocks may reach over the verge a little, and houses stand a few metres apart.
TEST(TrackMaker, VisibleWallsAreSolidAndSolidWallsVisible) {
  for (int area = 0; area < int(Area::Count); ++area)
    for (Shape shape : {Shape::Straight, Shape::BendLeft, Shape::S, Shape::Tunnel, Shape::Sweep})
      for (float side : {-1.f, 1.f}) {
        const Side found = MeasureSide(MakePiece(Area(area), shape, 1), side);
        EXPECT_LT(found.through, 4) << CodeOf(Area(area)) << ' ' << NameOf(shape) << ' ' << side;
        EXPECT_LT(found.unseen, 8) << CodeOf(Area(area)) << ' ' << NameOf(shape) << ' ' << side;
      }
}

TEST(TrackMaker, CarsCannotFlyIntoTheHousesOfACity) {
  constexpr int solid = 8, seen = 9;  // layers
  const Piece piece = MakePiece(Area::Downtown, Shape::Straight, 1);
  AddCollider(*piece.walls, solid);
  AddCollider(*piece.scenery, seen);
  int met = 0;
  for (float z = 10; z < piece.exit.z; z += 10)
    for (float side : {-1.f, 1.f}) {
      const Vector3 from = piece.PositionAt(z, 0, 12), way = Normalized(piece.PositionAt(z, side, 12) - from);
      const RaycastHit house = Physics::Raycast(from, way, 40, 1 << seen);
      constexpr float sign = 2;  // m that signs reach out from the houses
      EXPECT_TRUE(!house || Physics::Raycast(from, way, house.distance + sign, 1 << solid)) << z << ' ' << side;
      met += bool(house);
    }
  EXPECT_GT(met, 10);
}

TEST(TrackMaker, CarsCannotFlyOverTheWalls) {
  for (int area = 0; area < int(Area::Count); ++area) {
    if (StyleOf(Area(area)).closed) continue;
    const Piece piece = MakePiece(Area(area), Shape::Jump, 1);
    const Ref<SceneObject> walls = SceneObject::Create("walls");
    for (const auto& mesh : {&piece.walls, &piece.aboveWalls}) walls->Add<MeshCollider>()->SetMesh(mesh->get());
    for (float height : {1.f, 7.9f, 8.1f, 13.f})
      for (Vector3 way : {-Vector3Right, Vector3Right})
        EXPECT_TRUE(Physics::Raycast(piece.PositionAt(150, 0, height), way, 25)) << CodeOf(Area(area)) << ' ' << height;
    walls->Destroy();
  }
}

// Returns the height in m to which a ramp rises shortly before its edge, between two distances from the road's middle.
static float RampHeight(const Piece& piece, float from, float to) {
  constexpr float edge = jumpRampEnd, before = 8;
  float highest = -Infinity;
  for (const Vertex& v : piece.road->vertices) {
    const float aside = v.position.x - piece.PositionAt(v.position.z, 0).x;
    if (std::abs(v.position.z - edge) < before && aside >= from && aside <= to) highest = std::max(highest, v.position.y);
  }
  return highest - piece.PositionAt(edge + 2 * before, 0).y;
}

// The faces of a closed mesh point in all directions equally.
static bool IsClosed(const Mesh& mesh) {
  Vector3 sum(0);
  float all = 0;
  for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const auto corner = [&](size_t at) { return mesh.vertices[mesh.triangles[i + at]].position; };
    const Vector3 face = Cross(corner(1) - corner(0), corner(2) - corner(0));
    sum += face;
    all += Magnitude(face);
  }
  return Magnitude(sum) < .002f * all;
}

TEST(TrackMaker, MovableThingsHaveClosedMeshes) {
  Display::Open(Display::Kind::OffScreen);
  for (const char* thing : {"Track/Rock", "Track/Things/barrel", "Track/Things/crate", "Track/Things/carton",
           "Track/Things/barrier", "Track/Things/fence", "Track/Lorry"}) {
    const auto shapes = Resources::Load<SceneObject>(thing)->All<MeshRenderer>(Scope::Descendants, Inactive::Include);
    ASSERT_FALSE(shapes.empty());
    for (const Ref<MeshRenderer>& shape : shapes)
      EXPECT_TRUE(!shape->castsShadow || IsClosed(*shape->mesh)) << thing << ' ' << shape->object->name;
  }
  Display::Close();
}

// A house, a ship or a bridge's pillar beside a long bend may reach onto the road further ahead.
TEST(TrackMaker, NothingStandsOnASweepingRoad) {
  for (int area = 0; area < int(Area::Count); ++area)
    for (uint32_t variant = 1; variant <= uint32_t(VariantsOf(Shape::Sweep)); ++variant) {
      const Piece piece = MakePiece(Area(area), Shape::Sweep, variant);
      const Ref<SceneObject> scenery = AddCollider(*piece.scenery);
      constexpr float step = 5;  // m
      for (float aside : {-7.5f, -4.f, 0.f, 4.f, 7.5f})
        for (float high : {.5f, 3.5f})
          for (float z = 0; z < piece.length; z += step)
            EXPECT_FALSE(Physics::Linecast(piece.PositionAt(z, aside, high), piece.PositionAt(z + step, aside, high)))
                << CodeOf(Area(area)) << variant << " at " << z << ' ' << aside << ' ' << high;
      scenery->Destroy();
    }
}

// Cars that fly out of a dip would come down in the wall of the next bend.
TEST(TrackMaker, FastCarsDontFlyOutOfADip) {
  constexpr float step = .5f, gravity = 9.8f, speed = 82, room = 12;  // m; m/s²; m/s; m of the next piece
  const Piece piece = MakePiece(Area::Downtown, Shape::Dip, 3);
  const auto road = [&](float z) { return z < 0 ? 0 : piece.PositionAt(std::min(z, piece.length), 0).y; };
  float height = 0, rising = 0, landing = 0;  // m; m/s; m along the road
  for (float z = step; z < piece.length + 200; z += step) {
    rising -= gravity * step / speed;
    height += rising * step / speed;
    if (height > road(z) + .1f) landing = z;
    if (height > road(z)) continue;
    height = road(z);
    rising = (height - road(z - step)) * speed / step;
  }
  EXPECT_LT(landing, piece.length + room);
}

TEST(TrackMaker, NarrowRampsLeaveRoomBesideThem) {
  for (int area = 0; area < int(Area::Count); ++area) {
    const Piece wide = MakePiece(Area(area), Shape::Jump, 1), narrow = MakePiece(Area(area), Shape::Jump, variants + 1);
    EXPECT_GT(RampHeight(wide, 7, 8.1f), 1.8f) << CodeOf(Area(area));
    const float left = narrow.rampProfile.centre;
    EXPECT_LT(left, 0);
    EXPECT_GT(RampHeight(narrow, left - 2, left + 2), 2.4f) << CodeOf(Area(area));
    EXPECT_LT(RampHeight(narrow, -1, 7), 1) << CodeOf(Area(area));   // a car that doesn't steer passes it
    EXPECT_LT(RampHeight(narrow, -9, -7), 1) << CodeOf(Area(area));  // and so does one that drives along the wall
  }
}

// A sign or a bridge in the flight path would hide the car from the camera behind it.
TEST(TrackMaker, NothingBlocksTheFlightFromARamp) {
  constexpr float edge = jumpRampEnd;
  for (int area = 0; area < int(Area::Count); ++area)
    for (uint32_t variant = 1; variant <= 2 * variants; ++variant) {
      const Piece piece = MakePiece(Area(area), Shape::Jump, variant);
      const Ref<SceneObject> scenery = AddCollider(*piece.scenery);
      const bool isOpen = piece.roof->triangles.empty();
      for (float high : isOpen ? std::vector{4.f, 7.f, 12.f} : std::vector{4.f})
        for (float aside : {-5.f, 0.f, 5.f}) {
          const Vector3 from = piece.PositionAt(edge + 4, aside, high), to = piece.PositionAt(piece.exit.z - 1, aside, high);
          EXPECT_FALSE(Physics::Linecast(from, to)) << CodeOf(Area(area)) << variant << ' ' << high << ' ' << aside;
        }
      if (Area(area) == Area::Bunker) {
        EXPECT_FALSE(Physics::Linecast(piece.PositionAt(130, 0, 7.2f), piece.PositionAt(185, 0, 7.2f))) << variant;
      }
      scenery->Destroy();
    }
}

TEST(TrackMaker, NothingBlocksTheFlightFromACrest) {
  for (int area = 0; area < int(Area::Count); ++area)
    for (uint32_t variant = 1; variant <= variants; ++variant) {
      const Piece piece = MakePiece(Area(area), Shape::Crest, variant);
      if (!piece.roof->triangles.empty()) continue;
      const Ref<SceneObject> scenery = AddCollider(*piece.scenery);
      for (const float high : {7.f, 12.f})
        for (const float aside : {-5.f, 0.f, 5.f})
          for (float z = 110; z + 10 < piece.length; z += 10)
            EXPECT_FALSE(Physics::Linecast(piece.PositionAt(z, aside, high), piece.PositionAt(z + 10, aside, high)))
                << CodeOf(Area(area)) << variant << ' ' << high << ' ' << z;
      scenery->Destroy();
    }
}

TEST(TrackMaker, FastCarsFlyBelowTheRoofBehindARamp) {
  // z, approximately; m/s; m/s²; clearance in m for things that hang from the roof
  constexpr float edge = 100, speed = 120, gravity = 9.8f, room = 1;
  for (const Area area : {Area::Tunnel, Area::Bunker, Area::Cave}) {
    const Piece piece = MakePiece(area, Shape::Jump, 1);
    const Ref<SceneObject> roof = AddCollider(*piece.roof);
    const float lip = piece.PositionAt(edge, 0).y, rising = (lip - piece.PositionAt(edge - 4, 0).y) / 4 * speed;
    for (float z = edge + 1; z < piece.length; z += 4) {  // between two rows of vertices
      const float time = (z - edge) / speed, height = lip + rising * time - gravity / 2 * time * time;
      const Vector3 road = piece.PositionAt(z, 1), car(road.x, height, road.z);
      EXPECT_FALSE(Physics::Linecast(car, car + Vector3Up * room)) << CodeOf(area) << ' ' << z;
      EXPECT_TRUE(Physics::Linecast(car, car + Vector3Up * 20.f)) << CodeOf(area) << ' ' << z;
    }
    roof->Destroy();
  }
}

// Cars slide along the wall, and would drive through anything drawn in front of it.
TEST(TrackMaker, BoardsAndPaintedPanelsStandBehindTheWall) {
  constexpr float aboveCars = 2.5f;  // m above the ray's origin
  for (int area = 0; area < int(Area::Count); ++area)
    for (Shape shape : {Shape::BendLeft, Shape::BendRight, Shape::S, Shape::Fork})
      for (uint32_t variant = 1; variant <= variants; ++variant) {
        const Piece piece = MakePiece(Area(area), shape, variant);
        const Ref<SceneObject> walls = AddCollider(*piece.walls);
        int before = 0;
        for (const Vertex& corner : piece.scenery->vertices) {
          const bool isBoard = corner.surface == float(Surface::Chevron) && shape != Shape::Fork;  // a fork's island has some
          if (!isBoard && corner.surface != float(Surface::Bank)) continue;
          const Vector3 road = piece.PositionAt(corner.position.z, 0, 1.5f);
          if (corner.position.y < road.y + aboveCars && !Physics::Linecast(road, corner.position)) ++before;
        }
        EXPECT_EQ(before, 0) << CodeOf(Area(area)) << ' ' << int(shape) << ' ' << variant;
        walls->Destroy();
      }
}

// Returns whether a ray meets the front of a face.
static bool IsSeen(const Mesh& mesh, Vector3 eye, Vector3 way) {
  for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
    const auto corner = [&](size_t k) { return mesh.vertices[mesh.triangles[i + k]].position - eye; };
    const Vector3 a = corner(0), b = corner(1), c = corner(2);
    if (Dot(way, Cross(a, b)) < 0 && Dot(way, Cross(b, c)) < 0 && Dot(way, Cross(c, a)) < 0) return true;
  }
  return false;
}

TEST(TrackMaker, NoSkyIsSeenThroughTheRimOfATunnel) {
  const Piece piece = MakeTransition(Area::Industry, Area::Quarry, 1);
  constexpr float mouth = 60;  // m
  for (const SectionPoint& point : StyleOf(Area::Tunnel).right)
    for (float side : {-1.f, 1.f})
      for (float share : {.96f, .98f, 1.02f, 1.04f}) {
        const Vector3 eye = piece.PositionAt(mouth - 15, 0, 2.5f),
                      way = piece.PositionAt(mouth, side * point.d * share, 2 + (point.h - 2) * share) - eye;
        EXPECT_TRUE(std::ranges::any_of(std::array{piece.road.get(), piece.land.get(), piece.scenery.get()},
            [&](const Mesh* mesh) { return IsSeen(*mesh, eye, way); }))
            << point.d << ' ' << point.h << ' ' << side << ' ' << share;
      }
}

TEST(TrackMaker, BendsLeanInwards) {
  for (int area = 0; area < int(Area::Count); ++area) {
    const Piece bend = MakePiece(Area(area), Shape::S, 1);
    float inwards = 0;
    for (float z = 20; z < bend.exit.z - 20; z += 4) {
      const float curve = bend.Yaw(z + 4) - bend.Yaw(z - 4);  // to the right
      inwards += curve * (bend.PositionAt(z, -6).y - bend.PositionAt(z, 6).y);
    }
    EXPECT_GT(inwards, .1f) << CodeOf(Area(area));
  }
}

TEST(TrackMaker, SpectatorsKeepOffTheRoad) {
  Display::Open(Display::Kind::OffScreen);
  for (const char* area : {"RVR", "DTN", "FWY", "QRY"}) {
    const std::string name = std::string("trackPiece_LA_") + area + "_straight_A";
    float nearest = Infinity;  // m from the road's middle
    for (const auto& people :
        Resources::Load<SceneObject>("Track/crowd/" + name)->All<MeshRenderer>(Scope::Descendants, Inactive::Include))
      for (const Vertex& vertex : people->mesh->vertices)
        nearest = std::min(nearest, std::abs(vertex.position.x - ModelOf(name).PositionAt(vertex.position.z, 0).x));
    EXPECT_GT(nearest, 8) << name;
    EXPECT_LT(nearest, 20) << name;
  }
  Display::Close();
}

TEST(TrackMaker, TheSameVariantGivesTheSamePiece) {
  const Piece a = MakePiece(Area::River, Shape::S, 3), b = MakePiece(Area::River, Shape::S, 3),
              other = MakePiece(Area::River, Shape::S, 4);
  EXPECT_TRUE(AreSame(*a.road, *b.road));
  EXPECT_TRUE(AreSame(*a.scenery, *b.scenery));
  EXPECT_FALSE(AreSame(*a.road, *other.road));
}
