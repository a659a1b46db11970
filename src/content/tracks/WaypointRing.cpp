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

Owned<SceneObject> WaypointRing::Make() {
  // The ring's centre is the middle of the gate, 4 m above the road.
  const Ref<SceneObject> gate = AddGate("waypoint", piece.length / 2, /*length=*/3)->object;
  gate->Add<Waypoint>();
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  constexpr int segments = 10;
  constexpr float radius = 6.4f, gap = .12f;  // radius: m; gap: at both ends of a segment, as a fraction of its length
  const auto ringPoint = [](float position) {
    const float angle = position / segments * 2 * Pi;
    return Vector3(std::sin(angle), std::cos(angle), 0) * radius;
  };
  for (int i = 0; i < segments; ++i)
    builder.Beam(ringPoint(float(i) + gap), ringPoint(float(i) + 1 - gap), .3f, {0x50F080, Surface::Glow});
  AddPiece(*gate, "ring", std::move(mesh));
  return std::move(root);
}
static const ResourceMaker waypoints("Track/waypoint/*", MakerOf(&WaypointRing::Make));

}  // namespace content
