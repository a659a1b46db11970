#include "content/effects/Effects.h"
#include "engine/core/Static.h"
#include "engine/render/Material.h"
#include "game/race/effects/GlobalShadowModifier.h"

namespace content {

// Emitters point along their z axis: those of wheels, exhausts and scraped sides backwards, those of the ground up.
// bursts: time in s, least and greatest number of particles. sizes, alphas, heats and tints: values by age, from 0 to 1.
static const std::map<std::string, std::vector<ParticleSettings>, std::less<>>& AllEffects() {
  // Colours that several effects share.
  using Tints = std::vector<ParticleSettings::Tint>;
  static const Tints metalSparks{{0, 0xFFD890}, {0.2f, 0xFF9A30}, {1, 0xFF4A10}};  // of scraped metal
  static const Tints blastSparks{{0, 0xFFE8B0}, {0.4f, 0xFF9030}, {1, 0xFF3A08}};  // of explosions
  static const Tints embers{{0, 0xFFD070}, {0.4f, 0xFF6A18}, {1, 0xC01808}};       // of fires
  static const Tints flameSmoke{{0, 0x302C2C}, {1, 0x40404A}};                     // into which flames turn
  static const Tints darkSmoke{{0, 0x1E1E22}, {1, 0x55555E}};
  static const Tints snow{{0, 0xF4F8FC}, {1, 0xDCE6F0}};
  // clang-format off
  static const std::map<std::string, std::vector<ParticleSettings>, std::less<>> effects{
    // ---- wheels
    // Stays low, or it would hide the player's car in a drift.
    {"tyreSmoke", {
      {.look = ParticleLook::Puff, .rate = 300, .perMetre = 10, .loops = true, .maxParticles = 90, .life = {0.3f, 0.9f}, .size = {1, 2},
       .speed = {1, 6}, .spread = 50, .volume = Vector3(0.3f, 0.06f, 0.25f), .inherit = 0.68f, .maxLag = 11, .gravity = -0.2f,
       .drag = 1.5f, .swirl = 0.7f, .spin = 86, .stretch = 0.035f, .shine = 1.1f, .soft = 0.5f,
       .sizes = {{0, 0.5f}, {0.1f, 1}, {0.4f, 1.5f}, {1, 2.3f}}, .alphas = {{0, 0}, {0.08f, 0.55f}, {0.35f, 0.4f}, {1, 0}},
       .tints = {{0, 0xF6F2EE}, {1, 0xDCDCE0}}},
    }},
    // Below a helicopter that flies low: dust that spreads over the ground, to all sides of the emitter's z axis.
    {"downwash", {
      {.look = ParticleLook::Puff, .rate = 170, .loops = true, .maxParticles = 400, .life = {0.8f, 1.9f}, .size = {2.4f, 4.6f},
       .speed = {7, 22}, .shape = ParticleShape::Circle, .spread = 84, .radius = 4, .gravity = 1.5f, .drag = 1.9f, .swirl = 0.6f,
       .spin = 69, .soft = 0.9f, .sizes = {{0, 0.5f}, {0.12f, 1}, {1, 3}},
       .alphas = {{0, 0}, {0.08f, 0.42f}, {0.5f, 0.3f}, {1, 0}}, .tints = {{0, 0xC0AC90}, {1, 0xDCCCB4}}},
    }},
    // From a worn-out tyre, straight up.
    {"spentTyre", {
      {.look = ParticleLook::Puff, .rate = 38, .duration = 9, .life = {1.4f, 2.8f}, .size = {0.4f, 0.8f}, .speed = {0.4f, 1.2f},
       .spread = 22, .volume = Vector3(0.12f, 0.12f, 0.25f), .gravity = -0.7f, .drag = 0.5f, .swirl = 0.5f, .spin = 40,
       .soft = 0.25f, .sizes = {{0, 0.4f}, {0.3f, 1.2f}, {1, 3.2f}}, .alphas = {{0, 0}, {0.1f, 0.26f}, {0.5f, 0.15f}, {1, 0}},
       .tints = {{0, 0xE4E2E0}, {1, 0xC8CAD0}}},
    }},
    {"dust", {
      {.look = ParticleLook::Puff, .rate = 170, .perMetre = 4, .loops = true, .life = {0.6f, 1.5f}, .size = {0.9f, 2},
       .speed = {2, 6}, .spread = 50, .volume = Vector3(0.3f, 0.06f, 0.25f), .inherit = 0.84f, .maxLag = 9, .gravity = -0.5f,
       .drag = 1.2f, .swirl = 0.7f, .spin = 69, .stretch = 0.035f, .shine = 1.15f, .soft = 0.6f,
       .sizes = {{0, 0.6f}, {0.1f, 1}, {1, 3}}, .alphas = {{0, 0}, {0.04f, 0.5f}, {0.4f, 0.34f}, {1, 0}},
       .tints = {{0, 0xC8A47A}, {1, 0xDCC49E}}},
      {.look = ParticleLook::Shard, .rate = 40, .perMetre = 1, .loops = true, .life = {0.4f, 0.9f}, .size = {0.04f, 0.11f},
       .speed = {4, 9}, .spread = 30, .inherit = 0.6f, .gravity = 12, .spin = 802, .bounce = 0.3f, .soft = 0.02f,
       .alphas = {{0, 1}, {0.8f, 1}, {1, 0}}, .tints = {{0, 0x8A6038}}},
    }},
    {"spray", {
      {.look = ParticleLook::Puff, .rate = 120, .loops = true, .life = {0.35f, 0.8f}, .size = {0.8f, 1.7f}, .speed = {3, 8},
       .spread = 35, .volume = Vector3(0.25f, 0.08f, 0.2f), .inherit = 0.65f, .gravity = -1, .drag = 1.5f, .spin = 57,
       .stretch = 0.035f, .soft = 0.5f, .sizes = {{0, 0.5f}, {0.2f, 1.2f}, {1, 2.6f}}, .alphas = {{0, 0}, {0.08f, 0.4f}, {1, 0}},
       .tints = {{0, 0xE4E6E8}}},
      {.look = ParticleLook::Drop, .rate = 220, .loops = true, .life = {0.2f, 0.45f}, .size = {0.016f, 0.045f}, .speed = {4, 12},
       .spread = 30, .volume = Vector3(0.12f, 0.02f, 0.1f), .inherit = 0.8f, .gravity = 10, .stretch = 0.016f, .soft = 0.05f,
       .alphas = {{0, 0.5f}, {1, 0}}, .tints = {{0, 0xDCE4EC}}},
    }},
    {"snowSpray", {
      {.look = ParticleLook::Puff, .rate = 120, .perMetre = 3, .loops = true, .life = {0.4f, 1.1f}, .size = {0.9f, 2},
       .speed = {3, 7}, .spread = 40, .volume = Vector3(0.3f, 0.06f, 0.25f), .inherit = 0.7f, .maxLag = 13, .gravity = 1.5f,
       .drag = 1.4f, .swirl = 0.5f, .spin = 69, .stretch = 0.035f, .shine = 1.6f, .soft = 0.6f,
       .sizes = {{0, 0.5f}, {0.12f, 1}, {1, 2.2f}}, .alphas = {{0, 0}, {0.05f, 0.45f}, {0.4f, 0.3f}, {1, 0}},
       .tints = {{0, 0xFFFFFF}}},
      {.look = ParticleLook::Shard, .rate = 90, .perMetre = 3, .loops = true, .life = {0.3f, 0.8f}, .size = {0.02f, 0.06f},
       .speed = {4, 10}, .spread = 45, .inherit = 0.75f, .gravity = 10, .spin = 688, .soft = 0.02f,
       .alphas = {{0, 1}, {0.8f, 1}, {1, 0}}, .tints = {{0, 0xFFFFFF}}},
    }},

    // ---- contacts and crashes
    {"scrapeSparks", {
      {.look = ParticleLook::Spark, .rate = 420, .loops = true, .life = {0.2f, 0.7f}, .size = {0.025f, 0.05f}, .speed = {5, 17},
       .spread = 24, .volume = Vector3(0.03f, 0.15f, 0.5f), .inherit = 0.75f, .gravity = 12, .drag = 0.8f, .stretch = 0.035f,
       .bounce = 0.45f, .shine = 5, .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}},
       .tints = metalSparks},
      {.look = ParticleLook::Glow, .rate = 50, .loops = true, .life = {0.04f, 0.09f}, .size = {0.5f, 1.1f},
       .volume = Vector3(0.03f, 0.1f, 0.3f), .inherit = 1, .shine = 1.6f, .soft = 0.3f, .tints = {{0, 0xFFB050}}},
    }},
    // From the corner of a car; the caller sets rate and size. The lines move with the car.
    {"scrapeLines", {
      {.look = ParticleLook::Spark, .rate = 1, .loops = true, .life = {0.1f, 0.36f}, .size = {0.1f, 0.5f}, .speed = {5, 19},
       .sizeFactor = 0.14f, .spread = 38, .volume = Vector3(0.12f, 0.2f, 0.12f), .gravity = 12, .drag = 0.8f, .stretch = 0.035f,
       .shine = 5, .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = metalSparks},
    }},
    {"scrapeTip", {
      {.look = ParticleLook::Glow, .rate = 50, .loops = true, .life = {0.04f, 0.09f}, .size = {0.4f, 0.9f},
       .volume = Vector3(0.1f), .inherit = 1, .shine = 1.6f, .soft = 0.3f, .tints = {{0, 0xFFB050}}},
    }},
    {"knockSparks", {
      {.look = ParticleLook::Spark, .bursts = {{0, 60, 90}}, .life = {0.2f, 0.7f}, .size = {0.1f, 0.5f}, .speed = {4, 16},
       .sizeFactor = 0.17f, .spread = 60, .volume = Vector3(0.12f), .inherit = 0.85f, .gravity = 12, .drag = 0.8f,
       .stretch = 0.032f, .shine = 6, .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}},
       .tints = {{0, 0xFFE0A0}, {0.2f, 0xFF9A30}, {1, 0xFF4A10}}},
      {.look = ParticleLook::Glow, .bursts = {{0, 1, 1}}, .life = {0.1f, 0.14f}, .size = {1.6f, 2.2f}, .inherit = 1, .shine = 3,
       .soft = 0.6f, .tints = {{0, 0xFFC070}}},
    }},
    // Below a car that lands; the caller sets the bursts.
    {"landingSparks", {
      {.look = ParticleLook::Spark, .life = {0.15f, 0.6f}, .size = {0.02f, 0.05f}, .speed = {5, 18}, .spread = 30,
       .volume = Vector3(0.75f, 0.03f, 0.2f), .inherit = 0.8f, .gravity = 12, .drag = 0.8f, .stretch = 0.034f, .shine = 5,
       .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = metalSparks},
    }},
    {"landingSideSparks", {
      {.look = ParticleLook::Spark, .bursts = {{0, 40, 60}}, .life = {0.2f, 0.5f}, .size = {0.02f, 0.04f}, .speed = {3, 9},
       .spread = 85, .volume = Vector3(0.9f, 0.03f, 0.3f), .inherit = 0.85f, .gravity = 12, .drag = 0.8f, .stretch = 0.034f,
       .shine = 5, .soft = 0.03f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = metalSparks},
    }},
    {"crashSparks", {
      {.look = ParticleLook::Spark, .bursts = {{0, 260, 260}}, .life = {0.3f, 1.1f}, .size = {0.03f, 0.07f}, .speed = {4, 22},
       .spread = 75, .volume = Vector3(0.3f), .inherit = 0.92f, .gravity = 12, .drag = 0.8f, .stretch = 0.03f, .bounce = 0.45f,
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
    {"glass", {
      {.look = ParticleLook::Shard, .bursts = {{0, 260, 260}}, .life = {0.7f, 1.6f}, .size = {0.05f, 0.16f}, .speed = {1, 9},
       .spread = 85, .volume = Vector3(0.7f, 0.15f, 0.8f), .inherit = 0.94f, .gravity = 10, .drag = 0.1f, .spin = 1031,
       .bounce = 0.35f, .shine = 1.3f, .soft = 0.02f, .alphas = {{0, 0.75f}, {0.85f, 0.75f}, {1, 0}}, .tints = {{0, 0x9CD8EC}}},
      // glints
      {.look = ParticleLook::Glow, .bursts = {{0, 40, 40}}, .life = {0.1f, 0.9f}, .size = {0.15f, 0.4f}, .speed = {2, 8},
       .spread = 85, .volume = Vector3(0.7f, 0.15f, 0.8f), .inherit = 0.94f, .gravity = 10, .drag = 0.1f, .bounce = 0.35f,
       .shine = 3, .soft = 0.05f, .alphas = {{0, 0}, {0.7f, 0}, {0.85f, 1}, {1, 0}}, .tints = {{0, 0xE8FAFF}}},
    }},
    // Parts that come off a car, emitted from the meshes of its window and its body.
    {"windowGlass", {
      {.look = ParticleLook::Shard, .life = {0.6f, 1.5f}, .size = {0.03f, 0.13f}, .speed = {2, 12}, .shape = ParticleShape::Mesh,
       .spread = 60, .inherit = 0.93f, .gravity = 10, .drag = 0.3f, .spin = 1031, .bounce = 0.35f, .shine = 1.6f, .soft = 0.02f,
       .alphas = {{0, 0.8f}, {0.7f, 0.7f}, {1, 0}}, .tints = {{0, 0xA8E0F2}}},
    }},
    // Of lacquer, bare metal and black plastic.
    {"carParts", {
      {.look = ParticleLook::Shard, .life = {0.6f, 1.7f}, .size = {0.03f, 0.2f}, .speed = {2, 13}, .color = {.13f, .13f, .15f, 1},
       .otherColor = {.9f, .9f, .95f, 1}, .shape = ParticleShape::Mesh, .spread = 60, .inherit = 0.9f, .gravity = 10, .drag = 0.3f,
       .spinBySpeed = {40, 90}, .bounce = 0.35f, .soft = 0.03f, .alphas = {{0, 1}, {0.7f, 1}, {1, 0}}, .tints = {{0, 0xD0D4DC}}},
    }},

    // ---- exhausts and boosts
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
       .life = {0.07f, 0.11f}, .size = {1.3f, 1.7f}, .speed = {1.5f, 2.5f}, .space = ParticleSpace::Local, .stretch = -1, .shine = 1.8f,
       .soft = 0.02f, .alphas = {{0, 1}, {1, 0.4f}}, .tints = {{0, 0x80C8FF}}},
      {.look = ParticleLook::Glow, .bursts = {{0, 1, 1}, {0.08f, 1, 1}}, .duration = 0.4f, .life = {0.12f, 0.18f}, .size = {2, 2.5f},
       .space = ParticleSpace::Local, .shine = 0.4f, .soft = 0.2f, .tints = {{0, 0x60A8FF}}},
      {.look = ParticleLook::Spark, .bursts = {{0, 10, 16}, {0.1f, 8, 12}}, .duration = 0.4f, .life = {0.2f, 0.5f},
       .size = {0.025f, 0.05f}, .speed = {6, 18}, .spread = 30, .inherit = 0.9f, .gravity = 4, .stretch = 0.025f, .shine = 5,
       .soft = 0.03f, .tints = {{0, 0xE0F4FF}, {1, 0x3070FF}}},
    }},
    {"furyEmbers", {
      {.look = ParticleLook::Spark, .rate = 90, .loops = true, .life = {0.2f, 0.5f}, .size = {0.03f, 0.06f}, .speed = {6, 14},
       .spread = 18, .volume = Vector3(1, 0.6f, 0.8f), .inherit = 0.85f, .gravity = -1, .stretch = 0.03f, .shine = 5,
       .soft = 0.05f, .tints = embers},
    }},
    {"speedDrops", {
      {.look = ParticleLook::Spark, .rate = 60, .loops = true, .life = {0.15f, 0.35f}, .size = {0.02f, 0.04f}, .speed = {8, 18},
       .spread = 10, .volume = Vector3(1, 0.6f, 0.8f), .inherit = 0.9f, .stretch = 0.03f, .shine = 3, .soft = 0.05f,
       .tints = {{0, 0xE0F4FF}, {1, 0x3090FF}}},
    }},

    // ---- fires
    {"damageSmoke", {
      {.look = ParticleLook::Puff, .rate = 75, .loops = true, .life = {0.7f, 1.6f}, .size = {0.6f, 1.2f}, .speed = {1, 3.5f},
       .spread = 35, .volume = Vector3(0.4f, 0.05f, 0.25f), .inherit = 0.8f, .gravity = -3, .drag = 1.2f, .swirl = 0.6f,
       .spin = 80, .stretch = 0.03f, .soft = 0.2f, .sizes = {{0, 0.4f}, {0.2f, 1}, {1, 2.6f}},
       .alphas = {{0, 0}, {0.04f, 0.6f}, {0.5f, 0.45f}, {1, 0}}, .heats = {{0, 0.8f}, {0.1f, 0}},
       .tints = darkSmoke},
    }},
    // On a boss truck that is nearly destroyed.
    {"truckFire", {
      {.look = ParticleLook::Puff, .rate = 70, .loops = true, .life = {0.35f, 0.8f}, .size = {1, 2.2f}, .speed = {2, 6},
       .spread = 30, .volume = Vector3(0.8f, 0.2f, 1.6f), .inherit = 0.82f, .gravity = -6, .drag = 1.2f, .swirl = 0.6f, .spin = 90,
       .soft = 0.3f, .sizes = {{0, 0.4f}, {0.2f, 1}, {1, 1.5f}}, .alphas = {{0, 0}, {0.06f, 1}, {0.6f, 0.8f}, {1, 0}},
       .heats = {{0, 1}, {0.4f, 0.7f}, {0.8f, 0.25f}, {1, 0}}, .tints = flameSmoke},
      {.look = ParticleLook::Spark, .rate = 60, .loops = true, .life = {0.3f, 0.9f}, .size = {0.04f, 0.08f}, .speed = {4, 12},
       .spread = 45, .volume = Vector3(0.8f, 0.2f, 1.6f), .inherit = 0.8f, .gravity = 2, .stretch = 0.03f, .shine = 5,
       .soft = 0.05f, .tints = embers},
    }},
    // In a bowl beside the road: the steady fire, and its flare.
    {"bowlFire", {
      {.look = ParticleLook::Puff, .rate = 26, .loops = true, .life = {0.35f, 0.7f}, .size = {0.7f, 1.3f}, .speed = {1.5f, 3.2f},
       .spread = 16, .volume = Vector3(0.4f, 0.4f, 0.05f), .gravity = -3, .drag = 1, .swirl = 0.5f, .spin = 90, .soft = 0.2f,
       .sizes = {{0, 0.5f}, {0.25f, 1}, {1, 0.4f}}, .alphas = {{0, 0}, {0.08f, 1}, {0.6f, 0.8f}, {1, 0}},
       .heats = {{0, 1}, {0.5f, 0.75f}, {1, 0.35f}}, .tints = flameSmoke},
    }},
    {"bowlFlare", {
      {.look = ParticleLook::Puff, .rate = 110, .duration = 0.6f, .life = {0.5f, 0.95f}, .size = {1.2f, 2.6f}, .speed = {13, 22},
       .spread = 9, .volume = Vector3(0.35f, 0.35f, 0.05f), .gravity = -4, .drag = 1.6f, .swirl = 0.8f, .spin = 90, .soft = 0.3f,
       .sizes = {{0, 0.5f}, {0.3f, 1}, {1, 1.5f}}, .alphas = {{0, 0}, {0.06f, 1}, {0.6f, 0.8f}, {1, 0}},
       .heats = {{0, 1}, {0.45f, 0.75f}, {0.85f, 0.2f}, {1, 0}}, .tints = flameSmoke},
      {.look = ParticleLook::Spark, .rate = 90, .duration = 0.6f, .life = {0.4f, 1.1f}, .size = {0.04f, 0.09f}, .speed = {8, 17},
       .spread = 20, .volume = Vector3(0.3f), .gravity = 3, .stretch = 0.03f, .shine = 5, .soft = 0.05f,
       .tints = embers},
    }},
    {"truckSmoke", {
      {.look = ParticleLook::Puff, .rate = 60, .loops = true, .life = {1, 2.2f}, .size = {1.4f, 2.8f}, .speed = {2, 5},
       .spread = 30, .volume = Vector3(0.7f, 0.1f, 1.4f), .inherit = 0.7f, .gravity = -3, .drag = 1, .swirl = 0.6f, .spin = 60,
       .soft = 0.4f, .sizes = {{0, 0.4f}, {0.2f, 1}, {1, 2.6f}}, .alphas = {{0, 0}, {0.05f, 0.8f}, {0.5f, 0.6f}, {1, 0}},
       .heats = {{0, 0.6f}, {0.1f, 0}}, .tints = darkSmoke},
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
       .heats = {{0, 0.9f}, {0.08f, 0.62f}, {0.25f, 0.46f}, {0.5f, 0.2f}, {0.7f, 0}}, .tints = {{0, 0x302C2C}, {1, 0x55525A}}},
      {.look = ParticleLook::Spark, .bursts = {{0, 170, 170}}, .life = {0.5f, 1.5f}, .size = {0.06f, 0.13f}, .speed = {10, 36},
       .spread = 85, .gravity = 12, .drag = 1, .stretch = 0.04f, .bounce = 0.4f, .shine = 6, .soft = 0.05f,
       .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = blastSparks},
      {.look = ParticleLook::Shard, .bursts = {{0, 40, 40}}, .life = {1.5f, 2.6f}, .size = {0.2f, 0.7f}, .speed = {8, 22},
       .spread = 75, .volume = Vector3(0.8f), .gravity = 13, .drag = 0.3f, .spin = 573, .bounce = 0.35f, .soft = 0.05f,
       .alphas = {{0, 1}, {0.9f, 1}, {1, 0}}, .tints = {{0, 0x2E3036}}},
    }},
    {"explosionFlash", {
      {.look = ParticleLook::Glow, .bursts = {{0, 1, 1}}, .life = {0.16f, 0.16f}, .size = {20, 20}, .shine = 7, .soft = 3,
       .sizes = {{0, 0.5f}, {1, 1}}, .tints = {{0, 0xFFE0A8}}},
    }},
    // A smaller ball of fire that follows the explosion, straight up.
    {"explosionAfter", {
      {.look = ParticleLook::Puff, .bursts = {{0, 20, 20}}, .life = {0.7f, 1.4f}, .size = {2.2f, 4.2f}, .speed = {6, 17},
       .spread = 32, .volume = Vector3(0.5f), .gravity = -4, .drag = 2.6f, .swirl = 0.6f, .spin = 46, .soft = 0.8f,
       .sizes = {{0, 0.25f}, {0.15f, 1}, {1, 1.9f}}, .alphas = {{0, 1}, {0.6f, 0.9f}, {1, 0}},
       .heats = {{0, 0.9f}, {0.1f, 0.64f}, {0.4f, 0.4f}, {0.7f, 0}}, .tints = {{0, 0x302C2C}, {1, 0x55525A}}},
      {.look = ParticleLook::Spark, .bursts = {{0, 60, 60}}, .life = {0.5f, 1.3f}, .size = {0.06f, 0.12f}, .speed = {12, 30},
       .spread = 45, .gravity = 12, .drag = 1, .stretch = 0.04f, .bounce = 0.4f, .shine = 6, .soft = 0.05f,
       .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = blastSparks},
    }},
    // All the fuel of a tanker at once, while the tanker slides on: fire over the road, and a ball of fire that rises on its own
    // smoke. It starts after a short delay, in which time slows down; otherwise the fire would overtake the tanker.
    {"fuelBlast", {
      {.look = ParticleLook::Puff, .bursts = {{0, 30, 30}}, .delay = 0.035f, .life = {0.9f, 2}, .size = {2.2f, 4},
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
      {.look = ParticleLook::Puff, .bursts = {{0, 34, 34}, {0.1f, 20, 20}}, .delay = 0.035f, .life = {1.2f, 2.4f},
       .size = {4.6f, 8.6f}, .speed = {4, 19}, .spread = 80, .volume = Vector3(0.8f, 2, 0.6f), .inherit = 0.82f, .gravity = -7,
       .drag = 1.5f, .swirl = 0.6f, .spin = 46, .bounce = 0.2f, .soft = 0.8f, .sizes = {{0, 0.25f}, {0.1f, 1}, {1, 1.8f}},
       .alphas = {{0, 1}, {0.65f, 0.9f}, {1, 0}}, .heats = {{0, 1}, {0.1f, 0.8f}, {0.35f, 0.58f}, {0.6f, 0.3f}, {0.8f, 0}},
       .tints = {{0, 0x2A2626}, {1, 0x4E4A50}}},
      {.look = ParticleLook::Spark, .bursts = {{0, 240, 240}}, .delay = 0.035f, .life = {0.6f, 1.8f}, .size = {0.07f, 0.15f},
       .speed = {10, 38}, .spread = 85, .inherit = 0.9f, .gravity = 12, .drag = 1, .stretch = 0.04f, .bounce = 0.4f, .shine = 6,
       .soft = 0.05f, .alphas = {{0, 1}, {0.6f, 1}, {1, 0}}, .tints = blastSparks},
      {.look = ParticleLook::Shard, .bursts = {{0, 46, 46}}, .delay = 0.035f, .life = {1.5f, 2.8f}, .size = {0.2f, 0.8f},
       .speed = {8, 24}, .spread = 75, .volume = Vector3(0.8f), .inherit = 0.82f, .gravity = 12, .drag = 0.6f, .spin = 573,
       .bounce = 0.35f, .soft = 0.05f, .alphas = {{0, 1}, {0.9f, 1}, {1, 0}}, .tints = {{0, 0x2E3036}}},
    }},

    // ---- the surroundings
    // Snow that comes down a slope, along the emitter's z axis, and the debris of a bursting rock.
    {"avalanche", {
      {.look = ParticleLook::Puff, .rate = 70, .duration = 2.8f, .life = {1.4f, 2.8f}, .size = {5, 10}, .speed = {12, 24},
       .spread = 24, .volume = Vector3(7, 1, 2), .gravity = 2, .drag = .7f, .swirl = 0.6f, .spin = 40, .soft = 1,
       .sizes = {{0, 0.4f}, {1, 1.9f}}, .alphas = {{0, 0}, {0.1f, 0.85f}, {0.6f, 0.6f}, {1, 0}},
       .tints = snow},
      {.look = ParticleLook::Shard, .rate = 40, .duration = 2.4f, .life = {0.8f, 1.8f}, .size = {0.15f, 0.6f}, .speed = {14, 28},
       .spread = 28, .volume = Vector3(7, 1, 2), .gravity = 9, .spin = 500, .soft = 0.05f, .alphas = {{0, 1}, {0.85f, 1}, {1, 0}},
       .tints = {{0, 0xE8F0F8}, {1, 0x8C98A8}}},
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
    {"rockDust", {
      {.look = ParticleLook::Puff, .bursts = {{0, 22, 22}}, .life = {0.7f, 1.6f}, .size = {1.8f, 3.6f}, .speed = {3, 11},
       .spread = 85, .volume = Vector3(1), .gravity = 1, .drag = 2.4f, .swirl = 0.4f, .spin = 50, .soft = 0.6f,
       .sizes = {{0, 0.4f}, {1, 1.8f}}, .alphas = {{0, 0}, {0.06f, 0.8f}, {1, 0}}, .tints = {{0, 0xB8C0CC}, {1, 0xE0E8F0}}},
      {.look = ParticleLook::Shard, .bursts = {{0, 60, 60}}, .life = {0.6f, 1.4f}, .size = {0.08f, 0.35f}, .speed = {5, 16},
       .spread = 80, .volume = Vector3(1), .gravity = 12, .spin = 700, .bounce = 0.3f, .soft = 0.04f,
       .alphas = {{0, 1}, {0.85f, 1}, {1, 0}}, .tints = {{0, 0x646E7C}}},
    }},
    // Over the player's car, in its shape; the caller sets the mesh and the colour.
    {"pickUp", {
      {.look = ParticleLook::Glow, .bursts = {{0, 90, 90}}, .life = {0.25f, 0.6f}, .size = {0.12f, 0.4f}, .speed = {0.5f, 2.5f},
       .shape = ParticleShape::Mesh, .inherit = 0.97f, .gravity = -2, .drag = 1.5f, .shine = 3, .soft = 0.05f,
       .alphas = {{0, 1}, {1, 0}}, .tints = {{0, 0xFFFFFF}}},
    }},
    // Startled birds, which fly along the emitter's z axis.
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
    {"rain", {
      {.look = ParticleLook::Ring, .bursts = {{0, 1500, 1500}}, .loops = true, .maxParticles = 1500, .life = {0.2f, 0.35f},
       .size = {0.1f, 0.28f}, .aroundViewer = Vector3(11, 0, 22), .soft = 0, .sizes = {{0, 0.1f}, {1, 1}}, .alphas = {{0, 0.9f}, {1, 0}},
       .tints = {{0, 0xD0DCF0}}},
      {.look = ParticleLook::Drop, .bursts = {{0, 1500, 1500}}, .loops = true, .maxParticles = 1500, .life = {8, 9},
       .size = {0.012f, 0.024f}, .speed = {8, 10}, .aroundViewer = Vector3(12, 7, 18), .stretch = 0.026f, .soft = 0.3f,
       .alphas = {{0, 0.65f}}, .tints = {{0, 0xC8D8F0}}},
    }},
    {"snow", {
      {.look = ParticleLook::Drop, .bursts = {{0, 1500, 1500}}, .loops = true, .maxParticles = 1500, .life = {8, 9},
       .size = {0.045f, 0.1f}, .speed = {1, 2}, .spread = 20, .aroundViewer = Vector3(13, 7, 19), .swirl = 0.8f, .stretch = 0.006f,
       .soft = 0.3f, .alphas = {{0, 0.95f}}, .tints = {{0, 0xFFFFFF}}},
    }},
  };
  // clang-format on
  return effects;
}

const std::vector<ParticleSettings>& EffectNamed(std::string_view name) {
  auto found = AllEffects().find(name);
  if (found == AllEffects().end()) throw std::out_of_range("unknown effect: " + std::string(name));
  return found->second;
}

std::vector<std::string> EffectNames() {
  std::vector<std::string> names;
  for (const auto& [name, layers] : AllEffects()) names.push_back(name);
  return names;
}

Ref<ParticleSystem> MakeEffect(std::string_view name, Ref<SceneObject> parent) {
  Ref<SceneObject> object = SceneObject::Create(std::string(name), parent);
  Ref<ParticleSystem> first;
  for (const ParticleSettings& settings : EffectNamed(name)) {
    const Ref<SceneObject> layer = first ? SceneObject::Create("layer", object) : object;
    const Ref<ParticleSystem> system = layer->Add<ParticleSystem>();
    system->settings = settings;
    if (!first) first = system;
  }
  return first;
}

void AddNearShadows(SceneObject& scene, float distance) {
  const Ref<KovraEngine::GlobalShadowModifier> shadows = scene.Add<KovraEngine::GlobalShadowModifier>();
  shadows->m_Distance = distance;
  shadows->m_NearPlaneOffset = 150;  // hills and towers still cast theirs
}

Ref<Material> GlowingLine() {
  static Static<Owned<Material>> line;
  if (!line) {
    line = Material::Create("Line");
    line->EnableKeyword("SHINES");
  }
  return line.get();
}

}  // namespace content
