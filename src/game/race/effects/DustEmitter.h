#pragma once
#include "engine/physics/Contact.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace engine {
class ParticleSystem;
}

namespace Kovra {

// Raises dust where its object hits the ground or a wall at more than 2 m/s.
class DustEmitter : public engine::Component {
 public:
  RoadSurfaceType type = RoadSurfaceType::Asphalt;  // selects the dust effect, on any surface that the object hits
  float radius = .5f;                               // m; radius of the area from which the dust rises
  float sizeMultiplier = 1;                         // of the particles
  float emissionMultiplier = 1;                     // of their number
  void Play(engine::Vector3 position);              // raises dust at this position at once
  void Declare(engine::Declaration& d) override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtDestruction() override;

  // ---- not set by any template yet
  bool playOnlyOnce = false;     // only the first impact raises dust
  bool isFromAnimation = false;  // impacts raise no dust, only calls of Play do

 private:
  void CreateEffect();                          // on first use, since most objects are never hit
  engine::Ref<engine::ParticleSystem> _effect;  // null before the first use
  bool _played = false;                         // has raised dust
};

}  // namespace Kovra
