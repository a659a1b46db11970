#pragma once
#include <cstdint>
#include <cstring>
#include "engine/physics/Bullet.h"
#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace engine::physics {

// Four numbers that the processor handles with one instruction.
using Float4 = float __attribute__((vector_size(16)));

inline Float4 Splat(float number) { return Float4{number, number, number, number}; }
inline Float4 ToFloat4(const btVector3& v) {  // x, y, z and an unused number
  Float4 numbers;
  std::memcpy(&numbers, v.m_floats, sizeof numbers);
  return numbers;
}

inline Float4 ToFloat4(const uint16_t (&numbers)[4]);
inline Float4 Min(Float4 a, Float4 b);  // the smaller number of each pair
inline Float4 Max(Float4 a, Float4 b);
inline int LessOrEqual(Float4 a, Float4 b);  // a bit for each pair, the first one lowest: 1 if a <= b

#ifdef __SSE2__  // the compiler doesn't find these instructions by itself
inline Float4 ToFloat4(const uint16_t (&numbers)[4]) {
  const __m128i shorts = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(numbers));
  return _mm_cvtepi32_ps(_mm_unpacklo_epi16(shorts, _mm_setzero_si128()));
}
inline Float4 Min(Float4 a, Float4 b) { return _mm_min_ps(a, b); }
inline Float4 Max(Float4 a, Float4 b) { return _mm_max_ps(a, b); }
inline int LessOrEqual(Float4 a, Float4 b) { return _mm_movemask_ps(_mm_cmple_ps(a, b)); }
#else
inline Float4 ToFloat4(const uint16_t (&numbers)[4]) {
  return Float4{float(numbers[0]), float(numbers[1]), float(numbers[2]), float(numbers[3])};
}
inline Float4 Min(Float4 a, Float4 b) { return a < b ? a : b; }
inline Float4 Max(Float4 a, Float4 b) { return a > b ? a : b; }
inline int LessOrEqual(Float4 a, Float4 b) {
  return (a[0] <= b[0]) | (a[1] <= b[1]) << 1 | (a[2] <= b[2]) << 2 | (a[3] <= b[3]) << 3;
}
#endif

}  // namespace engine::physics
