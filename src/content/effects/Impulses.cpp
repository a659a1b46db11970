// Camera shakes for hits on the ground and for explosions, and their range.
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "game/race/cameras/CameraImpulseAsset.h"

namespace content {

Ref<CameraImpulseAsset> ImpulseOf(std::string_view cause) {
  static const std::map<std::string, engine::ImpulseDefinition, std::less<>> definitions{
      {"jolt", {.amplitude = .03f}},  // for the hardest landings and collisions; softer ones shake less
      // Explosions are noticeable from far away, since most of them happen before the player gets there.
      {"explosion", {.amplitude = .35f, .duration = .6f, .fullRadius = 20, .range = 150}},
      {"missile", {.amplitude = .15f, .duration = .45f, .fullRadius = 20, .range = 80}},  // missiles come in quick succession
      {"rock", {.amplitude = .18f, .fullRadius = 15, .range = 90}}};
  const std::string name(cause);
  const engine::ImpulseDefinition& definition = definitions.at(name);
  static engine::Static<std::map<std::string, Owned<CameraImpulseAsset>>> impulses;
  Owned<CameraImpulseAsset>& impulse = impulses[name];
  if (!impulse) {
    impulse.reset(new CameraImpulseAsset);
    impulse->definition = definition;
  }
  return impulse.get();
}

}  // namespace content
