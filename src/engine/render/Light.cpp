/*
 * Each light enters a shared list when enabled and leaves it when disabled; Running() exposes that
 * list itself.
 */
#include "engine/render/Light.h"
#include "engine/core/Declaration.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"

namespace engine {

REGISTER(Light);

const std::vector<Light*>& Light::Running() { return LiveInstances<Light>(); }
void Light::AtEnable() { LiveInstances<Light>().push_back(this); }
// Later lights move up and keep their order, so a loop over Running() must not trigger this.
void Light::AtDisable() { std::erase(LiveInstances<Light>(), this); }

void Light::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(kind);
  FIELD(color);
  FIELD(intensity);
  FIELD(range);
  FIELD(cullingMask);
  FIELD(shadowStrength);
  FIELD(shadowBias);
  FIELD(shadowNormalBias);
}

}  // namespace engine
