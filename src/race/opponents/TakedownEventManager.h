#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

namespace KovraEngine { class DriftCar; }

// Scores takedowns and tells of them.
class TakedownEventManager : public engine::Component {
 public:
  void RegisterTakedown(engine::Ref<KovraEngine::DriftCar>, engine::Ref<KovraEngine::DriftCar>, bool) { engine::NotBuilt("TakedownEventManager::RegisterTakedown"); }
  void RegisterDamageInflicted(float, engine::Ref<KovraEngine::DriftCar>) { engine::NotBuilt("TakedownEventManager::RegisterDamageInflicted"); }
};
