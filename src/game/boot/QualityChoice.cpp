#include "game/boot/QualityChoice.h"
#include "game/data/sheets/common/Quality.h"

// Rows such as High_75p draw 75% of the width and height.

// The limits of the score divide phones into classes. Computers exceed the highest limit.
QualityChoice QualityChoice::ForProcessor(float score, int systemLevel, int longerSide) {
  auto& rows = Data_Common::Quality();
  constexpr int android7 = 24;  // its API level
  const bool canUseFullResolution = systemLevel >= android7 && longerSide <= 1920;
  if (score > 3480) return {rows.High()};
  if (score > 1740) return canUseFullResolution ? QualityChoice{rows.High()} : QualityChoice{rows.High_75p(), 2};
  if (score > 741) return canUseFullResolution ? QualityChoice{rows.Medium()} : QualityChoice{rows.Medium_75p(), 0};
  if (score > 639) return {rows.Medium_75p(), 2};
  if (score > 258) return {rows.Low(), 0};
  return {rows.Low_75p(), 0};
}

// Only fewer pixels make software rendering faster. At three quarters of the width and height, eight cores reach 60 frames per
// second, but four cores only 53. At half the width and height, the road is still readable.
QualityChoice QualityChoice::ForSoftwareRendering(unsigned cores, int longerSide) {
  auto& rows = Data_Common::Quality();
  const bool isFastEnough = cores >= 6 && longerSide <= 1280;
  return {isFastEnough ? rows.Low_75p() : rows.Low_50p(), 0};
}
