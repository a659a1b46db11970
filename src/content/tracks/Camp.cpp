// A camp of the road's guards, as one of the dangers in Dangers.h: watchtowers, crates and barrels.
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/track/TrackMarkers.h"

namespace content {

// ---- a watchtower. Lengths are in m; the origin is on the ground, and the road leads along z.

// Adds four legs, and a brace on each side.
static void BuildTowerLegs(MeshBuilder& builder, const Brush& wood) {
  constexpr float top = 8.2f, legDistance = 1.1f;  // legDistance: x and z of the legs' upper ends
  constexpr float bottom = -4, spread = 1.3f;      // in the ground, which may slope; the lower ends are further apart
  for (float x : {-legDistance, legDistance})
    for (float z : {-legDistance, legDistance})
      builder.Beam({x * spread, bottom, z * spread}, {x, top, z}, /*thickness=*/.2f, wood);

  constexpr float braceFrom = 1, braceTo = 5.2f, braceDistance = 1.2f;
  for (float side : {-braceDistance, braceDistance}) {
    builder.Beam({-braceDistance, braceFrom, side}, {braceDistance, braceTo, side}, .13f, wood);
    builder.Beam({side, braceFrom, braceDistance}, {side, braceTo, -braceDistance}, .13f, wood);
  }
}

static void BuildWatchtower(MeshBuilder& builder) {
  const Brush wood{0x6E5640}, roof{0x4A5540}, steel{0x3E464E}, light{0xFFF4D0, Surface::Glow};
  BuildTowerLegs(builder, wood);

  // The platform with its parapet, and the roof
  constexpr float width = 3, parapetDistance = 1.45f, parapetBottom = 5.6f;
  builder.Box({0, 5.4f, 0}, {width, .25f, width}, wood);
  for (float side : {-parapetDistance, parapetDistance}) {
    builder.Box({side, parapetBottom, 0}, {.1f, 1, width}, wood);
    builder.Box({0, parapetBottom, side}, {width, 1, .1f}, wood);
  }
  builder.Box({0, 8.1f, 0}, {3.4f, .3f, 3.4f}, roof);

  // The searchlight, which shines towards the approaching cars
  builder.Pipe({0, 6.9f, -1.3f}, {0, 6.8f, -1.8f}, /*radius=*/.4f, 10, steel, Ends::Closed);
  builder.Pipe({0, 6.79f, -1.81f}, {0, 6.78f, -1.86f}, /*radius=*/.34f, 10, light, Ends::Closed);
}

static Owned<SceneObject> MakeWatchtower(const std::string&) {
  Owned<SceneObject> tower = SceneObject::CreateTemplate("Watchtower");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  BuildWatchtower(builder);
  AddPiece(*tower, "shape", std::move(mesh))->castsShadow = true;
  return tower;
}
static const ResourceMaker watchtower("Track/Watchtower", &MakeWatchtower);

// ---- the camp

namespace {
struct Camp : Dressing {
  using Dressing::Dressing;
  Owned<SceneObject> Make();
};
}  // namespace

Owned<SceneObject> Camp::Make() {
  constexpr float towerDistance = 12.6f;  // m from the road's middle
  for (float z : {50.f, 105.f, 160.f}) {
    const float side = dice.Side();
    Put("Track/Watchtower", {.z = z, .d = side * towerDistance});
    Pile("crate", z + 5, side, {.width = 3, .height = 2});
    Pile("redBarrel", z + 9, side, {.width = 3, .height = 2});
    Pile("crate", z + 14, -side, {.width = 2, .height = 2});
  }
  root->Add<MeshCombineParent>();
  MergeMarkedMeshes();
  return std::move(root);
}
static const ResourceMaker camps("Track/camp/*", MakerOf(&Camp::Make));

}  // namespace content
