#pragma once
#include "engine/core/Static.h"
#include "engine/render/Camera.h"
#include "vehicle/assembly/VehicleDescriptor.h"

namespace KovraEngine::Vehicles {

// Pictures of cars for lists and buttons, and their files: a car in its look, from the front at an angle, on nothing.
struct VehicleThumbnails {
  static constexpr int ThumbnailSize = 512;            // pixels, wide and high
  static engine::Owned<engine::Texture> CaptureFavouriteThumb(const VehicleDescriptor& descriptor, int size = ThumbnailSize);    // none: there is no such car

  // A picture in a smaller file went wrong when it was taken. So files are packed weakly: plain cars must stay above it.
  static constexpr int64_t LargestBrokenFile = 17400;  // bytes
  static std::vector<uint8_t> Encode(const engine::Texture& thumb) { return thumb.EncodePng(true, 1); }
  static bool DeleteIfBroken(const std::string& path); // true: there is no usable file
};

}  // namespace KovraEngine::Vehicles
