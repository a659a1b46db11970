#pragma once
#include <string>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/core/Scene.h"
#include "engine/physics/Collider.h"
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
  void Bind(engine::Ref<KovraEngine::DriftCar> car);  // copies the car's outline
  void Play();
  void Stop();  // the glow fades out
  bool IsVisible() const { return mMeshContainer && mMeshContainer->IsActive(); }

  std::vector<MaterialMap> m_MaterialMaps;
  engine::Ref<FxJetstreamMeta> m_FallbackMeshTemplate;  // for cars without an outline
  engine::Ref<engine::ParticleSystem> m_ParticleSystem;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  struct Fade {
    float target = 0;    // strength at the end
    float duration = 0;  // s
    engine::Ease easing;
    bool hidesAtEnd = false;
  };
  void FadeStrength(const Fade& fade);
  void SetStrength(float to);
  engine::Ref<engine::SceneObject> MetaObject(const KovraEngine::DriftCar& car) const;
  void CreateChildAndAssignMaterial(const engine::SceneObject& metaObject, const MaterialMap& map);
  engine::Ref<KovraEngine::DriftCar> mCar;
  engine::Ref<engine::Tween> mStrengthTween;
  engine::Ref<engine::SceneObject> mMeshContainer;  // contains the copies
  float mStrength = 0;                              // 0 to 1, and briefly above 1
};

// Plays while the player is in fury mode.
class FxFuryModeJetstream : public FxJetstreamBase {};

// The effect of SpeedJetstream.
class FxSpeedJetstream : public FxJetstreamBase {};

namespace KovraEngine::Effects {

// Adds a second, wider hull to a car, with which it rams more easily. The hull is inactive at first; null for a car without a hull.
engine::Ref<engine::MeshCollider> AddHitBox(DriftCar& car, const char* name, engine::Vector3 scale);

// Shows a jet stream around the player's car in races with endless boost.
class SpeedJetstream : public engine::Component {
 public:
  engine::Vector3 m_HitBoxScale{2, 1, 1.5f};  // relative to the car's own hull
  void OnSpeedJetstreamStarted();
  void OnSpeedJetstreamStopped();
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void SetupFx();
  bool isStreaming = false;
  engine::Ref<engine::MeshCollider> _speedCollider;
  engine::Ref<FxSpeedJetstream> _speedFx;
};

}  // namespace KovraEngine::Effects
