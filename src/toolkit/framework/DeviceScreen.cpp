#include "toolkit/framework/DeviceScreen.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"

using engine::Screen, engine::ScreenOrientation;

namespace Kovra {

REGISTER(DeviceScreen);

engine::Static<engine::Event<ScreenOrientation, ScreenOrientation>> DeviceScreen::ScreenOrientationChanged;
engine::Static<engine::Event<ScreenDimensions, ScreenDimensions>> DeviceScreen::ScreenDimensionsChanged;
engine::Static<DeviceScreen::State> DeviceScreen::state;

std::string ScreenDimensions::ToString() const { return "(" + std::to_string(m_Width) + "," + std::to_string(m_Height) + ")"; }

void DeviceScreen::OnAwake() { state = ReadState(); }
void DeviceScreen::OnDestroyed() {
  ScreenOrientationChanged.RemoveAll();
  ScreenDimensionsChanged.RemoveAll();
}

void DeviceScreen::CheckAndDispatchScreenChanges() {
  const State newState = ReadState(), oldState = state;
  state.didOrientationChange = newState.orientation != oldState.orientation;
  state.didDimensionsChange = newState.dimensions != oldState.dimensions;
  if (!DimensionsOrOrientationChanged()) return;
  if (!DeviceAutoRotationIsOn()) return;  // the change waits until auto-rotation is on again
  state.orientation = newState.orientation;
  state.dimensions = newState.dimensions;
  // The order of these events is described at the class.
  if (state.didOrientationChange) ScreenOrientationChanged(newState.orientation, oldState.orientation);
  engine::Canvas::UpdateAll();
  if (state.didDimensionsChange) ScreenDimensionsChanged(newState.dimensions, oldState.dimensions);
}

}  // namespace Kovra
