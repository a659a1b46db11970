#pragma once
#include "engine/core/Scene.h"

namespace engine {
class ParticleSystem;
class TrailRenderer;
}  // namespace engine
namespace KovraEngine {
class DriftCar;
}

// What a good decision brings the player is seen on his car, for as long as it lasts: the air of somebody's wake rushes past it; pilot
// flames tell that a boost would be well timed now; one that was draws golden lines, and so does the push out of a slide.
class EarnedEffects : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> air;
  std::vector<engine::Ref<engine::TrailRenderer>> wakeLines;  // one for each side
  engine::Ref<engine::SceneObject> pilotFlame;                // a template, with a particle system
  engine::Ref<engine::TrailRenderer> slideLine;               // likewise

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void ShowWake(const KovraEngine::DriftCar& car, float strength);
  void ShowMoment(const KovraEngine::DriftCar& car, float strength);
  void ShowPush(const KovraEngine::DriftCar& car, float strength);
  std::vector<engine::Ref<engine::ParticleSystem>> pilotFlames;  // one for each exhaust; made when they are first lit
  std::vector<engine::Ref<engine::TrailRenderer>> slideLines;    // one for each tail lamp
  engine::Ref<KovraEngine::DriftCar> followed;
  float lastTimed = 0;  // of the boost that burnt in the last frame
  float onRoad = 1;     // 0 once it has flown for a moment
};
