#include "toolkit/framework/DeviceScreen.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"

using engine::Screen, engine::ScreenOrientation;

namespace Kovra {

REGISTER(DeviceScreen);

engine::Static<engine::Event<ScreenOrientation, ScreenOrientation>> DeviceScreen::ScreenOrientationChanged;
engine::Static<engine::Event<ScreenDimensions, ScreenDimensions>> DeviceScreen::ScreenDimensionsChanged;
engine::Static<DeviceScreen::State> DeviceScreen::now;

std::string ScreenDimensions::ToString() const { return "(" + std::to_string(m_Width) + "," + std::to_string(m_Height) + ")"; }

void DeviceScreen::OnAwake() { now = ReadState(); }
void DeviceScreen::OnDestroyed() {
  ScreenOrientationChanged.RemoveAll();
  ScreenDimensionsChanged.RemoveAll();
}

void DeviceScreen::CheckAndDispatchScreenChanges() {
  const State seen = ReadState(), before = now;
  now.didOrientationChange = seen.orientation != before.orientation;
  now.didDimensionsChange = seen.dimensions != before.dimensions;
  if (!DimensionsOrOrientationChanged() || !DeviceAutoRotationIsOn()) return;
  now.orientation = seen.orientation;
  now.dimensions = seen.dimensions;
  if (now.didOrientationChange) ScreenOrientationChanged(seen.orientation, before.orientation);
  engine::Canvas::UpdateAll();
  if (now.didDimensionsChange) ScreenDimensionsChanged(seen.dimensions, before.dimensions);
}

}  // namespace Kovra
