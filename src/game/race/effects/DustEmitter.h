#pragma once
#include "engine/physics/Contact.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace engine {
class ParticleSystem;
}

namespace Kovra {

// Dust that rises where its object hits the ground.
class DustEmitter : public engine::Component {
 public:
  RoadSurfaceType type = RoadSurfaceType::Asphalt;  // of the ground
  float radius = .5f;                               // m
  float sizeMultiplier = 1, emissionMultiplier = 1;
  bool playOnlyOnce = false, isFromAnimation = false;  // the second: a clip calls Play, hits don't
  void Play(engine::Vector3 position);
  void Declare(engine::Declaration& d) override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtDestruction() override;

 private:
  void CreateEffect();
  engine::Ref<engine::ParticleSystem> _effect;  // made when it is first wanted: few things are ever hit
  bool _played = false;
};

}  // namespace Kovra
