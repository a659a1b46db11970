#pragma once
#include "engine/interface/Canvas.h"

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
  static void Show(KovraEngine::TankCannonTurret& turret);  // creates the countdown, which removes itself once the turret is gone

  engine::Ref<engine::TextLabel> m_TextField;
  // In units of the interface.
  engine::Vector2 m_UIOffset{0, 230};    // from the tank to the countdown; leaves room for the target's icon
  engine::Vector2 m_EdgeBuffer{60, 60};  // minimum distance from the edges of the screen

  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  void PlaceAbove(engine::Vector2 turretOnScreen);  // pixels
  engine::Ref<KovraEngine::TankCannonTurret> m_Turret;
};

}  // namespace UI
