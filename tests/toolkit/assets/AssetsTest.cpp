/*
 * Checks how textures and sprites are found or replaced by fallbacks, when textures are unloaded,
 * and how often warnings of low memory lead to a clearing. The tests compare references to see
 * whether two calls gave the same texture, and read the log to learn what is still loaded or was
 * cleared. Asynchronous loads and the intervals between clearings need frames to be played.
 */
#include "engine/device/Device.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Texture.h"
#include "tests/World.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

// ---- fallbacks

TEST(Assets, MissingTexturesAreReplacedByFallbacks) {
  const Ref<Texture> usualFallback = Assets::avatarMissingTexture();
  const Ref<Texture> ownFallback = Assets::LoadTexture(ResourceDirectory::uiCases, "case_epic");
  ASSERT_TRUE(usualFallback);
  ASSERT_TRUE(ownFallback);
  // If both were the same texture, the checks below couldn't tell which fallback was used.
  ASSERT_NE(usualFallback, ownFallback);
  EXPECT_EQ(Assets::LoadTexture(ResourceDirectory::uiPlayerAvatars, "nobody"), usualFallback);
  EXPECT_EQ(Assets::LoadTexture(ResourceDirectory::uiPlayerAvatars, "nobody", ownFallback), ownFallback);
}

TEST(Assets, TheFirstExistingTextureIsLoaded) {
  // The empty and the unknown name are skipped, and Avatar_03 wins over the one behind it.
  const std::vector<std::string> names{"", "nobody", "Avatar_03", "Avatar_04"};
  const Ref<Texture> texture = Assets::LoadTexture(ResourceDirectory::uiPlayerAvatars, names);
  EXPECT_EQ(texture, Assets::LoadInBuiltAvatar(4)) << "avatars count from 1, but their files from 0";
}

TEST(Assets, MissingSpritesAreReplacedByAFallback) {
  constexpr ResourceFolder icons{"icon/"};
  EXPECT_EQ(Assets::LoadSprite(icons, "gold"), "icon/gold");
  EXPECT_EQ(Assets::LoadSprite(icons, "nothing"), Assets::iconMissingSprite);
}

// ---- references

static size_t LoadedTextureCount() {
  // The capture must begin before OutputLog writes.
  world::CapturedLog log;
  Assets::OutputLog();  // one line per texture
  return log.lines.size();
}

TEST(Assets, TexturesAreUnloadedWithTheirLastReference) {
  const Ref<Texture> texture = Assets::LoadTexture(ResourceDirectory::uiCases, "case_epic");
  // The result is dropped, but the load still counts: two loads need two unloads, so one texture
  // remains after the first.
  Assets::LoadTexture(ResourceDirectory::uiCases, "case_epic");
  Assets::UnloadResourcesTexture(texture);
  EXPECT_EQ(LoadedTextureCount(), 1u);
  Assets::UnloadResourcesTexture(texture);
  EXPECT_EQ(LoadedTextureCount(), 0u);
}

TEST(Assets, AvatarsStayLoaded) {
  // The same steps would unload a texture of another kind, as the test above shows.
  Assets::UnloadResourcesTexture(Assets::LoadAvatarTexture(ResourceDirectory::uiPlayerAvatars, "Avatar_00"));
  EXPECT_EQ(LoadedTextureCount(), 1u);
}

TEST(Assets, LoadingIntoADestroyedImageIsSafe) {
  const Ref<Assets> assets = world::Make<Assets>();
  const Ref<RawImage> image = world::Make<RawImage>();
  const Ref<RawImage> destroyedImage = world::Make<RawImage>();
  int completed = 0;
  const Callback<> onComplete(assets.Get(), [&] { ++completed; });
  Assets::LoadTextureAsync(ResourceDirectory::uiBackgrounds, "docks", image, /*fallback=*/nullptr, onComplete);
  Assets::LoadTextureAsync(ResourceDirectory::uiBackgrounds, "docks", destroyedImage, /*fallback=*/nullptr, onComplete);
  // Destroyed after the request but before any frame has been played, so the load completes for an
  // image that is gone. Its callback must run nevertheless, which makes two.
  destroyedImage->object->Destroy();
  world::Frames(3);
  EXPECT_EQ(completed, 2);
  ASSERT_TRUE(image->GetTexture());
  EXPECT_EQ(image->GetTexture(), Assets::LoadTexture(ResourceDirectory::uiBackgrounds, "docks"));
}

// ---- memory

static void PlayUntil(double time) {
  constexpr double tolerance = .001;  // the clock adds up rounding errors
  while (Clock::realTime < time - tolerance) world::Frames(1, .5);
}

TEST(Assets, ClearsMemoryAtIncreasingIntervals) {
  world::Make<Assets>();
  struct Warning {
    double time;  // s
    bool clearsMemory;
  };
  // The clearing at 5 s blocks others until 15 s, the one at 20 s until 40 s. With a constant
  // interval of 10 s, the warning at 31 s would clear memory again.
  const Warning warnings[] = {
      {.time = 5, .clearsMemory = true}, {.time = 8, .clearsMemory = false},    // within 10 s of the first clearing
      {.time = 20, .clearsMemory = true}, {.time = 31, .clearsMemory = false},  // within 20 s of the second clearing
  };
  for (const auto& [time, clearsMemory] : warnings) {
    PlayUntil(time);
    // A new log for each warning, so the message of an earlier clearing isn't found again.
    world::CapturedLog log;
    Device::LowMemory();
    EXPECT_EQ(log.Has("Clearing Memory."), clearsMemory) << "at " << time << " s";
  }
  // Remains set, although the last warning cleared nothing.
  EXPECT_TRUE(Assets::HasApplicationHadMemoryWarning());
}
