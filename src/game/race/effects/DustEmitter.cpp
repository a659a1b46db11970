/*
 * Plays a burst of dust at the first contact point when the object hits the ground or a wall hard
 * enough. AtContactBegin filters the contacts and passes the position to Play, which creates the
 * particle effect on first use and then moves and restarts that same effect. Other code can call
 * Play directly and so bypass the filter.
 */
#include "game/race/effects/DustEmitter.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/storage/Resources.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"
#include "toolkit/assets/ResourceDirectory.h"

namespace Kovra {

REGISTER(DustEmitter);

// Particles of an impact, at full quality.
static constexpr float minParticles = 45;
static constexpr float maxParticles = 60;

static constexpr float minImpactSpeed = 2;  // m/s; objects that merely settle raise no dust

void DustEmitter::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(type);
  FIELD(radius);
  FIELD(sizeMultiplier);
  FIELD(emissionMultiplier);
  FIELD(playOnlyOnce);
  FIELD(isFromAnimation);
}

void DustEmitter::CreateEffect() {
  // If loading fails, _effect stays null, so the next call of Play tries again.
  if (_effect || type == RoadSurfaceType::None) return;
  const std::string name = std::string(engine::EnumNames<RoadSurfaceType>::Of(type)) + "DustEffect";
  const auto effectTemplate = engine::Resources::Load<engine::ParticleSystem>(ResourceDirectory::engineFX + "DustEmitter/" + name);
  if (!effectTemplate) return;
  _effect = effectTemplate->object->Copy()->Get<engine::ParticleSystem>();
  // The quality setting is read only here, so a later change doesn't affect an effect that exists
  // already.
  const float count = emissionMultiplier * UserSettingsData::Quality()->dustEmissionMultiplier;
  // Fractions are cut off: with a count factor of .5, the burst has 22 to 30 particles.
  _effect->settings.bursts = {{/*time=*/0, uint16_t(count * minParticles), uint16_t(count * maxParticles)}};
  _effect->settings.sizeFactor = sizeMultiplier;
  _effect->settings.radius = radius;
}
void DustEmitter::AtDestruction() {
  // The effect is a separate object that was copied for this emitter, so it has to be destroyed
  // along with it.
  if (_effect) _effect->object->Destroy();
}

void DustEmitter::AtContactBegin(const engine::Contact& contact) {
  const bool mayPlay = !isFromAnimation && !(playOnlyOnce && _played);
  if (!mayPlay || contact.points.empty() || !contact.object) return;
  const int layer = contact.object->layer;
  if (layer != Layers::EngineGround && layer != Layers::EngineWall) return;
  if (engine::Magnitude(contact.relativeVelocity) >= minImpactSpeed) Play(contact.points.front().position);
}
void DustEmitter::Play(engine::Vector3 position) {
  CreateEffect();
  if (!_effect) return;
  // Set only once there is an effect to play, so a failed load doesn't use up the single impact of
  // playOnlyOnce.
  _played = true;
  _effect->object->Transform()->SetPosition(position);
  _effect->Play();
}

}  // namespace Kovra
