#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

// A flash at the position from which a missile is launched.
class BlackHawkMissileLaunchEffect : public engine::Component {
 public:
  engine::Ref<engine::Transform> m_Flare;
  float m_FlareDuration = .5f;  // s
  void Play();
  void Clear() { m_Flare->object->SetActive(false); }
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  float mPlayStartTime = 0;  // s
  engine::Vector3 mDefaultFlareScale{1};
};

}  // namespace KovraEngine
