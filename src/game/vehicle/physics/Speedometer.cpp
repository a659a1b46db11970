/*
 * Keeps the latest speeds in a ring and turns their mean into whole km/h.
 */
#include "game/vehicle/physics/Speedometer.h"
#include <cmath>
#include "engine/core/Maths.h"

namespace KovraEngine {

void Speedometer::Record(float speed, float frames) {
  const int size = int(_distancePerSecondCache.size());
  // A frame of 1/20 s fills three places, so the mean goes by time, not by calls.
  const int wholeFrames = engine::Clamp(int(std::nearbyint(frames)), 1, size);
  for (int i = 0; i < wholeFrames; ++i) {
    _distancePerSecondCache[_dpsIndex] = speed;
    _dpsIndex = (_dpsIndex + 1) % _distancePerSecondCache.size();
  }

  float sum = 0;
  for (float recorded : _distancePerSecondCache) sum += recorded;
  _kmPerHour = int(std::nearbyint(sum / float(size) * 3600 / 1000));
}

}  // namespace KovraEngine
