#include "toolkit/framework/DeviceScreen.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"

using engine::Screen, engine::ScreenOrientation;

namespace Kovra {

REGISTER(DeviceScreen);

engine::Static<engine::Event<ScreenOrientation, ScreenOrientation>> DeviceScreen::ScreenOrientationChanged;
engine::Static<engine::Event<ScreenDimensions, ScreenDimensions>> DeviceScreen::ScreenDimensionsChanged;
engine::Static<ScreenOrientation> DeviceScreen::_screenOrientation{ScreenOrientation::Unknown};
engine::Static<ScreenDimensions> DeviceScreen::_screenDimensions;
engine::Static<bool> DeviceScreen::didDimensionsChange;
engine::Static<bool> DeviceScreen::didOrientationChange;

std::string ScreenDimensions::ToString() const { return "(" + std::to_string(m_Width) + "," + std::to_string(m_Height) + ")"; }

void DeviceScreen::OnAwake() {
  _screenOrientation = Screen::Orientation();
  _screenDimensions = ScreenDimensions::Current();
}
void DeviceScreen::OnDestroyed() {
  ScreenOrientationChanged.RemoveAll();
  ScreenDimensionsChanged.RemoveAll();
}

void DeviceScreen::CheckAndDispatchScreenChanges() {
  const ScreenOrientation newOrientation = Screen::Orientation();
  const ScreenDimensions newDimensions = ScreenDimensions::Current();
  didOrientationChange = newOrientation != _screenOrientation;
  didDimensionsChange = newDimensions != _screenDimensions;
  const bool hasChanged = didOrientationChange || didDimensionsChange;
  if (!hasChanged || !DeviceAutoRotationIsOn()) return;

  const ScreenOrientation oldOrientation = _screenOrientation;
  const ScreenDimensions oldDimensions = _screenDimensions;
  _screenOrientation = newOrientation;
  _screenDimensions = newDimensions;

  // The header explains the order of these events.
  if (didOrientationChange) ScreenOrientationChanged(newOrientation, oldOrientation);
  engine::Canvas::UpdateAll();
  if (didDimensionsChange) ScreenDimensionsChanged(newDimensions, oldDimensions);
}

}  // namespace Kovra
