#include "game/boot/SetDPI.h"
#include "engine/core/Register.h"
#include "game/boot/DeviceConfigurator.h"

using namespace engine;

REGISTER(SetDPI);

void SetDPI::AtFirstFrame() {
  if (DeviceConfigurator::IsInstantiated()) DeviceConfigurator::SetQualityLevel();
  StartRoutine(Apply());
}
Routine SetDPI::Apply() {
  co_await EndOfFrame();
  Screen::SetResolution(Screen::Width(), Screen::Height());
  co_await RealSeconds(1);
  Destroy();
}
