#pragma once
#include <vector>
#include "game/race/setpieces/FormationAttackController.h"

namespace KovraEngine {

class BlackHawkMissileLaunchEffect;

// Fires missiles from several launch points in turn. Belongs to the helicopter; a tank's rocket launcher has a subclass.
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
  size_t mLaunchIndex = 0;  // launch point of the next missile
};

}  // namespace KovraEngine
