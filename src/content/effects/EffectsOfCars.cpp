// Effects of wheels, bodies and exhausts. ParticleSettings.h explains the fields, EffectLists.h the lists of numbers. The values
// are chosen by their look, which `./play --demo effects` shows. `inherit` and `maxLag` decide how far particles stay behind a fast
// car.
#include "content/effects/EffectLists.h"

namespace content {

// Returns the colours of sparks from scraped metal.
static ParticleTints MetalSparks() { return {{0, 0xFFD890}, {0.2f, 0xFF9A30}, {1, 0xFF4A10}}; }

// clang-format off
static EffectList WheelEffects() {
  return {
    // Smoke of a sliding tyre. It stays low, since it would otherwise hide the player's car in a drift.
    {"tyreSmoke", {
      {.look = ParticleLook::Puff, .rate = 300, .perMeter = 10, .loops = true, .maxParticles = 90, .life = {0.3f, 0.9f},
       .size = {1, 2}, .speed = {1, 6}, .spread = 50, .volume = Vector3(0.3f, 0.06f, 0.25f), .inherit = 0.68f, .maxLag = 11,
       .gravity = -0.2f, .drag = 1.5f, .swirl = 0.7f, .spin = 86, .stretch = 0.035f, .shine = 1.1f, .soft = 0.5f,
       .sizes = {{0, 0.5f}, {0.1f, 1}, {0.4f, 1.5f}, {1, 2.3f}}, .alphas = {{0, 0}, {0.08f, 0.55f}, {0.35f, 0.4f}, {1, 0}},
       .tints = {{0, 0xF6F2EE}, {1, 0xDCDCE0}}},
    }},
    // Smoke from a worn-out tyre, which rises straight up.
    {"spentTyre", {
      {.look = ParticleLook::Puff, .rate = 38, .duration = 9, .life = {1.4f, 2.8f}, .size = {0.4f, 0.8f}, .speed = {0.4f, 1.2f},
       .spread = 22, .volume = Vector3(0.12f, 0.12f, 0.25f), .gravity = -0.7f, .drag = 0.5f, .swirl = 0.5f, .spin = 40,
       .soft = 0.25f, .sizes = {{0, 0.4f}, {0.3f, 1.2f}, {1, 3.2f}}, .alphas = {{0, 0}, {0.1f, 0.26f}, {0.5f, 0.15f}, {1, 0}},
       .tints = {{0, 0xE4E2E0}, {1, 0xC8CAD0}}},
    }},
    // What wheels throw up on dirt: a cloud, and small stones.
    {"dust", {
      {.look = ParticleLook::Puff, .rate = 170, .perMeter = 4, .loops = true, .life = {0.6f, 1.5f}, .size = {0.9f, 2},
       .speed = {2, 6}, .spread = 50, .volume = Vector3(0.3f, 0.06f, 0.25f), .inherit = 0.84f, .maxLag = 9, .gravity = -0.5f,
       .drag = 1.2f, .swirl = 0.7f, .spin = 69, .stretch = 0.035f, .shine = 1.15f, .soft = 0.6f,
       .sizes = {{0, 0.6f}, {0.1f, 1}, {1, 3}}, .alphas = {{0, 0}, {0.04f, 0.5f}, {0.4f, 0.34f}, {1, 0}},
       .tints = {{0, 0xC8A47A}, {1, 0xDCC49E}}},
      {.look = ParticleLook::Shard, .rate = 40, .perMeter = 1, .loops = true, .life = {0.4f, 0.9f}, .size = {0.04f, 0.11f},
       .speed = {4, 9}, .spread = 30, .inherit = 0.6f, .gravity = 12, .spin = 802, .bounce = 0.3f, .soft = 0.02f,
       .alphas = {{0, 1}, {0.8f, 1}, {1, 0}}, .tints = {{0, 0x8A6038}}},
    }},
    // What wheels throw up on a wet road: a mist, and drops.
    {"spray", {
      {.look = ParticleLook::Puff, .rate = 120, .loops = true, .life = {0.35f, 0.8f}, .size = {0.8f, 1.7f}, .speed = {3, 8},
       .spread = 35, .volume = Vector3(0.25f, 0.08f, 0.2f), .inherit = 0.65f, .gravity = -1, .drag = 1.5f, .spin = 57,
       .stretch = 0.035f, .soft = 0.5f, .sizes = {{0, 0.5f}, {0.2f, 1.2f}, {1, 2.6f}}, .alphas = {{0, 0}, {0.08f, 0.4f}, {1, 0}},
       .tints = {{0, 0xE4E6E8}}},
      {.look = ParticleLook::Drop, .rate = 220, .loops = true, .life = {0.2f, 0.45f}, .size = {0.016f, 0.045f}, .speed = {4, 12},
       .spread = 30, .volume = Vector3(0.12f, 0.02f, 0.1f), .inherit = 0.8f, .gravity = 10, .stretch = 0.016f, .soft = 0.05f,
       .alphas = {{0, 0.5f}, {1, 0}}, .tints = {{0, 0xDCE4EC}}},
    }},
    // What wheels throw up on snow: a cloud, and flakes.
    {"snowSpray", {
      {.look = ParticleLook::Puff, .rate = 120, .perMeter = 3, .loops = true, .life = {0.4f, 1.1f}, .size = {0.9f, 2},
       .speed = {3, 7}, .spread = 40, .volume = Vector3(0.3f, 0.06f, 0.25f), .inherit = 0.7f, .maxLag = 13, .gravity = 1.5f,
       .drag = 1.4f, .swirl = 0.5f, .spin = 69, .stretch = 0.035f, .shine = 1.6f, .soft = 0.6f,
       .sizes = {{0, 0.5f}, {0.12f, 1}, {1, 2.2f}}, .alphas = {{0, 0}, {0.05f, 0.45f}, {0.4f, 0.3f}, {1, 0}},
       .tints = {{0, 0xFFFFFF}}},
      {.look = ParticleLook::Shard, .rate = 90, .perMeter = 3, .loops = true, .life = {0.3f, 0.8f}, .size = {0.02f, 0.06f},
       .speed = {4, 10}, .spread = 45, .inherit = 0.75f, .gravity = 10, .spin = 688, .soft = 0.02f,
       .alphas = {{0, 1}, {0.8f, 1}, {1, 0}}, .tints = {{0, 0xFFFFFF}}},
    }},
  };
}

static EffectList CrashEffects() {
  return {
    // Sparks from the corner of a car that scrapes along something. FxSpark sets their rate and size. They move with the car.
    {"scrapeLines", {
      {.look = ParticleLook::Spark, .rate = 1, .loops = true, .life = {0.1f, 0.36f}, .size = {0.1f, 0.5f}, .speed = {5, 19},
       .sizeFactor = 0.14f, .spread = 38, .volume = Vector3(0.12f, 0.2f, 0.12f), .gravity = 12, .drag = 0.8f, .stretch = 0.035f,
       .shine = 5, .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = MetalSparks()},
    }},
    // The glow at the point where the car scrapes.
    {"scrapeTip", {
      {.look = ParticleLook::Glow, .rate = 50, .loops = true, .life = {0.04f, 0.09f}, .size = {0.4f, 0.9f},
       .volume = Vector3(0.1f), .inherit = 1, .shine = 1.6f, .soft = 0.3f, .tints = {{0, 0xFFB050}}},
    }},
    // Sparks when a car hits something at an angle, before it scrapes along it.
    {"knockSparks", {
      {.look = ParticleLook::Spark, .bursts = {{0, 60, 90}}, .life = {0.2f, 0.7f}, .size = {0.1f, 0.5f}, .speed = {4, 16},
       .sizeFactor = 0.17f, .spread = 60, .volume = Vector3(0.12f), .inherit = 0.85f, .gravity = 12, .drag = 0.8f,
       .stretch = 0.032f, .shine = 6, .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}},
       .tints = {{0, 0xFFE0A0}, {0.2f, 0xFF9A30}, {1, 0xFF4A10}}},
      {.look = ParticleLook::Glow, .bursts = {{0, 1, 1}}, .life = {0.1f, 0.14f}, .size = {1.6f, 2.2f}, .inherit = 1, .shine = 3,
       .soft = 0.6f, .tints = {{0, 0xFFC070}}},
    }},
    // Sparks below a car that lands after a jump. FxLandingSpark sets the bursts.
    {"landingSparks", {
      {.look = ParticleLook::Spark, .life = {0.15f, 0.6f}, .size = {0.02f, 0.05f}, .speed = {5, 18}, .spread = 30,
       .volume = Vector3(0.75f, 0.03f, 0.2f), .inherit = 0.8f, .gravity = 12, .drag = 0.8f, .stretch = 0.034f, .shine = 5,
       .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = MetalSparks()},
    }},
    // Sparks that fly to both sides of a car when it lands hard.
    {"landingSideSparks", {
      {.look = ParticleLook::Spark, .bursts = {{0, 40, 60}}, .life = {0.2f, 0.5f}, .size = {0.02f, 0.04f}, .speed = {3, 9},
       .spread = 85, .volume = Vector3(0.9f, 0.03f, 0.3f), .inherit = 0.85f, .gravity = 12, .drag = 0.8f, .stretch = 0.034f,
       .shine = 5, .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = MetalSparks()},
    }},
    // Sparks, a flash and fragments when a car is wrecked.
    {"crashSparks", {
      {.look = ParticleLook::Spark, .bursts = {{0, 260, 260}}, .life = {0.3f, 1.1f}, .size = {0.03f, 0.07f}, .speed = {4, 22},
       .spread = 75, .volume = Vector3(0.3f), .inherit = 0.92f, .gravity = 12, .drag = 0.8f, .bounce = 0.45f, .stretch = 0.03f,
       .shine = 6, .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}},
       .tints = {{0, 0xFFD890}, {0.15f, 0xFF9A30}, {1, 0xFF4A10}}},
      {.look = ParticleLook::Glow, .bursts = {{0, 2, 2}}, .life = {0.12f, 0.18f}, .size = {3, 5}, .inherit = 1, .shine = 4,
       .soft = 1, .tints = {{0, 0xFFC070}}},
      {.look = ParticleLook::Shard, .bursts = {{0, 26, 26}}, .life = {0.8f, 1.8f}, .size = {0.08f, 0.3f}, .speed = {3, 11},
       .spread = 80, .volume = Vector3(0.4f), .inherit = 0.9f, .gravity = 10, .spin = 802, .bounce = 0.35f, .soft = 0.03f,
       .alphas = {{0, 1}, {0.85f, 1}, {1, 0}}, .tints = {{0, 0x3A3E46}}},
    }},
    // A ball of fire that bursts out of a wreck, and flames that continue while the wreck flies and slides on.
    {"crashFire", {
      {.look = ParticleLook::Puff, .bursts = {{0, 14, 14}, {0.06f, 8, 8}}, .life = {0.45f, 1.1f}, .size = {0.9f, 2.1f},
       .speed = {2, 9}, .spread = 80, .volume = Vector3(0.7f, 0.3f, 0.5f), .inherit = 0.9f, .gravity = -4, .drag = 2.2f,
       .swirl = 0.6f, .spin = 80, .soft = 0.4f, .sizes = {{0, 0.35f}, {0.12f, 1}, {1, 1.9f}},
       .alphas = {{0, 1}, {0.5f, 0.85f}, {1, 0}}, .heats = {{0, 1}, {0.2f, 0.72f}, {0.5f, 0.35f}, {0.7f, 0}},
       .tints = {{0, 0x2C2828}, {1, 0x5A5660}}},
      {.look = ParticleLook::Puff, .rate = 75, .delay = 0.15f, .duration = 4, .life = {0.8f, 1.9f}, .size = {0.8f, 1.5f},
       .speed = {0.5f, 2.5f}, .spread = 80, .volume = Vector3(0.6f, 0.3f, 0.4f), .inherit = 0.7f, .gravity = -3.5f, .drag = 1.4f,
       .swirl = 0.6f, .spin = 80, .soft = 0.3f, .sizes = {{0, 0.4f}, {0.12f, 1}, {1, 2.6f}},
       .alphas = {{0, 0}, {0.04f, 0.9f}, {0.5f, 0.6f}, {1, 0}}, .heats = {{0, 1}, {0.1f, 0.66f}, {0.2f, 0.3f}, {0.28f, 0}},
       .tints = {{0, 0x201E20}, {1, 0x55555E}}},
    }},
    // Splinters of a wreck's windows. FxGlassParticles emits them from the windows' meshes.
    {"windowGlass", {
      {.look = ParticleLook::Shard, .life = {0.6f, 1.5f}, .size = {0.03f, 0.13f}, .speed = {2, 12}, .shape = ParticleShape::Mesh,
       .spread = 60, .inherit = 0.93f, .gravity = 10, .drag = 0.3f, .spin = 1031, .bounce = 0.35f, .shine = 1.6f, .soft = 0.02f,
       .alphas = {{0, 0.8f}, {0.7f, 0.7f}, {1, 0}}, .tints = {{0, 0xA8E0F2}}},
    }},
    // Fragments of a wreck's body: lacquer, bare metal and black plastic. FxGlassParticles emits them from the body's mesh.
    {"carParts", {
      {.look = ParticleLook::Shard, .life = {0.6f, 1.7f}, .size = {0.03f, 0.2f}, .speed = {2, 13}, .color = {0.13f, 0.13f, 0.15f, 1},
       .otherColor = {0.9f, 0.9f, 0.95f, 1}, .shape = ParticleShape::Mesh, .spread = 60, .inherit = 0.9f, .gravity = 10, .drag = 0.3f,
       .spinBySpeed = {40, 90}, .bounce = 0.35f, .soft = 0.03f, .alphas = {{0, 1}, {0.7f, 1}, {1, 0}}, .tints = {{0, 0xD0D4DC}}},
    }},
  };
}

