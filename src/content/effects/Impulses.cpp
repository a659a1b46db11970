// Camera shakes for hits on the ground and for explosions, and their range.
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "game/race/cameras/CameraImpulseAsset.h"

namespace content {

Ref<CameraImpulseAsset> ImpulseOf(std::string_view cause) {
  static const std::map<std::string, engine::ImpulseDefinition, std::less<>> definitions{
      {"jolt", {.amplitude = .03f}},  // 3 cm, multiplied by the strength of the hit
      // Noticeable from far away, since most explosions happen before the player gets there.
      {"explosion", {.amplitude = .35f, .duration = .6f, .fullRadius = 20, .range = 150}},
      {"missile", {.amplitude = .15f, .duration = .45f, .fullRadius = 20, .range = 80}},  // missiles come in quick succession
      {"rock", {.amplitude = .18f, .fullRadius = 15, .range = 90}}};
  static engine::Static<std::map<std::string, Owned<CameraImpulseAsset>, std::less<>>> impulses;
  Owned<CameraImpulseAsset>& impulse = impulses[std::string(cause)];
  if (!impulse) {
    impulse.reset(new CameraImpulseAsset);
    impulse->definition = definitions.at(std::string(cause));
  }
  return impulse.get();
}

}  // namespace content
