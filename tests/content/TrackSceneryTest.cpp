// Tests of what stands beside the road and over it.
#include <algorithm>
#include <cmath>
#include "content/tracks/AreaStyle.h"
#include "content/tracks/Course.h"
#include "content/tracks/PieceModel.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "tests/World.h"
#include "tests/content/OffscreenDisplay.h"
#include "tests/content/TrackPieces.h"
#include "tests/content/Triangles.h"
using namespace content;

// Returns whether a mesh has no holes: then the normals of its faces, each as long as the face is large, add up to zero.
static bool IsClosed(const Mesh& mesh) {
  constexpr float tolerance = .002f;  // as a fraction of the mesh's area
  Vector3 sum(0);
  float totalArea = 0;
  for (const auto& [a, b, c] : TrianglesOf(mesh)) {
    const Vector3 face = Cross(b->position - a->position, c->position - a->position);
    sum += face;
    totalArea += Magnitude(face);
  }
  return Magnitude(sum) < tolerance * totalArea;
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
      const SolidMesh scenery(*piece.scenery);
      // All places where cars drive, from their wheels to above their roofs. d, h: see PositionAt
      for (const float d : {-7.5f, -4.f, 0.f, 4.f, 7.5f})
        for (const float h : {.5f, 3.5f})
          for (float z = 0; z < piece.length; z += step)
            EXPECT_FALSE(Physics::Linecast(piece.PositionAt(z, d, h), piece.PositionAt(z + step, d, h)))
                << CodeOf(area) << variant << " at " << z << ' ' << d << ' ' << h;
    }
}

TEST(TrackPieces, SpectatorsKeepOffTheRoad) {
  constexpr float maxDistance = 20;  // m from the road's middle; the crowd should be close to the race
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
    EXPECT_LT(nearest, maxDistance) << name;
  }
}

// Looks from the road at places a little inside and outside of the rim of a tunnel's mouth.
TEST(TrackPieces, NoSkyIsSeenThroughTheRimOfATunnel) {
  constexpr float mouth = 60;                          // z, see Course::LayOutTransition
  constexpr float middleHeight = 2;                    // m; of the arch, see Portal::center in TransitionProps.cpp
  constexpr float eyeHeight = 2.5f, eyeDistance = 15;  // m above the road, and from the mouth
  constexpr float farAway = 1000;                      // m
  const Piece piece = MakeTransition(Area::Industry, Area::Quarry);
  const SolidMesh road(*piece.road), land(*piece.land), scenery(*piece.scenery);
  const Vector3 eye = piece.PositionAt(mouth - eyeDistance, 0, eyeHeight);
  for (const SectionPoint& point : StyleOf(Area::Tunnel).right)
    for (const float side : {-1.f, 1.f})
      for (const float scale : {.96f, .98f, 1.02f, 1.04f}) {
        const float height = middleHeight + (point.h - middleHeight) * scale;
        const Vector3 direction = Normalized(piece.PositionAt(mouth, side * point.d * scale, height) - eye);
        EXPECT_TRUE(Physics::Raycast(eye, direction, farAway)) << point.d << ' ' << point.h << ' ' << side << ' ' << scale;
      }
}
