#include "engine/render/EtcDecoding.h"
#include <algorithm>

namespace engine {

namespace {

// ---- bits of a block. The 8 bytes are one big-endian number; bit 0 is its lowest bit. All positions are those of the ETC2 format.

uint64_t ReadBlock(const uint8_t* bytes) {
  uint64_t block = 0;
  for (size_t i = 0; i < etcBytes; ++i) block = block << 8 | bytes[i];
  return block;
}

// Returns the bits from `high` down to `low` as a number.
int Bits(uint64_t block, int high, int low) { return int(block >> low & ((1ull << (high - low + 1)) - 1)); }
int Bit(uint64_t block, int at) { return int(block >> at & 1); }

// Returns three bits as a number from -4 to 3.
int SignedBits(uint64_t block, int high, int low) {
  const int bits = Bits(block, high, low);
  return bits < 4 ? bits : bits - 8;
}

// ---- colours

struct Rgb {
  int red;
  int green;
  int blue;
};

// FromN extends a channel of N bits to eight bits by repeating its upper bits.
int From4(int c) { return c << 4 | c; }
int From5(int c) { return c << 3 | c >> 2; }
int From6(int c) { return c << 2 | c >> 4; }
int From7(int c) { return c << 1 | c >> 6; }

// Returns an opaque pixel. brightness: is added to each channel
uint32_t Pixel(const Rgb& color, int brightness = 0) {
  const auto channel = [&](int c) { return uint32_t(std::clamp(c + brightness, 0, 255)); };
  return channel(color.red) | channel(color.green) << 8 | channel(color.blue) << 16 | 0xFF000000;
}

// Calls the function for each pixel, and returns the pixels that it returns.
template <class F> EtcPixels EachPixel(F pixelAt) {
  EtcPixels pixels;
  for (int y = 0; y < etcBlockSide; ++y)
    for (int x = 0; x < etcBlockSide; ++x) pixels[size_t(y * etcBlockSide + x)] = pixelAt(x, y);
  return pixels;
}

// Returns the two bits that a block has for each pixel. The last 32 bits contain the higher bits of all pixels, then the lower
// bits, column by column.
int IndexAt(uint64_t block, int x, int y) {
  const int pixel = x * etcBlockSide + y;
  return Bit(block, pixel + 16) << 1 | Bit(block, pixel);
}

// ---- modes. Each kind of block stores its colours in another way.

// A block of two halves: each pixel is a little or much lighter or darker than the base colour of its half.
EtcPixels DecodeHalves(uint64_t block, const Rgb& firstBase, const Rgb& secondBase) {
  // Pairs of a small and a large difference in brightness. Each half uses one pair.
  static constexpr int differences[8][2] = {{2, 8}, {5, 17}, {9, 29}, {13, 42}, {18, 60}, {24, 80}, {33, 106}, {47, 183}};
  struct Half {
    Rgb base;
    const int* differences;
  };
  const Half halves[]{{firstBase, differences[Bits(block, 39, 37)]}, {secondBase, differences[Bits(block, 36, 34)]}};
  const bool hasUpperAndLowerHalf = Bit(block, 32);  // false: a left and a right half
  return EachPixel([&](int x, int y) {
    const Half& half = halves[(hasUpperAndLowerHalf ? y : x) / 2];
    const int index = IndexAt(block, x, y);
    const bool isDarker = index & 2;
    const int difference = half.differences[index & 1];
    return Pixel(half.base, isDarker ? -difference : difference);
  });
}

// Blocks with a palette have four colours, which are made from two. This table has the differences in brightness between them.
constexpr int paletteSteps[] = {3, 6, 11, 16, 23, 32, 41, 64};

EtcPixels PaintWithPalette(uint64_t block, const std::array<uint32_t, 4>& palette) {
  return EachPixel([&](int x, int y) { return palette[size_t(IndexAt(block, x, y))]; });
}

// "T mode": the second colour is also used in a brighter and a darker version.
EtcPixels DecodeModeT(uint64_t block) {
  const Rgb first{
      .red = From4(Bits(block, 60, 59) << 2 | Bits(block, 57, 56)),
      .green = From4(Bits(block, 55, 52)),
      .blue = From4(Bits(block, 51, 48)),
  };
  const Rgb second{
      .red = From4(Bits(block, 47, 44)),
      .green = From4(Bits(block, 43, 40)),
      .blue = From4(Bits(block, 39, 36)),
  };
  const int step = paletteSteps[Bits(block, 35, 34) << 1 | Bit(block, 32)];
  return PaintWithPalette(block, {Pixel(first), Pixel(second, step), Pixel(second), Pixel(second, -step)});
}

// "H mode": both colours are used in a brighter and a darker version.
EtcPixels DecodeModeH(uint64_t block) {
  const Rgb first{
      .red = From4(Bits(block, 62, 59)),
      .green = From4(Bits(block, 58, 56) << 1 | Bit(block, 52)),
      .blue = From4(Bit(block, 51) << 3 | Bits(block, 49, 47)),
  };
  const Rgb second{
      .red = From4(Bits(block, 46, 43)),
      .green = From4(Bits(block, 42, 39)),
      .blue = From4(Bits(block, 38, 35)),
  };
  // The lowest bit of the step isn't stored. It is 1 if the first colour is the greater number.
  const auto number = [](const Rgb& color) { return color.red << 16 | color.green << 8 | color.blue; };
  const int lowestBit = number(first) >= number(second) ? 1 : 0;
  const int step = paletteSteps[Bit(block, 34) << 2 | Bit(block, 32) << 1 | lowestBit];
  return PaintWithPalette(block, {Pixel(first, step), Pixel(first, -step), Pixel(second, step), Pixel(second, -step)});
}

// "Planar mode": a gradient. It has the colours of the first pixel, and of those four pixels to the right and four pixels below.
EtcPixels DecodeGradient(uint64_t block) {
  const Rgb first{
      .red = From6(Bits(block, 62, 57)),
      .green = From7(Bit(block, 56) << 6 | Bits(block, 54, 49)),
      .blue = From6(Bit(block, 48) << 5 | Bits(block, 44, 43) << 3 | Bits(block, 41, 39)),
  };
  const Rgb right{
      .red = From6(Bits(block, 38, 34) << 1 | Bit(block, 32)),
      .green = From7(Bits(block, 31, 25)),
      .blue = From6(Bits(block, 24, 19)),
  };
  const Rgb below{
      .red = From6(Bits(block, 18, 13)),
      .green = From7(Bits(block, 12, 6)),
      .blue = From6(Bits(block, 5, 0)),
  };
  return EachPixel([&](int x, int y) {
    const auto channel = [&](int Rgb::*c) {
      const int fourfold = 4 * first.*c + x * (right.*c - first.*c) + y * (below.*c - first.*c);
      return (fourfold + 2) >> 2;  // rounded
    };
    return Pixel({.red = channel(&Rgb::red), .green = channel(&Rgb::green), .blue = channel(&Rgb::blue)});
  });
}

// "Individual mode": two halves with colours of 4 bits per channel.
EtcPixels DecodeIndividualHalves(uint64_t block) {
  const Rgb first{
      .red = From4(Bits(block, 63, 60)),
      .green = From4(Bits(block, 55, 52)),
      .blue = From4(Bits(block, 47, 44)),
  };
  const Rgb second{
      .red = From4(Bits(block, 59, 56)),
      .green = From4(Bits(block, 51, 48)),
      .blue = From4(Bits(block, 43, 40)),
  };
  return DecodeHalves(block, first, second);
}

}  // namespace

EtcPixels DecodeEtcColors(const uint8_t* bytes) {
  const uint64_t block = ReadBlock(bytes);
  const bool isDifferential = Bit(block, 33);
  if (!isDifferential) return DecodeIndividualHalves(block);

  // "Differential mode": two halves. The second colour is stored as the difference to the first one, with 5 bits per channel.
  const Rgb first{.red = Bits(block, 63, 59), .green = Bits(block, 55, 51), .blue = Bits(block, 47, 43)};
  const Rgb second{
      .red = first.red + SignedBits(block, 58, 56),
      .green = first.green + SignedBits(block, 50, 48),
      .blue = first.blue + SignedBits(block, 42, 40),
  };
  // ETC1 has no other modes. In ETC2, a second colour that is out of range selects one of them.
  const auto isOutOfRange = [](int channel) { return channel < 0 || channel > 31; };
  if (isOutOfRange(second.red)) return DecodeModeT(block);
  if (isOutOfRange(second.green)) return DecodeModeH(block);
  if (isOutOfRange(second.blue)) return DecodeGradient(block);
  const auto from5 = [](const Rgb& color) { return Rgb{From5(color.red), From5(color.green), From5(color.blue)}; };
  return DecodeHalves(block, from5(first), from5(second));
}

// Each alpha value is a base value plus a step from a table, which is multiplied by a factor.
void DecodeEtcAlpha(const uint8_t* bytes, EtcPixels& pixels) {
  // The negative steps, without their sign. The positive steps are smaller by one.
  static constexpr int steps[16][4] = {
      {3, 6, 9, 15},
      {3, 7, 10, 13},
      {2, 5, 8, 13},
      {2, 4, 6, 13},
      {3, 6, 8, 12},
      {3, 7, 9, 11},
      {4, 7, 8, 11},
      {3, 5, 8, 11},
      {2, 6, 8, 10},
      {2, 5, 8, 10},
      {2, 4, 8, 10},
      {2, 5, 7, 10},
      {3, 4, 7, 10},
      {1, 2, 3, 10},
      {4, 6, 8, 9},
      {3, 5, 7, 9},
  };
  const uint64_t block = ReadBlock(bytes);
  const int base = Bits(block, 63, 56);
  const int factor = Bits(block, 55, 52);
  const int* const table = steps[Bits(block, 51, 48)];
  for (int y = 0; y < etcBlockSide; ++y)
    for (int x = 0; x < etcBlockSide; ++x) {
      const int lowestBit = 45 - 3 * (x * etcBlockSide + y);  // three bits for each pixel, column by column
      const bool isUpwards = Bit(block, lowestBit + 2);
      const int step = table[Bits(block, lowestBit + 1, lowestBit)];
      const int alpha = std::clamp(base + factor * (isUpwards ? step - 1 : -step), 0, 255);
      uint32_t& pixel = pixels[size_t(y * etcBlockSide + x)];
      pixel = (pixel & 0xFFFFFF) | uint32_t(alpha) << 24;
    }
}

}  // namespace engine
