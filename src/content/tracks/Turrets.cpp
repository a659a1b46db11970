// Turrets beside the roads of Siberia, and the radio masts that they guard.
#include "content/tracks/Dressing.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/TurretGroup.h"

using KovraEngine::TurretAttackController, KovraEngine::TurretGroupController, KovraEngine::TurretMissile, KovraEngine::TurretUnit,
    KovraEngine::Gameplay::FormationAttackFormation, KovraEngine::Gameplay::FormationAttackSequence,
    KovraEngine::Gameplay::FormationAttackTargetMarker;

namespace content {

namespace {
struct Turrets : Dressing {
  using Dressing::Dressing;
  Owned<SceneObject> Make();
};
}  // namespace

static FormationAttackSequence TurretAttack(int volleys) {
  FormationAttackSequence sequence;
  // One volley: rows of targets along the road. The numbers are the targets' places across the road, as fractions of the width.
  // Targets only cover one side of the road, so that cars can evade to the other side. Half of the volleys are mirrored.
  sequence.Formations = {FormationAttackFormation{
      .Rows = {{.1f}, {0, .3f}, {.38f}},
      .AllowColumnReversal = true,
      .AllowColumnInversion = true,
      .RowForwardSpacing = {12, 16},
      .FormationWidth = 18,
  }};
  sequence.Repeats = volleys - 1;
  sequence.AttackInterval = {.2f, .4f};
  // s for which a target moves along the road before the gun fires. This is so short that the guns are still ahead of every car,
  // and all drivers see them fire.
  sequence.TargetLockTime = {.55f, .95f};
  sequence.LaunchBufferTime = .15f;
  sequence.LaunchBufferTimeIncrement = 0;
  sequence.LeadDistance = 165;
  return sequence;
}

namespace {
struct Layout {
  float from;     // z from which the other distances count; the attack begins just behind it
  float first;    // m from `from` to the first turret
  float spacing;  // m between turrets
  const FormationAttackSequence& sequence;
};
}  // namespace

static Layout LayoutOn(const Piece& piece) {
  static const FormationAttackSequence once = TurretAttack(/*volleys=*/1), twice = TurretAttack(/*volleys=*/2);
  if (piece.shape != Shape::Sweep) return {.from = 0, .first = 110, .spacing = 35, .sequence = once};
  // In a long bend, turrets fire twice. They begin where the road turns away from the slope on its left, so that their targets are
  // visible: in the first bend if that leads to the right, otherwise in the second bend.
  const bool beginsToTheRight = piece.Yaw(/*z=*/40) > 0;
  return {.from = beginsToTheRight ? 20.f : 120.f, .first = 130, .spacing = 55, .sequence = twice};
}

Owned<SceneObject> Turrets::Make() {
  const auto& [from, first, spacing, sequence] = LayoutOn(piece);
  constexpr float gateLength = 12;  // m
  const Ref<SceneObject> gate = AddGate("turrets", from + gateLength, gateLength)->object;
  const Ref<TurretGroupController> group = gate->Add<TurretGroupController>();
  Ref<TurretAttackController> attack = group->object->Add<TurretAttackController>();
  attack->AttackSequences = {&sequence};
  attack->TargetPlayerIfIdle = false;
  attack->m_TargetMarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
  attack->m_ProjectileData = {.ProjectileTemplate = Resources::Load<TurretMissile>("Race/TurretMissile"),
      .Damage = 15,          // percent
      .DamageRadius = 2.2f,  // m
      .TravelTime = 1.1f};   // s
  const bool isBelowGround = piece.area == Area::Bunker;
  const float distance = isBelowGround ? 9.7f : 12.6f;  // m from the road's middle
  float side = dice.Side();                             // side of the road, which alternates from turret to turret
  for (int i = 0; i < 3; ++i) {
    const Ref<SceneObject> instance =
        Put("Race/Turret", {.z = from + first + float(i) * spacing, .d = side * distance, .turn = 180});
    if (isBelowGround) instance->Transform()->SetLocalScale(Vector3(.7f));
    group->m_Units.push_back(instance->Get<TurretUnit>());
    side = -side;
  }
  // The mast stands between the turrets, on the side opposite the last turret.
  constexpr float mastZ = 162;  // m behind `from`
  if (!isBelowGround) Put("Track/Mast", {.z = from + mastZ, .d = side * distance * 1.4f});
  return std::move(root);
}
static const ResourceMaker turrets("Track/turrets/*", MakerOf(&Turrets::Make));

}  // namespace content
