// Rings over the road through which the player has to drive, in races that lead to the army's convoy.
#include <cmath>
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/track/TrackMarkers.h"

namespace content {

namespace {
struct WaypointRing : Dressing {
  using Dressing::Dressing;
  Owned<SceneObject> Make();
};
}  // namespace

// Makes an upright ring of glowing beams, with gaps between them.
static Owned<Mesh> MakeRingMesh() {
  constexpr int segments = 10;
  constexpr float radius = 6.4f;  // m
  constexpr float gap = .12f;     // at both ends of a segment, as a share of its length
  const auto pointAt = [](float segment) {
    const float angle = segment / segments * 2 * Pi;
    return Vector3(std::sin(angle), std::cos(angle), 0) * radius;
  };

  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (int i = 0; i < segments; ++i)
    builder.Beam(pointAt(float(i) + gap), pointAt(float(i) + 1 - gap), .3f, {0x50F080, Surface::Glow});
  return mesh;
}

Owned<SceneObject> WaypointRing::Make() {
  // The trigger's origin is 4 m above the road, where the ring has its centre.
  const Ref<SceneObject> trigger = AddGate("waypoint", piece.length / 2, /*length=*/3)->object;
  trigger->Add<Waypoint>();
  AddPiece(*trigger, "ring", MakeRingMesh());
  return std::move(root);
}
static const ResourceMaker waypoints("Track/waypoint/*", MakerOf(&WaypointRing::Make));

}  // namespace content
