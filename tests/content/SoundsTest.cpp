// Tests that all sounds of the game except songs can be generated, in good quality.
#include "content/sounds/Recipes.h"
#include "content/tracks/AreaInfo.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/ambient.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/audio/sounds.h"
#include "tests/World.h"
using namespace engine;

// ---- quality

constexpr int maxSample = 32767;

// Returns the largest difference between neighbouring samples.
static int LargestStep(const Recording& recording) {
  int largest = 0;
  for (size_t i = 1; i < recording.samples.size(); ++i)
    largest = std::max(largest, std::abs(recording.samples[i] - recording.samples[i - 1]));
  return largest;
}

static void ExpectGoodQuality(const Recording& recording, const std::string& path) {
  constexpr int inaudible = 30, maxOffset = 60;  // about -61 and -55 dB
  int peak = 0;
  double sum = 0, power = 0;
  for (const int sample : recording.samples) {
    peak = std::max(peak, std::abs(sample));
    sum += sample;
    power += double(sample) * sample;
  }
  const double count = double(recording.samples.size());
  EXPECT_LT(peak, maxSample) << path << " is clipped";
  EXPECT_GT(std::sqrt(power / count), inaudible) << path << " can't be heard";
  EXPECT_LT(std::abs(sum / count), maxOffset) << path << " has an offset, which clicks at its ends";

  const bool isMono = recording.channels == 1;  // in stereo, the first and the last sample belong to different channels
  if (recording.loops && isMono) {
    const int seam = std::abs(recording.samples.front() - recording.samples.back());
    EXPECT_LE(seam, LargestStep(recording) * 1.2) << path << " clicks at each repetition";
  }
}

static void ExpectGoodSound(const Sound& sound, const AudioEvent& event, const std::string& path) {
  for (const Recording& layer : sound.layers) {
    // Each recording of an engine loops, and has a number of revolutions. Only the sound of a gear change has none, and plays once.
    const bool isGearChange = event.fromBank && layer.revolutions == 0;
    EXPECT_EQ(layer.loops, event.loops && !isGearChange) << path;
    ExpectGoodQuality(layer, path);
  }
}

TEST(Sounds, EachAreaHasItsOwnAmbience) {
  KovraAudio::AudioManager::Initialize();
  const AudioEvent ambience{.loops = true};
  std::set<std::vector<int16_t>> recordings;
  for (const content::AreaInfo& area : content::Areas()) {
    const std::string path = "Sounds/trackAmb/default@" + std::string(EnumNames<BIOME>::Of(area.biome));
    const Ref<Sound> sound = Resources::Load<Sound>(path);
    ASSERT_TRUE(sound) << path;
    ExpectGoodSound(*sound, ambience, path);
    const bool isUnique = recordings.insert(sound->layers[0].samples).second;
    EXPECT_TRUE(isUnique) << path << " is the recording of another area";
    Resources::Unload(sound);
  }
}

// ---- completeness

static std::map<std::string, const AudioEvent*> EventsByName() {
  KovraAudio::AudioManager::Initialize();
  std::map<std::string, const AudioEvent*> events;
  for (const AudioEvent& event : AudioHost::Find()->design->events) events[event.name] = &event;
  return events;
}

TEST(Sounds, EachSoundInTheSheetsHasAnEvent) {
  const auto events = EventsByName();
  for (const Rows<DAudio>& sheet :
      {Data_Audio::sounds().As<DAudio>(), Data_Audio::ambient().As<DAudio>(), Data_Audio::music().As<DAudio>()})
    for (const Row<DAudio> row : sheet) EXPECT_TRUE(events.contains(row->eventName)) << row->eventName;
}

// Returns the names of all events except songs, which take long to generate. The menu's song stands for them.
static std::set<std::string> NamesOfQuickEvents() {
  std::set<std::string> names{"Music/Frontend"};
  for (const Row<DAudio> row : Data_Audio::sounds()) names.insert(row->eventName);
  for (const Row<DAudio> row : Data_Audio::ambient()) names.insert(row->eventName);
  for (const std::span<const content::sounds::Recipe> recipes : content::sounds::AllRecipes())
    for (const content::sounds::Recipe& recipe : recipes) names.emplace(recipe.event);
  return names;
}

TEST(Sounds, EachQuickEventCanBeGeneratedInAllTakes) {
  const auto events = EventsByName();
  for (const std::string& name : NamesOfQuickEvents()) {
    ASSERT_TRUE(events.contains(name)) << name;
    const AudioEvent& event = *events.at(name);
    for (int take = 0; take < event.takes; ++take) {
      // Engine sounds have a variant for each kind of car, of which one stands for all. All other sounds have numbered takes.
      const std::string variant = event.fromBank ? "PF_GroupTruck" : std::to_string(take);
      const std::string path = "Sounds/" + name + "@" + variant;
      const Ref<Sound> sound = Resources::Load<Sound>(path);
      ASSERT_TRUE(sound) << path;
      ExpectGoodSound(*sound, event, path);
      Resources::Unload(sound);
    }
  }
}
