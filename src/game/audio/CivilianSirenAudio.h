#pragma once
#include "engine/core/Scene.h"

struct EngineHUDEvent;
struct EngineStateEvent;

namespace KovraAudio {

// The siren of a police car in the traffic or beside the road, from the race's start to its end.
class CivilianSirenAudio : public engine::Component {
 public:
  void AtFirstFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void AtDestruction() override;

 private:
  void OnHUDEvent(const EngineHUDEvent& event);
  void OnEngineStateChanged(const EngineStateEvent& event);
  void StartSiren();
  void StopSiren();
};

}  // namespace KovraAudio
