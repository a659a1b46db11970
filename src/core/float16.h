#pragma once
#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

// A 16-bit floating-point number: sign, 5 bits of exponent, 10 bits of fraction. Replays are stored in this format, so conversions
// have to give the same bits on each machine: they truncate towards zero. The game only converts numbers, and uses GetBits and
// Tofloat16.
class float16 {
 public:
  static constexpr int Size = 2;  // bytes

  constexpr float16() = default;
  constexpr float16(float single) : value(FromSingle(std::bit_cast<uint32_t>(single))) {}
  // Converts int and double, too, without a cast.
  template <class N>
  requires std::is_arithmetic_v<N>
  constexpr float16(N number) : float16(float(number)) {}
  constexpr operator float() const { return std::bit_cast<float>(ToSingle(value)); }

  static constexpr uint16_t GetBits(float16 half) { return half.value; }
  static constexpr float16 Tofloat16(uint16_t bits) {
    float16 half;
    half.value = bits;
    return half;
  }

  // ---- not called by the game yet

  static const float16 Epsilon;  // the smallest positive number
  static const float16 MaxValue;
  static const float16 MinValue;  // the lowest number, not the smallest positive one
  static const float16 NaN;
  static const float16 NegativeInfinity;
  static const float16 PositiveInfinity;

  // Returns the two bytes of a number, the low byte first.
  static constexpr std::array<uint8_t, Size> GetBytes(float16 half) { return {uint8_t(half.value), uint8_t(half.value >> 8)}; }
  static float16 Tofloat16(std::span<const uint8_t> bytes, size_t startIndex) {
    if (startIndex > bytes.size() || bytes.size() - startIndex < Size)
      throw std::invalid_argument(
          "no float16 at index " + std::to_string(startIndex) + " of " + std::to_string(bytes.size()) + " bytes");
    return Tofloat16(uint16_t(bytes[startIndex] | bytes[startIndex + 1] << 8));
  }

  // Arithmetic in single precision
  friend constexpr float16 operator+(float16 a, float16 b) { return float(a) + float(b); }
  friend constexpr float16 operator-(float16 a, float16 b) { return float(a) - float(b); }
  friend constexpr float16 operator*(float16 a, float16 b) { return float(a) * float(b); }
  friend constexpr float16 operator/(float16 a, float16 b) { return float(a) / float(b); }
  static constexpr float16 Add(float16 a, float16 b) { return a + b; }
  static constexpr float16 Subtract(float16 a, float16 b) { return a - b; }
  static constexpr float16 Multiply(float16 a, float16 b) { return a * b; }
  static constexpr float16 Divide(float16 a, float16 b) { return a / b; }
  constexpr float16 operator+() const { return *this; }
  constexpr float16 operator-() const { return Tofloat16(uint16_t(value ^ 0x8000)); }
  static constexpr float16 Negate(float16 half) { return -half; }
  float16& operator++() { return *this = *this + float16(1.f); }
  float16& operator--() { return *this = *this - float16(1.f); }
  static constexpr float16 Abs(float16 half) { return Tofloat16(uint16_t(half.value & 0x7FFF)); }
  static int Sign(float16 half);  // throws std::domain_error for NaN
  static constexpr float16 Max(float16 a, float16 b) { return a < b ? b : a; }
  static constexpr float16 Min(float16 a, float16 b) { return a < b ? a : b; }

  // Equality compares bits: 0 and -0 differ, and NaN equals nothing. The other operators compare values, so 0 <= -0.
  friend constexpr bool operator==(float16 a, float16 b) { return !IsNaN(a) && a.value == b.value; }
  friend constexpr bool operator<(float16 a, float16 b) { return float(a) < float(b); }
  friend constexpr bool operator>(float16 a, float16 b) { return b < a; }
  friend constexpr bool operator<=(float16 a, float16 b) { return float(a) <= float(b); }
  friend constexpr bool operator>=(float16 a, float16 b) { return b <= a; }
  bool Equals(float16 other) const { return *this == other || (IsNaN(*this) && IsNaN(other)); }
  int CompareTo(float16 other) const;  // for sorting: -1, 0 or 1; NaN comes first