static EffectList BoostEffects() {
  return {
    // The flame of missiles and of the boss truck.
    {"exhaust", {
      {.look = ParticleLook::Jet, .rate = 16, .loops = true, .life = {0.06f, 0.11f}, .size = {0.26f, 0.4f}, .speed = {0.9f, 1.5f},
       .space = ParticleSpace::Local, .stretch = -0.55f, .shine = 2.5f, .soft = 0.02f, .alphas = {{0, 1}, {1, 0}},
       .tints = {{0, 0xFF8A30}}},
      {.look = ParticleLook::Glow, .rate = 16, .loops = true, .life = {0.05f, 0.09f}, .size = {0.5f, 0.8f},
       .space = ParticleSpace::Local, .shine = 0.6f, .soft = 0.1f, .tints = {{0, 0xFF8030}}},
      {.look = ParticleLook::Puff, .rate = 30, .loops = true, .life = {0.3f, 0.7f}, .size = {0.25f, 0.4f}, .speed = {1, 3},
       .spread = 12, .inherit = 0.85f, .gravity = -1, .drag = 1, .spin = 57, .soft = 0.1f, .sizes = {{0, 0.5f}, {1, 3}},
       .alphas = {{0, 0.4f}, {1, 0}}, .tints = {{0, 0x8A8E96}}},
    }},
    // The flame of a car that boosts.
    {"boost", {
      {.look = ParticleLook::Jet, .rate = 50, .loops = true, .life = {0.05f, 0.08f}, .size = {0.7f, 0.85f}, .speed = {1.2f, 1.8f},
       .space = ParticleSpace::Local, .stretch = -1, .shine = 3, .soft = 0.02f, .alphas = {{0, 0.8f}, {1, 0.3f}},
       .tints = {{0, 0x3C9CFF}}},
      {.look = ParticleLook::Glow, .rate = 30, .loops = true, .life = {0.05f, 0.09f}, .size = {1.1f, 1.6f},
       .space = ParticleSpace::Local, .shine = 0.9f, .soft = 0.2f, .tints = {{0, 0x3C8CFF}}},
      {.look = ParticleLook::Spark, .rate = 40, .loops = true, .life = {0.15f, 0.35f}, .size = {0.02f, 0.035f}, .speed = {4, 10},
       .spread = 22, .inherit = 0.9f, .stretch = 0.02f, .shine = 4, .soft = 0.05f, .tints = {{0, 0xB0E0FF}, {1, 0x3070FF}}},
      // The ignition: a lance of fire, a flash and a shower of sparks.
      {.look = ParticleLook::Jet, .bursts = {{0, 2, 2}, {0.07f, 2, 2}, {0.14f, 1, 1}, {0.21f, 1, 1}}, .duration = 0.4f,
       .life = {0.07f, 0.11f}, .size = {1.3f, 1.7f}, .speed = {1.5f, 2.5f}, .space = ParticleSpace::Local, .stretch = -1,
       .shine = 1.8f, .soft = 0.02f, .alphas = {{0, 1}, {1, 0.4f}}, .tints = {{0, 0x80C8FF}}},
      {.look = ParticleLook::Glow, .bursts = {{0, 1, 1}, {0.08f, 1, 1}}, .duration = 0.4f, .life = {0.12f, 0.18f},
       .size = {2, 2.5f}, .space = ParticleSpace::Local, .shine = 0.4f, .soft = 0.2f, .tints = {{0, 0x60A8FF}}},
      {.look = ParticleLook::Spark, .bursts = {{0, 10, 16}, {0.1f, 8, 12}}, .duration = 0.4f, .life = {0.2f, 0.5f},
       .size = {0.025f, 0.05f}, .speed = {6, 18}, .spread = 30, .inherit = 0.9f, .gravity = 4, .stretch = 0.025f, .shine = 5,
       .soft = 0.03f, .tints = {{0, 0xE0F4FF}, {1, 0x3070FF}}},
    }},
    // Embers in the air that streams round a car in fury mode.
    {"furyEmbers", {
      {.look = ParticleLook::Spark, .rate = 90, .loops = true, .life = {0.2f, 0.5f}, .size = {0.03f, 0.06f}, .speed = {6, 14},
       .spread = 18, .volume = Vector3(1, 0.6f, 0.8f), .inherit = 0.85f, .gravity = -1, .stretch = 0.03f, .shine = 5,
       .soft = 0.05f, .tints = Embers()},
    }},
    // Drops in the air that streams round a car at high speed.
    {"speedDrops", {
      {.look = ParticleLook::Spark, .rate = 60, .loops = true, .life = {0.15f, 0.35f}, .size = {0.02f, 0.04f}, .speed = {8, 18},
       .spread = 10, .volume = Vector3(1, 0.6f, 0.8f), .inherit = 0.9f, .stretch = 0.03f, .shine = 3, .soft = 0.05f,
       .tints = {{0, 0xE0F4FF}, {1, 0x3090FF}}},
    }},
  };
}

