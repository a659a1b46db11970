/*
 * Lays a single pixel of one colour over another and compares the packed result, for an opaque, a
 * half transparent and an invisible top colour.
 */
#include <gtest/gtest.h>
#include "core/extensions/ImageExtensions.h"
#include "engine/render/Texture.h"
using namespace engine;

// Draws one pixel over another. Colours are 0xAABBGGRR.
static uint32_t BlendPixels(uint32_t top, uint32_t bottom) {
  const Owned<Texture> topPicture = Texture::Create(1, 1), bottomPicture = Texture::Create(1, 1);
  topPicture->pixels = {top};
  bottomPicture->pixels = {bottom};
  return ImageHelpers::AlphaBlend(*topPicture, *bottomPicture)->At(0, 0);
}

TEST(ImageHelpers, AlphaBlendMixesByOpacity) {
  constexpr uint32_t opaqueRed = 0xFF0000FF, halfRed = 0x800000FF, invisibleRed = 0x000000FF;
  constexpr uint32_t opaqueBlue = 0xFFFF0000, faintBlue = 0x40FF0000, purple = 0xFF7F0080;
  EXPECT_EQ(BlendPixels(opaqueRed, opaqueBlue), opaqueRed);
  // An opacity of 0x80 is 128 of 255, so red adds 0x80 and the blue below keeps the other 127,
  // 0x7F.
  EXPECT_EQ(BlendPixels(halfRed, opaqueBlue), purple);
  EXPECT_EQ(BlendPixels(invisibleRed, faintBlue), faintBlue);
}
