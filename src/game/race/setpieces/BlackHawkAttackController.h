#pragma once
#include <vector>
#include "game/race/setpieces/FormationAttackController.h"

namespace KovraEngine {

class BlackHawkMissileLaunchEffect;

// Fires the helicopter's missiles, alternating between its launch points.
class BlackHawkAttackController : public Gameplay::FormationAttackController {
 public:
  struct MissileLaunchData {
    engine::Ref<engine::Transform> Origin;
    engine::Ref<BlackHawkMissileLaunchEffect> Effect;
    void Declare(engine::Declaration& d);
  };
  std::vector<MissileLaunchData> m_LaunchData;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Ref<engine::Transform> GetProjectileLaunchOrigin() override;
  void OnProjectileLaunched(Projectile projectile) override;
  void OnPlayerRespawned() override;  // clears the launch effects

 private:
  size_t mLaunchIndex = 0;
};

}  // namespace KovraEngine
