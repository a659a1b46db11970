#pragma once
#include <cstdint>
#include <cstring>
#include "engine/physics/Bullet.h"
#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace engine::physics {

// Four numbers for SIMD instructions.
using Float4 = float __attribute__((vector_size(16)));
inline Float4 ToFloat4(const btVector3& v) {  // x, y, z and an unused value
  Float4 numbers;
  std::memcpy(&numbers, v.m_floats, sizeof numbers);
  return numbers;
}
inline Float4 Splat(float number) { return Float4{number, number, number, number}; }
#ifdef __SSE2__  // single instructions that the compiler doesn't generate by itself
inline Float4 Min(Float4 a, Float4 b) { return _mm_min_ps(a, b); }
inline Float4 Max(Float4 a, Float4 b) { return _mm_max_ps(a, b); }
inline int LessOrEqual(Float4 a, Float4 b) { return _mm_movemask_ps(_mm_cmple_ps(a, b)); }  // one bit for each a <= b
// Converts four 16-bit numbers, as a BoxTree stores them.
inline Float4 ToFloat4(const uint16_t (&four)[4]) {
  return _mm_cvtepi32_ps(_mm_unpacklo_epi16(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(four)), _mm_setzero_si128()));
}
#else
inline Float4 Min(Float4 a, Float4 b) { return a < b ? a : b; }
inline Float4 Max(Float4 a, Float4 b) { return a > b ? a : b; }
inline int LessOrEqual(Float4 a, Float4 b) {
  return (a[0] <= b[0]) | (a[1] <= b[1]) << 1 | (a[2] <= b[2]) << 2 | (a[3] <= b[3]) << 3;
}
inline Float4 ToFloat4(const uint16_t (&four)[4]) { return Float4{float(four[0]), float(four[1]), float(four[2]), float(four[3])}; }
#endif

}  // namespace engine::physics
