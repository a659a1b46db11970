// The models of a turret, "Race/Turret", and of the radio mast that turrets guard, "Track/Mast".
#include "content/cars/ModelPieces.h"
#include "content/race/Missiles.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/setpieces/TurretGroup.h"

using KovraEngine::TurretUnit;

namespace content {

static Owned<SceneObject> MakeTurret(const std::string&) {
  constexpr float height = 4.4f;     // m; height of the gun above the road
  constexpr float buriedHeight = 6;  // m
  const Brush concrete{0x8C949C, Surface::Concrete};
  const Brush steel = Brush::Lacquer(0x3E464E, {.roughness = .3f});
  const Brush dark = Brush::Lacquer(0x1E2226, {.roughness = .3f});
  Owned<SceneObject> turret = SceneObject::CreateTemplate("Turret");
  Owned<Mesh> base(new Mesh);
  MeshBuilder baseBuilder(*base);
  baseBuilder.Column({0, -buriedHeight, 0}, 1.9f, 1.5f, buriedHeight + height - .9f, 8, concrete);
  baseBuilder.Column({0, height - 1.5f, 0}, 1.72f, 1.72f, .35f, 8, {0xE0B030, Surface::Hazard});
  baseBuilder.Column({0, height - .9f, 0}, 1.05f, .95f, .4f, 12, steel);
  AddPiece(*turret, "base", std::move(base))->castsShadow = true;

  Ref<SceneObject> gun = SceneObject::Create("gun", turret.get());
  gun->Transform()->SetLocalPosition({0, height, 0});
  Owned<Mesh> head(new Mesh);
  // The head, its hatch, two barrels and a red lamp.
  MeshBuilder headBuilder(*head, MeshBuilder::Kind::Moving);
  headBuilder.Box({0, -.45f, -.2f}, {1.7f, 1, 2}, steel, dark);
  headBuilder.Box({0, .5f, -.5f}, {.9f, .3f, 1}, dark);
  for (float side : {-.5f, .5f}) {
    headBuilder.Pipe({side, .05f, .7f}, {side, .05f, 2.7f}, .14f, 8, dark, Ends::Closed);
    headBuilder.Pipe({side, .05f, 2.45f}, {side, .05f, 2.75f}, .2f, 8, steel, Ends::Closed);
  }
  headBuilder.Box({0, .02f, .82f}, {.28f, .28f, .1f}, {0xFF2010, Surface::Glow});
  AddPiece(*gun, "head", std::move(head))->castsShadow = true;
  Ref<SceneObject> muzzle = SceneObject::Create("muzzle", gun);
  muzzle->Transform()->SetLocalPosition({0, .05f, 2.9f});

  Ref<TurretUnit> unit = turret->Add<TurretUnit>();
  unit->m_GunTransform = gun->Transform();
  unit->m_MuzzleTransform = muzzle->Transform();
  unit->m_LaunchEffect = AddLaunchFlare(*muzzle);
  return turret;
}
static const ResourceMaker turret("Race/Turret", &MakeTurret);

// Creates the radio mast that the turrets guard: a lattice in red and white, with dishes along the road.
static Owned<SceneObject> MakeMast(const std::string&) {
  constexpr float top = 24, bottomHalfWidth = 1.8f, topHalfWidth = .8f, sectionHeight = 4, buriedHeight = 8;  // m
  const Brush red{0xC83A28}, white{0xF0F2F2}, dish{0xB8C2CA};
  Owned<SceneObject> mast = SceneObject::CreateTemplate("Mast");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  const auto legPoint = [](int i, float h) {
    static constexpr Vector2 corners[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    const Vector2 place = corners[i % 4] * Lerp(bottomHalfWidth, topHalfWidth, Clamp01(h / top));
    return Vector3(place.x, h, place.y);
  };
  bool isRed = false;
  for (float h = -buriedHeight; h < top; h += sectionHeight) {
    for (int i = 0; i < 4; ++i) {
      builder.Beam(legPoint(i, h), legPoint(i, h + sectionHeight), .5f, isRed ? red : white);
      builder.Beam(legPoint(i, h), legPoint(i + 1, h + sectionHeight), .25f, isRed ? red : white);
    }
    isRed = !isRed;
  }
  for (auto [h, side] : {std::pair(20.f, -1.f), {16, 1}, {12, -1}})
    builder.Pipe({0, h, side * 1.2f}, {0, h, side * 1.6f}, 1.4f, 16, dish, Ends::Closed);
  builder.Box({0, top, 0}, Vector3(.5f), {0xFF2818, Surface::Glow});
  AddPiece(*mast, "shape", std::move(mesh))->castsShadow = true;
  return mast;
}
static const ResourceMaker mast("Track/Mast", &MakeMast);

}  // namespace content