  static constexpr bool IsNaN(float16 half) { return (half.value & 0x7FFF) > infinity; }
  static constexpr bool IsInfinity(float16 half) { return (half.value & 0x7FFF) == infinity; }
  static constexpr bool IsNegativeInfinity(float16 half) { return half.value == (0x8000 | infinity); }
  static constexpr bool IsPositiveInfinity(float16 half) { return half.value == infinity; }

  static float16 Parse(std::string_view text);  // throws std::invalid_argument if the text isn't a number
  static bool TryParse(std::string_view text, float16& result);
  std::string ToString() const;

 private:
  static constexpr int singleBias = 127, halfBias = 15;  // offsets of the exponents
  static constexpr uint32_t infinity = 0x7C00;

  static constexpr uint16_t FromSingle(uint32_t bits) {
    const uint32_t sign = bits >> 16 & 0x8000, fraction = bits & 0x7FFFFF;
    const int exponent = int(bits >> 23 & 0xFF) - singleBias;
    constexpr int special = 128;  // infinity or NaN
    constexpr int largest = 15;
    constexpr int smallest = -14;
    constexpr int smallestSubnormal = -24;
    uint32_t half = 0;                                            // numbers that are too small become 0
    if (exponent == special) half = infinity + (fraction >> 13);  // a NaN becomes infinity if these bits are 0
    else if (exponent > largest) half = infinity;
    else if (exponent >= smallest) half = (uint32_t(exponent + halfBias) << 10) + (fraction >> 13);
    else if (exponent >= smallestSubnormal) {
      const uint32_t withLeadingOne = 0x800000 + fraction;  // subnormal numbers store the leading 1
      half = withLeadingOne >> (-1 - exponent);             // the lowest bit stands for 2^-24
    }
    return uint16_t(sign | half);
  }
  static constexpr uint32_t ToSingle(uint16_t half) {
    const uint32_t sign = uint32_t(half & 0x8000) << 16, exponent = half >> 10 & 31, fraction = half & 0x3FF;
    if (exponent == 31) return sign + 0x7F800000 + (fraction << 13);
    if (exponent) return sign + ((exponent + singleBias - halfBias) << 23) + (fraction << 13);
    return sign | std::bit_cast<uint32_t>(float(fraction) * 5.9604645e-8f);  // subnormal: a multiple of 2^-24
  }
  uint16_t value = 0;
};

inline constexpr float16 float16::Epsilon = Tofloat16(uint16_t(1));
inline constexpr float16 float16::MaxValue = Tofloat16(uint16_t(0x7BFF));
inline constexpr float16 float16::MinValue = Tofloat16(uint16_t(0xFBFF));
inline constexpr float16 float16::NaN = Tofloat16(uint16_t(0xFE00));
inline constexpr float16 float16::NegativeInfinity = Tofloat16(uint16_t(0xFC00));
inline constexpr float16 float16::PositiveInfinity = Tofloat16(uint16_t(0x7C00));

// Not used by the game yet. Consists of the upper three bytes of a 32-bit float (sign, exponent and 15 bits of the fraction), the
// low byte first.
class float24 {
 public:
  static constexpr int Size = 3;  // bytes
  float24(float single) {
    const uint32_t bits = std::bit_cast<uint32_t>(single);
    v = {uint8_t(bits >> 8), uint8_t(bits >> 16), uint8_t(bits >> 24)};
  }
  operator float() const { return std::bit_cast<float>(uint32_t(v[0]) << 8 | uint32_t(v[1]) << 16 | uint32_t(v[2]) << 24); }
  std::string ToString() const;
  static float24 ToFloat24(std::span<const uint8_t> bytes, size_t startIndex) {
    if (startIndex > bytes.size() || bytes.size() - startIndex < Size)
      throw std::invalid_argument(
          "no float24 at index " + std::to_string(startIndex) + " of " + std::to_string(bytes.size()) + " bytes");
    float24 number(0);
    std::copy_n(bytes.begin() + std::ptrdiff_t(startIndex), Size, number.v.begin());
    return number;
  }
  std::array<uint8_t, Size> ToBytes() const { return v; }

 private:
  std::array<uint8_t, Size> v;
};
