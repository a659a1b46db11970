#pragma once
#include "data/device/DPurpose.h"
#include "vehicle/assembly/Vehicle.h"

namespace KovraEngine::Vehicles {

// Builds the body of a car from the text of its look.
class VehicleBuilder {
 public:
  static engine::Ref<Vehicle> Build(const std::string& descriptor, DPurpose::ePurpose purpose);
};

}  // namespace KovraEngine::Vehicles
