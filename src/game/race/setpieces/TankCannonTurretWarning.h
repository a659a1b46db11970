#pragma once
#include "engine/interface/Canvas.h"

class CarCamera;
namespace KovraEngine {
class TankCannonTurret;
}
namespace engine {
class TextLabel;
}

namespace UI {

// Shows a countdown above a tank that is about to fire. If the tank is beside the picture, the countdown stays at the edge of the
// screen; if the tank is behind the camera, the countdown is hidden. Not part of the HUD, since each tank creates its own.
class TankCannonTurretWarning : public engine::Component {
 public:
  static void Show(KovraEngine::TankCannonTurret& turret);  // removed together with the turret
  engine::Ref<engine::TextLabel> m_TextField;

  // In units of the interface.
  engine::Vector2 m_UIOffset{0, 230};    // leaves room for the target's icon
  engine::Vector2 m_EdgeBuffer{60, 60};  // minimum distance from the edges of the screen

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void OnCameraLateUpdate();
  engine::Ref<KovraEngine::TankCannonTurret> m_Turret;  // null once the tank is gone; the countdown then removes itself
  engine::Ref<CarCamera> mCamera;                       // the race's camera
};

}  // namespace UI
