#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/render/Texture.h"
#include "vehicle/assembly/VehicleDescriptor.h"

namespace KovraEngine::Vehicles {

// Pictures of cars for lists and buttons, and their files.
struct VehicleThumbnails {
  // Of a car that is built for it; none when that fails.
  static engine::Ref<engine::Texture> CaptureFavouriteThumb(const VehicleDescriptor&, bool) { return engine::NotBuilt("VehicleThumbnails::CaptureFavouriteThumb"); }

  // A picture in a smaller file went wrong when it was taken. So files are packed weakly: plain cars must stay above it.
  static constexpr int64_t LargestBrokenFile = 17400;  // bytes
  static std::vector<uint8_t> Encode(const engine::Texture& thumb) { return thumb.EncodePng(true, 1); }
  static bool DeleteIfBroken(const std::string& path); // true: there is no usable file
};

}  // namespace KovraEngine::Vehicles
