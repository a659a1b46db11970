#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/render/Texture.h"
#include "game/vehicle/assembly/VehicleBuildOptions.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace KovraEngine::Vehicles {

class Vehicle;

// Renders thumbnails of cars and encodes them for files. To display one, use CarThumbs. The car is shown diagonally from the front,
// with its lights on, on a transparent background with a soft shadow.
struct VehicleThumbnails {
  static constexpr int ThumbnailSize = 512;  // pixels, width and height

  // ---- rendering
  // Returns null if the car can't be built.
  static engine::Owned<engine::Texture> CaptureFavouriteThumb(const VehicleDescriptor& descriptor, int size = ThumbnailSize);
  // Restores the vehicle's position, lights and wheels afterwards. Throws std::invalid_argument without a vehicle.
  static engine::Owned<engine::Texture> CaptureFavouriteThumb(engine::Ref<Vehicle> vehicle, int size = ThumbnailSize);
  // Builds the car over several frames. The variable "thumb" receives the picture, and must exist until the routine has ended. It
  // stays unchanged if the car can't be built.
  static engine::Routine CaptureFavouriteThumbAsync(VehicleDescriptor descriptor, int size, engine::Owned<engine::Texture>& thumb);
  static VehicleBuildOptions BuildOptions();  // for cars that are built for a thumbnail
  static void CompileShaders(int size);       // in advance, so that the first thumbnail of this size doesn't take longer

  // ---- files
  // Files up to this size are pictures without a car, from failed captures. Encode compresses so little that a valid thumbnail of
  // ThumbnailSize is always larger.
  static constexpr int64_t LargestBrokenFile = 17400;  // bytes
  static std::vector<uint8_t> Encode(const engine::Texture& thumb) { return thumb.EncodePng({.compression = 1}); }
  static bool ValidateFile(const std::string& path);  // returns true if it is a valid thumbnail; deletes a broken file
};

}  // namespace KovraEngine::Vehicles
