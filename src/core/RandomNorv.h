#pragma once
#include <span>
#include "engine/core/Color.h"
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Static.h"

// The game's random generator, seeded where results have to be reproducible. All code shares it, so the order of draws affects the
// results.
class RandomNorv {
 public:
  // at the start of the game; otherwise each launch would get the same missions, since it reaches the home screen at the same
  // second
  static void SeedForLaunch();
  static void InitState(int seed);
  static void InitState();  // seeds from the clock; calls within the same second still get different seeds
  static int Range(int min, int max) { return engine::Random::Range(min, max); }  // excludes max
  static float Range(float min, float max) { return engine::Random::Range(min, max); }
  static int RangeWithNewSeed(int min, int max);  // calls InitState() first
  static float RangeWithNewSeed(float min, float max);
  static engine::Color ColorHSV() { return engine::Random::ColorHSV(); }
  static float Value() { return engine::Random::Value(); }       // 0 to 1
  static size_t ChooseByWeight(std::span<const float> weights);  // returns an index; 0 if all weights are 0

 private:
  static engine::Static<int> index;  // makes each seed of InitState() different
};

// A range from a minimum to a maximum. Nothing ensures that m_Min is the smaller one.
struct FloatRange {
  float m_Min = 0;
  float m_Max = 0;
  float Min() const { return m_Min; }
  float Max() const { return m_Max; }
  float Delta() const { return m_Max - m_Min; }
  float Average() const { return (m_Min + m_Max) * .5f; }
  float Clamp(float value) const { return engine::Clamp(value, m_Min, m_Max); }
  float Lerp(float t) const { return LerpUnclamped(engine::Clamp01(t)); }
  float LerpUnclamped(float t) const { return m_Min + Delta() * t; }
  float Random() const { return LerpUnclamped(RandomNorv::Value()); }
  void Declare(engine::Declaration& d) {
    FIELD(m_Min);
    FIELD(m_Max);
  }
};

struct Vector3Range {
  engine::Vector3 m_Min{0};
  engine::Vector3 m_Max{0};
  engine::Vector3 Min() const { return m_Min; }
  engine::Vector3 Max() const { return m_Max; }
  engine::Vector3 Delta() const { return m_Max - m_Min; }
  engine::Vector3 Lerp(float t) const { return LerpUnclamped(engine::Clamp01(t)); }
  engine::Vector3 LerpUnclamped(float t) const { return m_Min + Delta() * t; }
  void Declare(engine::Declaration& d) {
    FIELD(m_Min);
    FIELD(m_Max);
  }
};
