#include "engine/device/Device.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Texture.h"
#include "engine/storage/Resources.h"
#include "tests/World.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

TEST(Assets, MissingResourcesAreReplacedByFallbacks) {
  const auto missing = Assets::avatarMissingTexture(), fallback = Assets::LoadTexture(ResourceDirectory::uiCases, "case_epic");
  ASSERT_TRUE(missing);
  ASSERT_TRUE(fallback);
  ASSERT_NE(missing, fallback);
  EXPECT_EQ(Assets::LoadTexture(ResourceDirectory::uiPlayerAvatars, "nobody"), missing);
  EXPECT_EQ(Assets::LoadTexture(ResourceDirectory::uiPlayerAvatars, "nobody", fallback), fallback);
  const std::vector<std::string> names{"", "nobody", "Avatar_03"};
  EXPECT_EQ(Assets::LoadTexture(ResourceDirectory::uiPlayerAvatars, names),
      Assets::LoadInBuiltAvatar(4));  // avatars count from 1, their files from 0
  EXPECT_EQ(Assets::LoadSprite(ResourceFolder{"icon/"}, "gold"), "icon/gold");
  EXPECT_EQ(Assets::LoadSprite(ResourceFolder{"icon/"}, "nothing"), Assets::iconMissingSprite);
}

TEST(Assets, TexturesAreUnloadedWithTheirLastReference) {
  const auto loadedTextures = [] {
    world::CapturedLog log;
    Assets::OutputLog();  // one line per texture
    return int(log.lines.size());
  };
  const auto texture = Assets::LoadTexture(ResourceDirectory::uiCases, "case_epic");
  Assets::LoadTexture(ResourceDirectory::uiCases, "case_epic");
  Assets::UnloadResourcesTexture(texture);
  EXPECT_EQ(loadedTextures(), 1);
  Assets::UnloadResourcesTexture(texture);
  EXPECT_EQ(loadedTextures(), 0);
  Assets::UnloadResourcesTexture(Assets::LoadAvatarTexture(ResourceDirectory::uiPlayerAvatars, "Avatar_00"));
  EXPECT_EQ(loadedTextures(), 1) << "avatars stay loaded for longer";
}

TEST(Assets, LoadingIntoADestroyedWidgetIsSafe) {
  const Ref<RawImage> image = SceneObject::Create("picture")->Add<RawImage>();
  const Ref<RawImage> gone = SceneObject::Create("gone")->Add<RawImage>();
  int done = 0;
  auto host = world::Make<Assets>();
  for (auto widget : {image, gone})
    Assets::LoadTextureAsync(
        ResourceDirectory::uiBackgrounds, "docks", widget, /*fallback=*/nullptr, {host.Get(), [&] { ++done; }});
  gone->object->Destroy();
  world::Frames(3);
  EXPECT_EQ(done, 2);
  EXPECT_TRUE(image->GetTexture());
  EXPECT_EQ(image->GetTexture(), Assets::LoadTexture(ResourceDirectory::uiBackgrounds, "docks"));
}

TEST(Assets, ClearsMemoryAtIncreasingIntervals) {
  world::Make<Assets>();
  std::string cleared;
  const auto runUntil = [](double time) {
    while (Clock::realTime < time - .001) world::Frames(1, .5);  // the clock adds up rounding errors
  };
  // Warnings are ignored for 10 s after the memory was cleared for the first time, and for 20 s after the second time. So it isn't
  // cleared at 8 and at 31 s.
  for (const double at : {5., 8., 20., 31.}) {
    runUntil(at);
    world::CapturedLog log;
    Device::LowMemory();
    if (log.Has("Clearing Memory.")) cleared += std::to_string(int(at)) + " ";
  }
  EXPECT_EQ(cleared, "5 20 ");
  EXPECT_TRUE(Assets::HasApplicationHadMemoryWarning());
}
