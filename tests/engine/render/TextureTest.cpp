#include "engine/render/Texture.h"
#include "tests/World.h"
using namespace engine;

TEST(Texture, SurvivesARoundTripThroughPng) {
  Owned<Texture> picture = Texture::Create(3, 2);
  picture->At(0, 0) = 0x80112233;
  picture->At(2, 1) = 0xFF0000FF;
  for (int compression : {0, 9}) {
    Owned<Texture> back = Texture::Decode(picture->EncodePng({.compression = compression}));
    ASSERT_TRUE(back);
    EXPECT_EQ(back->pixels, picture->pixels);
  }
}

TEST(Texture, DamagedFilesAreRejected) {
  std::vector<uint8_t> damaged = Texture::Create(3, 2)->EncodePng();
  damaged.resize(40);
  EXPECT_FALSE(Texture::Decode(damaged));
  EXPECT_THROW(Texture::Unpack(8, 8, TextureFormat::ETC2_RGBA8, damaged), std::invalid_argument);
}

TEST(Texture, ADamagedJpegIsRejected) {
  std::vector<uint8_t> file = Texture::Create(16, 16)->EncodeJpeg(90);
  EXPECT_TRUE(Texture::Decode(file));
  EXPECT_FALSE(Texture::Decode(std::vector<uint8_t>{0xFF, 0xD8, 0xFF, 0xE0, 0, 1}));
  file.back() = 0xC5;  // instead of the end, a kind of frame that the decoder doesn't know
  EXPECT_FALSE(Texture::Decode(file));
}

TEST(Texture, ShrinksWithoutDarkRims) {
  Owned<Texture> picture = Texture::Create(8, 8);
  for (int y = 0; y < 8; ++y)
    for (int x = 0; x < 8; ++x) picture->At(x, y) = x < 4 ? 0xFF4080C0 : 0;  // left half opaque, right half transparent black
  picture->Resize(4, 4);
  EXPECT_EQ(picture->At(0, 2), 0xFF4080C0);
  const uint32_t edge = picture->At(2, 2);  // partly transparent, in the same colour
  EXPECT_EQ(edge & 0xFFFFFF, 0x4080C0u);
  EXPECT_LT(edge >> 24, 128u);
}
