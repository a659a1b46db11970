#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "game/data/sheets/common/Tracking.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

REGISTER(ResponsiveOrientationTrigger);

Static<Event<bool>> ResponsiveOrientationTrigger::OnChanged;
Static<bool> ResponsiveOrientationTrigger::currentOrientIsPortrait;

void ResponsiveOrientationTrigger::AtEnable() {
  currentOrientIsPortrait = lastRotation = Kovra::DeviceScreen::Dimensions().IsPortrait();
}

void ResponsiveOrientationTrigger::CheckToNotify() {
  const bool isPortrait = Kovra::DeviceScreen::Dimensions().IsPortrait();
  currentOrientIsPortrait = isPortrait;
  if (std::exchange(lastRotation, isPortrait) == isPortrait || !Kovra::DeviceScreen::DeviceAutoRotationIsOn()) return;
  if (Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault()) screens->OverrideInputLock(.1f);
  Canvas::UpdateAll();  // templates take the new shape first, or they would undo what listeners place
  OnChanged(isPortrait);
  Data_Common::Tracking().Device_Rotation()->LogEvent({}, {}, {"To", isPortrait ? "Portrait" : "Landscape"});
}
