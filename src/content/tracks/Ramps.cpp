#include "content/tracks/Ramps.h"
#include <algorithm>
#include <cmath>
#include "content/tracks/Course.h"

namespace content {

float RampProfile::HeightAt(float d) const {
  return std::clamp((baseHalfWidth - std::abs(d - center)) / (baseHalfWidth - topHalfWidth), 0.f, 1.f);
}

// A ramp on one side of the road only has a post on its outer side. On a narrow ramp the posts stand inside the ramp's edges, since
// cars fit between the ramp and the wall.
std::vector<float> RampPosts(const RampProfile& profile, bool isNarrow) {
  const float distance = isNarrow ? profile.baseHalfWidth - .3f : Course::halfRoadWidth + .4f;
  std::vector<float> posts;
  for (float side : {-1.f, 1.f}) {
    const bool isInner = side * profile.center < 0;
    if (!isInner) posts.push_back(profile.center + side * distance);
  }
  return posts;
}

}  // namespace content
