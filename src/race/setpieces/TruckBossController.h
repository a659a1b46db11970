#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

namespace KovraEngine { class DriftCar; }

// Drives a boss truck, which throws bombs at who follows it.
class TruckBossController : public engine::Component {
 public:
  void Bind(engine::Ref<KovraEngine::DriftCar>) { engine::NotBuilt("TruckBossController::Bind"); }
  void Unbind() { engine::NotBuilt("TruckBossController::Unbind"); }
  void SetManagePosition(bool) {}                      // nothing is placed yet
};
