#pragma once
#include "toolkit/framework/DeviceScreen.h"

// Returns true if the screen has the aspect ratio of a tablet, 4:3 or 3:2, which is wider than a phone in portrait and narrower in
// landscape.
inline bool IsTablet(bool isPortrait) {
  constexpr float minPortraitAspect = .65f;  // width / height
  constexpr float maxLandscapeAspect = 1.51f;
  const float aspect = Kovra::ScreenDimensions::Current().AspectRatio();
  return isPortrait ? aspect >= minPortraitAspect : aspect <= maxLandscapeAspect;
}
