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
struct Layout {
  float attackZ;        // z where the attack begins; the distances below count from there
  float firstDistance;  // m to the first turret
  float spacing;        // m between turrets
  const FormationAttackSequence& attack;
};

class Turrets : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  Ref<TurretGroupController> AddGroup(const Layout& layout);
};
}  // namespace

static FormationAttackSequence MakeAttack(int volleys) {
  FormationAttackSequence attack;
  // One volley: rows of targets along the road. The numbers are the targets' places across the road, as fractions of the width.
  // Targets only cover one side of the road, so that cars can evade to the other side. Half of the volleys are mirrored.
  attack.Formations = {FormationAttackFormation{
      .Rows = {{.1f}, {0, .3f}, {.38f}},
      .AllowColumnReversal = true,
      .AllowColumnInversion = true,
      .RowForwardSpacing = {12, 16},
      .FormationWidth = 18,
  }};
  attack.Repeats = volleys - 1;
  attack.AttackInterval = {.2f, .4f};
  attack.TargetLockTime = {.55f, .95f};  // so short that the guns are still ahead of every car, and all drivers see them fire
  attack.LaunchBufferTime = .15f;
  attack.LaunchBufferTimeIncrement = 0;
  attack.LeadDistance = 165;
  return attack;
}

static Layout LayoutOn(const Piece& piece) {
  static const FormationAttackSequence oneVolley = MakeAttack(1), twoVolleys = MakeAttack(2);
  if (piece.shape != Shape::Sweep) return {.attackZ = 0, .firstDistance = 110, .spacing = 35, .attack = oneVolley};
  // In a long bend, the attack begins where the road turns away from the slope on its left, so that the targets are visible: in the
  // first bend if that leads to the right, otherwise in the second bend.
  const bool beginsToTheRight = piece.Yaw(/*z=*/40) > 0;
  return {.attackZ = beginsToTheRight ? 20.f : 120.f, .firstDistance = 130, .spacing = 55, .attack = twoVolleys};
}

// Adds the trigger that starts the attack, with the group to which the turrets belong.
Ref<TurretGroupController> Turrets::AddGroup(const Layout& layout) {
  constexpr float triggerLength = 12;  // m
  const Ref<SceneObject> trigger = AddGate("turrets", layout.attackZ + triggerLength, triggerLength)->object;
  const Ref<TurretGroupController> group = trigger->Add<TurretGroupController>();
  const Ref<TurretAttackController> controller = trigger->Add<TurretAttackController>();
  controller->AttackSequences = {&layout.attack};
  controller->TargetPlayerIfIdle = false;
  controller->m_TargetMarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
  controller->m_ProjectileData = {
      .ProjectileTemplate = Resources::Load<TurretMissile>("Race/TurretMissile"),
      .Damage = 15,          // percent
      .DamageRadius = 2.2f,  // m
      .TravelTime = 1.1f,    // s
  };
  return group;
}

Owned<SceneObject> Turrets::Make() {
  const Layout layout = LayoutOn(piece);
  const Ref<TurretGroupController> group = AddGroup(layout);
  const bool isBelowGround = piece.area == Area::Bunker;
  const float roadsideDistance = isBelowGround ? 9.7f : 12.6f;  // m from the road's middle
  const float firstSide = dice.Side();

  // Three turrets on alternate sides of the road
  for (int i = 0; i < 3; ++i) {
    const float z = layout.attackZ + layout.firstDistance + float(i) * layout.spacing;
    const float side = i % 2 ? -firstSide : firstSide;
    const Ref<SceneObject> turret = Put("Race/Turret", {.z = z, .d = side * roadsideDistance, .turn = 180});
    if (isBelowGround) turret->Transform()->SetLocalScale(Vector3(.7f));
    group->m_Units.push_back(turret->Get<TurretUnit>());
  }

  // The mast that they guard, opposite the last turret and further from the road
  constexpr float mastDistance = 162;  // m from the beginning of the attack
  if (!isBelowGround) Put("Track/Mast", {.z = layout.attackZ + mastDistance, .d = -firstSide * roadsideDistance * 1.4f});
  return std::move(root);
}
static const ResourceMaker turrets("Track/turrets/*", MakerOf(&Turrets::Make));

}  // namespace content
