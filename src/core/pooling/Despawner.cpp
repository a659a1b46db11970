#include "core/pooling/Despawner.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

using engine::Ref;

namespace Norv::Pooling {

REGISTER(DespawnManager);
REGISTER(Despawner);

void DespawnManager::Register(Ref<engine::SceneObject> object, float delay, Policy fallback) {
  Deregister(object);
  if (delay <= 0) PooledInstance::TryDespawn(object, fallback);
  else if (object) mDespawnList.push_back({object, delay, fallback});
}

// Only clears the item: EachFrame, which may be running, removes it from the list.
void DespawnManager::Deregister(Ref<engine::SceneObject> object) {
  for (DespawnItem& item : mDespawnList)
    if (item.object == object) item.object = nullptr;
}

// Despawning an object may register other objects, or the same object again. These are processed from the next frame on.
void DespawnManager::EachFrame() {
  for (size_t i = 0, count = mDespawnList.size(); i < count; ++i) {
    DespawnItem& item = mDespawnList[i];
    if (!item.object) continue;
    item.remainingTime -= engine::Clock::delta;
    if (item.remainingTime > 0) continue;
    const DespawnItem due = std::exchange(item, {});  // a copy, since despawning may enlarge the list
    PooledInstance::TryDespawn(due.object, due.fallback);
  }
  std::erase_if(mDespawnList, [](const DespawnItem& item) { return !item.object; });
}

void Despawner::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Delay);
  FIELD(m_StartTimerOnEnable);
  FIELD(m_FallbackPolicy);
}

}  // namespace Norv::Pooling
