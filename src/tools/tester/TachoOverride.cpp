/*
 * Converts a car's rev-counter data from fractions of the dial into the dial units of the manual
 * values, while the needle times are copied as they are.
 */
#include "tools/tester/TachoOverride.h"

namespace KovraEngine {

void TachoOverride::TakeValuesFrom(const DUpgradeData& car) {
  // Only a position is offset by the start of the dial: a fraction of .25 becomes position 3 (1 +
  // 8 * .25), but size 2.
  const auto position = [](float fraction) { return DialStart + DialLength * fraction; };
  const auto size = [](float fraction) { return DialLength * fraction; };
  needleRiseTime = {car.tachoAccelMin, car.tachoAccelMax, car.tachoAccelCurve};
  needleFallTime = {car.tachoDecelMin, car.tachoDecelMax, car.tachoDecelCurve};
  greenStart = {position(car.tachoGreenStartMin), position(car.tachoGreenStartMax), car.tachoGreenStartCurve};
  greenSize = {size(car.tachoGreenSizeMin), size(car.tachoGreenSizeMax), car.tachoGreenSizeCurve};
  redLeftSize = {size(car.tachoRedSizeLeftMin), size(car.tachoRedSizeLeftMax), car.tachoRedSizeLeftCurve};
  redRightSize = {size(car.tachoRedSizeRightMin), size(car.tachoRedSizeRightMax), car.tachoRedSizeRightCurve};
}

}  // namespace KovraEngine
