// Fires and explosions. The values are chosen by their look, which `./play --demo effects` shows.
// The lines of an effect list when particles start, how they move, and how they look; see ParticleSettings.h and EffectLists.h.
#include "content/effects/EffectLists.h"

namespace content {

// clang-format off
static EffectList FireEffects() {
  const ParticleTints flameSmoke{{0, 0x302C2C}, {1, 0x40404A}};  // flames turn into this smoke
  const ParticleTints darkSmoke{{0, 0x1E1E22}, {1, 0x55555E}};
  return {
    // Smoke of a damaged car.
    {"damageSmoke", {
      {.look = ParticleLook::Puff, .rate = 75, .loops = true, .life = {.7f, 1.6f}, .size = {.6f, 1.2f},
       .speed = {1, 3.5f}, .spread = 35, .volume = Vector3(.4f, .05f, .25f),
       .inherit = .8f, .gravity = -3, .drag = 1.2f, .swirl = .6f, .spin = 80,
       .stretch = .03f, .soft = .2f, .sizes = {{0, .4f}, {.2f, 1}, {1, 2.6f}},
       .alphas = {{0, 0}, {.04f, .6f}, {.5f, .45f}, {1, 0}}, .heats = {{0, .8f}, {.1f, 0}}, .tints = darkSmoke},
    }},

    // Fire on large wrecks: trucks, helicopters, tankers. "truckSmoke" rises above it.
    {"truckFire", {
      // flames
      {.look = ParticleLook::Puff, .rate = 70, .loops = true, .life = {.35f, .8f}, .size = {1, 2.2f},
       .speed = {2, 6}, .spread = 30, .volume = Vector3(.8f, .2f, 1.6f),
       .inherit = .82f, .gravity = -6, .drag = 1.2f, .swirl = .6f, .spin = 90,
       .soft = .3f, .sizes = {{0, .4f}, {.2f, 1}, {1, 1.5f}},
       .alphas = {{0, 0}, {.06f, 1}, {.6f, .8f}, {1, 0}}, .heats = {{0, 1}, {.4f, .7f}, {.8f, .25f}, {1, 0}}, .tints = flameSmoke},
      // embers
      {.look = ParticleLook::Spark, .rate = 60, .loops = true, .life = {.3f, .9f}, .size = {.04f, .08f},
       .speed = {4, 12}, .spread = 45, .volume = Vector3(.8f, .2f, 1.6f), .inherit = .8f, .gravity = 2,
       .stretch = .03f, .shine = 5, .soft = .05f, .tints = Embers()},
    }},

    // Dark smoke above "truckFire".
    {"truckSmoke", {
      {.look = ParticleLook::Puff, .rate = 60, .loops = true, .life = {1, 2.2f}, .size = {1.4f, 2.8f},
       .speed = {2, 5}, .spread = 30, .volume = Vector3(.7f, .1f, 1.4f),
       .inherit = .7f, .gravity = -3, .drag = 1, .swirl = .6f, .spin = 60,
       .soft = .4f, .sizes = {{0, .4f}, {.2f, 1}, {1, 2.6f}},
       .alphas = {{0, 0}, {.05f, .8f}, {.5f, .6f}, {1, 0}}, .heats = {{0, .6f}, {.1f, 0}}, .tints = darkSmoke},
    }},

    // The steady fire in a bowl beside the road.
    {"bowlFire", {
      {.look = ParticleLook::Puff, .rate = 26, .loops = true, .life = {.35f, .7f}, .size = {.7f, 1.3f},
       .speed = {1.5f, 3.2f}, .spread = 16, .volume = Vector3(.4f, .4f, .05f), .gravity = -3, .drag = 1, .swirl = .5f, .spin = 90,
       .soft = .2f, .sizes = {{0, .5f}, {.25f, 1}, {1, .4f}},
       .alphas = {{0, 0}, {.08f, 1}, {.6f, .8f}, {1, 0}}, .heats = {{0, 1}, {.5f, .75f}, {1, .35f}}, .tints = flameSmoke},
    }},

    // A short flame that shoots up from the same bowl.
    {"bowlFlare", {
      // flame
      {.look = ParticleLook::Puff, .rate = 110, .duration = .6f, .life = {.5f, .95f}, .size = {1.2f, 2.6f},
       .speed = {13, 22}, .spread = 9, .volume = Vector3(.35f, .35f, .05f), .gravity = -4, .drag = 1.6f, .swirl = .8f, .spin = 90,
       .soft = .3f, .sizes = {{0, .5f}, {.3f, 1}, {1, 1.5f}},
       .alphas = {{0, 0}, {.06f, 1}, {.6f, .8f}, {1, 0}}, .heats = {{0, 1}, {.45f, .75f}, {.85f, .2f}, {1, 0}},
       .tints = flameSmoke},
      // embers
      {.look = ParticleLook::Spark, .rate = 90, .duration = .6f, .life = {.4f, 1.1f}, .size = {.04f, .09f},
       .speed = {8, 17}, .spread = 20, .volume = Vector3(.3f), .gravity = 3,
       .stretch = .03f, .shine = 5, .soft = .05f, .tints = Embers()},
    }},
  };
}

static EffectList ExplosionEffects() {
  const ParticleTints blastSparks{{0, 0xFFE8B0}, {.4f, 0xFF9030}, {1, 0xFF3A08}};
  const ParticleTints blastSmoke{{0, 0x302C2C}, {1, 0x55525A}};  // fireballs turn into this smoke
  // s; by then, slow motion has begun. Fire that starts earlier would overtake the tanker.
  constexpr float fuelBlastDelay = .035f;
  return {
    // An explosion. Explosions.cpp combines it with the next two effects.
    {"explosion", {
      // dust that spreads over the ground
      {.look = ParticleLook::Puff, .bursts = {{0, 40, 40}}, .life = {.8f, 1.5f}, .size = {2, 3.4f},
       .speed = {8, 20}, .spread = 90, .volume = Vector3(1, .2f, 1), .gravity = 6, .drag = 3, .spin = 46, .bounce = 0,
       .soft = 1, .sizes = {{0, .4f}, {1, 2}}, .alphas = {{0, 0}, {.1f, .6f}, {1, 0}}, .tints = {{0, 0xC0A888}}},
      // column of smoke
      {.look = ParticleLook::Puff, .rate = 44, .delay = .12f, .duration = 1.8f, .life = {2, 3.6f}, .size = {4, 6.5f},
       .speed = {4, 10}, .spread = 24, .volume = Vector3(1.2f, .3f, 1.2f), .gravity = -2, .drag = .8f, .swirl = .6f, .spin = 34,
       .soft = .8f, .sizes = {{0, .5f}, {1, 2}},
       .alphas = {{0, 0}, {.08f, .95f}, {.6f, .8f}, {1, 0}}, .heats = {{0, .85f}, {.25f, 0}},
       .tints = {{0, 0x2A282A}, {1, 0x5E5A62}}},
      // fireball, which turns into smoke
      {.look = ParticleLook::Puff, .bursts = {{0, 46, 46}}, .life = {.9f, 1.9f}, .size = {2.8f, 5.6f},
       .speed = {4, 20}, .spread = 85, .volume = Vector3(.8f),
       .gravity = -5, .drag = 3.2f, .swirl = .6f, .spin = 46, .bounce = .2f,
       .soft = .8f, .sizes = {{0, .3f}, {.12f, 1}, {1, 1.8f}},
       .alphas = {{0, 1}, {.6f, .9f}, {1, 0}}, .heats = {{0, .9f}, {.08f, .62f}, {.25f, .46f}, {.5f, .2f}, {.7f, 0}},
       .tints = blastSmoke},
      // sparks
      {.look = ParticleLook::Spark, .bursts = {{0, 170, 170}}, .life = {.5f, 1.5f}, .size = {.06f, .13f},
       .speed = {10, 36}, .spread = 85, .gravity = 12, .drag = 1, .bounce = .4f,
       .stretch = .04f, .shine = 6, .soft = .05f, .alphas = {{0, 1}, {.6f, 1}, {1, 0}}, .tints = blastSparks},
      // fragments
      {.look = ParticleLook::Shard, .bursts = {{0, 40, 40}}, .life = {1.5f, 2.6f}, .size = {.2f, .7f},
       .speed = {8, 22}, .spread = 75, .volume = Vector3(.8f), .gravity = 13, .drag = .3f, .spin = 573, .bounce = .35f,
       .soft = .05f, .alphas = {{0, 1}, {.9f, 1}, {1, 0}}, .tints = {{0, 0x2E3036}}},
    }},

    // A flash of light at the start of an explosion.
    {"explosionFlash", {
      {.look = ParticleLook::Glow, .bursts = {{0, 1, 1}}, .life = {.16f, .16f}, .size = {20, 20},
       .shine = 7, .soft = 3, .sizes = {{0, .5f}, {1, 1}}, .tints = {{0, 0xFFE0A8}}},
    }},

    // A smaller fireball that rises straight up after the explosion.
    {"explosionAfter", {
      // fireball
      {.look = ParticleLook::Puff, .bursts = {{0, 20, 20}}, .life = {.7f, 1.4f}, .size = {2.2f, 4.2f},
       .speed = {6, 17}, .spread = 32, .volume = Vector3(.5f), .gravity = -4, .drag = 2.6f, .swirl = .6f, .spin = 46,
       .soft = .8f, .sizes = {{0, .25f}, {.15f, 1}, {1, 1.9f}},
       .alphas = {{0, 1}, {.6f, .9f}, {1, 0}}, .heats = {{0, .9f}, {.1f, .64f}, {.4f, .4f}, {.7f, 0}}, .tints = blastSmoke},
      // sparks
      {.look = ParticleLook::Spark, .bursts = {{0, 60, 60}}, .life = {.5f, 1.3f}, .size = {.06f, .12f},
       .speed = {12, 30}, .spread = 45, .gravity = 12, .drag = 1, .bounce = .4f,
       .stretch = .04f, .shine = 6, .soft = .05f, .alphas = {{0, 1}, {.6f, 1}, {1, 0}}, .tints = blastSparks},
    }},

    // The fuel of a tanker explodes while the tanker slides on.
    {"fuelBlast", {
      // fire that spreads over the road
      {.look = ParticleLook::Puff, .bursts = {{0, 30, 30}}, .delay = fuelBlastDelay, .life = {.9f, 2}, .size = {2.2f, 4},
       .speed = {5, 17}, .spread = 90, .volume = Vector3(1, 2.5f, .2f),
       .inherit = .82f, .gravity = 3, .drag = 1.5f, .spin = 46, .bounce = 0,
       .soft = .8f, .sizes = {{0, .4f}, {.15f, 1}, {1, 1.5f}},
       .alphas = {{0, 1}, {.6f, .9f}, {1, 0}}, .heats = {{0, 1}, {.2f, .72f}, {.6f, .45f}, {.85f, 0}},
       .tints = {{0, 0x302C2C}, {1, 0x4A464A}}},
      // column of smoke
      {.look = ParticleLook::Puff, .rate = 22, .delay = .25f, .duration = 4, .life = {2.2f, 4}, .size = {5, 8.5f},
       .speed = {7, 14}, .spread = 16, .volume = Vector3(1.2f, 2, .3f),
       .inherit = .85f, .gravity = -2.5f, .drag = .9f, .swirl = .6f, .spin = 34,
       .soft = .8f, .sizes = {{0, .5f}, {1, 2}},
       .alphas = {{0, 0}, {.08f, .95f}, {.6f, .8f}, {1, 0}}, .heats = {{0, 1}, {.3f, .3f}, {.4f, 0}},
       .tints = {{0, 0x201E20}, {1, 0x4E4A50}}},
      // fireball, which rises on the smoke
      {.look = ParticleLook::Puff, .bursts = {{0, 34, 34}, {.1f, 20, 20}}, .delay = fuelBlastDelay,
       .life = {1.2f, 2.4f}, .size = {4.6f, 8.6f}, .speed = {4, 19}, .spread = 80, .volume = Vector3(.8f, 2, .6f),
       .inherit = .82f, .gravity = -7, .drag = 1.5f, .swirl = .6f, .spin = 46, .bounce = .2f,
       .soft = .8f, .sizes = {{0, .25f}, {.1f, 1}, {1, 1.8f}},
       .alphas = {{0, 1}, {.65f, .9f}, {1, 0}}, .heats = {{0, 1}, {.1f, .8f}, {.35f, .58f}, {.6f, .3f}, {.8f, 0}},
       .tints = {{0, 0x2A2626}, {1, 0x4E4A50}}},
      // sparks
      {.look = ParticleLook::Spark, .bursts = {{0, 240, 240}}, .delay = fuelBlastDelay, .life = {.6f, 1.8f}, .size = {.07f, .15f},
       .speed = {10, 38}, .spread = 85, .inherit = .9f, .gravity = 12, .drag = 1, .bounce = .4f,
       .stretch = .04f, .shine = 6, .soft = .05f, .alphas = {{0, 1}, {.6f, 1}, {1, 0}}, .tints = blastSparks},
      // fragments
      {.look = ParticleLook::Shard, .bursts = {{0, 46, 46}}, .delay = fuelBlastDelay, .life = {1.5f, 2.8f}, .size = {.2f, .8f},
       .speed = {8, 24}, .spread = 75, .volume = Vector3(.8f),
       .inherit = .82f, .gravity = 12, .drag = .6f, .spin = 573, .bounce = .35f,
       .soft = .05f, .alphas = {{0, 1}, {.9f, 1}, {1, 0}}, .tints = {{0, 0x2E3036}}},
    }},
  };
}
// clang-format on

EffectList EffectsOfFires() {
  EffectList all = FireEffects();
  all.merge(ExplosionEffects());
  return all;
}

}  // namespace content
