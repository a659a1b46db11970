// The models of a turret, "Race/Turret", and of the radio mast that turrets guard, "Track/Mast". Lengths are in m: x to the right,
// y up from the road, z forward.
#include "content/cars/ModelPieces.h"
#include "content/race/Missiles.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/setpieces/TurretGroup.h"

using KovraEngine::TurretUnit;

namespace content {

// ---- a turret

static constexpr float gunHeight = 4.4f;  // of the axis on which the gun turns
static const Brush turretSteel = Brush::Lacquer(0x3E464E, {.roughness = .3f});

static Owned<Mesh> MakeTurretBase() {
  constexpr float buriedHeight = 6;       // so that the base also stands on slopes
  constexpr float top = gunHeight - .9f;  // of the concrete
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Column({0, -buriedHeight, 0}, 1.9f, 1.5f, buriedHeight + top, 8, {0x8C949C, Surface::Concrete});
  builder.Column({0, gunHeight - 1.5f, 0}, 1.72f, 1.72f, .35f, 8, {0xE0B030, Surface::Hazard});  // striped ring
  builder.Column({0, top, 0}, 1.05f, .95f, .4f, 12, turretSteel);                                // pivot
  return mesh;
}

// Makes the turning part. Its origin is on the axis.
static Owned<Mesh> MakeGun() {
  const Brush dark = Brush::Lacquer(0x1E2226, {.roughness = .3f});
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  builder.Box({0, -.45f, -.2f}, {1.7f, 1, 2}, turretSteel, dark);  // housing
  builder.Box({0, .5f, -.5f}, {.9f, .3f, 1}, dark);                // hatch
  for (float x : {-.5f, .5f}) {                                    // two barrels with muzzle brakes
    builder.Pipe({x, .05f, .7f}, {x, .05f, 2.7f}, .14f, 8, dark, Ends::Closed);
    builder.Pipe({x, .05f, 2.45f}, {x, .05f, 2.75f}, .2f, 8, turretSteel, Ends::Closed);
  }
  builder.Box({0, .02f, .82f}, {.28f, .28f, .1f}, {0xFF2010, Surface::Glow});  // red lamp
  return mesh;
}

static Owned<SceneObject> MakeTurret(const std::string&) {
  Owned<SceneObject> turret = SceneObject::CreateTemplate("Turret");
  AddPiece(*turret, "base", MakeTurretBase())->castsShadow = true;
  const Ref<SceneObject> gun = SceneObject::Create("gun", turret.get());
  gun->Transform()->SetLocalPosition({0, gunHeight, 0});
  AddPiece(*gun, "head", MakeGun())->castsShadow = true;
  const Ref<SceneObject> muzzle = SceneObject::Create("muzzle", gun);  // between the ends of both barrels
  muzzle->Transform()->SetLocalPosition({0, .05f, 2.9f});

  const Ref<TurretUnit> unit = turret->Add<TurretUnit>();
  unit->m_GunTransform = gun->Transform();
  unit->m_MuzzleTransform = muzzle->Transform();
  unit->m_LaunchEffect = AddLaunchFlare(*muzzle);
  return turret;
}
static const ResourceMaker turret("Race/Turret", &MakeTurret);

// ---- the radio mast

static constexpr float mastTop = 24;

// Returns a point on one of the mast's legs. They converge up to the top.
static Vector3 LegPoint(int leg, float height) {
  constexpr float bottomHalfWidth = 1.8f, topHalfWidth = .8f;
  static constexpr Vector2 corners[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
  const Vector2 place = corners[leg % 4] * Lerp(bottomHalfWidth, topHalfWidth, Clamp01(height / mastTop));
  return {place.x, height, place.y};
}

// Builds a part of the lattice: the four legs, and a brace from each leg to the next one.
static void BuildLattice(MeshBuilder& builder, float from, float to, const Brush& paint) {
  for (int leg = 0; leg < 4; ++leg) {
    builder.Beam(LegPoint(leg, from), LegPoint(leg, to), .5f, paint);
    builder.Beam(LegPoint(leg, from), LegPoint(leg + 1, to), .25f, paint);
  }
}

static Owned<SceneObject> MakeMast(const std::string&) {
  constexpr float buriedHeight = 8, sectionHeight = 4;
  constexpr int sections = int((mastTop + buriedHeight) / sectionHeight);
  const Brush red{0xC83A28}, white{0xF0F2F2}, grey{0xB8C2CA};
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (int i = 0; i < sections; ++i) {
    const float from = sectionHeight * float(i) - buriedHeight;
    BuildLattice(builder, from, from + sectionHeight, i % 2 ? red : white);
  }

  // Dishes that face along the road, in both directions
  struct Dish {
    float height, direction;
  };
  for (const auto& [height, direction] : {Dish{20, -1}, Dish{16, 1}, Dish{12, -1}})
    builder.Pipe({0, height, direction * 1.2f}, {0, height, direction * 1.6f}, 1.4f, 16, grey, Ends::Closed);
  builder.Box({0, mastTop, 0}, Vector3(.5f), {0xFF2818, Surface::Glow});  // warning light

  Owned<SceneObject> mast = SceneObject::CreateTemplate("Mast");
  AddPiece(*mast, "shape", std::move(mesh))->castsShadow = true;
  return mast;
}
static const ResourceMaker mast("Track/Mast", &MakeMast);

}  // namespace content
