#include "content/tracks/Welcome.h"
#include "content/race/Gates.h"
#include "content/tracks/Course.h"
#include "content/tracks/Fireworks.h"
#include "content/tracks/Scheme.h"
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

// For the bursts of these particles, see ParticleSettings: time in s, minimum and maximum number of particles. paper: colour

// Adds confetti that falls all round the camera.
static void AddFallingConfetti(SceneObject& party, uint32_t paper) {
  constexpr Vector3 box{8, 5, 8};  // m; the confetti starts in this box around the camera, and stays in it
  AddParticles(party, "confetti", {0, 0, 0},
      {.look = ParticleLook::Shard,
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
          .tints = {{0, paper}}});
}

// Adds a cannon at one foot of the arch, which shoots confetti over the road. side: -1 left, 1 right
static void AddConfettiCannon(SceneObject& party, uint32_t paper, float side) {
  const Ref<ParticleSystem> cannon = AddParticles(party, "cannon", {side * (Course::halfRoadWidth + 2), 1, 1},
      {.look = ParticleLook::Shard,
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
          .tints = {{0, paper}}});
  cannon->object->Transform()->SetLocalRotation(LookRotation({-side * .55f, 1, .35f}));
}

static void AddConfetti(SceneObject& party, std::initializer_list<uint32_t> papers) {
  for (const uint32_t paper : papers) {
    AddFallingConfetti(party, paper);
    for (const float side : {-1.f, 1.f}) AddConfettiCannon(party, paper, side);
  }
}

// Adds fountains of gold beside the road, as long as the film lasts.
static void AddFountains(SceneObject& party, std::initializer_list<float> places) {
  for (const float side : {-1.f, 1.f})
    for (const float z : places) {
      const Ref<ParticleSystem> fountain = AddParticles(party, "fountain", {side * (Course::halfRoadWidth + 1.4f), .3f, z},
          {.look = ParticleLook::Glow,
              .rate = 170,
              .bursts = {{0, 60, 60}},
              .duration = 6,
              .life = {.5f, 1.1f},
              .size = {.14f, .34f},
              .speed = {6, 15},
              .spread = 9,
              .gravity = 9,
              .drag = .4f,
              .shine = 4,
              .soft = 0,
              .alphas = {{0, 1}, {.7f, .9f}, {1, 0}},
              .tints = {{0, 0xFFF0C0}, {.4f, 0xFFB840}, {1, 0xFF6A18}}});
      fountain->object->Transform()->SetLocalRotation(LookRotation(Vector3Up));
    }
}

// Adds a sound. An Explosion plays it, which also starts the particles of its children: those that AddFireworks adds. x: position
// of the sound, in m to the right of the road's middle
static Ref<Explosion> AddSound(SceneObject& party, const char* name, const char* event, float x = 0) {
  const Ref<Explosion> sound = SceneObject::Create(name, &party)->Add<Explosion>();
  sound->m_ParticleSystemRoot = sound->object->Add<ParticleSystem>();
  sound->m_Lifetime = 6;
  sound->m_RandomizeRotation = false;
  sound->m_AudioEvent = event;
  sound->m_AudioSource = SceneObject::Create("source", sound->object);
  sound->m_AudioSource->Transform()->SetLocalPosition({x, 8, 50});  // above the road, 50 m beyond the arch
  return sound;
}

// Adds fireworks over the road before the finish line (z < 0). The winner's film looks back, so they appear behind the arch.
// interval: s between them; places: m from the finish line
static Ref<SceneObject> AddFireworks(SceneObject& party, float interval, std::initializer_list<Vector3> places) {
  static constexpr uint32_t colors[] = {0xFFC828, 0xFF5A30, 0x40A0FF, 0xFF50B0, 0x50F080, 0xC080FF};
  SceneObject& shells = *AddSound(party, "fireworks", "trackEvent/Fireworks")->object;
  SceneObject& details = *AddDetailGroup(shells);
  size_t number = 0;
  for (const Vector3& position : places) {
    // Weak machines only show every other firework.
    AddFirework(number % 2 ? details : shells, position, colors[number % 6], interval * float(number));
    ++number;
  }
  return &shells;
}

void AddWelcome(SceneObject& runOut, const Piece& piece, bool hasCrowd) {
  const Ref<SceneObject> party = SceneObject::Create("party", &runOut);
  const Ref<KovraEngine::WinnersWelcome> welcome = runOut.Add<KovraEngine::WinnersWelcome>();
  welcome->party = party;
  welcome->places = AddWinnersArch(*party);
  welcome->board = party->Child("Board");
  const Ref<SceneObject> details = AddDetailGroup(*party);
  AddConfetti(*party, {0xFFC828, 0xFF4A3C, 0x38A8FF});
  AddConfetti(*details, {0xFF5AB0, 0x58E070, 0xF8F8FF});
  AddFountains(*party, {2});
  AddFountains(*details, {24, 46});
  if (HasSky(piece.area)) {
    // These shells burst nearly at once, since the film is in slow motion then.
    AddFireworks(*party, /*interval=*/.06f, {{-26, 34, -40}, {30, 40, -55}, {4, 52, -70}, {-48, 46, -60}});
    welcome->encore =
        AddFireworks(*party, /*interval=*/.35f, {{46, 36, -30}, {-14, 44, -30}, {22, 54, -50}, {-34, 38, -20}, {40, 46, -40}});
  }
  if (hasCrowd)
    for (const float side : {-1.f, 1.f}) AddSound(*party, "cheers", "trackEvent/Cheers", side * 16);
  party->SetActive(false);
}

}  // namespace content
