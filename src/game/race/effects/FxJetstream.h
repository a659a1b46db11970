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

// The outline of a car, as a part of its template: a set of meshes that are never visible themselves. Jet streams show copies of
// them.
class FxJetstreamMeta : public engine::Component {
 public:
  void AtCreation() override;
};

// Glowing air around a car, which fades in and out.
class FxJetstreamBase : public engine::Component {
 public:
  struct MaterialMap {
    std::string SceneObjectName;             // name of a part of the outline
    engine::Ref<engine::Material> Material;  // the glowing material of its copy
    void Declare(engine::Declaration& d);
  };
  // Attaches the glow to this car; call it before Play. A car without a hull gets only particles.
  void Bind(engine::Ref<KovraEngine::DriftCar> car);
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
  // Returns the car's outline. A car that has none gets a copy of m_FallbackMeshTemplate.
  engine::Ref<engine::SceneObject> EnsureOutline(const KovraEngine::DriftCar& car);
  void CreateChildAndAssignMaterial(const engine::SceneObject& outline, const MaterialMap& map);
  engine::Ref<KovraEngine::DriftCar> mCar;
  engine::Ref<engine::Tween> mStrengthTween;
  engine::Ref<engine::SceneObject> mMeshContainer;  // contains the copies
  float mStrength = 0;                              // 0 to 1, and briefly above 1, since the fade-in overshoots
};

// Glowing air around the player's car in fury mode.
class FxFuryModeJetstream : public FxJetstreamBase {};

// Glowing air around the player's car in races with endless boost; SpeedJetstream shows and hides it.
class FxSpeedJetstream : public FxJetstreamBase {};
