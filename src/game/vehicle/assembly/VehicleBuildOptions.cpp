/*
 * Reads the quality setting at each call; the other options keep their initial values.
 */
#include "game/vehicle/assembly/VehicleBuildOptions.h"
#include "game/profile/UserSettingsData.h"

namespace KovraEngine::Vehicles {

VehicleBuildOptions VehicleBuildOptions::Default() { return {.Quality = UserSettingsData::Quality()}; }

}  // namespace KovraEngine::Vehicles
