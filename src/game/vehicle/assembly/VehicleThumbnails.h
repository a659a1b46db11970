#pragma once
#include "engine/core/Routine.h"
#include "engine/core/Static.h"
#include "engine/render/Camera.h"
#include "game/vehicle/assembly/VehicleBuildOptions.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace KovraEngine::Vehicles {

class Vehicle;

// Pictures of cars for lists and buttons, and their files: a car in its look, from the front at an angle, with its lamps lit, on
// nothing but its shadow.
struct VehicleThumbnails {
  static constexpr int ThumbnailSize = 512;   // pixels, wide and high
  static VehicleBuildOptions BuildOptions();  // of cars that are built for their picture
  static void Prepare(int size);              // what the first picture would wait for
  // None: there is no such car. One that stands somewhere is left as it was.
  static engine::Owned<engine::Texture> CaptureFavouriteThumb(const VehicleDescriptor& descriptor, int size = ThumbnailSize);
  static engine::Owned<engine::Texture> CaptureFavouriteThumb(engine::Ref<Vehicle> vehicle, int size = ThumbnailSize);
  // Builds the car beside the game.
  static engine::Routine CaptureFavouriteThumbAsync(VehicleDescriptor descriptor, int size, engine::Owned<engine::Texture>& thumb);

  // A picture in a smaller file went wrong when it was taken. So files are packed weakly: plain cars must stay above it.
  static constexpr int64_t LargestBrokenFile = 17400;  // bytes
  static std::vector<uint8_t> Encode(const engine::Texture& thumb) { return thumb.EncodePng(true, 1); }
  static bool DeleteIfBroken(const std::string& path);  // true: there is no usable file
};

}  // namespace KovraEngine::Vehicles
