// Objects that a track piece shows depending on the race and the graphics.
#include <gmock/gmock.h>
#include "engine/storage/ResourceMaker.h"
#include "game/boot/DQuality.h"
#include "game/race/track/TrackResources.h"
#include "tests/World.h"

using namespace engine;
using KovraEngine::StoryAsset, KovraEngine::TrackResources;

TEST(TrackResources, DependOnTheDifficulty) {
  const Ref<TrackResources> resources = world::Make<TrackResources>();
  resources->difficulty = {{"easy"}, {"medium"}, {"hard"}};
  const struct {
    int tier;                // 0: no objects; 1: the easiest
    size_t cumulativeCount;  // number of objects, including those of all easier tiers
    size_t count;
  } cases[] = {
      {.tier = 0, .cumulativeCount = 0, .count = 0}, {.tier = 2, .cumulativeCount = 2, .count = 1},
      {.tier = 5, .cumulativeCount = 3, .count = 1},  // harder than the last tier
  };
  for (const auto& [tier, cumulativeCount, count] : cases) {
    EXPECT_EQ(resources->AssetsForDifficulty(tier, /*cumulative=*/true).size(), cumulativeCount);
    EXPECT_EQ(resources->AssetsForDifficulty(tier, /*cumulative=*/false).size(), count);
  }
  EXPECT_EQ(resources->AssetsForDifficulty(5, /*cumulative=*/false).front()->assetPath, "hard");
}

TEST(TrackResources, IncludeThoseOfLowerQualities) {
  const Ref<TrackResources> resources = world::Make<TrackResources>();
  resources->lowQuality = {{"low"}};
  resources->highQuality = {{"high"}};
  EXPECT_EQ(resources->AssetsForQuality(eLevelQuality::Medium).size(), 1u);
  EXPECT_EQ(resources->AssetsForQuality(eLevelQuality::High).size(), 2u);
}

TEST(TrackResources, DependOnTheStory) {
  const Ref<TrackResources> resources = world::Make<TrackResources>();
  resources->stories.resize(2);
  StoryAsset& onlyInStory = resources->stories[0];
  StoryAsset& exceptInStory = resources->stories[1];
  onlyInStory.id = exceptInStory.id = NODE_ID::F;
  exceptInStory.disableWhenMatch = true;
  DRace withStory, withoutStory;
  withStory.StoryID = "M_F";  // the stories M and F
  withoutStory.StoryID = "A";
  EXPECT_THAT(resources->AssetsForStory(&withStory), testing::ElementsAre(&onlyInStory));
  EXPECT_THAT(resources->AssetsForStory(&withoutStory), testing::ElementsAre(&exceptInStory));
  EXPECT_TRUE(resources->AssetsForStory(nullptr).empty());
}

TEST(TrackResources, AreFoundByTheirWholePath) {
  const Ref<TrackResources> resources = world::Make<TrackResources>();
  resources->highQuality = {{"high"}};
  EXPECT_TRUE(resources->Contains("high"));
  EXPECT_FALSE(resources->Contains("hig"));
  EXPECT_FALSE(resources->Contains(""));
}

// An object with three parts, one of which is inactive.
static const ResourceMaker inParts("Test/InParts", [](const std::string&) {
  Owned<SceneObject> made = SceneObject::CreateTemplate("thing");
  for (const char* name : {"first", "off", "last"}) SceneObject::Create(name, made.get());
  made->Child("off")->SetActive(false);
  return made;
});

// Large objects appear part by part over several frames, so that no frame takes long.
TEST(TrackResources, AreSwitchedOnPartByPart) {
  TrackResources::alwaysUseImmediateInitialization = false;
  const Ref<TrackResources> resources = world::Make<TrackResources>();
  resources->custom = {{"Test/InParts"}};
  resources->StartRoutine(resources->LoadAsync(resources->CustomAssets()));
  std::set<std::string> statesSeen;  // the joined names of the visible parts, for each frame
  for (int frame = 0; frame < 20; ++frame) {
    world::Frames(1);
    std::string visibleParts;
    for (const char* name : {"first", "off", "last"})
      if (const Ref<SceneObject> part = resources->object->FindDescendant(name); part && part->IsSwitchedOn()) visibleParts += name;
    statesSeen.insert(visibleParts);
  }
  EXPECT_EQ(statesSeen, (std::set<std::string>{"first", "firstlast"})) << "the last part should follow the first one";
  // The last part was switched off only in the copy, not in the template.
  EXPECT_TRUE(TrackResources::LoadAsset(resources->custom[0])->Child("last")->IsSwitchedOn());
}
