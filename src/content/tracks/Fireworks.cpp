#include "content/tracks/Fireworks.h"
#include "engine/particles/ParticleSystem.h"
#include "game/boot/QualityEnabled.h"

namespace content {

// The layers of a firework. They depend on its colour, unlike the named effects of content/effects. For the bursts, see
// ParticleSettings: time in s, minimum and maximum number of particles.

static ParticleSettings Sparks(uint32_t color) {
  return {.look = ParticleLook::Spark,
      .bursts = {{0, 220, 220}},
      .life = {1.3f, 2.4f},
      .size = {1.1f, 2},
      .speed = {24, 60},
      .spread = 180,
      .gravity = 8,
      .drag = 1.5f,
      .stretch = .16f,
      .shine = 9,
      .soft = 0,
      .alphas = {{0, 1}, {.6f, .9f}, {1, 0}},
      .tints = {{0, 0xFFF6E0}, {.15f, color}, {1, color}}};
}

static ParticleSettings ColoredSmoke(uint32_t color) {
  return {.look = ParticleLook::Puff,
      .bursts = {{0, 26, 26}},
      .life = {1.6f, 3},
      .size = {5, 10},
      .speed = {8, 26},
      .spread = 180,
      .gravity = 1,
      .drag = 2.6f,
      .swirl = .5f,
      .spin = 40,
      .soft = 0,
      .sizes = {{0, .3f}, {.2f, 1}, {1, 1.7f}},
      .alphas = {{0, .9f}, {.5f, .7f}, {1, 0}},
      .tints = {{0, color}}};
}

static ParticleSettings Flash(uint32_t color) {
  return {.look = ParticleLook::Glow,
      .bursts = {{0, 1, 1}},
      .life = {.3f, .3f},
      .size = {70, 70},
      .shine = 5,
      .soft = 0,
      .sizes = {{0, .4f}, {1, 1}},
      .tints = {{0, color}}};
}

void AddFirework(SceneObject& explosion, Vector3 position, uint32_t color, float delay) {
  const Ref<SceneObject> shell = SceneObject::Create("shell", &explosion);
  shell->Transform()->SetLocalPosition(position);
  const auto addLayer = [&](ParticleSettings settings) {
    const Ref<ParticleSystem> layer = SceneObject::Create("layer", shell)->Add<ParticleSystem>();
    settings.delay = delay;
    layer->settings = std::move(settings);
    return layer->object;
  };
  addLayer(Sparks(color));
  // The smoke is expensive to draw, since it covers many pixels. So it is left out at low quality.
  using Kovra::QualityEnabled;
  addLayer(ColoredSmoke(color))->Add<QualityEnabled>()->SetMinQuality(QualityEnabled::Quality::Medium);
  addLayer(Flash(color));
}

}  // namespace content
