#pragma once
#include "engine/physics/Collider.h"

class FxSpeedJetstream;

namespace KovraEngine::Effects {

// Shows a jet stream around the player's car in races with endless boost. A larger hull could also ram other cars, but no car has
// one yet.
class SpeedJetstream : public engine::Component {
 public:
  // Size of the larger hull, relative to the car's own. All templates set 1: no larger hull.
  engine::Vector3 m_HitBoxScale{2, 1, 1.5f};
  void OnSpeedJetstreamStarted();  // shows the stream; templates can call it, too
  void OnSpeedJetstreamStopped();  // hides the stream; templates can call it, too
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void SetupFx();
  bool isStreaming = false;
  engine::Ref<engine::MeshCollider> _speedCollider;  // null if m_HitBoxScale is 1
  engine::Ref<FxSpeedJetstream> _speedFx;
};

}  // namespace KovraEngine::Effects
