// Effects that cover the whole picture.
#include "core/Timers.h"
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
    eye = world::Make<Camera>();
    eye->object->tag = "MainCamera";
    eye->clear = Camera::Clear::Color;
    eye->background = {.6f, .2f, .1f, 1};
  }
  void TearDown() override { Display::Close(); }
  static Color Seen() {
    world::Frames();
    const uint32_t pixel = Display::Screenshot()->At(16, 16);
    return {float(pixel & 255) / 255, float(pixel >> 8 & 255) / 255, float(pixel >> 16 & 255) / 255};
  }
  Ref<Camera> eye;
};

TEST_F(PostEffects, AFlashFadesEvenWhileTimeStandsStill) {
  const Color plain = Seen();
  const Ref<ExposureEffect> flash = eye->object->Add<ExposureEffect>();
  EXPECT_FALSE(flash->IsEnabled());
  Clock::scale = 0;
  flash->FlashFullWhite(0, .5f);
  EXPECT_GT(Seen().g, plain.g + .4f);
  world::Play(.6);
  EXPECT_FALSE(flash->IsEnabled());
  EXPECT_NEAR(Seen().g, plain.g, .01f);

  flash->Flash({0, 1, 0, 1}, 1, .2f, .2f);
  ASSERT_TRUE(world::Finish(flash->WaitForFadeInToComplete(), 1));
  EXPECT_EQ(flash->State(), ExposureEffect::FadeState::FadeOut);
  flash->SetEnabled(false);  // ends the waiting routines
  EXPECT_TRUE(world::Finish(flash->WaitForFadeToComplete(), .1));
  EXPECT_NEAR(Seen().g, plain.g, .01f);
  Clock::scale = 1;
}

TEST_F(PostEffects, ColorsAreReplacedByATableAndChannelsRemoved) {
  const Color plain = Seen();
  const Owned<Texture> table = Texture::Create(2, 2, TextureKind::Volume, 2);
  for (int z = 0; z < 2; ++z)
    for (int y = 0; y < 2; ++y)
      for (int x = 0; x < 2; ++x) table->At(x, y, z) = Color{float(z), float(y), float(x)}.Packed();  // swaps red and blue
  table->wrap = TextureWrap::Clamp;
  table->filter = TextureFilter::Bilinear;
  table->Changed();
  const Ref<FastLUTPostprocess> exchange = eye->object->Add<FastLUTPostprocess>();
  exchange->lutTexture = table.get();
  exchange->Refresh();
  Color seen = Seen();
  EXPECT_NEAR(seen.r, plain.b, .02f);
  EXPECT_NEAR(seen.b, plain.r, .02f);

  eye->object->Add<ShaderControl::Effect>()->keywords = {"ENABLE_GREEN_CHANNEL", "ENABLE_BLUE_CHANNEL"};
  seen = Seen();
  EXPECT_EQ(seen.r, 0);
  EXPECT_NEAR(seen.b, plain.r, .02f);
}
