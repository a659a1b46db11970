// Camera shakes, by their causes.
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "game/race/cameras/CameraImpulseAsset.h"

namespace content {

// Amplitudes are in m by which the camera moves. A shake has its full strength up to `fullRadius`, and none beyond `range`; both
// are distances in m from the cause.
static const std::map<std::string, ImpulseDefinition> impulseDefinitions{
    // for the hardest landings and collisions; the camera scales it down for others
    {"jolt", {.amplitude = .03f}},
    // noticeable from far away, since most explosions happen before the player gets there
    {"explosion", {.amplitude = .35f, .duration = .6f, .fullRadius = 20, .range = 150}},
    // weaker, since missiles come in quick succession
    {"missile", {.amplitude = .15f, .duration = .45f, .fullRadius = 20, .range = 80}},
    // for rocks that break in an avalanche
    {"rock", {.amplitude = .18f, .fullRadius = 15, .range = 90}},
};

Ref<CameraImpulseAsset> ImpulseOf(std::string_view cause) {
  static Static<std::map<std::string, Owned<CameraImpulseAsset>>> impulses;  // the camera shakes requested so far, by cause
  const std::string name(cause);
  const ImpulseDefinition& definition = impulseDefinitions.at(name);
  Owned<CameraImpulseAsset>& impulse = impulses[name];
  if (!impulse) {
    impulse.reset(new CameraImpulseAsset);
    impulse->definition = definition;
  }
  return impulse.get();
}

}  // namespace content
