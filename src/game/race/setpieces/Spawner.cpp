/*
 * Decides what a spawner does in the first frame: create its object, only prepare it, or nothing.
 */
#include "game/race/setpieces/Spawner.h"
#include "engine/core/Declaration.h"

namespace KovraEngine {

void Spawner::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  FIELD(m_AutoSpawn);
  FIELD(m_PreloadSpawn);
}

void Spawner::AtFirstFrame() {
  if (m_AutoSpawn) Spawn();
  else if (m_PreloadSpawn) PreloadSpawn();
}

}  // namespace KovraEngine
