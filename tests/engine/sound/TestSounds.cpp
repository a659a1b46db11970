#include "tests/engine/sound/TestSounds.h"
#include "engine/storage/ResourceMaker.h"
using namespace engine;

// The sounds follow from words in the names of their events:
//   hit       ends after half a second; all others are loops
//   whistle   a high tone
//   bell      begins at zero instead of its peak, so without a click
//   throttle  half as loud
//   car       a light and a hard hit
//   ground    two surfaces, each with a light and a hard contact
//   march     has an introduction
//   wind      has two channels
//   motor     an engine
//   blast     has no sound: only its effect on others is tested
// The second take of an event is half as loud as the first one.

// clang-format off
const AudioDesign testDesign{
    .events = {
        {.name = "test/hit"},
        {.name = "test/blow", .blendParameter = "force"},
        {.name = "test/hit of a car", .blendParameter = "force"},
        {.name = "test/blast", .seconds = .1f, .ducking = 20},
        {.name = "test/whistle", .loops = true},
        {.name = "test/ground", .loops = true, .blendParameter = "force"},
        {.name = "test/hum", .loops = true, .controls = {{"Speed", /*gain=*/{0, 1}}}},
        {.name = "test/thunder", .loops = true, .fullVolumeDistance = 60},
        {.name = "test/roar", .loops = true, .ducking = 1},  // above 0, since only sounds that duck others are ducked themselves
        {.name = "test/wind", .bus = AudioBus::Road, .loops = true},
        {.name = "test/warning", .bus = AudioBus::Interface, .loops = true},
        {.name = "test/hit of a bell", .bus = AudioBus::Interface},
        {.name = "test/song", .bus = AudioBus::Music, .loops = true},
        {.name = "test/march", .bus = AudioBus::Music, .loops = true},
        {.name = "test/medley", .bus = AudioBus::Music, .loops = true, .takes = 2, .repeatsPerTake = 40},
        {.name = "test/album", .bus = AudioBus::Music, .loops = true, .takes = 3, .repeatsPerTake = 40},
        {.name = "test/place", .bus = AudioBus::Ambience, .loops = true, .dependsOnPlace = true},
        {.name = "test/motor", .bus = AudioBus::Engine, .loops = true, .fromBank = true, .seconds = 2},
        {.name = "test/hit of the throttle", .bus = AudioBus::Engine, .fromBank = true, .seconds = .5f}},
    .snapshots = {
        {.name = "default", .levels = {}},
        {.name = "no world", .levels = {AudioSnapshot::mute}},
        {.name = "soft", .levels = {-20, -20, -20, -20, -20, -20}},
        {.name = "muffled", .levels = {}, .brightness = .05f},
        {.name = "tunnel", .levels = {}, .reverb = .6f},
        {.name = "dazed", .levels = {-20, -20, -20, -20, -20, -20}, .next = "default"}},
    .levelNames = {"effects", "effects", "effects", "effects", "effects", "music"}};
// clang-format on

std::atomic<int> firstSongCreations = 0;

static bool Has(const std::string& path, const char* word) { return path.find(word) != path.npos; }

// Half a second of a steady tone of 490 Hz, or 8820 Hz for the whistle. It starts at its peak, except for the bell.
static Recording MakeTone(const std::string& path) {
  const float samplesPerWave = Has(path, "whistle") ? 5 : 90;
  const bool isSecondTake = path.ends_with("@1");
  const float volume = isSecondTake || Has(path, "throttle") ? 5000 : 10000;
  const float phase = Has(path, "bell") ? Pi / 2 : 0;
  Recording tone{.loops = !Has(path, "hit")};
  for (int i = 0; i < Recording::rate / 2; ++i)
    tone.samples.push_back(int16_t(volume * std::cos(float(i) * 2 * Pi / samplesPerWave - phase)));
  return tone;
}

// Two surfaces, of which ice is half as loud as mud. Each has a light and a hard contact.
static std::vector<Recording> MakeGround(const Recording& tone) {
  std::vector<Recording> layers;
  for (const std::string surface : {"mud", "ice"})
    for (const float force : {0.f, 1.f}) {
      Recording& layer = layers.emplace_back(tone);
      layer.switchValue = surface;
      layer.blendValue = force;
      for (int16_t& sample : layer.samples) sample = int16_t(sample * (force + .1f) / (surface == "ice" ? 2 : 1));
    }
  return layers;
}

// 2 s of introduction, a tenth as loud as the 2 s after it.
static Recording MakeMarch(const Recording& tone) {
  constexpr int toneCount = 8;  // of half a second each
  Recording march = tone;
  for (int i = 1; i < toneCount; ++i) march.samples.insert(march.samples.end(), tone.samples.begin(), tone.samples.end());
  for (size_t i = 0; i < march.samples.size() / 2; ++i) march.samples[i] /= 10;
  march.cue = 2;  // s; the introduction ends here
  return march;
}

static const ResourceMaker tones("Sounds/test/*", [](const std::string& path) -> Owned<Sound> {
  if (Has(path, "blast")) return nullptr;
  if (path == "Sounds/test/album@0") ++firstSongCreations;

  Owned<Sound> sound(new Sound);
  const Recording tone = MakeTone(path);
  sound->layers = {tone};
  if (Has(path, "ground")) sound->layers = MakeGround(tone);
  if (Has(path, "march")) sound->layers = {MakeMarch(tone)};
  if (Has(path, "wind")) sound->layers[0].channels = 2;
  if (Has(path, "car")) {  // a light and a hard hit
    sound->layers.push_back(tone);
    sound->layers[1].blendValue = 1;
    for (int16_t& sample : sound->layers[0].samples) sample /= 10;
  }
  if (Has(path, "motor")) {  // an engine is recognized by its second layer: see LoadedSound::IsEngine
    sound->layers[0].revolutions = 240;
    sound->layers.push_back(sound->layers[0]);
  }
  return sound;
});
