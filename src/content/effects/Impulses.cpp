// What moves the camera as something hits the ground or blows up, and how far.
#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "game/race/cameras/CameraImpulseAsset.h"

namespace content {

Ref<CameraImpulseAsset> ImpulseOf(std::string_view cause) {
  static const std::map<std::string, engine::ImpulseDefinition, std::less<>> all{
      {"jolt", {.amplitude = .03f}},  // of one metre, times what its cause gives it
      // felt a good way off, since most blow up before one comes by
      {"explosion", {.amplitude = .35f, .duration = .6f, .fullRadius = 20, .range = 150}},
      {"missile", {.amplitude = .15f, .duration = .45f, .fullRadius = 20, .range = 80}},  // many come one after the other
      {"rock", {.amplitude = .18f, .fullRadius = 15, .range = 90}}};
  static engine::Static<std::map<std::string, Owned<CameraImpulseAsset>, std::less<>>> made;
  Owned<CameraImpulseAsset>& impulse = made[std::string(cause)];
  if (!impulse) {
    impulse.reset(new CameraImpulseAsset);
    impulse->definition = all.at(std::string(cause));
  }
  return impulse.get();
}

}  // namespace content