// The effects that only `./play --demo drawing` shows.
static EffectList DemoEffects() {
  return {
    // Sparks of a scraping car. In races, scraping cars have "scrapeLines" and "scrapeTip".
    {"scrapeSparks", {
      {.look = ParticleLook::Spark, .rate = 420, .loops = true, .life = {0.2f, 0.7f}, .size = {0.025f, 0.05f}, .speed = {5, 17},
       .spread = 24, .volume = Vector3(0.03f, 0.15f, 0.5f), .inherit = 0.75f, .gravity = 12, .drag = 0.8f, .bounce = 0.45f,
       .stretch = 0.035f, .shine = 5, .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}},
       .tints = MetalSparks()},
      {.look = ParticleLook::Glow, .rate = 50, .loops = true, .life = {0.04f, 0.09f}, .size = {0.5f, 1.1f},
       .volume = Vector3(0.03f, 0.1f, 0.3f), .inherit = 1, .shine = 1.6f, .soft = 0.3f, .tints = {{0, 0xFFB050}}},
    }},
    // Broken glass. In races, wrecked cars have "windowGlass" and "carParts".
    {"glass", {
      {.look = ParticleLook::Shard, .bursts = {{0, 260, 260}}, .life = {0.7f, 1.6f}, .size = {0.05f, 0.16f}, .speed = {1, 9},
       .spread = 85, .volume = Vector3(0.7f, 0.15f, 0.8f), .inherit = 0.94f, .gravity = 10, .drag = 0.1f, .spin = 1031,
       .bounce = 0.35f, .shine = 1.3f, .soft = 0.02f, .alphas = {{0, 0.75f}, {0.85f, 0.75f}, {1, 0}}, .tints = {{0, 0x9CD8EC}}},
      // Glints of the splinters, just before they vanish
      {.look = ParticleLook::Glow, .bursts = {{0, 40, 40}}, .life = {0.1f, 0.9f}, .size = {0.15f, 0.4f}, .speed = {2, 8},
       .spread = 85, .volume = Vector3(0.7f, 0.15f, 0.8f), .inherit = 0.94f, .gravity = 10, .drag = 0.1f, .bounce = 0.35f,
       .shine = 3, .soft = 0.05f, .alphas = {{0, 0}, {0.7f, 0}, {0.85f, 1}, {1, 0}}, .tints = {{0, 0xE8FAFF}}},
    }},
  };
}

// clang-format on

EffectList EffectsOfCars() {
  EffectList all = WheelEffects();
  all.merge(CrashEffects());
  all.merge(BoostEffects());
  all.merge(DemoEffects());
  return all;
}

}  // namespace content
