#pragma once
#include "core/RandomNorv.h"
#include "engine/core/Maths.h"

namespace engine {
class Declaration;
}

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
  float Random() const { return LerpUnclamped(RandomNorv::Value()); }  // draws from the game's random generator
  void Declare(engine::Declaration& d);
};

// Not used by the game yet: a range for each axis of a vector
struct Vector3Range {
  engine::Vector3 m_Min{0};
  engine::Vector3 m_Max{0};
  engine::Vector3 Min() const { return m_Min; }
  engine::Vector3 Max() const { return m_Max; }
  engine::Vector3 Delta() const { return m_Max - m_Min; }
  engine::Vector3 Lerp(float t) const { return LerpUnclamped(engine::Clamp01(t)); }
  engine::Vector3 LerpUnclamped(float t) const { return m_Min + Delta() * t; }
  void Declare(engine::Declaration& d);
};
