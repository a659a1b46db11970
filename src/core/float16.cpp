#include "core/float16.h"
#include <algorithm>
#include <bit>
#include <stdexcept>
#include "core/extensions/TextExtensions.h"

// A 32-bit float has 8 bits of exponent and 23 of fraction, a float16 has 5 and 10. Both formats add an offset to the exponent
// before they store it, so that it is never negative.
static constexpr int singleFractionBits = 23, halfFractionBits = 10;
static constexpr uint32_t singleFractionMask = 0x7FFFFF, halfFractionMask = 0x3FF;
static constexpr uint32_t singleExponentMask = 0xFF, halfExponentMask = 0x1F;  // all bits are set in infinity and NaN
static constexpr int singleExponentOffset = 127, halfExponentOffset = 15;
static constexpr int droppedFractionBits = singleFractionBits - halfFractionBits;

float16::float16(float single) {
  const uint32_t bits = std::bit_cast<uint32_t>(single);
  const uint32_t sign = (bits >> 16) & signBit;
  const uint32_t fraction = bits & singleFractionMask;
  const int exponent = int((bits >> singleFractionBits) & singleExponentMask) - singleExponentOffset;

  constexpr int exponentOfInfinityAndNaN = 128;
  constexpr int largestHalfExponent = 15, smallestHalfExponent = -14, smallestSubnormalExponent = -24;
  uint32_t magnitude = 0;  // numbers that are too small become 0
  if (exponent == exponentOfInfinityAndNaN) {
    // A NaN becomes infinity if the remaining bits are 0. This has to stay, as in existing replays.
    magnitude = infinity + (fraction >> droppedFractionBits);
  } else if (exponent > largestHalfExponent) {
    magnitude = infinity;
  } else if (exponent >= smallestHalfExponent) {
    magnitude = (uint32_t(exponent + halfExponentOffset) << halfFractionBits) + (fraction >> droppedFractionBits);
  } else if (exponent >= smallestSubnormalExponent) {
    // Subnormal float16 numbers are multiples of 2^-24. The 32-bit float is `significand` times 2^(exponent - 23), so it is
    // `significand` times 2^(exponent + 1) of them.
    const uint32_t significand = (1u << singleFractionBits) + fraction;
    magnitude = significand >> (-1 - exponent);
  }
  value = uint16_t(sign | magnitude);
}

float16::operator float() const {
  const uint32_t sign = uint32_t(value & signBit) << 16;
  const uint32_t exponent = (value >> halfFractionBits) & halfExponentMask;
  const uint32_t fraction = value & halfFractionMask;

  uint32_t magnitude = 0;
  if (exponent == 0) {  // subnormal, or 0
    magnitude = std::bit_cast<uint32_t>(float(fraction) * 0x1p-24f);
  } else if (exponent == halfExponentMask) {  // infinity or NaN
    magnitude = (singleExponentMask << singleFractionBits) + (fraction << droppedFractionBits);
  } else {
    magnitude = ((exponent + singleExponentOffset - halfExponentOffset) << singleFractionBits) + (fraction << droppedFractionBits);
  }
  return std::bit_cast<float>(sign | magnitude);
}

// ---- not called by the game yet

static void RequireBytesAt(size_t startIndex, int count, std::span<const uint8_t> bytes) {
  if (startIndex <= bytes.size() && bytes.size() - startIndex >= size_t(count)) return;
  throw std::invalid_argument("expected " + std::to_string(count) + " bytes at index " + std::to_string(startIndex) + " of " +
      std::to_string(bytes.size()) + " bytes");
}

float16 float16::Tofloat16(std::span<const uint8_t> bytes, size_t startIndex) {
  RequireBytesAt(startIndex, Size, bytes);
  return Tofloat16(uint16_t(bytes[startIndex] | bytes[startIndex + 1] << 8));
}

int float16::CompareTo(float16 other) const {
  if (IsNaN(*this)) return IsNaN(other) ? 0 : -1;
  if (IsNaN(other) || *this > other) return 1;
  return *this < other ? -1 : 0;
}

int float16::Sign(float16 half) {
  if (IsNaN(half)) throw std::domain_error("Function does not accept floating point Not-a-Number values.");
  return half.CompareTo(0);
}

bool float16::TryParse(std::string_view text, float16& result) {
  result = float16();
  std::string number = Norv::Extensions::Trim(text);
  if (number.starts_with('+') && !number.starts_with("+-")) number.erase(0, 1);  // ReadNumber doesn't accept a plus sign
  double value = 0;  // a double, since ReadNumber refuses numbers beyond the range of the result's type
  if (!engine::ReadNumber(number, value)) return false;
  result = float(value);
  return true;
}

float16 float16::Parse(std::string_view text) {
  float16 half;
  if (!TryParse(text, half)) throw std::invalid_argument("not a number: " + std::string(text));
  return half;
}

static std::string ToText(float single) {
  std::string text;
  engine::AppendNumber(text, single);
  return text;
}
std::string float16::ToString() const { return ToText(*this); }
std::string float24::ToString() const { return ToText(*this); }

float24::float24(float single) {
  const uint32_t bits = std::bit_cast<uint32_t>(single);
  v = {uint8_t(bits >> 8), uint8_t(bits >> 16), uint8_t(bits >> 24)};
}

float24::operator float() const {
  const uint32_t bits = uint32_t(v[0]) << 8 | uint32_t(v[1]) << 16 | uint32_t(v[2]) << 24;
  return std::bit_cast<float>(bits);
}

float24 float24::ToFloat24(std::span<const uint8_t> bytes, size_t startIndex) {
  RequireBytesAt(startIndex, Size, bytes);
  float24 number(0);
  std::copy_n(bytes.begin() + std::ptrdiff_t(startIndex), Size, number.v.begin());
  return number;
}
