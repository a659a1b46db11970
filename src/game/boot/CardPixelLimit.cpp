#include "game/boot/CardPixelLimit.h"
#include <algorithm>

bool CardPixelLimit::AddFrame(float gpuTime, float frameTime, float pixels) {
  constexpr float minPixels = 500'000;  // with fewer pixels, players couldn't make out the road
  constexpr float targetLoad = .8f;     // largest share of the frame time that drawing should take
  // Smallest worthwhile reduction, as new / old number of pixels: players see each change of the resolution.
  constexpr float worthwhileRatio = .95f;

  loads[loadCount] = gpuTime / frameTime;
  ++loadCount;
  if (loadCount < loads.size()) return false;

  const float load = TakeTypicalLoad();
  const bool isFastEnough = load <= 1;
  if (isFastEnough) return false;

  const bool isNewLimit = maxPixels == unlimited;
  if (isNewLimit) {
    racesLeft = nextLimitRaces;
    nextLimitRaces *= 4;
  }
  maxPixels = std::max(minPixels, pixels * targetLoad / load);
  return maxPixels < pixels * worthwhileRatio;
}

// Returns the load that three quarters of the frames don't exceed. This ignores frames that are slow because the game loads data.
// Begins a new measurement.
float CardPixelLimit::TakeTypicalLoad() {
  loadCount = 0;
  const auto upperQuartile = loads.begin() + loads.size() * 3 / 4;
  std::ranges::nth_element(loads, upperQuartile);
  return *upperQuartile;
}

bool CardPixelLimit::EndRace() {
  const bool wasFastEnough = maxPixels == unlimited;
  if (wasFastEnough) {
    nextLimitRaces = 1;
    return false;
  }
  --racesLeft;
  if (racesLeft > 0) return false;
  maxPixels = unlimited;
  return true;
}
