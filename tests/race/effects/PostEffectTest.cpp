// Effects that cover the whole picture.
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/window/Screen.h"
#include "game/race/effects/ExposureEffect.h"
#include "game/race/effects/PostEffect.h"
#include "tests/World.h"

using namespace engine;

class PostEffects : public testing::Test {
 protected:
  void SetUp() override {
    Screen::SetDeviceSize(32, 32);
    Display::Open(Display::Kind::OffScreen);
    camera = world::Make<Camera>();
    camera->object->tag = "MainCamera";
    camera->clear = Camera::Clear::Color;
    camera->background = {.6f, .2f, .1f, 1};
  }
  void TearDown() override { Display::Close(); }
  // Returns the colour in the middle of the picture.
  static Color ShownColor() {
    world::Frames();
    const uint32_t pixel = Display::Screenshot()->At(16, 16);
    return {float(pixel & 255) / 255, float(pixel >> 8 & 255) / 255, float(pixel >> 16 & 255) / 255};
  }
  Ref<Camera> camera;
};

TEST_F(PostEffects, FlashFadesInRealTime) {
  const Color plain = ShownColor();
  const Ref<ExposureEffect> flash = camera->object->Add<ExposureEffect>();
  EXPECT_FALSE(flash->IsEnabled());
  Clock::scale = 0;
  flash->FlashFullWhite(0, .5f);
  EXPECT_GT(ShownColor().g, plain.g + .4f);
  world::Play(.6);
  EXPECT_FALSE(flash->IsEnabled());
  EXPECT_NEAR(ShownColor().g, plain.g, .01f);
  Clock::scale = 1;
}

TEST_F(PostEffects, RoutinesCanWaitForAFlash) {
  const Color plain = ShownColor();
  const Ref<ExposureEffect> flash = camera->object->Add<ExposureEffect>();
  flash->Flash({0, 1, 0, 1}, /*strength=*/1, /*durationIn=*/.2f, /*durationOut=*/.2f);
  ASSERT_TRUE(world::Finish(flash->WaitForFadeInToComplete(), 1));
  EXPECT_EQ(flash->State(), ExposureEffect::FadeState::FadeOut);
  flash->SetEnabled(false);  // ends the waiting routines
  EXPECT_TRUE(world::Finish(flash->WaitForFadeToComplete(), .1));
  EXPECT_NEAR(ShownColor().g, plain.g, .01f);
}

TEST_F(PostEffects, LookUpTableReplacesColorsBeforeChannelsAreRemoved) {
  const Color plain = ShownColor();
  const Owned<Texture> table = Texture::Create(2, 2, TextureKind::Volume, 2);
  for (int z = 0; z < 2; ++z)
    for (int y = 0; y < 2; ++y)
      for (int x = 0; x < 2; ++x) table->At(x, y, z) = Color{float(z), float(y), float(x)}.Packed();  // swaps red and blue
  table->wrap = TextureWrap::Clamp;
  table->filter = TextureFilter::Bilinear;
  table->Changed();
  const Ref<FastLUTPostprocess> lookUp = camera->object->Add<FastLUTPostprocess>();
  lookUp->lutTexture = table.get();
  lookUp->Refresh();
  Color shown = ShownColor();
  EXPECT_NEAR(shown.r, plain.b, .02f);
  EXPECT_NEAR(shown.b, plain.r, .02f);

  // Red isn't in the list of channels, so it is removed.
  camera->object->Add<ShaderControl::Effect>()->keywords = {"ENABLE_GREEN_CHANNEL", "ENABLE_BLUE_CHANNEL"};
  shown = ShownColor();
  EXPECT_EQ(shown.r, 0);
  EXPECT_NEAR(shown.b, plain.r, .02f);
}
