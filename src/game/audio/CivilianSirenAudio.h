#pragma once
#include "engine/core/Scene.h"

struct EngineHUDEvent;

namespace KovraAudio {

// The siren of a police car in the traffic, until the race ends.
class CivilianSirenAudio : public engine::Component {
 public:
  void AtFirstFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void AtDestruction() override;

 private:
  void OnHUDEvent(const EngineHUDEvent& event);
  void StopSiren();
};

}  // namespace KovraAudio
