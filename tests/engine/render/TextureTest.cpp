/*
 * Checks that pictures survive encoding and decoding, that damaged or short data is refused, and
 * that resizing keeps colours right at transparent edges. Decode reports bad files by returning
 * nothing, whereas Unpack throws if it gets too few bytes.
 */
#include "engine/render/Texture.h"
#include "tests/World.h"
using namespace engine;

// ---- files

TEST(Texture, SurvivesARoundTripThroughPng) {
  const Owned<Texture> picture = Texture::Create(3, 2);
  // Half transparent and different in each channel, so that swapped channels or a lost alpha would
  // be noticed.
  picture->At(0, 0) = 0x80112233;
  picture->At(2, 1) = 0xFF0000FF;
  for (const int compression : {0, 9}) {
    const Owned<Texture> decoded = Texture::Decode(picture->EncodePng({.compression = compression}));
    ASSERT_TRUE(decoded);
    EXPECT_EQ(decoded->pixels, picture->pixels);
  }
}

TEST(Texture, RejectsAnIncompletePng) {
  std::vector<uint8_t> file = Texture::Create(3, 2)->EncodePng();
  file.resize(40);  // only the header, which has 33 bytes, is complete
  EXPECT_FALSE(Texture::Decode(file));
}

TEST(Texture, RejectsAnIncompleteJpeg) {
  const std::vector<uint8_t> beginning{0xFF, 0xD8, 0xFF, 0xE0, 0, 1};
  EXPECT_FALSE(Texture::Decode(beginning));
}

TEST(Texture, RejectsAJpegWithAnErrorAfterThePicture) {
  std::vector<uint8_t> file = Texture::Create(16, 16)->EncodeJpeg(90);
  // Shows that the file is valid at first, so the later failure is due to the changed byte alone.
  EXPECT_TRUE(Texture::Decode(file));
  file.back() = 0xC5;  // instead of the end, a kind of frame that the decoder doesn't know
  EXPECT_FALSE(Texture::Decode(file));
}

TEST(Texture, NeedsEnoughBytesForItsBlocks) {
  const std::vector<uint8_t> bytes(4 * 16);  // 8 x 8 pixels are four blocks of 16 bytes
  EXPECT_TRUE(Texture::Unpack(8, 8, TextureFormat::ETC2_RGBA8, bytes));
  // One byte less than the 64 that four blocks need.
  EXPECT_THROW(Texture::Unpack(8, 8, TextureFormat::ETC2_RGBA8, std::span(bytes).first(63)), std::invalid_argument);
}

// ---- resizing

TEST(Texture, ShrinksWithoutDarkRims) {
  constexpr uint32_t opaque = 0xFF4080C0, transparentBlack = 0;
  const Owned<Texture> picture = Texture::Create(8, 8);
  for (int y = 0; y < 8; ++y)
    for (int x = 0; x < 8; ++x) picture->At(x, y) = x < 4 ? opaque : transparentBlack;
  picture->Resize(4, 4);
  EXPECT_EQ(picture->At(0, 2), opaque);
  // Column 2 covers the old columns 4 and 5, which are both transparent. Its slight alpha comes
  // from opaque pixels further left, and its colour must come from them alone: mixing in the
  // transparent black would darken it.
  const uint32_t pixelAtEdge = picture->At(2, 2);
  const uint32_t color = pixelAtEdge & 0xFFFFFF, alpha = pixelAtEdge >> 24;
  EXPECT_EQ(color, opaque & 0xFFFFFF) << "the edge is darker";
  EXPECT_GT(alpha, 0u);
  EXPECT_LT(alpha, 128u);
}
