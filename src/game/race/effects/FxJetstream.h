#pragma once
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/core/Scene.h"
#include "engine/render/Renderer.h"

namespace engine {
class ParticleSystem;
}
namespace KovraEngine {
class DriftCar;
}

// Part of a car's template. Its children are the car's outline. They are never visible themselves; jet streams show copies of them.
class FxJetstreamMeta : public engine::Component {
 public:
  void AtCreation() override;
};

// Glowing air around a car, which fades in and out.
class FxJetstreamBase : public engine::Component {
 public:
  struct MaterialMap {  // a child of the car's FxJetstreamMeta, and its glowing material
    std::string SceneObjectName;
    engine::Ref<engine::Material> Material;
    void Declare(engine::Declaration& d);
  };
  void Bind(engine::Ref<KovraEngine::DriftCar> car);  // copies the car's outline; a car without a hull gets only particles
  void Play();
  void Stop();  // the glow fades out
  bool IsVisible() const { return mMeshContainer && mMeshContainer->IsActive(); }

  std::vector<MaterialMap> m_MaterialMaps;
  engine::Ref<FxJetstreamMeta> m_FallbackMeshTemplate;  // template for cars without an outline
  engine::Ref<engine::ParticleSystem> m_ParticleSystem;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  struct Fade {
    float target = 0;    // strength at the end
    float duration = 0;  // s
    engine::Ease easing = engine::Ease::Linear;
    bool hidesAtEnd = false;
  };
  void FadeStrength(const Fade& fade);
  void SetStrength(float to);
  // Returns the car's outline. A car that has none gets a copy of the fallback.
  engine::Ref<engine::SceneObject> EnsureOutline(const KovraEngine::DriftCar& car) const;
  void CreateChildAndAssignMaterial(const engine::SceneObject& outline, const MaterialMap& map);
  engine::Ref<KovraEngine::DriftCar> mCar;
  engine::Ref<engine::Tween> mStrengthTween;
  engine::Ref<engine::SceneObject> mMeshContainer;  // contains the copies
  float mStrength = 0;                              // 0 to 1, and briefly above 1
};

// Glowing air around the player's car in fury mode.
class FxFuryModeJetstream : public FxJetstreamBase {};

// Glowing air that SpeedJetstream shows and hides.
class FxSpeedJetstream : public FxJetstreamBase {};
