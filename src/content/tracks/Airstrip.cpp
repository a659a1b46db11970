#include "content/tracks/Airstrip.h"
#include "content/cars/ModelPieces.h"
#include "game/race/track/FilledWhenNear.h"

namespace content {

static void AddRunwayLights(SceneObject& root, const Piece& piece) {
  constexpr float first = 6, spacing = 12, distance = 9;  // m; distance: from the road's middle
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder lights(*mesh);
  for (float z = first; z < piece.length; z += spacing)
    for (float side : {-1.f, 1.f}) {
      lights.SetOrigin(piece.PositionAt(z, side * distance));
      lights.Box(Vector3(0), {.24f, .5f, .24f}, {0xFFB040, Surface::Glow});
    }
  AddPiece(root, "runway lights", std::move(mesh));
}

void AddAirstrip(SceneObject& root, const Piece& piece) {
  AddRunwayLights(root, piece);
  struct Thing {
    const char* path;
    float z;     // m along the road
    float d;     // m to the right of its middle
    float turn;  // degrees
  };
  const Ref<FilledWhenNear> place = SceneObject::Create("airstrip", &root)->Add<FilledWhenNear>();
  for (const Thing& thing : {Thing{.path = "Track/Plane", .z = 132, .d = -29, .turn = -38},
           Thing{.path = "Track/ArmyLorry", .z = 168, .d = -15, .turn = 60},
           Thing{.path = "Track/Beacon", .z = 196, .d = 0, .turn = 0}})
    place->things.push_back({thing.path, piece.PositionAt(thing.z, thing.d), piece.Yaw(thing.z) * Rad2Deg + thing.turn});
}

}  // namespace content
