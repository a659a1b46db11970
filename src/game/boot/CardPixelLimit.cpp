#include "game/boot/CardPixelLimit.h"
#include <algorithm>

bool CardPixelLimit::AddFrame(float gpuTime, float frameTime, float pixels) {
  constexpr float minPixels = 500'000;  // with fewer pixels, players couldn't make out the road
  constexpr float targetLoad = .8f;     // largest share of the frame time that drawing should take
  loads[loadCount] = gpuTime / frameTime;
  ++loadCount;
  if (loadCount < loads.size()) return false;
  loadCount = 0;
  const auto upperQuartile = loads.begin() + loads.size() * 3 / 4;  // ignores the slowest frames, which are those of loading
  std::ranges::nth_element(loads, upperQuartile);
  const bool isFastEnough = *upperQuartile <= 1;
  if (isFastEnough) return false;
  if (maxPixels == unlimited) {  // a new limit; the next one will last longer
    racesLeft = nextLimitRaces;
    nextLimitRaces *= 4;
  }
  maxPixels = std::max(minPixels, pixels * targetLoad / *upperQuartile);
  return maxPixels < pixels * .95f;  // smaller differences don't count, since players see each change of the resolution
}

bool CardPixelLimit::EndRace() {
  if (maxPixels == unlimited) {
    nextLimitRaces = 1;
    return false;
  }
  --racesLeft;
  if (racesLeft > 0) return false;
  maxPixels = unlimited;
  return true;
}
