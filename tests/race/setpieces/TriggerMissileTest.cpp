// Missiles that are fired when the player reaches a certain place.
#include "game/race/effects/EffectsManager.h"
#include "game/race/track/TriggerMissile.h"
#include "tests/race/setpieces/GunshipChase.h"

using namespace engine;
using namespace KovraEngine;
using Gameplay::FormationAttackTargetMarker;

static constexpr float damageRadius = 7;  // m

static Ref<TriggerMissile> AddMissileTrigger(const GunshipChase& chase) {
  const Ref<TriggerMissile> trigger = SceneObject::Create("trigger", chase.level->object)->Add<TriggerMissile>();
  trigger->m_AllowSpawnFromChopper = true;
  trigger->m_MissileTemplate = Resources::Load<BlackHawkMissile>("Race/GunshipMissile");
  trigger->m_MarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
  trigger->m_DamageRadius = damageRadius;
  return trigger;
}

TEST(TriggeredMissiles, ComeFromTheGunshipIfThereIsOne) {
  GunshipChase chase;
  chase.Drive(.1f);
  AddMissileTrigger(chase)->Trigger();
  const Ref<BlackHawkMissile> missile = SceneObject::FindInScenes<BlackHawkMissile>();
  ASSERT_TRUE(missile);
  EXPECT_LT(Distance(PositionOf(*missile), PositionOf(*chase.gunship)), 15);
}

TEST(TriggeredMissiles, ComeFromBehindTheCameraWithoutAGunship) {
  GunshipChase chase;
  chase.gunship->object->Destroy();
  chase.Drive(.1f);
  AddMissileTrigger(chase)->Trigger();
  const auto missiles = SceneObject::AllInScenes<BlackHawkMissile>();
  ASSERT_EQ(missiles.size(), 1u);
  const Transform& camera = *chase.race->Camera()->Camera()->object->Transform();
  EXPECT_LT(camera.InverseTransformPoint(PositionOf(*missiles[0])).z, 0) << "the missile doesn't start behind the camera";
  EXPECT_TRUE(Data_Audio::sounds().HelicopterMissileFire()->IsPlaying());
}

TEST(TriggeredMissiles, AreHarmlessJustAfterTheStart) {
  for (const bool hasGunship : {true, false}) {
    SCOPED_TRACE(hasGunship ? "from the gunship" : "from behind the camera");
    Reset();
    GunshipChase chase;
    chase.sequence.CanHarmPlayer = false;  // only the trigger's missiles are tested
    if (!hasGunship) chase.gunship->object->Destroy();
    const auto healthAfterMissile = [&] {
      const Ref<TriggerMissile> trigger = AddMissileTrigger(chase);
      trigger->m_DamageRadius = 1000;  // m; the player can't escape
      trigger->Trigger();
      chase.Drive(3);
      return chase.player->HealthP();
    };
    chase.Drive(.1f);
    EXPECT_EQ(healthAfterMissile(), 1);
    EXPECT_LT(healthAfterMissile(), 1);
  }
}

TEST(TriggeredMissiles, MarkTheirTargetUntilTheyExplode) {
  GunshipChase chase;
  chase.gunship->object->Destroy();
  chase.Drive(.1f);
  AddMissileTrigger(chase)->Trigger();
  const auto markers = SceneObject::AllInScenes<FormationAttackTargetMarker>();
  ASSERT_EQ(markers.size(), 1u);
  EXPECT_EQ(markers[0]->CurrentState(), FormationAttackTargetMarker::State::LockedOn);
  EXPECT_EQ(markers[0]->DamageRadius, damageRadius);

  chase.Drive(3.2f);  // longer than the missile flies
  EXPECT_TRUE(SceneObject::AllInScenes<FormationAttackTargetMarker>().empty());
  EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 1) << "number of explosions";
}
