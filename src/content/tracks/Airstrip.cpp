#include "content/tracks/Airstrip.h"
#include "content/cars/ModelPieces.h"
#include "game/race/track/FilledWhenNear.h"

namespace content {

static void AddRunwayLights(SceneObject& root, const Piece& piece) {
  constexpr float first = 6, spacing = 12;  // m along the road
  constexpr float distance = 9;             // m from the road's middle
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder lights(*mesh);
  for (float z = first; z < piece.length; z += spacing)
    for (float side : {-1.f, 1.f}) {
      lights.SetOrigin(piece.PositionAt(z, side * distance));
      lights.Box(/*base=*/Vector3(0), /*size=*/{.24f, .5f, .24f}, {0xFFB040, Surface::Glow});
    }
  AddPiece(root, "runway lights", std::move(mesh));
}

void AddAirstrip(SceneObject& root, const Piece& piece) {
  static constexpr struct {
    const char* path;
    float z;         // m along the road
    float d;         // m to the right of its middle
    float turn = 0;  // degrees from its direction, clockwise from above
  } things[] = {
      {.path = "Track/Plane", .z = 132, .d = -29, .turn = -38},
      {.path = "Track/ArmyLorry", .z = 168, .d = -15, .turn = 60},
      {.path = "Track/Beacon", .z = 196, .d = 0},
  };
  AddRunwayLights(root, piece);
  const Ref<FilledWhenNear> airstrip = SceneObject::Create("airstrip", &root)->Add<FilledWhenNear>();
  for (const auto& thing : things) {
    const float yaw = piece.Yaw(thing.z) * Rad2Deg + thing.turn;
    airstrip->things.push_back({.path = thing.path, .position = piece.PositionAt(thing.z, thing.d), .yaw = yaw});
  }
}

}  // namespace content
