// Makes the resource "AudioEngine": the object that plays all sounds, with the game's audio design. The design consists of events
// and of the states of the mix.
#include "content/sounds/AudioEvents.h"
#include "engine/sound/AudioHost.h"
#include "engine/storage/ResourceMaker.h"
#include "game/audio/AudioCustomTimer.h"
#include "game/audio/AudioManager.h"

using engine::AudioBus, engine::AudioDesign, engine::AudioSnapshot;

namespace content::sounds {

// Returns the states of the mix, which AudioManager finds by their names.
static std::vector<AudioSnapshot> MakeSnapshots() {
  constexpr float off = AudioSnapshot::mute;
  // clang-format off
  return {
    // name               world  road  ambience engine interface music (dB)  brightness  reverb  next
    {"default",         { 0,     0,    0,       0,     0,        -4}},
    {"PreRace",         {-6,     off, -3,      -5,     0,        -4}},
    {"gameplay",        {-4,    -3,   -8,       0,     0,        -4}},
    {"paused",          { off,   off,  off,     off,   0,        -5}},
    {"terminal crash",  { 0,     off, -10,     -12,    0,        -10},         .35f,       0,      "wrecked"},
    {"air time",        {-2.5f,  0,   -9,      -4,     0,        -4}},
    {"SlowMo",          {-4,    -10,  -10,     -10,    0,        -6},          .08f,       0,      "slow"},
    {"TakedownSloMo",   {-2.5f, -10,  -10,     -10,    0,        -10},         .08f},
    {"gameplayTunnel",  {-2.5f, -3,   -11,      0,     0,        -4},          1,          .55f},
    {"air time Tunnel", {-2.5f,  0,   -11,     -4,     0,        -4},          1,          .55f},
    // These states follow the short states above, but can last long, for instance until the player has read a lesson. So the music
    // gets louder again.
    {"slow",            {-4,    -12,  -12,     -12,    0,        -2},          .8f},
    {"wrecked",         { 0,     off, -14,     -14,    0,        -5},          .6f},
  };
  // clang-format on
}

static const AudioDesign& TheAudioDesign() {
  static const AudioDesign design = [] {
    AudioDesign result{.events = MakeAudioEvents(), .snapshots = MakeSnapshots()};
    // The names of the player's two volume settings
    result.levelNames.fill("sfxVolume");
    result.levelNames[size_t(AudioBus::Music)] = "musicVolume";
    return result;
  }();
  return design;
}

// Makes the audio host with its groups, which AudioManager finds by their names.
static engine::Owned<engine::SceneObject> MakeHost() {
  using engine::SceneObject, KovraAudio::AudioManager;
  engine::Owned<SceneObject> host = SceneObject::CreateTemplate("KovraAudioMiddlewareManager");
  host->Add<engine::AudioHost>()->design = &TheAudioDesign();
  host->Add<KovraAudio::AudioCustomTimer>();
  engine::Ref<SceneObject> effects = SceneObject::Create(AudioManager::EffectsPath, host.get());
  effects->Add<engine::AudioGroup>();
  SceneObject::Create(AudioManager::EngineGroupPath, effects)->Add<engine::AudioGroup>();
  return host;
}
static const engine::ResourceMaker host("AudioEngine", [](const std::string&) { return MakeHost(); });

}  // namespace content::sounds
