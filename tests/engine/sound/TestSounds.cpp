#include "tests/engine/sound/TestSounds.h"
#include "engine/storage/ResourceMaker.h"
using namespace engine;

// ---- the events

// clang-format off
const AudioDesign testDesign{
    .events = {
        {.name = "test/hit"},
        {.name = "test/crash", .blendParameter = "force"},
        {.name = "test/blast", .seconds = .1f, .ducking = 20},
        {.name = "test/whistle", .loops = true},
        {.name = "test/ground", .loops = true, .blendParameter = "force"},
        {.name = "test/hum", .loops = true, .controls = {{"Speed", /*gain=*/{0, 1}}}},
        {.name = "test/thunder", .loops = true, .fullVolumeDistance = 60},
        {.name = "test/roar", .loops = true, .ducking = 1},  // above 0, since only sounds that duck others are ducked themselves
        {.name = "test/wind", .bus = AudioBus::Road, .loops = true},
        {.name = "test/warning", .bus = AudioBus::Interface, .loops = true},
        {.name = "test/bell", .bus = AudioBus::Interface},
        {.name = "test/song", .bus = AudioBus::Music, .loops = true},
        {.name = "test/march", .bus = AudioBus::Music, .loops = true},
        {.name = "test/medley", .bus = AudioBus::Music, .loops = true, .takes = 2, .repeatsPerTake = 40},
        {.name = "test/album", .bus = AudioBus::Music, .loops = true, .takes = 3, .repeatsPerTake = 40},
        {.name = "test/place", .bus = AudioBus::Ambience, .loops = true, .dependsOnPlace = true},
        {.name = "test/motor", .bus = AudioBus::Engine, .loops = true, .fromBank = true, .seconds = 2},
        {.name = "test/throttle", .bus = AudioBus::Engine, .fromBank = true, .seconds = .5f}},
    .snapshots = {
        {.name = "default", .levels = {}},
        {.name = "no world", .levels = {AudioSnapshot::mute}},
        {.name = "soft", .levels = {-20, -20, -20, -20, -20, -20}},
        {.name = "muffled", .levels = {}, .brightness = .05f},
        {.name = "tunnel", .levels = {}, .reverb = .6f},
        {.name = "dazed", .levels = {-20, -20, -20, -20, -20, -20}, .next = "default"}},
    .levelNames = {"effects", "effects", "effects", "effects", "effects", "music"}};
// clang-format on

// ---- their recordings

static void ScaleVolume(std::span<int16_t> samples, float factor) {
  for (int16_t& sample : samples) sample = int16_t(float(sample) * factor);
}

// Half a second of a steady tone of 490 Hz, or 8820 Hz for the whistle. It begins with a click, at its peak; only the bell begins
// at zero. The throttle, and the second take of each event, are half as loud.
static Recording MakeTone(const std::string& event, const std::string& variant) {
  const float samplesPerWave = event == "test/whistle" ? 5 : 90;
  const float phase = event == "test/bell" ? Pi / 2 : 0;
  const bool isSecondTake = variant == "1";
  const float volume = event == "test/throttle" || isSecondTake ? 5000 : 10000;
  Recording tone{.loops = std::ranges::find(testDesign.events, event, &AudioEvent::name)->loops};
  for (int i = 0; i < Recording::rate / 2; ++i)
    tone.samples.push_back(int16_t(volume * std::cos(float(i) * 2 * Pi / samplesPerWave - phase)));
  return tone;
}

// A light and a hard impact.
static std::vector<Recording> MakeImpacts(const Recording& tone) {
  std::vector<Recording> layers{tone, tone};
  ScaleVolume(layers[0].samples, lightImpact);
  layers[1].blendValue = 1;
  return layers;
}

// Two surfaces, of which ice is half as loud as mud.
static std::vector<Recording> MakeGround(const Recording& tone) {
  std::vector<Recording> layers;
  for (const std::string surface : {"mud", "ice"})
    for (Recording& layer : MakeImpacts(tone)) {
      layer.switchValue = surface;
      if (surface == "ice") ScaleVolume(layer.samples, .5f);
      layers.push_back(std::move(layer));
    }
  return layers;
}

// 2 s of introduction, a tenth as loud as the 2 s after it.
static Recording MakeMarch(const Recording& tone) {
  constexpr int toneCount = 8;  // of half a second each
  Recording march = tone;
  for (int i = 1; i < toneCount; ++i) march.samples.insert(march.samples.end(), tone.samples.begin(), tone.samples.end());
  march.introductionSeconds = 2;
  ScaleVolume(std::span(march.samples).first(march.samples.size() / 2), .1f);
  return march;
}

static std::vector<Recording> MakeLayers(const std::string& event, const std::string& variant) {
  Recording tone = MakeTone(event, variant);
  if (event == "test/crash") return MakeImpacts(tone);
  if (event == "test/ground") return MakeGround(tone);
  if (event == "test/march") return {MakeMarch(tone)};
  if (event == "test/wind") tone.channels = 2;
  if (event == "test/motor") tone.revolutions = 240;
  return {tone};
}

std::atomic<int> firstSongCreations = 0;

static const ResourceMaker testSounds("Sounds/test/*@*", [](const std::string& path) -> Owned<Sound> {
  const size_t eventBegin = path.find('/') + 1;
  const size_t separator = path.find('@');
  const std::string event = path.substr(eventBegin, separator - eventBegin);
  const std::string variant = path.substr(separator + 1);
  if (event == "test/blast") return nullptr;  // has no sound of its own: only its effect on other sounds is tested
  if (event == "test/album" && variant == "0") ++firstSongCreations;

  Owned<Sound> sound(new Sound);
  sound->layers = MakeLayers(event, variant);
  return sound;
});

// ---- measuring

int CountWaves(std::span<const int16_t> samples) {
  int waves = 0;
  for (size_t i = 1; i < samples.size(); ++i) {
    const bool risesAboveZero = samples[i - 1] < 0 && samples[i] >= 0;
    if (risesAboveZero) ++waves;
  }
  return waves;
}

AudioTest::AudioTest(SoundDevice device) {
  if (device == SoundDevice::Missing) AudioOutput::outputFile = "";  // otherwise DeviceRecording's file would replace the device
  listener->tag = "MainCamera";
  listener->Add<Camera>();
  Owned<SceneObject> original = SceneObject::CreateTemplate("Audio");
  original->Add<AudioHost>()->design = &testDesign;
  SceneObject::Create("Engines", original.get())->Add<AudioGroup>();
  host = original->Copy()->Get<AudioHost>();
}

std::vector<int16_t> AudioTest::RecordLeft(const std::function<void()>& runFrames) const {
  const size_t begin = Samples().size();
  runFrames();
  const std::vector<int16_t> samples = Samples();
  std::vector<int16_t> left;
  for (size_t i = begin; i < samples.size(); i += 2) left.push_back(samples[i]);  // the channels alternate
  return left;
}
