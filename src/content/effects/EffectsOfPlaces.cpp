// Effects of the surroundings and the weather. The values are chosen by their look, which `./play --demo effects` shows.
// The lines of an effect list when particles start, how they move, and how they look; see ParticleSettings.h and EffectLists.h.
#include "content/effects/EffectLists.h"

namespace content {

// clang-format off
static EffectList SurroundingsEffects() {
  const ParticleTints snow{{0, 0xF4F8FC}, {1, 0xDCE6F0}};
  return {
    // Snow that comes down a slope, along the emitter's z axis.
    {"avalanche", {
      // a cloud of powder snow
      {.look = ParticleLook::Puff, .rate = 70, .duration = 2.8f, .life = {1.4f, 2.8f}, .size = {5, 10},
       .speed = {12, 24}, .spread = 24, .volume = Vector3(7, 1, 2), .gravity = 2, .drag = .7f, .swirl = .6f, .spin = 40,
       .soft = 1, .sizes = {{0, .4f}, {1, 1.9f}}, .alphas = {{0, 0}, {.1f, .85f}, {.6f, .6f}, {1, 0}}, .tints = snow},
      // lumps
      {.look = ParticleLook::Shard, .rate = 40, .duration = 2.4f, .life = {.8f, 1.8f}, .size = {.15f, .6f},
       .speed = {14, 28}, .spread = 28, .volume = Vector3(7, 1, 2), .gravity = 9, .spin = 500,
       .soft = .05f, .alphas = {{0, 1}, {.85f, 1}, {1, 0}}, .tints = {{0, 0xE8F0F8}, {1, 0x8C98A8}}},
    }},

    // Snow that a rolling rock throws up.
    {"rollingSnow", {
      // a cloud of powder snow
      {.look = ParticleLook::Puff, .rate = 34, .loops = true, .life = {.6f, 1.4f}, .size = {1.8f, 3.4f},
       .speed = {1, 4}, .spread = 180, .volume = Vector3(1, 1.2f, 1),
       .inherit = .35f, .gravity = 1, .drag = 1.6f, .swirl = .6f, .spin = 50,
       .soft = .7f, .sizes = {{0, .5f}, {.15f, 1}, {1, 1.8f}}, .alphas = {{0, 0}, {.08f, .75f}, {.5f, .5f}, {1, 0}}, .tints = snow},
      // lumps
      {.look = ParticleLook::Shard, .rate = 60, .loops = true, .life = {.5f, 1.1f}, .size = {.08f, .3f},
       .speed = {3, 10}, .spread = 180, .volume = Vector3(1), .inherit = .5f, .gravity = 12, .spin = 600,
       .soft = .04f, .alphas = {{0, 1}, {.85f, 1}, {1, 0}}, .tints = {{0, 0xF0F4FA}, {1, 0x8C98A8}}},
    }},

    // Dust and debris of rocks, walls, bridges and loads that break. Also the smoke of tank cannons.
    {"rockDust", {
      // dust
      {.look = ParticleLook::Puff, .bursts = {{0, 22, 22}}, .life = {.7f, 1.6f}, .size = {1.8f, 3.6f},
       .speed = {3, 11}, .spread = 85, .volume = Vector3(1), .gravity = 1, .drag = 2.4f, .swirl = .4f, .spin = 50,
       .soft = .6f, .sizes = {{0, .4f}, {1, 1.8f}}, .alphas = {{0, 0}, {.06f, .8f}, {1, 0}},
       .tints = {{0, 0xB8C0CC}, {1, 0xE0E8F0}}},
      // debris
      {.look = ParticleLook::Shard, .bursts = {{0, 60, 60}}, .life = {.6f, 1.4f}, .size = {.08f, .35f},
       .speed = {5, 16}, .spread = 80, .volume = Vector3(1), .gravity = 12, .spin = 700, .bounce = .3f,
       .soft = .04f, .alphas = {{0, 1}, {.85f, 1}, {1, 0}}, .tints = {{0, 0x646E7C}}},
    }},

    // Dust below a helicopter that flies low. It spreads over the ground, to all sides of the emitter's z axis.
    {"downwash", {
      {.look = ParticleLook::Puff, .rate = 170, .loops = true, .maxParticles = 400, .life = {.8f, 1.9f}, .size = {2.4f, 4.6f},
       .speed = {7, 22}, .shape = ParticleShape::Circle, .spread = 84, .radius = 4,
       .gravity = 1.5f, .drag = 1.9f, .swirl = .6f, .spin = 69,
       .soft = .9f, .sizes = {{0, .5f}, {.12f, 1}, {1, 3}}, .alphas = {{0, 0}, {.08f, .42f}, {.5f, .3f}, {1, 0}},
       .tints = {{0, 0xC0AC90}, {1, 0xDCCCB4}}},
    }},

    // Startled birds, which fly along the emitter's z axis. Birds.cpp decides where each kind lives.
    {"gulls", {
      {.look = ParticleLook::Bird, .bursts = {{0, 14, 14}}, .life = {2.5f, 4}, .size = {1.5f, 2.1f},
       .speed = {10, 18}, .spread = 26, .volume = Vector3(3, .3f, 3), .gravity = -1.5f, .drag = .1f, .swirl = 1.6f,
       .soft = .05f, .alphas = {{0, 1}, {.85f, 1}, {1, 0}}, .tints = {{0, 0xF4F6F8}}},
    }},
    {"pigeons", {
      {.look = ParticleLook::Bird, .bursts = {{0, 14, 14}}, .life = {2.5f, 4}, .size = {1.1f, 1.5f},
       .speed = {10, 18}, .spread = 30, .volume = Vector3(2.5f, .3f, 3), .gravity = -1.5f, .drag = .1f, .swirl = 1.8f,
       .soft = .05f, .alphas = {{0, 1}, {.85f, 1}, {1, 0}}, .tints = {{0, 0x7C8492}}},
    }},
  };
}

static EffectList WeatherEffects() {
  return {
    // Raindrops that burst on the road.
    {"splashes", {
      {.look = ParticleLook::Ring, .bursts = {{0, 500, 500}}, .loops = true, .maxParticles = 500,
       .life = {.2f, .35f}, .size = {.1f, .28f}, .aroundViewer = Vector3(11, 0, 22),
       .soft = 0, .sizes = {{0, .1f}, {1, 1}}, .alphas = {{0, .9f}, {1, 0}}, .tints = {{0, 0xD0DCF0}}},
    }},

    // Falling rain for `./play --demo drawing`. In races, Weather.cpp draws rain as streaks.
    {"rain", {
      {.look = ParticleLook::Drop, .bursts = {{0, 1500, 1500}}, .loops = true, .maxParticles = 1500,
       .life = {8, 9}, .size = {.012f, .024f}, .speed = {8, 10}, .aroundViewer = Vector3(12, 7, 18),
       .stretch = .026f, .soft = .3f, .alphas = {{0, .65f}}, .tints = {{0, 0xC8D8F0}}},
    }},

    // Falling snow, in races and in the demo.
    {"snow", {
      {.look = ParticleLook::Drop, .bursts = {{0, 1500, 1500}}, .loops = true, .maxParticles = 1500,
       .life = {8, 9}, .size = {.045f, .1f}, .speed = {1, 2}, .spread = 20, .aroundViewer = Vector3(13, 7, 19), .swirl = .8f,
       .stretch = .006f, .soft = .3f, .alphas = {{0, .95f}}, .tints = {{0, 0xFFFFFF}}},
    }},
  };
}
// clang-format on

EffectList EffectsOfPlaces() {
  EffectList all = SurroundingsEffects();
  all.merge(WeatherEffects());
  return all;
}

}  // namespace content
