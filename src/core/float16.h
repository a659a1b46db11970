#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// A 16-bit floating-point number: sign, 5 bits of exponent, 10 bits of fraction. Replays are stored in this format, so conversions
// have to give the same bits on each machine: they truncate towards zero.
class float16 {
 public:
  constexpr float16() = default;  // 0
  float16(float single);
  operator float() const;

  static constexpr uint16_t GetBits(float16 half) { return half.value; }
  static constexpr float16 Tofloat16(uint16_t bits) {
    float16 half;
    half.value = bits;
    return half;
  }

  // ---- not called by the game yet

  static constexpr int Size = 2;  // bytes
  static const float16 Epsilon;   // the smallest positive number
  static const float16 MaxValue;
  static const float16 MinValue;  // the lowest number, not the smallest positive one
  static const float16 NaN;
  static const float16 NegativeInfinity;
  static const float16 PositiveInfinity;

  // Two bytes, the low one first
  static constexpr std::array<uint8_t, Size> GetBytes(float16 half) { return {uint8_t(half.value), uint8_t(half.value >> 8)}; }
  static float16 Tofloat16(std::span<const uint8_t> bytes, size_t startIndex);

  // Arithmetic in single precision
  friend float16 operator+(float16 a, float16 b) { return float(a) + float(b); }
  friend float16 operator-(float16 a, float16 b) { return float(a) - float(b); }
  friend float16 operator*(float16 a, float16 b) { return float(a) * float(b); }
  friend float16 operator/(float16 a, float16 b) { return float(a) / float(b); }
  static float16 Add(float16 a, float16 b) { return a + b; }
  static float16 Subtract(float16 a, float16 b) { return a - b; }
  static float16 Multiply(float16 a, float16 b) { return a * b; }
  static float16 Divide(float16 a, float16 b) { return a / b; }
  float16& operator++() { return *this = *this + float16(1); }
  float16& operator--() { return *this = *this - float16(1); }

  float16 operator+() const { return *this; }
  float16 operator-() const { return Tofloat16(uint16_t(value ^ signBit)); }
  static float16 Negate(float16 half) { return -half; }
  static float16 Abs(float16 half) { return Tofloat16(Magnitude(half)); }
  static int Sign(float16 half);  // throws std::domain_error for NaN

  // Equality compares bits: 0 and -0 differ, and NaN equals nothing. <, >, <= and >= compare the values as floats, so 0 <= -0.
  friend bool operator==(float16 a, float16 b) { return !IsNaN(a) && a.value == b.value; }
  bool Equals(float16 other) const { return *this == other || (IsNaN(*this) && IsNaN(other)); }
  int CompareTo(float16 other) const;  // for sorting: -1, 0 or 1; NaN comes first
  static float16 Max(float16 a, float16 b) { return a < b ? b : a; }
  static float16 Min(float16 a, float16 b) { return a < b ? a : b; }

  static bool IsNaN(float16 half) { return Magnitude(half) > infinity; }
  static bool IsInfinity(float16 half) { return Magnitude(half) == infinity; }
  static bool IsNegativeInfinity(float16 half) { return half.value == (signBit | infinity); }
  static bool IsPositiveInfinity(float16 half) { return half.value == infinity; }

  static float16 Parse(std::string_view text);  // throws std::invalid_argument if the text isn't a number
  static bool TryParse(std::string_view text, float16& result);
  std::string ToString() const;

 private:
  static constexpr uint16_t signBit = 0x8000;
  static constexpr uint16_t infinity = 0x7C00;  // all bits of the exponent, and none of the fraction; NaNs are above
  static uint16_t Magnitude(float16 half) { return uint16_t(half.value & ~signBit); }  // the bits without the sign

  uint16_t value = 0;
};

inline constexpr float16 float16::Epsilon = Tofloat16(0x0001);
inline constexpr float16 float16::MaxValue = Tofloat16(0x7BFF);
inline constexpr float16 float16::MinValue = Tofloat16(0xFBFF);
inline constexpr float16 float16::NaN = Tofloat16(0xFE00);
inline constexpr float16 float16::NegativeInfinity = Tofloat16(0xFC00);
inline constexpr float16 float16::PositiveInfinity = Tofloat16(0x7C00);

// Not used by the game yet. Consists of the upper three bytes of a 32-bit float: sign, exponent and 15 bits of the fraction.
class float24 {
 public:
  static constexpr int Size = 3;  // bytes

  float24(float single);
  operator float() const;
  std::string ToString() const;

  // Three bytes, the lowest one first
  static float24 ToFloat24(std::span<const uint8_t> bytes, size_t startIndex);
  std::array<uint8_t, Size> ToBytes() const { return v; }

 private:
  std::array<uint8_t, Size> v;
};
