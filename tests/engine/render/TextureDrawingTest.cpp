#include <epoxy/gl.h>
#include <random>
#include <thread>
#include "engine/render/DeferredTexture.h"
#include "engine/render/Quality.h"
#include "tests/engine/render/Drawn.h"
using namespace engine;

TEST_F(Drawn, PackedPicturesAreReadAsTheCardReadsThem) {
  std::mt19937 dice(5);
  std::vector<uint8_t> blocks(32 * 32);  // 64 of 16 bytes, which include all kinds of blocks
  for (uint8_t& byte : blocks) byte = uint8_t(dice());
  struct Case {
    TextureFormat format;
    GLenum cardFormat;
    int byteCount;
  };
  for (const Case& c : {Case{TextureFormat::ETC2_RGBA8, GL_COMPRESSED_RGBA8_ETC2_EAC, 1024},
           Case{TextureFormat::ETC_RGB4, GL_COMPRESSED_RGB8_ETC2, 512}}) {
    Owned<Texture> unpacked = Texture::Unpack(32, 32, c.format, std::span(blocks).first(size_t(c.byteCount)));
    unsigned texture;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glCompressedTexImage2D(GL_TEXTURE_2D, 0, c.cardFormat, 32, 32, 0, c.byteCount, blocks.data());
    std::vector<uint32_t> expected(32 * 32);
    glGetTexImage(GL_TEXTURE_2D, 0, GL_RGBA, GL_UNSIGNED_BYTE, expected.data());
    EXPECT_EQ(unpacked->pixels, expected);
  }
}

TEST_F(Drawn, DistantTexturesAreAveraged) {
  Shader shader(
      "Seen", "Seen.frag", ShaderThatReturns("vec4(texture(_MainTex, uv).rgb, 1)", "in vec2 uv; uniform sampler2D _MainTex;"));
  Owned<Material> material = Material::Create(&shader);
  Eye();
  Square({0, 0, 12}, material.get());  // a few pixels wide
  auto seen = [&](int size, uint32_t firstColor, uint32_t secondColor) {
    Owned<Texture> checkered = Texture::Create(size, size);
    for (int i = 0; i < size * size; ++i) checkered->pixels[size_t(i)] = (i % size + i / size) % 2 ? firstColor : secondColor;
    material->SetTexture("_MainTex", checkered.get());
    world::Frames(2);
    return RedOf(MiddleColor());
  };
  const int grey = seen(8, 0xFF808080, 0xFF808080);
  EXPECT_GT(grey, 0);
  constexpr int powerOfTwo = 256, otherSize = 201;
  for (int size : {powerOfTwo, otherSize}) EXPECT_NEAR(seen(size, 0xFFFFFFFF, 0xFF000000), grey, 3) << size;
}

TEST_F(Drawn, UrgentTexturesAreReloadedAtOnce) {
  Shader shader("Plain", "Plain.frag", ShaderThatReturns("texture(_MainTex, uv)", "in vec2 uv; uniform sampler2D _MainTex;"));
  Owned<Material> material = Material::Create(&shader);
  Eye();
  Square({0, 0, .6f}, material.get());
  const Owned<Texture> white = MakeLater(4, 4, [] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    Owned<Texture> made = Texture::Create(4, 4);
    std::ranges::fill(made->pixels, 0xFFFFFFFF);
    return made;
  });
  Ref<Texture>(white.get()).As<DeferredTexture>()->PaintNow();
  material->SetTexture("_MainTex", white.get());
  world::Frames(2);
  const uint32_t shown = MiddleColor();
  ASSERT_GT(shown, 0u);
  material->SetTexture("_MainTex", nullptr);
  world::Frames(130);  // textures that were shown in the last 120 frames aren't unloaded
  white->Unload();
  material->SetTexture("_MainTex", white.get());
  Clock::isRealTime = true;  // as in a normal game, where other textures are created in the background
  world::Frames(2);
  Clock::isRealTime = false;
  EXPECT_EQ(MiddleColor(), shown);
}

TEST_F(Drawn, TexturesAreAsFineAsTheQualityChosenLast) {
  // Shows a single pixel of the texture, so close that the finest level is read.
  Shader shader("Near", "Near.frag",
      ShaderThatReturns(
          "vec4(texture(_MainTex, vec2(512.5 / 1024.) + uv * 1e-6).rgb, 1)", "in vec2 uv; uniform sampler2D _MainTex;"));
  Owned<Material> material = Material::Create(&shader);
  Eye();
  Square({0, 0, .6f}, material.get());
  constexpr int size = 1024;
  const Owned<Texture> checkered = MakeLater(size, size, [] {  // its pixels are released once the graphics card has them
    Owned<Texture> made = Texture::Create(size, size);
    for (int i = 0; i < size * size; ++i) made->pixels[size_t(i)] = (i % size + i / size) % 2 ? 0xFF000000 : 0xFFFFFFFF;
    return made;
  });
  material->SetTexture("_MainTex", checkered.get());
  const auto seen = [](int halvings) {
    Quality().textureHalvings = halvings;
    world::Frames(2);
    return RedOf(MiddleColor());
  };
  const int grey = seen(2), white = seen(0);
  EXPECT_GT(white, grey);
  EXPECT_EQ(seen(2), grey);
}
