#include "vehicle/assembly/VehicleThumbnails.h"
#include "engine/storage/Files.h"

namespace KovraEngine::Vehicles {

bool VehicleThumbnails::DeleteIfBroken(const std::string& path) {
  if (engine::Files::Size(path) > LargestBrokenFile) return false;
  engine::Files::Delete(path);
  return true;
}

}  // namespace KovraEngine::Vehicles
