#include <epoxy/gl.h>
#include <random>
#include <thread>
#include "engine/render/DeferredTexture.h"
#include "engine/render/Quality.h"
#include "tests/engine/render/Drawn.h"
using namespace engine;

// Returns a texture whose pixels have these two colours in turn, in both directions.
static Owned<Texture> CreateCheckered(int size, uint32_t firstColor, uint32_t secondColor) {
  Owned<Texture> texture = Texture::Create(size, size);
  for (int i = 0; i < size * size; ++i) texture->pixels[size_t(i)] = (i % size + i / size) % 2 ? secondColor : firstColor;
  return texture;
}

static constexpr uint32_t white = 0xFFFFFFFF, black = 0xFF000000, middleGray = 0xFF808080;

TEST_F(Drawn, CompressedPicturesAreReadAsTheGraphicsCardReadsThem) {
  constexpr int size = 32;                                  // pixels
  constexpr int pixelsPerBlock = 4 * 4;                     // the same for both formats
  constexpr int blockCount = size * size / pixelsPerBlock;  // enough blocks for random data to contain every kind
  constexpr int maxBytesPerBlock = 16;
  std::mt19937 random(5);
  std::vector<uint8_t> blocks(blockCount * maxBytesPerBlock);
  for (uint8_t& byte : blocks) byte = uint8_t(random());

  struct Case {
    TextureFormat format;
    GLenum cardFormat;
    int bytesPerBlock;
  };
  for (const Case& c : {Case{TextureFormat::ETC2_RGBA8, GL_COMPRESSED_RGBA8_ETC2_EAC, 16},
           Case{TextureFormat::ETC_RGB4, GL_COMPRESSED_RGB8_ETC2, 8}}) {
    const int byteCount = blockCount * c.bytesPerBlock;
    Owned<Texture> unpacked = Texture::Unpack(size, size, c.format, std::span(blocks).first(size_t(byteCount)));

    unsigned texture;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glCompressedTexImage2D(GL_TEXTURE_2D, 0, c.cardFormat, size, size, 0, byteCount, blocks.data());
    std::vector<uint32_t> expected(size * size);
    glGetTexImage(GL_TEXTURE_2D, 0, GL_RGBA, GL_UNSIGNED_BYTE, expected.data());
    EXPECT_EQ(unpacked->pixels, expected);
  }
}

TEST_F(Drawn, DistantTexturesAreAveraged) {
  Shader shader(
      "Seen", "Seen.frag", ShaderThatReturns("vec4(texture(_MainTex, uv).rgb, 1)", "in vec2 uv; uniform sampler2D _MainTex;"));
  Owned<Material> material = Material::Create(&shader);
  AddCamera();
  AddSquare({0, 0, 12}, material.get());  // a few pixels wide
  const auto shownLight = [&](const Owned<Texture>& texture) {
    material->SetTexture("_MainTex", texture.get());
    world::Frames(2);
    return RedOf(MiddleColor());
  };
  const int expected = shownLight(CreateCheckered(8, middleGray, middleGray));  // the mean of black and white
  EXPECT_GT(expected, 0);
  constexpr int powerOfTwo = 256, otherSize = 201;
  for (const int size : {powerOfTwo, otherSize}) EXPECT_NEAR(shownLight(CreateCheckered(size, black, white)), expected, 3) << size;
}

TEST_F(Drawn, UrgentTexturesAreReloadedAtOnce) {
  Shader shader("Plain", "Plain.frag", ShaderThatReturns("texture(_MainTex, uv)", "in vec2 uv; uniform sampler2D _MainTex;"));
  Owned<Material> material = Material::Create(&shader);
  AddCamera();
  AddSquare({0, 0, .6f}, material.get());
  const Owned<Texture> texture = MakeLater(4, 4, [] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));  // longer than the frames below
    return CreateCheckered(4, white, white);
  });
  Ref<Texture>(texture.get()).As<DeferredTexture>()->PaintNow();  // marks it as urgent
  material->SetTexture("_MainTex", texture.get());
  world::Frames(2);
  const uint32_t shown = MiddleColor();
  ASSERT_GT(shown, 0u);

  material->SetTexture("_MainTex", nullptr);
  world::Frames(130);  // textures that were shown in the last 120 frames aren't unloaded
  texture->Unload();

  material->SetTexture("_MainTex", texture.get());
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
  AddCamera();
  AddSquare({0, 0, .6f}, material.get());
  constexpr int size = 1024;
  // MakeLater's textures keep no pixels in memory, so the finer levels must still be on the graphics card.
  const Owned<Texture> checkered = MakeLater(size, size, [] { return CreateCheckered(size, white, black); });
  material->SetTexture("_MainTex", checkered.get());

  const auto shownLight = [](int halvings) {
    Quality().textureHalvings = halvings;
    world::Frames(2);
    return RedOf(MiddleColor());
  };
  const int coarse = shownLight(2);  // an average of white and black pixels
  const int fine = shownLight(0);    // a white pixel
  EXPECT_GT(fine, coarse);
  EXPECT_EQ(shownLight(2), coarse);
}
