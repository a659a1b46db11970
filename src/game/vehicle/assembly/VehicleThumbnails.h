#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/core/Static.h"
#include "engine/render/Camera.h"
#include "game/vehicle/assembly/VehicleBuildOptions.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace KovraEngine::Vehicles {

class Vehicle;

// Renders thumbnails of cars and encodes them for files. To display one, use CarThumbs. The car is shown diagonally from the front,
// with its lights on, on a transparent background with a soft shadow.
struct VehicleThumbnails {
  static constexpr int ThumbnailSize = 512;   // pixels, width and height
  static VehicleBuildOptions BuildOptions();  // options for cars that are built for a thumbnail
  static void Prepare(int size);              // does slow initialisation in advance
  // These take a picture of any car, in the style of the favourite car's picture in the garage. They return null if the car doesn't
  // exist. An existing vehicle is restored afterwards.
  static engine::Owned<engine::Texture> CaptureFavouriteThumb(const VehicleDescriptor& descriptor, int size = ThumbnailSize);
  static engine::Owned<engine::Texture> CaptureFavouriteThumb(engine::Ref<Vehicle> vehicle, int size = ThumbnailSize);
  // Builds the car over several frames. The variable "thumb" receives the picture, and must exist until the routine has ended.
  static engine::Routine CaptureFavouriteThumbAsync(VehicleDescriptor descriptor, int size, engine::Owned<engine::Texture>& thumb);

  // Smaller files come from failed captures. The weak compression keeps valid thumbnails of plain cars, with ThumbnailSize, above
  // this limit.
  static constexpr int64_t LargestBrokenFile = 17400;  // bytes
  static std::vector<uint8_t> Encode(const engine::Texture& thumb) { return thumb.EncodePng({.compression = 1}); }
  static bool HasUsableFile(const std::string& path);  // also deletes a broken file
};

}  // namespace KovraEngine::Vehicles
