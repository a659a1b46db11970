#pragma once
#include "engine/core/Core.h"

namespace engine {

// Many small pictures that one object sends out.
class ParticleSystem : public Component {
 public:
  void Emit(int) { NotBuilt("ParticleSystem::Emit"); }
};

}  // namespace engine
