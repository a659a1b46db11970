#pragma once
#include "engine/interface/Canvas.h"

namespace KovraEngine {
class TankCannonTurret;
}
namespace engine {
class TextLabel;
}

namespace UI {

// Counts the last seconds down over a tank that is about to fire. While the tank is out of the picture, it stays at the edge.
class TankCannonTurretWarning : public engine::Component {
 public:
  static void Show(KovraEngine::TankCannonTurret& turret);  // goes with the turret
  engine::Ref<engine::TextLabel> m_TextField;
  engine::Vector2 m_UIOffset{0, 230}, m_EdgeBuffer{60, 60};  // units of the interface; above the sign of a target
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;  // the race began anew, without that tank

 private:
  void OnCameraLateUpdate();
  engine::Ref<KovraEngine::TankCannonTurret> m_Turret;
};

}  // namespace UI
