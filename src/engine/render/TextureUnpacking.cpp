// Decodes plain pixels, and the compressed textures of phones: blocks of four by four pixels in 8 bytes, and 8 more for alpha.
// The colours are in ETC1 or its extension ETC2, the alpha values in EAC. Each group of 8 bytes is read as one big-endian number;
// bit 0 is its lowest bit.
#include "engine/render/Texture.h"

namespace engine {

namespace {

using Block = std::array<uint32_t, 16>;  // pixels, the first row first

uint64_t Read(const uint8_t* bytes) {
  uint64_t bits = 0;
  for (int i = 0; i < 8; ++i) bits = bits << 8 | bytes[i];
  return bits;
}

// Returns the bits from `high` down to `low` as a number. The positions in this file are those of the ETC2 format.
int Bits(uint64_t block, int high, int low) { return int(block >> low & ((1ull << (high - low + 1)) - 1)); }
int Bit(uint64_t block, int at) { return int(block >> at & 1); }
int SignedBits(uint64_t block, int high, int low) {
  const int bits = Bits(block, high, low), sign = 1 << (high - low);
  return bits & sign ? bits - 2 * sign : bits;
}

struct Rgb {
  int r, g, b;
  uint32_t Brightened(int by) const {
    auto channel = [&](int c) { return uint32_t(std::clamp(c + by, 0, 255)); };
    return channel(r) | channel(g) << 8 | channel(b) << 16 | 0xFF000000;
  }
};
// FromN extends a colour channel of N bits to eight by repeating its upper bits.
int From4(int c) { return c * 17; }
int From5(int c) { return c << 3 | c >> 2; }
int From6(int c) { return c << 2 | c >> 4; }
int From7(int c) { return c << 1 | c >> 6; }

// Returns a pixel's index into a table of four colours or steps. Each index has two bits: the last 32 bits of a block contain the
// high bits of all pixels, then the low bits, column by column.
int TableIndex(uint64_t block, int x, int y) { return Bit(block, x * 4 + y + 16) << 1 | Bit(block, x * 4 + y); }

template <class F> Block EachPixel(F color) {
  Block pixels;
  for (int y = 0; y < 4; ++y)
    for (int x = 0; x < 4; ++x) pixels[size_t(y * 4 + x)] = color(x, y);
  return pixels;
}

// Unpacks a block in individual or differential mode. It has two halves, and each pixel is a little lighter or darker than the base
// colour of its half.
Block UnpackHalves(uint64_t block, const Rgb (&baseColors)[2]) {
  static const int modifiers[8][2] = {{2, 8}, {5, 17}, {9, 29}, {13, 42}, {18, 60}, {24, 80}, {33, 106}, {47, 183}};
  const int tables[] = {Bits(block, 39, 37), Bits(block, 36, 34)};
  const bool isFlipped = Bit(block, 32);
  return EachPixel([&](int x, int y) {
    const int half = (isFlipped ? y : x) / 2;   // left and right, or upper and lower
    const int index = TableIndex(block, x, y);  // higher bit: darker; lower bit: which modifier
    const int modifier = modifiers[tables[half]][index & 1];
    return baseColors[half].Brightened(index & 2 ? -modifier : modifier);
  });
}

// In T and H mode, a block has four colours that are derived from two: they differ by one of these steps of brightness.
constexpr int brightnessSteps[] = {3, 6, 11, 16, 23, 32, 41, 64};

// Gives each pixel the colour of its index.
Block PaintWith(uint64_t block, const std::array<uint32_t, 4>& colors) {
  return EachPixel([&](int x, int y) { return colors[size_t(TableIndex(block, x, y))]; });
}

// T mode: the block contains two colours. The second one is also used in a brighter and a darker version.
Block TMode(uint64_t block) {
  const Rgb a{From4(Bits(block, 60, 59) << 2 | Bits(block, 57, 56)), From4(Bits(block, 55, 52)), From4(Bits(block, 51, 48))};
  const Rgb b{From4(Bits(block, 47, 44)), From4(Bits(block, 43, 40)), From4(Bits(block, 39, 36))};
  const int step = brightnessSteps[Bits(block, 35, 34) << 1 | Bit(block, 32)];
  return PaintWith(block, {a.Brightened(0), b.Brightened(step), b.Brightened(0), b.Brightened(-step)});
}

// H mode: the block contains two colours. Each is used in a brighter and a darker version. The lowest bit of the step between these
// versions isn't stored: it is 1 if the first colour is the greater number.
Block HMode(uint64_t block) {
  const Rgb a{From4(Bits(block, 62, 59)), From4(Bits(block, 58, 56) << 1 | Bit(block, 52)),
      From4(Bit(block, 51) << 3 | Bits(block, 49, 47))};
  const Rgb b{From4(Bits(block, 46, 43)), From4(Bits(block, 42, 39)), From4(Bits(block, 38, 35))};
  const bool isOrdered = (a.r << 16 | a.g << 8 | a.b) >= (b.r << 16 | b.g << 8 | b.b);
  const int step = brightnessSteps[Bit(block, 34) << 2 | Bit(block, 32) << 1 | isOrdered];
  return PaintWith(block, {a.Brightened(step), a.Brightened(-step), b.Brightened(step), b.Brightened(-step)});
}

// Unpacks a block in planar mode: a linear gradient between the colours of three corners.
Block Planar(uint64_t block) {
  const Rgb corner{From6(Bits(block, 62, 57)), From7(Bit(block, 56) << 6 | Bits(block, 54, 49)),
      From6(Bit(block, 48) << 5 | Bits(block, 44, 43) << 3 | Bits(block, 41, 39))};
  const Rgb right{From6(Bits(block, 38, 34) << 1 | Bit(block, 32)), From7(Bits(block, 31, 25)), From6(Bits(block, 24, 19))};
  const Rgb below{From6(Bits(block, 18, 13)), From7(Bits(block, 12, 6)), From6(Bits(block, 5, 0))};
  return EachPixel([&](int x, int y) {
    const auto channel = [&](int Rgb::*c) {
      const int fourfold = 4 * corner.*c + x * (right.*c - corner.*c) + y * (below.*c - corner.*c);
      return (fourfold + 2) >> 2;  // rounded
    };
    return Rgb{channel(&Rgb::r), channel(&Rgb::g), channel(&Rgb::b)}.Brightened(0);
  });
}

Block UnpackColors(uint64_t block) {
  const bool isDifferential = Bit(block, 33);  // the second colour is stored as the difference to the first
  if (!isDifferential)
    return UnpackHalves(block,
        {{From4(Bits(block, 63, 60)), From4(Bits(block, 55, 52)), From4(Bits(block, 47, 44))},
            {From4(Bits(block, 59, 56)), From4(Bits(block, 51, 48)), From4(Bits(block, 43, 40))}});
  const int r = Bits(block, 63, 59), g = Bits(block, 55, 51), b = Bits(block, 47, 43);
  const int r2 = r + SignedBits(block, 58, 56), g2 = g + SignedBits(block, 50, 48), b2 = b + SignedBits(block, 42, 40);
  // A second colour out of range selects one of the newer modes.
  if (r2 < 0 || r2 > 31) return TMode(block);
  if (g2 < 0 || g2 > 31) return HMode(block);
  if (b2 < 0 || b2 > 31) return Planar(block);
  return UnpackHalves(block, {{From5(r), From5(g), From5(b)}, {From5(r2), From5(g2), From5(b2)}});
}

// Unpacks a block of alpha values into the pixels: a base value, and for each pixel a step from a table, multiplied by a factor.
void SetAlpha(uint64_t block, Block& pixels) {
  static const int modifiers[16][4] = {{3, 6, 9, 15}, {3, 7, 10, 13}, {2, 5, 8, 13}, {2, 4, 6, 13}, {3, 6, 8, 12}, {3, 7, 9, 11},
      {4, 7, 8, 11}, {3, 5, 8, 11}, {2, 6, 8, 10}, {2, 5, 8, 10}, {2, 4, 8, 10}, {2, 5, 7, 10}, {3, 4, 7, 10}, {1, 2, 3, 10},
      {4, 6, 8, 9}, {3, 5, 7, 9}};
  const int base = Bits(block, 63, 56), factor = Bits(block, 55, 52), table = Bits(block, 51, 48);
  for (int y = 0; y < 4; ++y)
    for (int x = 0; x < 4; ++x) {
      const int lowestBit = 45 - (x * 4 + y) * 3;               // three bits for each pixel
      const int index = Bits(block, lowestBit + 2, lowestBit);  // highest bit: add; lower bits: which modifier
      const int modifier = modifiers[table][index & 3];
      const int step = index & 4 ? modifier - 1 : -modifier;  // the steps upwards are smaller by one than those downwards
      const int alpha = std::clamp(base + factor * step, 0, 255);
      uint32_t& p = pixels[size_t(y * 4 + x)];
      p = (p & 0xFFFFFF) | uint32_t(alpha) << 24;
    }
}

// ---- formats without compression

size_t BytesPerPixel(TextureFormat format) {
  switch (format) {
    case TextureFormat::Alpha8: return 1;
    case TextureFormat::RGB24: return 3;
    default: return 4;
  }
}

uint32_t ReadPixel(const uint8_t* p, TextureFormat format) {
  switch (format) {
    case TextureFormat::Alpha8: return 0xFFFFFF | uint32_t(p[0]) << 24;
    case TextureFormat::RGB24: return uint32_t(p[0] | p[1] << 8 | p[2] << 16) | 0xFF000000;
    case TextureFormat::ARGB32: return uint32_t(p[1] | p[2] << 8 | p[3] << 16) | uint32_t(p[0]) << 24;
    default: return uint32_t(p[0] | p[1] << 8 | p[2] << 16) | uint32_t(p[3]) << 24;
  }
}

}  // namespace

Owned<Texture> Texture::Unpack(int width, int height, TextureFormat format, std::span<const uint8_t> data) {
  if (format == TextureFormat::ARGBHalf) throw std::invalid_argument("half floats can't be unpacked");
  const bool hasAlpha = format == TextureFormat::ETC2_RGBA8;
  const bool isCompressed = hasAlpha || format == TextureFormat::ETC_RGB4;

  Owned<Texture> texture = Create(width, height);
  // number of compressed blocks, each of 4 by 4 pixels
  const size_t columns = size_t(width + 3) / 4, rows = size_t(height + 3) / 4;
  const size_t blockSize = hasAlpha ? 16 : 8;
  const size_t bytesPerPixel = BytesPerPixel(format);
  const size_t expected = isCompressed ? columns * rows * blockSize : size_t(width) * size_t(height) * bytesPerPixel;
  if (data.size() < expected)
    throw std::invalid_argument(
        "expected " + std::to_string(expected) + " bytes of pixels, but got " + std::to_string(data.size()));

  if (!isCompressed) {
    for (size_t i = 0; i < texture->pixels.size(); ++i) texture->pixels[i] = ReadPixel(&data[i * bytesPerPixel], format);
    return texture;
  }

  for (size_t i = 0; i < columns * rows; ++i) {
    const uint8_t* source = &data[i * blockSize];
    // the colours are the last 8 bytes of a block, after the alpha values if there are any
    Block block = UnpackColors(Read(source + blockSize - 8));
    if (hasAlpha) SetAlpha(Read(source), block);
    const int left = int(i % columns) * 4, bottom = int(i / columns) * 4;  // the first row becomes the lowest one
    for (int y = 0; y < 4 && bottom + y < height; ++y)
      for (int x = 0; x < 4 && left + x < width; ++x) texture->At(left + x, bottom + y) = block[size_t(y * 4 + x)];
  }
  return texture;
}

}  // namespace engine
