/*
 * Reapplies the quality level once, skipping this if no DeviceConfigurator exists, and goes either
 * way.
 */
#include "game/boot/SetDPI.h"
#include "engine/core/Register.h"
#include "game/boot/DeviceConfigurator.h"

REGISTER(SetDPI);

void SetDPI::AtFirstFrame() {
  if (DeviceConfigurator::IsInstantiated()) DeviceConfigurator::SetQualityLevel();  // also applies the resolution
  Destroy();
}
