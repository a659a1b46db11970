// Effects of wheels, bodies and exhausts. The values are chosen by their look, which `./play --demo effects` shows.
// The lines of an effect list when particles start, how they move, and how they look; see ParticleSettings.h and EffectLists.h.
#include "content/effects/EffectLists.h"

namespace content {

// Returns the colours of sparks from scraped metal.
static ParticleTints MetalSparks() { return {{0, 0xFFD890}, {.2f, 0xFF9A30}, {1, 0xFF4A10}}; }

// clang-format off
static EffectList WheelEffects() {
  return {
    // Smoke of a sliding tyre. It stays low, since it would otherwise hide the player's car in a drift.
    {"tyreSmoke", {
      {.look = ParticleLook::Puff, .rate = 300, .perMeter = 10, .loops = true, .maxParticles = 90,
       .life = {.3f, .9f}, .size = {1, 2}, .speed = {1, 6}, .spread = 50, .volume = Vector3(.3f, .06f, .25f),
       .inherit = .68f, .maxLag = 11, .gravity = -.2f, .drag = 1.5f, .swirl = .7f, .spin = 86,
       .stretch = .035f, .shine = 1.1f, .soft = .5f, .sizes = {{0, .5f}, {.1f, 1}, {.4f, 1.5f}, {1, 2.3f}},
       .alphas = {{0, 0}, {.08f, .55f}, {.35f, .4f}, {1, 0}}, .tints = {{0, 0xF6F2EE}, {1, 0xDCDCE0}}},
    }},

    // Smoke from a worn-out tyre, which rises straight up.
    {"spentTyre", {
      {.look = ParticleLook::Puff, .rate = 38, .duration = 9, .life = {1.4f, 2.8f}, .size = {.4f, .8f},
       .speed = {.4f, 1.2f}, .spread = 22, .volume = Vector3(.12f, .12f, .25f),
       .gravity = -.7f, .drag = .5f, .swirl = .5f, .spin = 40,
       .soft = .25f, .sizes = {{0, .4f}, {.3f, 1.2f}, {1, 3.2f}}, .alphas = {{0, 0}, {.1f, .26f}, {.5f, .15f}, {1, 0}},
       .tints = {{0, 0xE4E2E0}, {1, 0xC8CAD0}}},
    }},

    // What wheels throw up on dirt.
    {"dust", {
      // a cloud of dust
      {.look = ParticleLook::Puff, .rate = 170, .perMeter = 4, .loops = true, .life = {.6f, 1.5f}, .size = {.9f, 2},
       .speed = {2, 6}, .spread = 50, .volume = Vector3(.3f, .06f, .25f),
       .inherit = .84f, .maxLag = 9, .gravity = -.5f, .drag = 1.2f, .swirl = .7f, .spin = 69,
       .stretch = .035f, .shine = 1.15f, .soft = .6f, .sizes = {{0, .6f}, {.1f, 1}, {1, 3}},
       .alphas = {{0, 0}, {.04f, .5f}, {.4f, .34f}, {1, 0}}, .tints = {{0, 0xC8A47A}, {1, 0xDCC49E}}},
      // stones
      {.look = ParticleLook::Shard, .rate = 40, .perMeter = 1, .loops = true, .life = {.4f, .9f}, .size = {.04f, .11f},
       .speed = {4, 9}, .spread = 30, .inherit = .6f, .gravity = 12, .spin = 802, .bounce = .3f,
       .soft = .02f, .alphas = {{0, 1}, {.8f, 1}, {1, 0}}, .tints = {{0, 0x8A6038}}},
    }},

    // What wheels throw up on a wet road.
    {"spray", {
      // mist
      {.look = ParticleLook::Puff, .rate = 120, .loops = true, .life = {.35f, .8f}, .size = {.8f, 1.7f},
       .speed = {3, 8}, .spread = 35, .volume = Vector3(.25f, .08f, .2f), .inherit = .65f, .gravity = -1, .drag = 1.5f, .spin = 57,
       .stretch = .035f, .soft = .5f, .sizes = {{0, .5f}, {.2f, 1.2f}, {1, 2.6f}}, .alphas = {{0, 0}, {.08f, .4f}, {1, 0}},
       .tints = {{0, 0xE4E6E8}}},
      // drops
      {.look = ParticleLook::Drop, .rate = 220, .loops = true, .life = {.2f, .45f}, .size = {.016f, .045f},
       .speed = {4, 12}, .spread = 30, .volume = Vector3(.12f, .02f, .1f), .inherit = .8f, .gravity = 10,
       .stretch = .016f, .soft = .05f, .alphas = {{0, .5f}, {1, 0}}, .tints = {{0, 0xDCE4EC}}},
    }},

    // What wheels throw up on snow.
    {"snowSpray", {
      // a cloud of powder snow
      {.look = ParticleLook::Puff, .rate = 120, .perMeter = 3, .loops = true, .life = {.4f, 1.1f}, .size = {.9f, 2},
       .speed = {3, 7}, .spread = 40, .volume = Vector3(.3f, .06f, .25f),
       .inherit = .7f, .maxLag = 13, .gravity = 1.5f, .drag = 1.4f, .swirl = .5f, .spin = 69,
       .stretch = .035f, .shine = 1.6f, .soft = .6f, .sizes = {{0, .5f}, {.12f, 1}, {1, 2.2f}},
       .alphas = {{0, 0}, {.05f, .45f}, {.4f, .3f}, {1, 0}}, .tints = {{0, 0xFFFFFF}}},
      // flakes
      {.look = ParticleLook::Shard, .rate = 90, .perMeter = 3, .loops = true, .life = {.3f, .8f}, .size = {.02f, .06f},
       .speed = {4, 10}, .spread = 45, .inherit = .75f, .gravity = 10, .spin = 688,
       .soft = .02f, .alphas = {{0, 1}, {.8f, 1}, {1, 0}}, .tints = {{0, 0xFFFFFF}}},
    }},
  };
}

static EffectList SparkEffects() {
  return {
    // Sparks from the corner of a car that scrapes along something. FxSpark sets their rate and size.
    {"scrapeLines", {
      {.look = ParticleLook::Spark, .rate = 1, .loops = true, .life = {.1f, .36f}, .size = {.1f, .5f},
       .speed = {5, 19}, .sizeFactor = .14f, .spread = 38, .volume = Vector3(.12f, .2f, .12f), .gravity = 12, .drag = .8f,
       .stretch = .035f, .shine = 5, .soft = .03f, .alphas = {{0, 1}, {.6f, 1}, {1, 0}}, .tints = MetalSparks()},
    }},

    // The glow at the point where the car scrapes.
    {"scrapeTip", {
      {.look = ParticleLook::Glow, .rate = 50, .loops = true, .life = {.04f, .09f}, .size = {.4f, .9f},
       .volume = Vector3(.1f), .inherit = 1, .shine = 1.6f, .soft = .3f, .tints = {{0, 0xFFB050}}},
    }},

    // Sparks when a car hits something at an angle, before it scrapes along it. FxSpark sets their size.
    {"knockSparks", {
      // sparks
      {.look = ParticleLook::Spark, .bursts = {{0, 60, 90}}, .life = {.2f, .7f}, .size = {.1f, .5f},
       .speed = {4, 16}, .sizeFactor = .17f, .spread = 60, .volume = Vector3(.12f), .inherit = .85f, .gravity = 12, .drag = .8f,
       .stretch = .032f, .shine = 6, .soft = .03f, .alphas = {{0, 1}, {.6f, 1}, {1, 0}},
       .tints = {{0, 0xFFE0A0}, {.2f, 0xFF9A30}, {1, 0xFF4A10}}},
      // a flash
      {.look = ParticleLook::Glow, .bursts = {{0, 1, 1}}, .life = {.1f, .14f}, .size = {1.6f, 2.2f},
       .inherit = 1, .shine = 3, .soft = .6f, .tints = {{0, 0xFFC070}}},
    }},

    // Sparks below a car that lands after a jump. FxLandingSpark sets the bursts.
    {"landingSparks", {
      {.look = ParticleLook::Spark, .life = {.15f, .6f}, .size = {.02f, .05f},
       .speed = {5, 18}, .spread = 30, .volume = Vector3(.75f, .03f, .2f), .inherit = .8f, .gravity = 12, .drag = .8f,
       .stretch = .034f, .shine = 5, .soft = .03f, .alphas = {{0, 1}, {.6f, 1}, {1, 0}}, .tints = MetalSparks()},
    }},

    // Sparks that fly to both sides of a car when it lands.
    {"landingSideSparks", {
      {.look = ParticleLook::Spark, .bursts = {{0, 40, 60}}, .life = {.2f, .5f}, .size = {.02f, .04f},
       .speed = {3, 9}, .spread = 85, .volume = Vector3(.9f, .03f, .3f), .inherit = .85f, .gravity = 12, .drag = .8f,
       .stretch = .034f, .shine = 5, .soft = .03f, .alphas = {{0, 1}, {.6f, 1}, {1, 0}}, .tints = MetalSparks()},
    }},
  };
}

static EffectList WreckEffects() {
  return {
    // Sparks and a flash when a car is wrecked. These bursts of sparks are for traffic; FxCrashingSpark sets those of racing cars.
    {"crashSparks", {
      // sparks
      {.look = ParticleLook::Spark, .bursts = {{0, 260, 260}}, .life = {.3f, 1.1f}, .size = {.03f, .07f},
       .speed = {4, 22}, .spread = 75, .volume = Vector3(.3f), .inherit = .92f, .gravity = 12, .drag = .8f, .bounce = .45f,
       .stretch = .03f, .shine = 6, .soft = .03f, .alphas = {{0, 1}, {.6f, 1}, {1, 0}},
       .tints = {{0, 0xFFD890}, {.15f, 0xFF9A30}, {1, 0xFF4A10}}},
      // a flash
      {.look = ParticleLook::Glow, .bursts = {{0, 2, 2}}, .life = {.12f, .18f}, .size = {3, 5},
       .inherit = 1, .shine = 4, .soft = 1, .tints = {{0, 0xFFC070}}},
      // fragments
      {.look = ParticleLook::Shard, .bursts = {{0, 26, 26}}, .life = {.8f, 1.8f}, .size = {.08f, .3f},
       .speed = {3, 11}, .spread = 80, .volume = Vector3(.4f), .inherit = .9f, .gravity = 10, .spin = 802, .bounce = .35f,
       .soft = .03f, .alphas = {{0, 1}, {.85f, 1}, {1, 0}}, .tints = {{0, 0x3A3E46}}},
    }},

    // Fire of a wreck that flies and slides on.
    {"crashFire", {
      // a fireball that bursts out of the wreck
      {.look = ParticleLook::Puff, .bursts = {{0, 14, 14}, {.06f, 8, 8}}, .life = {.45f, 1.1f}, .size = {.9f, 2.1f},
       .speed = {2, 9}, .spread = 80, .volume = Vector3(.7f, .3f, .5f),
       .inherit = .9f, .gravity = -4, .drag = 2.2f, .swirl = .6f, .spin = 80,
       .soft = .4f, .sizes = {{0, .35f}, {.12f, 1}, {1, 1.9f}},
       .alphas = {{0, 1}, {.5f, .85f}, {1, 0}}, .heats = {{0, 1}, {.2f, .72f}, {.5f, .35f}, {.7f, 0}},
       .tints = {{0, 0x2C2828}, {1, 0x5A5660}}},
      // flames that follow it
      {.look = ParticleLook::Puff, .rate = 75, .delay = .15f, .duration = 4, .life = {.8f, 1.9f}, .size = {.8f, 1.5f},
       .speed = {.5f, 2.5f}, .spread = 80, .volume = Vector3(.6f, .3f, .4f),
       .inherit = .7f, .gravity = -3.5f, .drag = 1.4f, .swirl = .6f, .spin = 80,
       .soft = .3f, .sizes = {{0, .4f}, {.12f, 1}, {1, 2.6f}},
       .alphas = {{0, 0}, {.04f, .9f}, {.5f, .6f}, {1, 0}}, .heats = {{0, 1}, {.1f, .66f}, {.2f, .3f}, {.28f, 0}},
       .tints = {{0, 0x201E20}, {1, 0x55555E}}},
    }},

    // Splinters of a wreck's windows. FxGlassParticles emits them from the windows' meshes.
    {"windowGlass", {
      {.look = ParticleLook::Shard, .life = {.6f, 1.5f}, .size = {.03f, .13f},
       .speed = {2, 12}, .shape = ParticleShape::Mesh, .spread = 60,
       .inherit = .93f, .gravity = 10, .drag = .3f, .spin = 1031, .bounce = .35f,
       .shine = 1.6f, .soft = .02f, .alphas = {{0, .8f}, {.7f, .7f}, {1, 0}}, .tints = {{0, 0xA8E0F2}}},
    }},

    // Fragments of a wreck's body, in the colours of plastic and bare metal. FxGlassParticles emits them from the body's mesh.
    {"carParts", {
      {.look = ParticleLook::Shard, .life = {.6f, 1.7f}, .size = {.03f, .2f},
       .speed = {2, 13}, .color = {.13f, .13f, .15f, 1}, .otherColor = {.9f, .9f, .95f, 1},
       .shape = ParticleShape::Mesh, .spread = 60,
       .inherit = .9f, .gravity = 10, .drag = .3f, .spinBySpeed = {40, 90}, .bounce = .35f,
       .soft = .03f, .alphas = {{0, 1}, {.7f, 1}, {1, 0}}, .tints = {{0, 0xD0D4DC}}},
    }},
  };
}

static EffectList FlameEffects() {
  return {
    // The flame of missiles and of the boss truck.
    {"exhaust", {
      // flame
      {.look = ParticleLook::Jet, .rate = 16, .loops = true, .life = {.06f, .11f}, .size = {.26f, .4f},
       .speed = {.9f, 1.5f}, .space = ParticleSpace::Local,
       .stretch = -.55f, .shine = 2.5f, .soft = .02f, .alphas = {{0, 1}, {1, 0}}, .tints = {{0, 0xFF8A30}}},
      // glow
      {.look = ParticleLook::Glow, .rate = 16, .loops = true, .life = {.05f, .09f}, .size = {.5f, .8f},
       .space = ParticleSpace::Local, .shine = .6f, .soft = .1f, .tints = {{0, 0xFF8030}}},
      // smoke
      {.look = ParticleLook::Puff, .rate = 30, .loops = true, .life = {.3f, .7f}, .size = {.25f, .4f},
       .speed = {1, 3}, .spread = 12, .inherit = .85f, .gravity = -1, .drag = 1, .spin = 57,
       .soft = .1f, .sizes = {{0, .5f}, {1, 3}}, .alphas = {{0, .4f}, {1, 0}}, .tints = {{0, 0x8A8E96}}},
    }},

    // The flame of a car that boosts. It begins with an ignition, which is larger.
    {"boost", {
      // flame
      {.look = ParticleLook::Jet, .rate = 50, .loops = true, .life = {.05f, .08f}, .size = {.7f, .85f},
       .speed = {1.2f, 1.8f}, .space = ParticleSpace::Local,
       .stretch = -1, .shine = 3, .soft = .02f, .alphas = {{0, .8f}, {1, .3f}}, .tints = {{0, 0x3C9CFF}}},
      // glow
      {.look = ParticleLook::Glow, .rate = 30, .loops = true, .life = {.05f, .09f}, .size = {1.1f, 1.6f},
       .space = ParticleSpace::Local, .shine = .9f, .soft = .2f, .tints = {{0, 0x3C8CFF}}},
      // sparks
      {.look = ParticleLook::Spark, .rate = 40, .loops = true, .life = {.15f, .35f}, .size = {.02f, .035f},
       .speed = {4, 10}, .spread = 22, .inherit = .9f,
       .stretch = .02f, .shine = 4, .soft = .05f, .tints = {{0, 0xB0E0FF}, {1, 0x3070FF}}},
      // flame of the ignition
      {.look = ParticleLook::Jet, .bursts = {{0, 2, 2}, {.07f, 2, 2}, {.14f, 1, 1}, {.21f, 1, 1}}, .duration = .4f,
       .life = {.07f, .11f}, .size = {1.3f, 1.7f}, .speed = {1.5f, 2.5f}, .space = ParticleSpace::Local,
       .stretch = -1, .shine = 1.8f, .soft = .02f, .alphas = {{0, 1}, {1, .4f}}, .tints = {{0, 0x80C8FF}}},
      // glow of the ignition
      {.look = ParticleLook::Glow, .bursts = {{0, 1, 1}, {.08f, 1, 1}}, .duration = .4f, .life = {.12f, .18f}, .size = {2, 2.5f},
       .space = ParticleSpace::Local, .shine = .4f, .soft = .2f, .tints = {{0, 0x60A8FF}}},
      // sparks of the ignition
      {.look = ParticleLook::Spark, .bursts = {{0, 10, 16}, {.1f, 8, 12}}, .duration = .4f,
       .life = {.2f, .5f}, .size = {.025f, .05f}, .speed = {6, 18}, .spread = 30, .inherit = .9f, .gravity = 4,
       .stretch = .025f, .shine = 5, .soft = .03f, .tints = {{0, 0xE0F4FF}, {1, 0x3070FF}}},
    }},
  };
}

static EffectList EffectsAroundCar() {
  return {
    // Embers in the air that streams round a car in fury mode.
    {"furyEmbers", {
      {.look = ParticleLook::Spark, .rate = 90, .loops = true, .life = {.2f, .5f}, .size = {.03f, .06f},
       .speed = {6, 14}, .spread = 18, .volume = Vector3(1, .6f, .8f), .inherit = .85f, .gravity = -1,
       .stretch = .03f, .shine = 5, .soft = .05f, .tints = Embers()},
    }},

    // Drops in the air that streams round a car at high speed.
    {"speedDrops", {
      {.look = ParticleLook::Spark, .rate = 60, .loops = true, .life = {.15f, .35f}, .size = {.02f, .04f},
       .speed = {8, 18}, .spread = 10, .volume = Vector3(1, .6f, .8f), .inherit = .9f,
       .stretch = .03f, .shine = 3, .soft = .05f, .tints = {{0, 0xE0F4FF}, {1, 0x3090FF}}},
    }},

    // A glow in the shape of the player's car when it collects something. CollectableFX sets the mesh and the colour.
    {"pickUp", {
      {.look = ParticleLook::Glow, .bursts = {{0, 90, 90}}, .life = {.25f, .6f}, .size = {.12f, .4f},
       .speed = {.5f, 2.5f}, .shape = ParticleShape::Mesh, .inherit = .97f, .gravity = -2, .drag = 1.5f,
       .shine = 3, .soft = .05f, .alphas = {{0, 1}, {1, 0}}, .tints = {{0, 0xFFFFFF}}},
    }},
  };
}

// The effects that only `./play --demo drawing` shows.
static EffectList DemoEffects() {
  return {
    // Sparks of a scraping car. In races, scraping cars have "scrapeLines" and "scrapeTip".
    {"scrapeSparks", {
      // sparks
      {.look = ParticleLook::Spark, .rate = 420, .loops = true, .life = {.2f, .7f}, .size = {.025f, .05f},
       .speed = {5, 17}, .spread = 24, .volume = Vector3(.03f, .15f, .5f),
       .inherit = .75f, .gravity = 12, .drag = .8f, .bounce = .45f,
       .stretch = .035f, .shine = 5, .soft = .03f, .alphas = {{0, 1}, {.6f, 1}, {1, 0}}, .tints = MetalSparks()},
      // glow
      {.look = ParticleLook::Glow, .rate = 50, .loops = true, .life = {.04f, .09f}, .size = {.5f, 1.1f},
       .volume = Vector3(.03f, .1f, .3f), .inherit = 1, .shine = 1.6f, .soft = .3f, .tints = {{0, 0xFFB050}}},
    }},

    // Broken glass. In races, wrecked cars have "windowGlass" and "carParts".
    {"glass", {
      // splinters
      {.look = ParticleLook::Shard, .bursts = {{0, 260, 260}}, .life = {.7f, 1.6f}, .size = {.05f, .16f},
       .speed = {1, 9}, .spread = 85, .volume = Vector3(.7f, .15f, .8f),
       .inherit = .94f, .gravity = 10, .drag = .1f, .spin = 1031, .bounce = .35f,
       .shine = 1.3f, .soft = .02f, .alphas = {{0, .75f}, {.85f, .75f}, {1, 0}}, .tints = {{0, 0x9CD8EC}}},
      // glints of the splinters, just before they vanish
      {.look = ParticleLook::Glow, .bursts = {{0, 40, 40}}, .life = {.1f, .9f}, .size = {.15f, .4f},
       .speed = {2, 8}, .spread = 85, .volume = Vector3(.7f, .15f, .8f),
       .inherit = .94f, .gravity = 10, .drag = .1f, .bounce = .35f,
       .shine = 3, .soft = .05f, .alphas = {{0, 0}, {.7f, 0}, {.85f, 1}, {1, 0}}, .tints = {{0, 0xE8FAFF}}},
    }},
  };
}
// clang-format on

EffectList EffectsOfCars() {
  EffectList all = WheelEffects();
  all.merge(SparkEffects());
  all.merge(WreckEffects());
  all.merge(FlameEffects());
  all.merge(EffectsAroundCar());
  all.merge(DemoEffects());
  return all;
}

}  // namespace content
