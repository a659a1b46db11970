#include <algorithm>
#include <cmath>
#include "content/tracks/Course.h"
#include "content/tracks/PieceModel.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "tests/World.h"
#include "tests/content/TrackPieces.h"
using namespace content;

// Returns whether a mesh has no holes: then the directions of its faces, weighted by their areas, add up to zero.
static bool IsClosed(const Mesh& mesh) {
  Vector3 sum(0);
  float total = 0;
  for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const auto corner = [&](size_t k) { return mesh.vertices[mesh.triangles[i + k]].position; };
    const Vector3 face = Cross(corner(1) - corner(0), corner(2) - corner(0));
    sum += face;
    total += Magnitude(face);
  }
  return Magnitude(sum) < .002f * total;
}

// Movable objects can be seen from all sides once a car has hit them.
TEST(TrackPieces, MovableThingsHaveClosedMeshes) {
  const OffscreenDisplay display;
  for (const char* thing : {"Track/Rock", "Track/Things/barrel", "Track/Things/crate", "Track/Things/carton",
           "Track/Things/barrier", "Track/Things/fence", "Track/Lorry"}) {
    const auto shapes = Resources::Load<SceneObject>(thing)->All<MeshRenderer>(Scope::Descendants, Inactive::Include);
    EXPECT_FALSE(shapes.empty()) << thing;
    for (const Ref<MeshRenderer>& shape : shapes) {
      if (!shape->castsShadow) continue;  // objects without thickness cast no shadow, and needn't be closed
      EXPECT_TRUE(IsClosed(*shape->mesh)) << thing << ' ' << shape->object->name;
    }
  }
}

// Beside a long bend, a house, a ship or a bridge's pillar could reach onto the road further ahead.
TEST(TrackPieces, NothingStandsOnASweepingRoad) {
  constexpr float step = 5;  // m
  for (const Area area : All<Area>())
    for (uint32_t variant = 1; variant <= uint32_t(VariantsOf(Shape::Sweep)); ++variant) {
      const Piece piece = MakePiece(area, Shape::Sweep, variant);
      const Ref<SceneObject> scenery = AddCollider(*piece.scenery);
      // All places where cars drive, from their wheels to above their roofs
      for (const float aside : {-7.5f, -4.f, 0.f, 4.f, 7.5f})
        for (const float height : {.5f, 3.5f})
          for (float z = 0; z < piece.length; z += step)
            EXPECT_FALSE(Physics::Linecast(piece.PositionAt(z, aside, height), piece.PositionAt(z + step, aside, height)))
                << CodeOf(area) << variant << " at " << z << ' ' << aside << ' ' << height;
      scenery->Destroy();
    }
}

TEST(TrackPieces, SpectatorsKeepOffTheRoad) {
  constexpr float furthest = 20;  // m from the road's middle; the crowd should be close to the race
  const OffscreenDisplay display;
  for (const char* area : {"RVR", "DTN", "FWY", "QRY"}) {  // areas with spectators
    const std::string name = std::string("trackPiece_LA_") + area + "_straight_A";
    const Piece& piece = LoadPiece(name);
    const Ref<SceneObject> crowd = Resources::Load<SceneObject>("Track/crowd/" + name);
    float nearest = Infinity;  // m from the road's middle
    for (const Ref<MeshRenderer>& people : crowd->All<MeshRenderer>(Scope::Descendants, Inactive::Include))
      for (const Vertex& vertex : people->mesh->vertices) {
        const float middle = piece.PositionAt(vertex.position.z, 0).x;
        nearest = std::min(nearest, std::abs(vertex.position.x - middle));
      }
    EXPECT_GT(nearest, Course::halfRoadWidth) << name;
    EXPECT_LT(nearest, furthest) << name;
  }
}
