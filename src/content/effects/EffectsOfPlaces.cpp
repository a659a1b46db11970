// Effects of the surroundings, such as avalanches, birds and weather. ParticleSettings.h explains the fields, EffectLists.h the
// lists of numbers.
#include "content/effects/EffectLists.h"

namespace content {

// clang-format off
EffectList EffectsOfPlaces() {
  const ParticleTints snow{{0, 0xF4F8FC}, {1, 0xDCE6F0}};
  return {
    // ---- the surroundings
    // Snow that comes down a slope, along the emitter's z axis.
    {"avalanche", {
      {.look = ParticleLook::Puff, .rate = 70, .duration = 2.8f, .life = {1.4f, 2.8f}, .size = {5, 10}, .speed = {12, 24},
       .spread = 24, .volume = Vector3(7, 1, 2), .gravity = 2, .drag = .7f, .swirl = 0.6f, .spin = 40, .soft = 1,
       .sizes = {{0, 0.4f}, {1, 1.9f}}, .alphas = {{0, 0}, {0.1f, 0.85f}, {0.6f, 0.6f}, {1, 0}},
       .tints = snow},
      {.look = ParticleLook::Shard, .rate = 40, .duration = 2.4f, .life = {0.8f, 1.8f}, .size = {0.15f, 0.6f}, .speed = {14, 28},
       .spread = 28, .volume = Vector3(7, 1, 2), .gravity = 9, .spin = 500, .soft = 0.05f, .alphas = {{0, 1}, {0.85f, 1}, {1, 0}},
       .tints = {{0, 0xE8F0F8}, {1, 0x8C98A8}}},
    }},
    // Below a helicopter that flies low: dust that spreads over the ground, to all sides of the emitter's z axis.
    {"downwash", {
      {.look = ParticleLook::Puff, .rate = 170, .loops = true, .maxParticles = 400, .life = {0.8f, 1.9f}, .size = {2.4f, 4.6f},
       .speed = {7, 22}, .shape = ParticleShape::Circle, .spread = 84, .radius = 4, .gravity = 1.5f, .drag = 1.9f, .swirl = 0.6f,
       .spin = 69, .soft = 0.9f, .sizes = {{0, 0.5f}, {0.12f, 1}, {1, 3}},
       .alphas = {{0, 0}, {0.08f, 0.42f}, {0.5f, 0.3f}, {1, 0}}, .tints = {{0, 0xC0AC90}, {1, 0xDCCCB4}}},
    }},
    // Snow round and behind a rolling rock.
    {"rollingSnow", {
      {.look = ParticleLook::Puff, .rate = 34, .loops = true, .life = {0.6f, 1.4f}, .size = {1.8f, 3.4f}, .speed = {1, 4},
       .spread = 180, .volume = Vector3(1, 1.2f, 1), .inherit = 0.35f, .gravity = 1, .drag = 1.6f, .swirl = 0.6f, .spin = 50,
       .soft = 0.7f, .sizes = {{0, 0.5f}, {0.15f, 1}, {1, 1.8f}}, .alphas = {{0, 0}, {0.08f, 0.75f}, {0.5f, 0.5f}, {1, 0}},
       .tints = snow},
      {.look = ParticleLook::Shard, .rate = 60, .loops = true, .life = {0.5f, 1.1f}, .size = {0.08f, 0.3f}, .speed = {3, 10},
       .spread = 180, .volume = Vector3(1), .inherit = 0.5f, .gravity = 12, .spin = 600, .soft = 0.04f,
       .alphas = {{0, 1}, {0.85f, 1}, {1, 0}}, .tints = {{0, 0xF0F4FA}, {1, 0x8C98A8}}},
    }},
    // Dust and debris of a bursting rock. Tanks use it, too, for the smoke of their cannons.
    {"rockDust", {
      {.look = ParticleLook::Puff, .bursts = {{0, 22, 22}}, .life = {0.7f, 1.6f}, .size = {1.8f, 3.6f}, .speed = {3, 11},
       .spread = 85, .volume = Vector3(1), .gravity = 1, .drag = 2.4f, .swirl = 0.4f, .spin = 50, .soft = 0.6f,
       .sizes = {{0, 0.4f}, {1, 1.8f}}, .alphas = {{0, 0}, {0.06f, 0.8f}, {1, 0}}, .tints = {{0, 0xB8C0CC}, {1, 0xE0E8F0}}},
      {.look = ParticleLook::Shard, .bursts = {{0, 60, 60}}, .life = {0.6f, 1.4f}, .size = {0.08f, 0.35f}, .speed = {5, 16},
       .spread = 80, .volume = Vector3(1), .gravity = 12, .spin = 700, .bounce = 0.3f, .soft = 0.04f,
       .alphas = {{0, 1}, {0.85f, 1}, {1, 0}}, .tints = {{0, 0x646E7C}}},
    }},
    // A glow in the shape of the player's car, when it collects something. CollectableFX sets the mesh and the colour.
    {"pickUp", {
      {.look = ParticleLook::Glow, .bursts = {{0, 90, 90}}, .life = {0.25f, 0.6f}, .size = {0.12f, 0.4f}, .speed = {0.5f, 2.5f},
       .shape = ParticleShape::Mesh, .inherit = 0.97f, .gravity = -2, .drag = 1.5f, .shine = 3, .soft = 0.05f,
       .alphas = {{0, 1}, {1, 0}}, .tints = {{0, 0xFFFFFF}}},
    }},
    // Startled birds, which fly along the emitter's z axis. Birds.cpp selects one of the two kinds.
    {"gulls", {
      {.look = ParticleLook::Bird, .bursts = {{0, 14, 14}}, .life = {2.5f, 4}, .size = {1.5f, 2.1f}, .speed = {10, 18},
       .spread = 26, .volume = Vector3(3, 0.3f, 3), .gravity = -1.5f, .drag = 0.1f, .swirl = 1.6f, .soft = 0.05f,
       .alphas = {{0, 1}, {0.85f, 1}, {1, 0}}, .tints = {{0, 0xF4F6F8}}},
    }},
    {"pigeons", {
      {.look = ParticleLook::Bird, .bursts = {{0, 14, 14}}, .life = {2.5f, 4}, .size = {1.1f, 1.5f}, .speed = {10, 18},
       .spread = 30, .volume = Vector3(2.5f, 0.3f, 3), .gravity = -1.5f, .drag = 0.1f, .swirl = 1.8f, .soft = 0.05f,
       .alphas = {{0, 1}, {0.85f, 1}, {1, 0}}, .tints = {{0, 0x7C8492}}},
    }},

    // ---- weather
    // Raindrops that burst on the road.
    {"splashes", {
      {.look = ParticleLook::Ring, .bursts = {{0, 500, 500}}, .loops = true, .maxParticles = 500, .life = {0.2f, 0.35f},
       .size = {0.1f, 0.28f}, .aroundViewer = Vector3(11, 0, 22), .soft = 0, .sizes = {{0, 0.1f}, {1, 1}},
       .alphas = {{0, 0.9f}, {1, 0}}, .tints = {{0, 0xD0DCF0}}},
    }},
    // Falling rain for `./play --demo drawing`. In races, Weather.cpp draws rain as streaks.
    {"rain", {
      {.look = ParticleLook::Drop, .bursts = {{0, 1500, 1500}}, .loops = true, .maxParticles = 1500, .life = {8, 9},
       .size = {0.012f, 0.024f}, .speed = {8, 10}, .aroundViewer = Vector3(12, 7, 18), .stretch = 0.026f, .soft = 0.3f,
       .alphas = {{0, 0.65f}}, .tints = {{0, 0xC8D8F0}}},
    }},
    // Falling snow, also in races.
    {"snow", {
      {.look = ParticleLook::Drop, .bursts = {{0, 1500, 1500}}, .loops = true, .maxParticles = 1500, .life = {8, 9},
       .size = {0.045f, 0.1f}, .speed = {1, 2}, .spread = 20, .aroundViewer = Vector3(13, 7, 19), .swirl = 0.8f, .stretch = 0.006f,
       .soft = 0.3f, .alphas = {{0, 0.95f}}, .tints = {{0, 0xFFFFFF}}},
    }},
  };
}
// clang-format on

}  // namespace content
