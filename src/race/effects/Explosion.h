#pragma once
#include "engine/particles/ParticleSystem.h"
#include "race/effects/Effect.h"

class ExplosionDamage;

// An explosion as it is seen and heard. What it does to cars is its ExplosionDamage's, which PyrotechnicsManager sets.
class Explosion : public Effect {
 public:
  // A further burst that comes later, or only now and then.
  struct SubExplosionData {
    engine::Ref<engine::ParticleSystem> RootSystem;
    float Delay = 0;                                   // s
    float Probability = 1;
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::ParticleSystem> m_ParticleSystemRoot;
  std::vector<SubExplosionData> m_SubExplosions;
  bool m_RandomizeRotation = true;                     // about its up axis
  int m_RandomSeed = 0;                                // not 0: each is like the other
  std::string m_AudioEvent;                            // "": silent
  engine::Ref<ExplosionDamage> Damage() const { return mDamage; }

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 protected:
  void OnStarted() override;
  void OnStopped() override;

 private:
  float RandomValue() const;
  engine::Ref<ExplosionDamage> mDamage;                // none: it hurts nobody
};
