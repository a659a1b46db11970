#pragma once
#include "game/race/setpieces/FormationAttackController.h"

class TruckBossController;

// Fires at marked positions on the road from a boss truck. Only the race tester uses it.
class TruckBossAttackController : public KovraEngine::Gameplay::FormationAttackController {
 public:
  void Bind(engine::Ref<TruckBossController> controller);

 protected:
  engine::Ref<engine::Transform> GetProjectileLaunchOrigin() override { return mLaunchOrigin->Transform(); }
  void OnProjectileLaunched(Projectile projectile) override;

 private:
  engine::Ref<TruckBossController> mController;
  engine::Ref<engine::SceneObject> mLaunchOrigin;
};
