// Makes textures from bytes without the header of a file: plain pixels, or the compressed blocks of phones.
#include "engine/render/EtcDecoding.h"
#include "engine/render/Texture.h"

namespace engine {

// Has to run before the loops below, which index the bytes without a check of their own. Surplus
// bytes are accepted and ignored.
static void RequireBytes(std::span<const uint8_t> data, size_t count) {
  if (data.size() < count)
    throw std::invalid_argument("expected " + std::to_string(count) + " bytes of pixels, but got " + std::to_string(data.size()));
}

// ---- plain pixels

static size_t BytesPerPixel(TextureFormat format) {
  // The default covers RGBA32 and ARGB32. Unpack keeps the block formats and ARGBHalf away from
  // here.
  switch (format) {
    case TextureFormat::Alpha8: return 1;
    case TextureFormat::RGB24: return 3;
    default: return 4;
  }
}

// Packs one pixel with red in the lowest byte, as Texture stores it. Example: the ARGB32 bytes 80
// 10 20 30 (hexadecimal) become 0x80302010.
static uint32_t ReadPixel(const uint8_t* bytes, TextureFormat format) {
  const auto rgba = [](uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha) {
    return red | green << 8 | blue << 16 | alpha << 24;
  };
  switch (format) {
    // White, so that only the alpha carries the picture.
    case TextureFormat::Alpha8: return rgba(255, 255, 255, bytes[0]);
    case TextureFormat::RGB24: return rgba(bytes[0], bytes[1], bytes[2], 255);
    case TextureFormat::ARGB32: return rgba(bytes[1], bytes[2], bytes[3], bytes[0]);
    default: return rgba(bytes[0], bytes[1], bytes[2], bytes[3]);
  }
}

static void UnpackPixels(Texture& texture, TextureFormat format, std::span<const uint8_t> data) {
  const size_t bytesPerPixel = BytesPerPixel(format);
  RequireBytes(data, texture.pixels.size() * bytesPerPixel);
  for (size_t i = 0; i < texture.pixels.size(); ++i) texture.pixels[i] = ReadPixel(&data[i * bytesPerPixel], format);
}

// ---- compressed blocks

// Copies the pixels of a block. Those beyond the texture's edges are left out.
static void CopyBlock(const EtcPixels& block, Texture& texture, int left, int bottom) {
  // Example with blocks of 4 x 4: in a texture 6 pixels wide, the block at left = 4 only has 2
  // columns to copy.
  const int width = std::min(etcBlockSide, texture.Width() - left);
  const int height = std::min(etcBlockSide, texture.Height() - bottom);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) texture.At(left + x, bottom + y) = block[size_t(y * etcBlockSide + x)];
}

static void UnpackBlocks(Texture& texture, bool hasAlpha, std::span<const uint8_t> data) {
  // Rounds up, since a partly covered block is stored whole: 6 pixels need (6 + 3) / 4 = 2 blocks.
  const auto blocksFor = [](int pixels) { return (pixels + etcBlockSide - 1) / etcBlockSide; };
  const int columns = blocksFor(texture.Width()), rows = blocksFor(texture.Height());
  const size_t bytesPerBlock = hasAlpha ? 2 * etcBytes : etcBytes;
  RequireBytes(data, size_t(columns) * size_t(rows) * bytesPerBlock);

  const uint8_t* source = data.data();
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column) {
      // With alpha, each block is a pair: first the alpha half, then the colours.
      const uint8_t* colors = hasAlpha ? source + etcBytes : source;
      EtcPixels block = DecodeEtcColors(colors);
      // Changes the pixels that DecodeEtcColors has returned, so it has to come second.
      if (hasAlpha) DecodeEtcAlpha(source, block);
      CopyBlock(block, texture, column * etcBlockSide, row * etcBlockSide);
      source += bytesPerBlock;
    }
}

Owned<Texture> Texture::Unpack(int width, int height, TextureFormat format, std::span<const uint8_t> data) {
  // Refused here because ReadPixel's default would take its half floats for four single bytes.
  if (format == TextureFormat::ARGBHalf) throw std::invalid_argument("half floats can't be unpacked");
  // Throws for sizes outside 1 to maxSize, so the helpers get at least one pixel and one block.
  Owned<Texture> texture = Create(width, height);
  const bool hasBlocksWithAlpha = format == TextureFormat::ETC2_RGBA8;
  const bool hasBlocks = hasBlocksWithAlpha || format == TextureFormat::ETC_RGB4;
  if (hasBlocks) UnpackBlocks(*texture, hasBlocksWithAlpha, data);
  else UnpackPixels(*texture, format, data);
  return texture;
}

}  // namespace engine
