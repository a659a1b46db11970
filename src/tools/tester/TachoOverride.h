#pragma once
#include <algorithm>
#include "engine/core/Pointers.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/race/session/ITachoDataProvider.h"

namespace KovraEngine {

// Manual values for the rev-counter mini-game at the start, for experiments. Each value runs from its minimum at level 1 to its
// maximum at level 10, like those of the cars' upgrades. Positions are on a scale from 1 to 9, which is the whole dial, and sizes
// in units of this scale. The cars' data and the functions of ITachoDataProvider use fractions of the dial.
class TachoOverride : public ITachoDataProvider {
 public:
  static constexpr int MinLevel = 1;
  static constexpr int MaxLevel = 10;
  static constexpr float DialStart = 1;
  static constexpr float DialEnd = 9;
  static constexpr float DialLength = DialEnd - DialStart;

  struct Value {
    float min;  // at level 1
    float max;  // at level 10
    DUpgradeData::eUpgradeCurve curve = DUpgradeData::eUpgradeCurve::Linear;
  };

  int level = MinLevel;
  Value greenStart{5, 5};  // the middle of the dial
  Value greenSize{2, 2};
  Value redLeftSize{1.5f, 1.5f};
  Value redRightSize{.5f, .5f};
  Value needleRiseTime{.5f, .5f};  // s, from one end of the dial to the other
  Value needleFallTime{.5f, .5f};  // s, for the way back

  void TakeValuesFrom(const DUpgradeData& car);

  float TachoGreenStart() const override { return NormalizeTachoValue(Evaluate(greenStart)); }
  float TachoGreenSize() const override { return NormalizeTachoRange(Evaluate(greenSize)); }
  float TachoRedLeftSize() const override { return NormalizeTachoRange(Evaluate(redLeftSize)); }
  float TachoRedRightSize() const override { return NormalizeTachoRange(Evaluate(redRightSize)); }
  float TachoAcceleration() const override { return Evaluate(needleRiseTime); }  // s, despite its name
  float TachoDeceleration() const override { return Evaluate(needleFallTime); }  // s, despite its name

 private:
  // These return a position on the dial, or a size, as a fraction of the dial.
  static float NormalizeTachoValue(float input) { return std::clamp((input - DialStart) / DialLength, 0.f, 1.f); }
  static float NormalizeTachoRange(float input) { return std::clamp(input / DialLength, 0.f, 1.f); }

  float Evaluate(const Value& value) const {  // at the chosen level
    const float progress = float(std::clamp(level, MinLevel, MaxLevel) - MinLevel) / (MaxLevel - MinLevel);
    return DUpgradeData::EvaluateCurve(value.curve, progress, value.min, value.max);
  }
};

}  // namespace KovraEngine
