/*
 * Copies the template as a child of the spawner, moves the copy to the spawner's position and, if
 * it has a BlackHawkOld, passes on the flight and missile settings. This happens once, so later
 * changes to the spawner's fields don't reach the enemy.
 */
#include "game/race/setpieces/EnemySpawner.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "game/race/setpieces/BlackHawkOld.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(EnemySpawner);

void EnemySpawner::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(template_);
  FIELD(blackHawkBehindPlayer);
  FIELD(blackHawkAutofire);
  FIELD(hoverDistanceFromPlayer);
  FIELD(missileForwardTargetDistance);
  FIELD(missileSeekStrength);
}

void EnemySpawner::AtFirstFrame() {
  if (!template_) return engine::LogInfo("### EnemySpawner component has nothing to spawn -- " + object->name);
  const Ref<engine::SceneObject> enemy = template_->Copy(object);
  enemy->Transform()->SetPosition(engine::PositionOf(*this));  // the copy has the template's offset
  const Ref<BlackHawkOld> helicopter = enemy->Get<BlackHawkOld>();
  // A template without this component is still spawned, just without the settings below.
  if (!helicopter) return;
  // The sign tells the side: 220 m becomes -220 behind the player.
  helicopter->distanceAheadOfPlayer = blackHawkBehindPlayer ? -hoverDistanceFromPlayer : hoverDistanceFromPlayer;
  helicopter->missileLockLeadDistance = missileForwardTargetDistance;
  helicopter->missileLockSeekStrenth = missileSeekStrength;
  helicopter->autoFire = blackHawkAutofire;
}

}  // namespace KovraEngine
