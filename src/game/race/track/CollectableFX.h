#pragma once
#include "engine/core/Color.h"
#include "engine/core/Scene.h"

namespace engine {
class ParticleSystem;
}
namespace KovraEngine::Vehicles {
class Vehicle;
}

// The light that runs over the player's car when it collects an item.
class CollectableFX : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> particles;           // the whole effect, with the particle systems below it
  void AttachTo(KovraEngine::Vehicles::Vehicle& vehicle);  // gives the light the shape of the vehicle's hull
  void Play(engine::Color color);
  void Declare(engine::Declaration& d) override;
};
