#pragma once
#include "engine/animation/Timeline.h"
#include "engine/core/Curve.h"
#include "engine/particles/ParticleSystem.h"
#include "game/race/effects/Effect.h"

namespace engine {
class Light;
}
class ExplosionDamage;

// An explosion as it is seen and heard. What it does to cars is its ExplosionDamage's, which PyrotechnicsManager sets.
class Explosion : public Effect, public engine::TimeControlled {
 public:
  // A further burst that comes later, or only now and then.
  struct SubExplosionData {
    engine::Ref<engine::ParticleSystem> RootSystem;
    float Delay = 0;  // s, of the root; what is below keeps its distance to it
    float Probability = 1;
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::ParticleSystem> m_ParticleSystemRoot;
  std::vector<SubExplosionData> m_SubExplosions;
  std::vector<engine::Ref<engine::Transform>> m_Flashes;
  float m_FlashDistanceFudge = 0;   // m that flashes are pulled towards the viewer, out of smoke and walls
  bool m_RandomizeRotation = true;  // about its up axis
  int m_RandomSeed = 0;             // not 0: each is like the other
  float m_PlaybackSpeed = 1;
  std::string m_AudioEvent;                        // "": silent
  engine::Ref<engine::SceneObject> m_AudioSource;  // none: its own object
  engine::Ref<ExplosionDamage> Damage() const { return mDamage; }

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtControlStart() override;
  void AtControlStop() override { PlaceFlashes(0); }

 protected:
  void OnStarted() override;
  void OnStopped() override;

 private:
  float RandomValue() const;
  void DelaySubExplosions();
  void ChooseSubExplosions();
  void PlaceFlashes(float towardsViewer);  // m
  void HurryFlashes();
  std::vector<engine::Ref<engine::ParticleSystem>> Systems() const;
  std::vector<engine::Vector3> mFlashPlaces;  // as they were made
  float mCurrentPlaybackSpeed = 1;
  engine::Ref<ExplosionDamage> mDamage;  // none: it hurts nobody
};

// The light that an effect throws on what is near, for as long as that plays.
class EffectLight : public engine::Component {
 public:
  engine::Curve strengthOverAge;  // s: share of the light's own strength
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AfterFrame() override;

 private:
  engine::Ref<engine::Light> light;
  engine::Ref<Effect> effect;  // above it
  float intensity = 0;
};
