// Turrets beside the roads of Siberia, and the radio masts that they guard.
#include "content/cars/ModelPieces.h"
#include "content/race/Missiles.h"
#include "content/tracks/Dressing.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/TurretGroup.h"

using KovraEngine::TurretAttackController, KovraEngine::TurretGroupController, KovraEngine::TurretMissile, KovraEngine::TurretUnit,
    KovraEngine::Gameplay::FormationAttackFormation, KovraEngine::Gameplay::FormationAttackSequence,
    KovraEngine::Gameplay::FormationAttackTargetMarker;

namespace content {

static Owned<SceneObject> MakeTurret(const std::string&) {
  constexpr float height = 4.4f;  // m of the gun above the road
  const Brush concrete{0x8C949C, Surface::Concrete}, steel = Brush::Lacquer(0x3E464E, {.roughness = .3f}),
                                                     dark = Brush::Lacquer(0x1E2226, {.roughness = .3f});
  Owned<SceneObject> turret = SceneObject::CreateTemplate("Turret");
  Owned<Mesh> base(new Mesh);
  MeshBuilder baseBuilder(*base);
  baseBuilder.Column({0, -6, 0}, 1.9f, 1.5f, 6 + height - .9f, 8, concrete);
  baseBuilder.Column({0, height - 1.5f, 0}, 1.72f, 1.72f, .35f, 8, {0xE0B030, Surface::Hazard});
  baseBuilder.Column({0, height - .9f, 0}, 1.05f, .95f, .4f, 12, steel);
  AddPiece(*turret, "base", std::move(base))->castsShadow = true;

  Ref<SceneObject> gun = SceneObject::Create("gun", turret.get());
  gun->Transform()->SetLocalPosition({0, height, 0});
  Owned<Mesh> head(new Mesh);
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
  const auto leg = [](int i, float h) {
    static constexpr Vector2 corners[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    const Vector2 place = corners[i % 4] * Lerp(bottomHalfWidth, topHalfWidth, Clamp01(h / top));
    return Vector3(place.x, h, place.y);
  };
  bool isRed = false;
  for (float h = -buriedHeight; h < top; h += sectionHeight) {
    for (int i = 0; i < 4; ++i) {
      builder.Beam(leg(i, h), leg(i, h + sectionHeight), .5f, isRed ? red : white);
      builder.Beam(leg(i, h), leg(i + 1, h + sectionHeight), .25f, isRed ? red : white);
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

namespace {
struct Turrets : Dressing {
  using Dressing::Dressing;
  Owned<SceneObject> Make();
};
}  // namespace

static FormationAttackSequence TurretAttack(int volleys) {
  FormationAttackSequence sequence;
  // One volley: rows of targets along the road, each with their places across it, as fractions of the width.
  sequence.Formations = {FormationAttackFormation{
      .Rows = {{.1f}, {0, .3f}, {.38f}},
      .AllowColumnReversal = true,
      .AllowColumnInversion = true,
      .RowForwardSpacing = {12, 16},
      .FormationWidth = 18,
  }};
  sequence.Repeats = volleys - 1;
  sequence.AttackInterval = {.2f, .4f};
  sequence.TargetLockTime = {.55f, .95f};  // no car has passed the guns by then, so all drivers see them fire
  sequence.LaunchBufferTime = .15f;
  sequence.LaunchBufferTimeIncrement = 0;
  sequence.LeadDistance = 165;
  return sequence;
}

Owned<SceneObject> Turrets::Make() {
  static const FormationAttackSequence once = TurretAttack(/*volleys=*/1), twice = TurretAttack(/*volleys=*/2);
  struct Layout {
    float from;     // z where the attack is prepared
    float first;    // m from there to the first turret
    float spacing;  // m between turrets
    const FormationAttackSequence& sequence;
  };
  // In a long bend turrets fire twice, beginning where the road turns away from the slope, so that their targets are visible.
  const float awayFromSlope = piece.Yaw(40) > 0 ? 20 : 120;  // z
  const bool isLong = piece.shape == Shape::Sweep;
  const auto& [from, first, spacing, sequence] = isLong
      ? Layout{.from = awayFromSlope, .first = 130, .spacing = 55, .sequence = twice}
      : Layout{.from = 0, .first = 110, .spacing = 35, .sequence = once};
  Ref<TurretGroupController> group = AddGate("turrets", from + 12, /*length=*/12)->object->Add<TurretGroupController>();
  Ref<TurretAttackController> attack = group->object->Add<TurretAttackController>();
  attack->AttackSequences = {&sequence};
  attack->TargetPlayerIfIdle = false;
  attack->m_TargetMarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
  attack->m_ProjectileData = {.ProjectileTemplate = Resources::Load<TurretMissile>("Race/TurretMissile"),
      .Damage = 15,
      .DamageRadius = 2.2f,
      .TravelTime = 1.1f};
  const bool isBelowGround = piece.area == Area::Bunker;
  const float distance = isBelowGround ? 9.7f : 12.6f;  // m from the road's middle
  float side = dice.Side();                             // alternates
  for (int i = 0; i < 3; ++i) {
    const Ref<SceneObject> instance =
        Put("Race/Turret", {.z = from + first + float(i) * spacing, .d = side * distance, .turn = 180});
    if (isBelowGround) instance->Transform()->SetLocalScale(Vector3(.7f));
    group->m_Units.push_back(instance->Get<TurretUnit>());
    side = -side;
  }
  // The mast stands opposite the last turret.
  if (!isBelowGround) Put("Track/Mast", {.z = from + 162, .d = side * distance * 1.4f});
  return std::move(root);
}
static const ResourceMaker turrets("Track/turrets/*", MakerOf(&Turrets::Make));

}  // namespace content
