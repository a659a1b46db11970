#include "tools/tester/TachoOverride.h"

namespace KovraEngine {

void TachoOverride::SetValuesToCar(const DUpgradeData& car) {
  needleAcceleration = {car.tachoAccelMin, car.tachoAccelMax, car.tachoAccelCurve};
  needleDeceleration = {car.tachoDecelMin, car.tachoDecelMax, car.tachoDecelCurve};
  greenStart = {1 + 8 * car.tachoGreenStartMin, 1 + 8 * car.tachoGreenStartMax, car.tachoGreenStartCurve};
  greenSize = {8 * car.tachoGreenSizeMin, 8 * car.tachoGreenSizeMax, car.tachoGreenSizeCurve};
  redLeftSize = {8 * car.tachoRedSizeLeftMin, 8 * car.tachoRedSizeLeftMax, car.tachoRedSizeLeftCurve};
  redRightSize = {8 * car.tachoRedSizeRightMin, 8 * car.tachoRedSizeRightMax, car.tachoRedSizeRightCurve};
}

}  // namespace KovraEngine
