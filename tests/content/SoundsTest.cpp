#include "content/sounds/Recipes.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/ambient.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/track/LevelController.h"
#include "tests/World.h"
using namespace engine;

// Returns the largest difference between neighbouring samples.
static int LargestStep(const Recording& recording) {
  int largest = 0;
  for (size_t i = 1; i < recording.samples.size(); ++i)
    largest = std::max(largest, std::abs(recording.samples[i] - recording.samples[i - 1]));
  return largest;
}

// Samples are between -32768 and 32767.
static void CheckQuality(const Recording& recording, const std::string& path) {
  constexpr int inaudible = 30, maxOffset = 60;  // about -61 and -55 dB
  int peak = 0;
  double sum = 0, power = 0;
  for (int sample : recording.samples) {
    peak = std::max(peak, std::abs(sample));
    sum += sample;
    power += double(sample) * sample;
  }
  const double count = double(recording.samples.size());
  EXPECT_LT(peak, 32767) << path << " is clipped";
  EXPECT_GT(std::sqrt(power / count), inaudible) << path << " can't be heard";
  EXPECT_LT(std::abs(sum / count), maxOffset) << path << " has an offset, which clicks at its ends";
  if (recording.loops && recording.channels == 1) {
    const int seam = std::abs(recording.samples.front() - recording.samples.back());
    EXPECT_LE(seam, LargestStep(recording) * 1.2) << path << " clicks at each repetition";
  }
}

static void Check(const Sound& sound, const AudioEvent& event, const std::string& path) {
  for (const Recording& layer : sound.layers) {
    // Each recording of an engine loops, and has a number of revolutions. Only the sound of a gear change has none, and plays once.
    const bool isGearChange = event.fromBank && event.loops && layer.revolutions == 0;
    EXPECT_EQ(layer.loops, event.loops && !isGearChange) << path;
    CheckQuality(layer, path);
  }
}

TEST(Sounds, EachBiomeHasItsOwnAmbience) {
  KovraAudio::AudioManager::Initialize();
  const AudioEvent loop{.loops = true};
  std::set<std::vector<int16_t>> recordings;
  const std::vector places{BIOME::LA_River, BIOME::LA_docks, BIOME::LA_downtown, BIOME::LA_freeway, BIOME::LA_Industrial,
      BIOME::LA_Quarry, BIOME::LA_tunnel, BIOME::LA_raised_freeway, BIOME::Siberia_Snow, BIOME::Siberia_Bunker,
      BIOME::Siberia_holder1, BIOME::Siberia_holder2};
  for (BIOME place : places) {
    const std::string path = "Sounds/trackAmb/default@" + std::string(EnumNames<BIOME>::Of(place));
    Ref<Sound> sound = Resources::Load<Sound>(path);
    ASSERT_TRUE(sound) << path;
    Check(*sound, loop, path);
    recordings.insert(sound->layers[0].samples);
    Resources::Unload(sound);
  }
  EXPECT_EQ(recordings.size(), places.size());
}

// Returns the names of all events. Music takes long to generate, so only the menu's is among them.
static std::set<std::string> EventNames() {
  std::set<std::string> names{"Music/Frontend"};
  for (Row<DAudio> row : Data_Audio::sounds().ToArray()) names.insert(row->eventName);
  for (Row<DAudio> row : Data_Audio::ambient().ToArray()) names.insert(row->eventName);
  for (std::span<const content::sounds::Recipe> recipes : content::sounds::AllRecipes())
    for (const content::sounds::Recipe& recipe : recipes) names.emplace(recipe.event);
  return names;
}

// Every sound of the game has an event and can be generated, in all takes. Most music is only checked for its event.
TEST(Sounds, ExistForEveryRow) {
  KovraAudio::AudioManager::Initialize();
  std::map<std::string, const AudioEvent*> events;
  for (const AudioEvent& event : AudioHost::Find()->design->events) events[event.name] = &event;
  for (Row<DAudio> row : Data_Audio::music().ToArray()) EXPECT_TRUE(events.contains(row->eventName)) << row->eventName;
  for (const std::string& name : EventNames()) {
    ASSERT_TRUE(events.contains(name)) << name;
    for (int take = 0; take < events[name]->takes; ++take) {
      // Engine sounds have a variant for each kind of car, of which one stands for all. All other sounds have numbered takes.
      const std::string variant = events[name]->fromBank ? "PF_GroupTruck" : std::to_string(take);
      const std::string path = "Sounds/" + name + "@" + variant;
      Ref<Sound> sound = Resources::Load<Sound>(path);
      ASSERT_TRUE(sound) << path;
      Check(*sound, *events[name], path);
      Resources::Unload(sound);
    }
  }
}
