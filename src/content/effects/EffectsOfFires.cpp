// Fires and explosions. ParticleSettings.h explains the fields, EffectLists.h the lists of numbers. The values are chosen by their
// look, which `./play --demo effects` shows.
#include "content/effects/EffectLists.h"

namespace content {

// clang-format off
EffectList EffectsOfFires() {
  const ParticleTints blastSparks{{0, 0xFFE8B0}, {0.4f, 0xFF9030}, {1, 0xFF3A08}};  // colours of sparks from explosions
  const ParticleTints flameSmoke{{0, 0x302C2C}, {1, 0x40404A}};  // colours of the smoke into which flames turn
  const ParticleTints blastSmoke{{0, 0x302C2C}, {1, 0x55525A}};  // the same for explosions
  const ParticleTints darkSmoke{{0, 0x1E1E22}, {1, 0x55555E}};
  // Time slows down after a tanker's explosion has begun. Fire that started before would fly on at full speed and overtake the
  // tanker.
  constexpr float fuelBlastDelay = 0.035f;  // s
  return {
    // ---- fires

    // Smoke of a damaged car.
    {"damageSmoke", {
      {.look = ParticleLook::Puff, .rate = 75, .loops = true, .life = {0.7f, 1.6f}, .size = {0.6f, 1.2f}, .speed = {1, 3.5f},
       .spread = 35, .volume = Vector3(0.4f, 0.05f, 0.25f), .inherit = 0.8f, .gravity = -3, .drag = 1.2f, .swirl = 0.6f,
       .spin = 80, .stretch = 0.03f, .soft = 0.2f, .sizes = {{0, 0.4f}, {0.2f, 1}, {1, 2.6f}},
       .alphas = {{0, 0}, {0.04f, 0.6f}, {0.5f, 0.45f}, {1, 0}}, .heats = {{0, 0.8f}, {0.1f, 0}},
       .tints = darkSmoke},
    }},
    // Fire on large wrecks: trucks, helicopters, tankers. "truckSmoke" rises above it.
    {"truckFire", {
      {.look = ParticleLook::Puff, .rate = 70, .loops = true, .life = {0.35f, 0.8f}, .size = {1, 2.2f}, .speed = {2, 6},
       .spread = 30, .volume = Vector3(0.8f, 0.2f, 1.6f), .inherit = 0.82f, .gravity = -6, .drag = 1.2f, .swirl = 0.6f, .spin = 90,
       .soft = 0.3f, .sizes = {{0, 0.4f}, {0.2f, 1}, {1, 1.5f}}, .alphas = {{0, 0}, {0.06f, 1}, {0.6f, 0.8f}, {1, 0}},
       .heats = {{0, 1}, {0.4f, 0.7f}, {0.8f, 0.25f}, {1, 0}}, .tints = flameSmoke},
      {.look = ParticleLook::Spark, .rate = 60, .loops = true, .life = {0.3f, 0.9f}, .size = {0.04f, 0.08f}, .speed = {4, 12},
       .spread = 45, .volume = Vector3(0.8f, 0.2f, 1.6f), .inherit = 0.8f, .gravity = 2, .stretch = 0.03f, .shine = 5,
       .soft = 0.05f, .tints = Embers()},
    }},
    {"truckSmoke", {
      {.look = ParticleLook::Puff, .rate = 60, .loops = true, .life = {1, 2.2f}, .size = {1.4f, 2.8f}, .speed = {2, 5},
       .spread = 30, .volume = Vector3(0.7f, 0.1f, 1.4f), .inherit = 0.7f, .gravity = -3, .drag = 1, .swirl = 0.6f, .spin = 60,
       .soft = 0.4f, .sizes = {{0, 0.4f}, {0.2f, 1}, {1, 2.6f}}, .alphas = {{0, 0}, {0.05f, 0.8f}, {0.5f, 0.6f}, {1, 0}},
       .heats = {{0, 0.6f}, {0.1f, 0}}, .tints = darkSmoke},
    }},
    // The steady fire in a bowl beside the road.
    {"bowlFire", {
      {.look = ParticleLook::Puff, .rate = 26, .loops = true, .life = {0.35f, 0.7f}, .size = {0.7f, 1.3f}, .speed = {1.5f, 3.2f},
       .spread = 16, .volume = Vector3(0.4f, 0.4f, 0.05f), .gravity = -3, .drag = 1, .swirl = 0.5f, .spin = 90, .soft = 0.2f,
       .sizes = {{0, 0.5f}, {0.25f, 1}, {1, 0.4f}}, .alphas = {{0, 0}, {0.08f, 1}, {0.6f, 0.8f}, {1, 0}},
       .heats = {{0, 1}, {0.5f, 0.75f}, {1, 0.35f}}, .tints = flameSmoke},
    }},
    // A short flame that shoots up from the same bowl.
    {"bowlFlare", {
      {.look = ParticleLook::Puff, .rate = 110, .duration = 0.6f, .life = {0.5f, 0.95f}, .size = {1.2f, 2.6f}, .speed = {13, 22},
       .spread = 9, .volume = Vector3(0.35f, 0.35f, 0.05f), .gravity = -4, .drag = 1.6f, .swirl = 0.8f, .spin = 90, .soft = 0.3f,
       .sizes = {{0, 0.5f}, {0.3f, 1}, {1, 1.5f}}, .alphas = {{0, 0}, {0.06f, 1}, {0.6f, 0.8f}, {1, 0}},
       .heats = {{0, 1}, {0.45f, 0.75f}, {0.85f, 0.2f}, {1, 0}}, .tints = flameSmoke},
      {.look = ParticleLook::Spark, .rate = 90, .duration = 0.6f, .life = {0.4f, 1.1f}, .size = {0.04f, 0.09f}, .speed = {8, 17},
       .spread = 20, .volume = Vector3(0.3f), .gravity = 3, .stretch = 0.03f, .shine = 5, .soft = 0.05f,
       .tints = Embers()},
    }},

    // ---- explosions

    {"explosion", {
      // dust that runs over the ground
      {.look = ParticleLook::Puff, .bursts = {{0, 40, 40}}, .life = {0.8f, 1.5f}, .size = {2, 3.4f}, .speed = {8, 20},
       .spread = 90, .volume = Vector3(1, 0.2f, 1), .gravity = 6, .drag = 3, .spin = 46, .bounce = 0, .soft = 1,
       .sizes = {{0, 0.4f}, {1, 2}}, .alphas = {{0, 0}, {0.1f, 0.6f}, {1, 0}}, .tints = {{0, 0xC0A888}}},
      // column of smoke
      {.look = ParticleLook::Puff, .rate = 44, .delay = 0.12f, .duration = 1.8f, .life = {2, 3.6f}, .size = {4, 6.5f},
       .speed = {4, 10}, .spread = 24, .volume = Vector3(1.2f, 0.3f, 1.2f), .gravity = -2, .drag = 0.8f, .swirl = 0.6f, .spin = 34,
       .soft = 0.8f, .sizes = {{0, 0.5f}, {1, 2}}, .alphas = {{0, 0}, {0.08f, 0.95f}, {0.6f, 0.8f}, {1, 0}},
       .heats = {{0, 0.85f}, {0.25f, 0}}, .tints = {{0, 0x2A282A}, {1, 0x5E5A62}}},
      // fireball, which turns into smoke
      {.look = ParticleLook::Puff, .bursts = {{0, 46, 46}}, .life = {0.9f, 1.9f}, .size = {2.8f, 5.6f}, .speed = {4, 20},
       .spread = 85, .volume = Vector3(0.8f), .gravity = -5, .drag = 3.2f, .swirl = 0.6f, .spin = 46, .bounce = 0.2f, .soft = 0.8f,
       .sizes = {{0, 0.3f}, {0.12f, 1}, {1, 1.8f}}, .alphas = {{0, 1}, {0.6f, 0.9f}, {1, 0}},
       .heats = {{0, 0.9f}, {0.08f, 0.62f}, {0.25f, 0.46f}, {0.5f, 0.2f}, {0.7f, 0}}, .tints = blastSmoke},
      // sparks
      {.look = ParticleLook::Spark, .bursts = {{0, 170, 170}}, .life = {0.5f, 1.5f}, .size = {0.06f, 0.13f}, .speed = {10, 36},
       .spread = 85, .gravity = 12, .drag = 1, .bounce = 0.4f, .stretch = 0.04f, .shine = 6, .soft = 0.05f,
       .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = blastSparks},
      // fragments
      {.look = ParticleLook::Shard, .bursts = {{0, 40, 40}}, .life = {1.5f, 2.6f}, .size = {0.2f, 0.7f}, .speed = {8, 22},
       .spread = 75, .volume = Vector3(0.8f), .gravity = 13, .drag = 0.3f, .spin = 573, .bounce = 0.35f, .soft = 0.05f,
       .alphas = {{0, 1}, {0.9f, 1}, {1, 0}}, .tints = {{0, 0x2E3036}}},
    }},
    // A flash of light at the start of an explosion.
    {"explosionFlash", {
      {.look = ParticleLook::Glow, .bursts = {{0, 1, 1}}, .life = {0.16f, 0.16f}, .size = {20, 20}, .shine = 7, .soft = 3,
       .sizes = {{0, 0.5f}, {1, 1}}, .tints = {{0, 0xFFE0A8}}},
    }},
    // A smaller ball of fire that rises straight up after the explosion.
    {"explosionAfter", {
      {.look = ParticleLook::Puff, .bursts = {{0, 20, 20}}, .life = {0.7f, 1.4f}, .size = {2.2f, 4.2f}, .speed = {6, 17},
       .spread = 32, .volume = Vector3(0.5f), .gravity = -4, .drag = 2.6f, .swirl = 0.6f, .spin = 46, .soft = 0.8f,
       .sizes = {{0, 0.25f}, {0.15f, 1}, {1, 1.9f}}, .alphas = {{0, 1}, {0.6f, 0.9f}, {1, 0}},
       .heats = {{0, 0.9f}, {0.1f, 0.64f}, {0.4f, 0.4f}, {0.7f, 0}}, .tints = blastSmoke},
      {.look = ParticleLook::Spark, .bursts = {{0, 60, 60}}, .life = {0.5f, 1.3f}, .size = {0.06f, 0.12f}, .speed = {12, 30},
       .spread = 45, .gravity = 12, .drag = 1, .bounce = 0.4f, .stretch = 0.04f, .shine = 6, .soft = 0.05f,
       .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = blastSparks},
    }},
    // The fuel of a tanker explodes while the tanker slides on: fire runs over the road, and a ball of fire rises on its own smoke.
    {"fuelBlast", {
      // fire that runs over the road
      {.look = ParticleLook::Puff, .bursts = {{0, 30, 30}}, .delay = fuelBlastDelay, .life = {0.9f, 2}, .size = {2.2f, 4},
       .speed = {5, 17}, .spread = 90, .volume = Vector3(1, 2.5f, 0.2f), .inherit = 0.82f, .gravity = 3, .drag = 1.5f, .spin = 46,
       .bounce = 0, .soft = 0.8f, .sizes = {{0, 0.4f}, {0.15f, 1}, {1, 1.5f}}, .alphas = {{0, 1}, {0.6f, 0.9f}, {1, 0}},
       .heats = {{0, 1}, {0.2f, 0.72f}, {0.6f, 0.45f}, {0.85f, 0}}, .tints = {{0, 0x302C2C}, {1, 0x4A464A}}},
      // column of smoke
      {.look = ParticleLook::Puff, .rate = 22, .delay = 0.25f, .duration = 4, .life = {2.2f, 4}, .size = {5, 8.5f},
       .speed = {7, 14}, .spread = 16, .volume = Vector3(1.2f, 2, 0.3f), .inherit = 0.85f, .gravity = -2.5f, .drag = 0.9f,
       .swirl = 0.6f, .spin = 34, .soft = 0.8f, .sizes = {{0, 0.5f}, {1, 2}},
       .alphas = {{0, 0}, {0.08f, 0.95f}, {0.6f, 0.8f}, {1, 0}}, .heats = {{0, 1}, {0.3f, 0.3f}, {0.4f, 0}},
       .tints = {{0, 0x201E20}, {1, 0x4E4A50}}},
      // ball of fire
      {.look = ParticleLook::Puff, .bursts = {{0, 34, 34}, {0.1f, 20, 20}}, .delay = fuelBlastDelay, .life = {1.2f, 2.4f},
       .size = {4.6f, 8.6f}, .speed = {4, 19}, .spread = 80, .volume = Vector3(0.8f, 2, 0.6f), .inherit = 0.82f, .gravity = -7,
       .drag = 1.5f, .swirl = 0.6f, .spin = 46, .bounce = 0.2f, .soft = 0.8f, .sizes = {{0, 0.25f}, {0.1f, 1}, {1, 1.8f}},
       .alphas = {{0, 1}, {0.65f, 0.9f}, {1, 0}}, .heats = {{0, 1}, {0.1f, 0.8f}, {0.35f, 0.58f}, {0.6f, 0.3f}, {0.8f, 0}},
       .tints = {{0, 0x2A2626}, {1, 0x4E4A50}}},
      // sparks
      {.look = ParticleLook::Spark, .bursts = {{0, 240, 240}}, .delay = fuelBlastDelay, .life = {0.6f, 1.8f},
       .size = {0.07f, 0.15f}, .speed = {10, 38}, .spread = 85, .inherit = 0.9f, .gravity = 12, .drag = 1, .bounce = 0.4f,
       .stretch = 0.04f, .shine = 6, .soft = 0.05f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = blastSparks},
      // fragments
      {.look = ParticleLook::Shard, .bursts = {{0, 46, 46}}, .delay = fuelBlastDelay, .life = {1.5f, 2.8f}, .size = {0.2f, 0.8f},
       .speed = {8, 24}, .spread = 75, .volume = Vector3(0.8f), .inherit = 0.82f, .gravity = 12, .drag = 0.6f, .spin = 573,
       .bounce = 0.35f, .soft = 0.05f, .alphas = {{0, 1}, {0.9f, 1}, {1, 0}}, .tints = {{0, 0x2E3036}}},
    }},
  };
}
// clang-format on

}  // namespace content
