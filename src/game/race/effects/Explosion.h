#pragma once
#include <string>
#include <vector>
#include "engine/animation/TimelineTracks.h"
#include "engine/particles/ParticleSystem.h"
#include "game/race/effects/Effect.h"

class ExplosionDamage;

// The look and sound of an explosion. The damage to cars is up to ExplosionDamage, which PyrotechnicsManager configures.
class Explosion : public Effect, public engine::TimeControlled {
 public:
  // An additional explosion, which can be delayed or random.
  struct SubExplosionData {
    engine::Ref<engine::ParticleSystem> RootSystem;
    float Delay = 0;  // time in s until this explosion starts
    float Probability = 1;
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::ParticleSystem> m_ParticleSystemRoot;  // the explosion itself, with its children; can be null
  std::vector<SubExplosionData> m_SubExplosions;
  std::vector<engine::Ref<engine::Transform>> m_Flashes;  // the objects of bright particles, which are drawn in front of the smoke
  // Distance in m by which flashes are drawn nearer to the viewer, so that smoke and walls don't hide them.
  float m_FlashDistanceFudge = 0;
  bool m_RandomizeRotation = true;  // about its up axis
  int m_RandomSeed = 0;             // 0 makes each explosion look different; any other seed always gives the same look
  float m_PlaybackSpeed = 1;
  std::string m_AudioEvent;                        // empty: no sound
  engine::Ref<engine::SceneObject> m_AudioSource;  // null: its own object
  engine::Ref<ExplosionDamage> Damage() const { return mDamage; }

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

  // Called when a timeline starts or stops controlling the explosion.
  void AtControlStart() override;
  void AtControlStop() override { ResetFlashes(); }

 protected:
  void OnStarted() override;
  void OnStopped() override;

 private:
  float RandomValue() const;  // 0 to 1; always the same if there is a seed
  void DelaySubExplosions();
  void ChooseSubExplosions();
  void PlaceFlashes();      // moves the flashes towards the viewer, by m_FlashDistanceFudge
  void ResetFlashes();      // returns them to their original positions
  void UpdateFlashSpeed();  // flashes keep their speed in slow motion
  std::vector<engine::Ref<engine::ParticleSystem>> AllParticleSystems() const;
  std::vector<engine::Vector3> mFlashPositions;  // original local positions
  float mCurrentPlaybackSpeed = 1;               // speed that the particle systems have now
  engine::Ref<ExplosionDamage> mDamage;          // null if the explosion does no damage
};
