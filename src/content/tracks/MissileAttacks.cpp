// Places on the road at which missiles hit, as two of the dangers in Dangers.h.
#include "content/tracks/Dressing.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/BlackhawkMissileEventTrigger.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TriggerMissile.h"

using KovraEngine::BlackHawkMissile, KovraEngine::BlackhawkMissileEventTrigger, KovraEngine::Gameplay::FormationAttackTargetMarker;

namespace content {

namespace {
class MissileAttacks : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> MakeMissiles();
  Owned<SceneObject> MakePursuit();

 private:
  Ref<TriggerMissile> AddMissile(SceneObject& parent, Vector3 target);
};
}  // namespace

// Adds a missile that comes from behind the player's camera.
Ref<TriggerMissile> MissileAttacks::AddMissile(SceneObject& parent, Vector3 target) {
  const Ref<SceneObject> shot = SceneObject::Create("shot", &parent);
  const Ref<SceneObject> place = SceneObject::Create("target", shot);
  place->Transform()->SetLocalPosition(target);
  const Ref<TriggerMissile> missile = shot->Add<TriggerMissile>();
  missile->m_Destination = place->Transform();
  missile->m_MissileTemplate = Resources::Load<BlackHawkMissile>("Race/GunshipMissile");
  missile->m_MarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
  missile->m_TravelDuration = 0;  // 0: the missile hits shortly before the player gets there
  missile->m_Damage = 130;        // percent; a car takes half of it when it touches the explosion, and the rest if it stays there
  missile->m_DamageRadius = 3;    // m
  return missile;
}

// Creates a row of missiles that hit one side of the road, the outer one in a bend.
Owned<SceneObject> MissileAttacks::MakeMissiles() {
  constexpr float first = 110, last = 179, spacing = 23;  // z of the impacts
  const Ref<TriggerRelay> relay = SceneObject::Create("missiles", root.get())->Add<TriggerRelay>();
  const float side = PickOuterSide((first + last) / 2);
  for (float z = first; z <= last; z += spacing) {
    const float distance = dice.Between(8, 12);  // m from the road's middle
    relay->m_Triggerables.push_back(AddMissile(*relay->object, piece.PositionAt(z, side * distance)));
  }
  AddEvent(/*z=*/6)->triggerableTarget = relay;
  return std::move(root);
}

// Creates a place at which the helicopter fires that pursues the player. Has no effect in levels without such a helicopter.
Owned<SceneObject> MissileAttacks::MakePursuit() {
  constexpr float triggerZ = 30, targetZ = 125;
  const Ref<SceneObject> gate = AddGate("pursuit", triggerZ, /*length=*/6)->object;
  const Ref<SceneObject> target = SceneObject::Create("target", root.get());
  target->Transform()->SetLocalPosition(piece.PositionAt(targetZ, dice.Between(-4, 4)));
  gate->Add<BlackhawkMissileEventTrigger>()->targetTransform = target->Transform();
  return std::move(root);
}

static const ResourceMaker missiles("Track/missiles/*", MakerOf(&MissileAttacks::MakeMissiles));
static const ResourceMaker pursuits("Track/pursuit/*", MakerOf(&MissileAttacks::MakePursuit));

}  // namespace content
