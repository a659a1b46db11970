#pragma once
#include <btBulletDynamicsCommon.h>
#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace engine::physics {

// Four numbers that the processor reckons with at once.
using Numbers = float __attribute__((vector_size(16)));
inline Numbers ToNumbers(const btVector3& v) {  // x, y, z, and one that doesn't matter
  Numbers numbers;
  std::memcpy(&numbers, v.m_floats, sizeof numbers);
  return numbers;
}
inline Numbers Four(float number) { return Numbers{number, number, number, number}; }
#ifdef __SSE2__  // one instruction each, which the compiler doesn't find by itself
inline Numbers Least(Numbers a, Numbers b) { return _mm_min_ps(a, b); }
inline Numbers Most(Numbers a, Numbers b) { return _mm_max_ps(a, b); }
inline int NoMore(Numbers a, Numbers b) { return _mm_movemask_ps(_mm_cmple_ps(a, b)); }  // a bit for each a <= b
inline Numbers ToNumbers(const uint16_t (&four)[4]) {
  return _mm_cvtepi32_ps(_mm_unpacklo_epi16(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(four)), _mm_setzero_si128()));
}
#else
inline Numbers Least(Numbers a, Numbers b) { return a < b ? a : b; }
inline Numbers Most(Numbers a, Numbers b) { return a > b ? a : b; }
inline int NoMore(Numbers a, Numbers b) { return (a[0] <= b[0]) | (a[1] <= b[1]) << 1 | (a[2] <= b[2]) << 2 | (a[3] <= b[3]) << 3; }
inline Numbers ToNumbers(const uint16_t (&four)[4]) {
  return Numbers{float(four[0]), float(four[1]), float(four[2]), float(four[3])};
}
#endif

// A straight way, made ready for the many boxes that are tried against it. Places on it are shares of its length.
class Way {
 public:
  Way(const btVector3& from, const btVector3& to) : from(ToNumbers(from)) {
    for (int i = 0; i < 3; ++i) perMetre[i] = to[i] == from[i] ? BT_LARGE_FLOAT : 1 / (to[i] - from[i]);
  }
  // Where it enters a box, 0 if it begins inside; beyond `most` if it misses the box, or comes there later than that.
  float Enters(Numbers low, Numbers high, float most) const {
    const Numbers a = (low - from) * perMetre, b = (high - from) * perMetre;
    const Numbers in = Least(a, b), out = Most(a, b);
    const float enters = std::max(0.f, std::max(std::max(in[0], in[1]), in[2]));
    const float leaves = std::min(most, std::min(std::min(out[0], out[1]), out[2]));
    return enters <= leaves ? enters : BT_LARGE_FLOAT;
  }

 private:
  Numbers from, perMetre{};
};

}  // namespace engine::physics
