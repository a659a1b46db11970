/*
 * Puts a copy of the template helicopter at the spawner's own pose and passes it the damage values
 * and difficulty sequence set here. Spawn returns null if there is no template or the level
 * already has a helicopter, so calling it again while one is there changes nothing.
 */
#include "race/setpieces/BlackHawkSpawner.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "race/session/GameEngine.h"
#include "race/track/LevelController.h"

namespace KovraEngine {

REGISTER(BlackHawkSpawner);

void BlackHawkSpawner::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Template);
  FIELD(m_DifficultySequence);
  FIELD(m_DamageAmount);
  FIELD(m_DamageRadius);
  FIELD(m_AutoSpawn);
}

engine::Ref<BlackHawk> BlackHawkSpawner::Spawn() {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // Without a race or a level there is nothing to search, and the template alone decides.
  if (!m_Template || (race && race->Level() && race->Level()->ActorManager()->GetFirstActorOfType<BlackHawk>())) return nullptr;
  const engine::Ref<engine::SceneObject> made = m_Template->object->Copy(object->Parent());
  made->Transform()->SetPositionAndRotation(object->Transform()->Position(), object->Transform()->Rotation());
  const engine::Ref<BlackHawk> helicopter = made->Get<BlackHawk>();
  BlackHawkAttackController& attack = *helicopter->AttackController();
  attack.m_ProjectileData.Damage = m_DamageAmount;
  attack.m_ProjectileData.DamageRadius = m_DamageRadius;
  // The sequence is optional for the helicopter: one without a difficulty controller still gets
  // its damage values above.
  if (helicopter->DifficultyController()) helicopter->DifficultyController()->SetDifficultySequence(m_DifficultySequence);
  return helicopter;
}

}  // namespace KovraEngine
