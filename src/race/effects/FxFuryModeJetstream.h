#pragma once
#include "engine/animation/Tween.h"
#include "engine/core/Scene.h"
#include "engine/render/Renderer.h"

namespace engine { class ParticleSystem; }
namespace KovraEngine { class DriftCar; }

// The burning air around a car in fury. Its strength fades in and out.
class FxFuryModeJetstream : public engine::Component {
 public:
  void Bind(engine::Ref<KovraEngine::DriftCar> car);   // takes the car's size
  void Play();
  void Stop();                                         // what burns burns out

  engine::Ref<engine::SceneObject> m_Shell;            // of 1 m on each side, round the middle of the car
  engine::Ref<engine::ParticleSystem> m_ParticleSystem;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  void FadeStrength(float target, float duration, engine::Ease easing, bool hides);
  void SetStrength(float to);
  engine::Ref<KovraEngine::DriftCar> mCar;
  engine::Ref<engine::Tween> mStrengthTween;
  float mStrength = 0;                                 // 0 to 1, and for a moment beyond
};
