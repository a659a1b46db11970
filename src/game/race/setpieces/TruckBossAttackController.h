#pragma once
#include "game/race/setpieces/FormationAttackController.h"

class TruckBossController;

// Fires missiles from a boss truck at marked positions on the road, in addition to the bombs of TruckBossController. Only the race
// tester uses it so far (BossTool.cpp).
class TruckBossAttackController : public KovraEngine::Gameplay::FormationAttackController {
 public:
  void Bind(engine::Ref<TruckBossController> controller);  // chooses the truck; call it before the first attack

 protected:
  engine::Ref<engine::Transform> GetProjectileLaunchOrigin() override { return mLaunchOrigin->Transform(); }
  void OnProjectileLaunched(Projectile projectile) override;

 private:
  engine::Ref<engine::SceneObject> mLaunchOrigin;  // behind the truck's tail; null before Bind
};
