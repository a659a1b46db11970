#pragma once
#include "engine/physics/Contact.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace engine {
class ParticleSystem;
}

namespace Kovra {

// Raises dust where its object hits the ground.
class DustEmitter : public engine::Component {
 public:
  RoadSurfaceType type = RoadSurfaceType::Asphalt;  // selects the dust effect
  float radius = .5f;                               // m
  float sizeMultiplier = 1;
  float emissionMultiplier = 1;
  bool playOnlyOnce = false;
  bool isFromAnimation = false;  // an animation calls Play, and impacts raise no dust
  void Play(engine::Vector3 position);
  void Declare(engine::Declaration& d) override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtDestruction() override;

 private:
  void CreateEffect();
  engine::Ref<engine::ParticleSystem> _effect;  // created on first use, since most objects are never hit
  bool _played = false;
};

}  // namespace Kovra
