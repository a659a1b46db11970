#pragma once
#include <vector>
#include "game/race/setpieces/BlackHawk.h"

namespace KovraEngine {

class BlackHawkMissile;

// A helicopter that is moved by an animation. It only turns its rotors, makes noise, and fires harmless missiles.
class BlackHawkAnimator : public engine::Component {
 public:
  // A barrel of the helicopter.
  struct MissileLaunchData {
    engine::Ref<engine::Transform> Origin;
    float duration = 0;  // flight time of its missiles in s
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::Transform> m_RotorMain;
  engine::Ref<engine::Transform> m_RotorTail;
  float m_RotorSpeed = 800;  // degrees per second
  engine::Ref<BlackHawkMissile> m_MissileTemplate;
  std::vector<MissileLaunchData> m_LaunchData;
  std::vector<engine::Ref<engine::Transform>> m_MissileTargets;

  void FireMissile(int targetIndex);  // fires from a random barrel
  void FireMissile(int barrelIndex, int targetIndex);
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
};

}  // namespace KovraEngine
