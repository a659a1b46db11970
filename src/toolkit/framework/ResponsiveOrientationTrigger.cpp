#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;
using Kovra::DeviceScreen, Kovra::ScreenDimensions;

REGISTER(ResponsiveOrientationTrigger);

Static<Event<bool>> ResponsiveOrientationTrigger::OnChanged;

void ResponsiveOrientationTrigger::AtEnable() {
  DeviceScreen::CheckAndDispatchScreenChanges();  // so that the size at the start isn't reported as a rotation
  DeviceScreen::ScreenDimensionsChanged.Add<&ResponsiveOrientationTrigger::OnDimensionsChanged>(this);
}
void ResponsiveOrientationTrigger::AtDisable() {
  DeviceScreen::ScreenDimensionsChanged.Remove<&ResponsiveOrientationTrigger::OnDimensionsChanged>(this);
}
// Checks the screen in each frame. DeviceScreen does the same, but doesn't exist in every race and demo.
void ResponsiveOrientationTrigger::EachFrame() { DeviceScreen::CheckAndDispatchScreenChanges(); }

void ResponsiveOrientationTrigger::OnDimensionsChanged(ScreenDimensions newDimensions, ScreenDimensions oldDimensions) {
  const bool isPortrait = newDimensions.IsPortrait();
  if (isPortrait == oldDimensions.IsPortrait()) return;
  constexpr float keyLock = .1f;  // s for which keys are ignored, since all controls are moving
  if (Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault()) screens->OverrideInputLock(keyLock);
  OnChanged(isPortrait);
  Data_Common::Tracking().Device_Rotation()->LogEvent({.label = {"To", isPortrait ? "Portrait" : "Landscape"}});
}
