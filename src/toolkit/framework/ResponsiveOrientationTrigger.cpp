#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;
using Kovra::DeviceScreen, Kovra::ScreenDimensions;

REGISTER(ResponsiveOrientationTrigger);

Static<Event<bool>> ResponsiveOrientationTrigger::OnChanged;

void ResponsiveOrientationTrigger::AtEnable() {
  DeviceScreen::CheckAndDispatchScreenChanges();
  DeviceScreen::ScreenDimensionsChanged.Add<&ResponsiveOrientationTrigger::AtDimensions>(this);
}
void ResponsiveOrientationTrigger::AtDisable() {
  DeviceScreen::ScreenDimensionsChanged.Remove<&ResponsiveOrientationTrigger::AtDimensions>(this);
}
// Needed where a race or a demo runs without the game's own DeviceScreen.
void ResponsiveOrientationTrigger::EachFrame() { DeviceScreen::CheckAndDispatchScreenChanges(); }

void ResponsiveOrientationTrigger::AtDimensions(ScreenDimensions now, ScreenDimensions before) {
  const bool isPortrait = now.IsPortrait();
  if (isPortrait == before.IsPortrait()) return;
  if (Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault()) screens->OverrideInputLock(.1f);
  OnChanged(isPortrait);
  Data_Common::Tracking().Device_Rotation()->LogEvent({}, {}, {"To", isPortrait ? "Portrait" : "Landscape"});
}
