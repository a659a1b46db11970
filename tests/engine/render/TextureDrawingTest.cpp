#include <epoxy/gl.h>
#include <random>
#include <thread>
#include "engine/render/DeferredTexture.h"
#include "engine/render/Quality.h"
#include "tests/engine/render/DrawingTest.h"
using namespace engine;

static constexpr uint32_t white = 0xFFFFFFFF, black = 0xFF000000, middleGray = 0xFF808080;

// Returns a texture whose pixels have these two colours in turn, in both directions.
static Owned<Texture> CreateCheckered(int size, uint32_t firstColor, uint32_t secondColor) {
  Owned<Texture> texture = Texture::Create(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) texture->At(x, y) = (x + y) % 2 ? secondColor : firstColor;
  return texture;
}

// A camera and a square that shows a texture.
struct TextureDrawingTest : DrawingTest {
  std::unique_ptr<Shader> shader;
  Owned<Material> material;

  // Adds the camera and the square. distance: between them in m; uv: the part of the texture that is visible, in GLSL
  void AddTexturedSquare(float distance, const std::string& uv = "uv") {
    const std::string color = "vec4(texture(_MainTex, " + uv + ").rgb, 1)";
    shader = std::make_unique<Shader>("Plain", "Plain.frag", ShaderThatReturns(color, "in vec2 uv; uniform sampler2D _MainTex;"));
    material = Material::Create(shader.get());
    AddCamera();
    AddSquare({0, 0, distance}, material.get());
  }
  // Returns the light in the middle of the picture while the square shows this texture.
  int LightOf(const Owned<Texture>& texture) {
    material->SetTexture("_MainTex", texture.get());
    return RedOf(DrawMiddleColor());
  }
};

// ---- compressed textures

static std::vector<uint8_t> RandomBytes(int count) {
  std::mt19937 random(5);
  std::vector<uint8_t> bytes;
  for (int i = 0; i < count; ++i) bytes.push_back(uint8_t(random()));
  return bytes;
}

// Returns the pixels that the graphics card decodes from compressed blocks.
static std::vector<uint32_t> DecodeOnCard(int size, GLenum format, const std::vector<uint8_t>& blocks) {
  unsigned texture;
  glGenTextures(1, &texture);
  glBindTexture(GL_TEXTURE_2D, texture);
  glCompressedTexImage2D(GL_TEXTURE_2D, 0, format, size, size, 0, int(blocks.size()), blocks.data());
  std::vector<uint32_t> pixels(size_t(size * size));
  glGetTexImage(GL_TEXTURE_2D, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  glDeleteTextures(1, &texture);
  return pixels;
}

// Random data contains blocks of every kind.
TEST_F(TextureDrawingTest, CompressedTexturesLookAsOnTheGraphicsCard) {
  constexpr int size = 32;  // pixels
  constexpr int blockCount = (size / 4) * (size / 4);
  const std::vector<uint8_t> opaque = RandomBytes(blockCount * 8), withAlpha = RandomBytes(blockCount * 16);
  EXPECT_EQ(
      Texture::Unpack(size, size, TextureFormat::ETC_RGB4, opaque)->pixels, DecodeOnCard(size, GL_COMPRESSED_RGB8_ETC2, opaque));
  EXPECT_EQ(Texture::Unpack(size, size, TextureFormat::ETC2_RGBA8, withAlpha)->pixels,
      DecodeOnCard(size, GL_COMPRESSED_RGBA8_ETC2_EAC, withAlpha));
}

// ---- levels of detail

TEST_F(TextureDrawingTest, DistantTexturesAreAveraged) {
  AddTexturedSquare(/*distance=*/12);  // a few pixels wide
  const int expected = LightOf(CreateCheckered(8, middleGray, middleGray));
  EXPECT_GT(expected, 0);
  constexpr int powerOfTwo = 256, otherSize = 201;
  for (const int size : {powerOfTwo, otherSize}) EXPECT_NEAR(LightOf(CreateCheckered(size, black, white)), expected, 3) << size;
}

TEST_F(TextureDrawingTest, TexturesAreAsFineAsTheQualityChosenLast) {
  // The square shows only the middle of pixel 512, so close that the finest level is read.
  AddTexturedSquare(.6f, "vec2(512.5 / 1024.) + uv * 1e-6");
  // MakeLater's textures keep no pixels in memory, so the finer levels must still be on the graphics card.
  const Owned<Texture> checkered = MakeLater(1024, 1024, [] { return CreateCheckered(1024, white, black); });
  const auto lightWithHalvings = [&](int halvings) {
    Quality().textureHalvings = halvings;
    return LightOf(checkered);
  };
  const int coarse = lightWithHalvings(2);  // an average of white and black pixels
  const int fine = lightWithHalvings(0);    // a white pixel
  EXPECT_GT(fine, coarse);
  EXPECT_EQ(lightWithHalvings(2), coarse);
}

TEST_F(TextureDrawingTest, AChangedTextureIsAlsoReplacedInItsSmallerLevels) {
  Display::emulatesGpu = true;  // the graphics card makes the levels
  Quality().textureHalvings = 1;
  AddTexturedSquare(.6f);
  const Owned<Texture> texture = CreateCheckered(1024, white, white);
  const int whiteLight = LightOf(texture);
  std::ranges::fill(texture->pixels, black);
  texture->Changed();
  EXPECT_LT(LightOf(texture), whiteLight / 2);
}

// ---- textures that are painted when they are needed

TEST_F(TextureDrawingTest, UrgentTexturesAreReloadedAtOnce) {
  AddTexturedSquare(.6f);
  const Owned<DeferredTexture> texture(new DeferredTexture(4, 4, [] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));  // longer than the frames below
    return CreateCheckered(4, white, white);
  }));
  texture->PaintNow();  // marks it as urgent
  material->SetTexture("_MainTex", texture.get());
  const uint32_t shown = DrawMiddleColor();
  ASSERT_GT(shown, 0u);

  material->SetTexture("_MainTex", nullptr);
  world::Frames(130);  // textures that were shown in the last 120 frames aren't unloaded
  texture->Unload();

  material->SetTexture("_MainTex", texture.get());
  Clock::isRealTime = true;  // as in a normal game, where other textures are created in the background
  const uint32_t shownAgain = DrawMiddleColor();
  Clock::isRealTime = false;
  EXPECT_EQ(shownAgain, shown);
}
