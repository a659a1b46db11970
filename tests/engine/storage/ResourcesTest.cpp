/*
 * Checks how resources are made from paths, kept, unloaded and listed by folder. The makers at
 * namespace scope claim patterns of paths before the tests run, and the tests reach them through
 * Load, CanLoad and LoadAll. Paths below Test/ are made in memory, while the shader texts come
 * from the game's assets.
 */
#include "engine/core/Assets.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "tests/World.h"

using namespace engine;

namespace {
struct RoadSign : Object {
  std::string text;
  explicit RoadSign(std::string text) : text(std::move(text)) {}
};
// Has no content, as only its type matters: as a component of a template, and as a wrong type for
// signs.
struct Lamp : Component {};
}  // namespace

static Owned<RoadSign> NewSign(const std::string& text) { return Owned<RoadSign>(new RoadSign(text)); }

// ---- single resources

static const ResourceMaker plainSigns("Test/Signs/*", &NewSign);
// Ignores the path, so the text of a sign tells which of the two makers was used.
static const ResourceMaker stopSigns("Test/Signs/stop*", [](const std::string&) { return NewSign("STOP"); });

TEST(Resources, AreMadeOnce) {
  const Ref<RoadSign> exit = Resources::Load<RoadSign>("Test/Signs/exit");
  EXPECT_EQ(exit->text, "Test/Signs/exit");
  EXPECT_EQ(Resources::Load<RoadSign>("Test/Signs/exit"), exit);
}

TEST(Resources, AreMadeAgainAfterTheyWereUnloaded) {
  const Ref<RoadSign> exit = Resources::Load<RoadSign>("Test/Signs/exit");
  Resources::Unload(exit);
  // The Ref is const and isn't reassigned: it turns empty because the sign it refers to is gone.
  EXPECT_FALSE(exit);
  EXPECT_TRUE(Resources::Load<RoadSign>("Test/Signs/exit"));
}

TEST(Resources, TheMakerWithTheLongestPatternHasPrecedence) {
  EXPECT_EQ(Resources::Load<RoadSign>("Test/Signs/stop_left")->text, "STOP");
}

// The return type is written out because a lambda that returns just nullptr would have the type
// std::nullptr_t.
static const ResourceMaker missingSign("Test/Signs/missing", [](const std::string&) -> Owned<RoadSign> { return nullptr; });
static const ResourceMaker brokenSign(
    "Test/Signs/broken", [](const std::string&) -> Owned<RoadSign> { throw std::runtime_error("no paint left"); });

TEST(Resources, MissingResourcesAreLoggedOnce) {
  const world::CapturedLog log;
  for (int attempt = 0; attempt < 2; ++attempt) {
    EXPECT_FALSE(Resources::Load<RoadSign>("Test/Signs/missing"));
    // The maker's exception doesn't reach the caller; its message ends the line in the log.
    EXPECT_FALSE(Resources::Load<RoadSign>("Test/Signs/broken"));
  }
  EXPECT_EQ(log.lines,
      (std::vector<std::string>{"warning: no resource Test/Signs/missing (RoadSign)",
          "warning: no resource Test/Signs/broken (RoadSign): no paint left"}));
}

TEST(Resources, AResourceOfAnotherTypeCountsAsMissing) {
  EXPECT_TRUE(Resources::CanLoad<RoadSign>("Test/Signs/exit"));
  EXPECT_FALSE(Resources::CanLoad<Lamp>("Test/Signs/exit"));
}

// ---- templates

static const ResourceMaker lampPost("Test/LampPost", [](const std::string&) {
  auto post = SceneObject::CreateTemplate("post");
  post->Add<Lamp>();
  return post;
});

TEST(Resources, AComponentIsLoadedWithItsTemplate) {
  // Load gives the component, and its object is the template itself, which stays inactive while
  // copies of it are active.
  const Ref<SceneObject> post = Resources::Load<Lamp>("Test/LampPost")->object;
  const Ref<SceneObject> copy = post->Copy();
  EXPECT_TRUE(copy->Get<Lamp>());
  EXPECT_TRUE(copy->IsActive());
  EXPECT_FALSE(post->IsActive());
}

// ---- folders

TEST(Resources, UnloadingAFolderSparesFoldersWithASimilarName) {
  // Test/Signs/Old is also the beginning of Test/Signs/Older, so comparing the beginnings of paths
  // alone would unload both. The second round loads the sign inside again.
  for (const char* folder : {"Test/Signs/Old", "Test/Signs/Old/"}) {
    const Ref<RoadSign> inside = Resources::Load<RoadSign>("Test/Signs/Old/a");
    const Ref<RoadSign> beside = Resources::Load<RoadSign>("Test/Signs/Older");
    Resources::UnloadFolder(folder);
    EXPECT_FALSE(inside) << folder;
    EXPECT_TRUE(beside) << folder;
  }
}

// The pattern has no slash before its star, so it also covers Test/BadgesToo, which is outside the
// folder. The last function lists the paths, as a pattern alone can't tell which ones exist.
static const ResourceMaker badges(
    "Test/Badges*", [](const std::string& path) { return path == "Test/Badges/missing" ? nullptr : NewSign(path); },
    ResourceSource::OnMainThread,
    [] {
      return std::vector<std::string>{"Test/Badges/b", "Test/Badges/missing", "Test/Badges/Old/a", "Test/BadgesToo"};
    });

TEST(Resources, AFolderIsLoadedInTheOrderOfThePaths) {
  const world::CapturedLog log;  // mentions the missing badge
  std::vector<std::string> texts;
  for (const Ref<RoadSign>& badge : Resources::LoadAll<RoadSign>("Test/Badges")) texts.push_back(badge->text);
  // Paths are compared by character codes, where the capital O comes before b. The missing badge
  // is left out.
  EXPECT_EQ(texts, (std::vector<std::string>{"Test/Badges/Old/a", "Test/Badges/b"}));
}

// Another template with a Lamp below Test/ would change this count.
TEST(Resources, AFolderContainsTheTemplatesOfAComponent) { EXPECT_EQ(Resources::LoadAll<Lamp>("Test/").size(), 1u); }

// The tests have no files of their own, so this reads the game's shaders as texts.
static const ResourceReader shaderTexts(".glsl", [](const std::string& text, const std::string&) { return NewSign(text); });

TEST(Resources, AFolderContainsItsFiles) {
  const size_t shaderCount = ListAssets("shaders", ".glsl").size();
  // Without this, two empty lists would count as equal.
  EXPECT_GT(shaderCount, 0u);
  EXPECT_EQ(Resources::LoadAll<RoadSign>("shaders/").size(), shaderCount);
}

TEST(Resources, FoldersOutsideOfTheAssetsAreEmpty) {
  EXPECT_TRUE(Resources::LoadAll<RoadSign>("Test/Nothing").empty());
  EXPECT_TRUE(Resources::LoadAll<RoadSign>("../src").empty());
}
