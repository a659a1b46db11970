#include "content/tracks/Welcome.h"
#include <span>
#include "content/race/Gates.h"
#include "content/tracks/AreaInfo.h"
#include "content/tracks/Course.h"
#include "content/tracks/Fireworks.h"
#include "engine/particles/ParticleSystem.h"
#include "game/boot/QualityEnabled.h"
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/WinnersWelcome.h"

namespace content {

static Ref<ParticleSystem> AddParticles(SceneObject& parent, const char* name, Vector3 position, ParticleSettings settings) {
  const Ref<ParticleSystem> system = SceneObject::Create(name, &parent)->Add<ParticleSystem>();
  system->object->Transform()->SetLocalPosition(position);
  system->settings = std::move(settings);
  system->settings.playsOnEnable = true;
  return system;
}

// Adds an object for effects that weak machines leave out.
static Ref<SceneObject> AddDetailGroup(SceneObject& parent) {
  const Ref<SceneObject> details = SceneObject::Create("details", &parent);
  details->Add<Kovra::QualityEnabled>()->SetMinQuality(Kovra::QualityEnabled::Quality::Medium);
  return details;
}

// ---- particles. Bursts have a time in s, and the minimum and maximum number of particles.

static ParticleSettings FallingConfetti(uint32_t color) {
  constexpr Vector3 box{8, 5, 8};  // half the size, in m, of a box round the camera in which the confetti starts and stays
  return {.look = ParticleLook::Shard,
      .bursts = {{0, 90, 90}},
      .maxParticles = 90,
      .life = {7, 9},
      .size = {.1f, .22f},
      .volume = box,
      .aroundViewer = box,
      .gravity = 0,
      .swirl = 1.2f,
      .spin = 260,
      .velocity = {0, ValueOverLife(-2.2f, -1.1f), 0},
      .soft = 0,
      .alphas = {{0, 1}, {1, 1}},
      .tints = {{0, color}}};
}

static ParticleSettings ShotConfetti(uint32_t color) {
  return {.look = ParticleLook::Shard,
      .bursts = {{0, 45, 45}, {.12f, 20, 20}, {.5f, 25, 25}, {1.1f, 25, 25}},
      .duration = 2,
      .life = {3, 5},
      .size = {.16f, .32f},
      .speed = {8, 34},
      .spread = 26,
      .gravity = 5,
      .drag = 1.9f,
      .swirl = 1.5f,
      .spin = 300,
      .soft = 0,
      .alphas = {{0, 1}, {.9f, 1}, {1, 0}},
      .tints = {{0, color}}};
}

static ParticleSettings GoldenSparks() {
  return {.look = ParticleLook::Glow,
      .rate = 170,
      .bursts = {{0, 60, 60}},
      .duration = 6,  // as long as the film
      .life = {.5f, 1.1f},
      .size = {.14f, .34f},
      .speed = {6, 15},
      .spread = 9,
      .gravity = 9,
      .drag = .4f,
      .shine = 4,
      .soft = 0,
      .alphas = {{0, 1}, {.7f, .9f}, {1, 0}},
      .tints = {{0, 0xFFF0C0}, {.4f, 0xFFB840}, {1, 0xFF6A18}}};
}

// ---- confetti and fountains. Places are in m: x to the right of the road's middle, y up, z from the finish line on.

// Adds confetti that falls all round the camera, and cannons at both feet of the arch, which shoot it over the road.
static void AddConfetti(SceneObject& party, std::initializer_list<uint32_t> colors) {
  for (const uint32_t color : colors) {
    AddParticles(party, "confetti", {0, 0, 0}, FallingConfetti(color));
    for (const float side : {-1.f, 1.f}) {
      const Vector3 position(side * (Course::halfRoadWidth + 2), 1, 1), overRoad(-side * .55f, 1, .35f);
      const Ref<ParticleSystem> cannon = AddParticles(party, "cannon", position, ShotConfetti(color));
      cannon->object->Transform()->SetLocalRotation(LookRotation(overRoad));
    }
  }
}

// Adds a row of fountains on each side of the road.
static void AddFountains(SceneObject& party, std::initializer_list<float> places) {
  for (const float side : {-1.f, 1.f})
    for (const float z : places) {
      const Vector3 position(side * (Course::halfRoadWidth + 1.4f), .3f, z);
      const Ref<ParticleSystem> fountain = AddParticles(party, "fountain", position, GoldenSparks());
      fountain->object->Transform()->SetLocalRotation(LookRotation(Vector3Up));
    }
}

// ---- sounds and fireworks

// Adds a sound that comes from above the road, 50 m beyond the arch. It is played by an Explosion, which also starts the fireworks
// that are added to the returned object.
static Ref<SceneObject> AddSound(SceneObject& party, const char* name, const char* event, float x) {
  const Ref<SceneObject> object = SceneObject::Create(name, &party);
  const Ref<Explosion> sound = object->Add<Explosion>();
  sound->m_ParticleSystemRoot = object->Add<ParticleSystem>();  // only groups the fireworks
  sound->m_Lifetime = 6;                                        // s
  sound->m_RandomizeRotation = false;
  sound->m_AudioEvent = event;
  sound->m_AudioSource = SceneObject::Create("source", object);
  sound->m_AudioSource->Transform()->SetLocalPosition({x, 8, 50});
  return object;
}

// Adds fireworks one after the other. interval: s between them
static Ref<SceneObject> AddFireworks(SceneObject& party, float interval, std::span<const Vector3> places) {
  static constexpr uint32_t colors[] = {0xFFC828, 0xFF5A30, 0x40A0FF, 0xFF50B0, 0x50F080, 0xC080FF};
  const Ref<SceneObject> fireworks = AddSound(party, "fireworks", "trackEvent/Fireworks", /*x=*/0);
  const Ref<SceneObject> details = AddDetailGroup(*fireworks);
  for (size_t i = 0; i < places.size(); ++i) {
    SceneObject& parent = i % 2 ? *details : *fireworks;  // weak machines only show every other firework
    AddFirework(parent, places[i], colors[i % std::size(colors)], interval * float(i));
  }
  return fireworks;
}

// The winner's film looks back from the arch, so fireworks appear over the road before the finish line.
static constexpr Vector3 firstFireworks[]{{-26, 34, -40}, {30, 40, -55}, {4, 52, -70}, {-48, 46, -60}};
static constexpr Vector3 encore[]{{46, 36, -30}, {-14, 44, -30}, {22, 54, -50}, {-34, 38, -20}, {40, 46, -40}};

void AddWelcome(SceneObject& runOut, const Piece& piece, bool hasCrowd) {
  const Ref<SceneObject> party = SceneObject::Create("party", &runOut);
  const Ref<KovraEngine::WinnersWelcome> welcome = runOut.Add<KovraEngine::WinnersWelcome>();
  welcome->party = party;
  welcome->places = AddWinnersArch(*party);
  welcome->board = party->Child("Board");

  const Ref<SceneObject> details = AddDetailGroup(*party);
  AddConfetti(*party, {/*yellow*/ 0xFFC828, /*red*/ 0xFF4A3C, /*blue*/ 0x38A8FF});
  AddConfetti(*details, {/*pink*/ 0xFF5AB0, /*green*/ 0x58E070, /*white*/ 0xF8F8FF});
  AddFountains(*party, {2});
  AddFountains(*details, {24, 46});

  if (HasSky(piece.area)) {
    AddFireworks(*party, /*interval=*/.06f, firstFireworks);  // nearly at once, since the film is in slow motion then
    welcome->encore = AddFireworks(*party, /*interval=*/.35f, encore);
  }
  if (hasCrowd)
    for (const float x : {-16.f, 16.f}) AddSound(*party, "cheers", "trackEvent/Cheers", x);
  party->SetActive(false);
}

}  // namespace content
