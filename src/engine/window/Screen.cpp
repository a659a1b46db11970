#include "engine/window/Screen.h"
#include <stdexcept>
#include <string>
#include "engine/core/Static.h"

namespace engine {

namespace {
struct ScreenState {
  int width = 1280, height = 720;  // of the window
  float density = 96;
  ScreenOrientation deviceOrientation = ScreenOrientation::LandscapeLeft;
  ScreenOrientation pictureOrientation = deviceOrientation;
  bool autoRotates = true;
  bool fullScreen = false;
  bool deviceRotates = true;
  Screen::Rotations allowedRotations;
  // Set by the game, in the orientation shown; 0: the device's size.
  int pictureWidth = 0;
  int pictureHeight = 0;
  // Size of the interface when the picture's size was set. It isn't repainted for each size while the player resizes the window.
  Vector2 interfaceSize{0};
  // For the next frame. A width of 0 leaves the resolution as it is.
  int requestedWidth = 0;
  int requestedHeight = 0;
  bool requestsFullScreen = false;
};
Static<ScreenState> state;

bool IsPortraitOrientation(ScreenOrientation o) {
  return o == ScreenOrientation::Portrait || o == ScreenOrientation::PortraitUpsideDown;
}

bool IsAllowed(ScreenOrientation o) {
  const Screen::Rotations& a = state.allowedRotations;
  switch (o) {
    case ScreenOrientation::Portrait: return a.portrait;
    case ScreenOrientation::PortraitUpsideDown: return a.portraitUpsideDown;
    case ScreenOrientation::LandscapeLeft: return a.landscapeLeft;
    case ScreenOrientation::LandscapeRight: return a.landscapeRight;
    default: return false;
  }
}

void SetPictureOrientation(ScreenOrientation o) {
  if (IsPortraitOrientation(o) != IsPortraitOrientation(state.pictureOrientation)) {
    std::swap(state.pictureWidth, state.pictureHeight);
    std::swap(state.requestedWidth, state.requestedHeight);
    std::swap(state.interfaceSize.x, state.interfaceSize.y);
  }
  if (IsPortraitOrientation(o) != (state.height > state.width)) std::swap(state.width, state.height);
  state.pictureOrientation = o;
}

Vector2 RotatedDeviceSize() {
  const bool isRotated = IsPortraitOrientation(state.pictureOrientation) != (state.height > state.width);
  return isRotated ? Vector2(state.height, state.width) : Vector2(state.width, state.height);
}
Vector2 PictureSize() { return state.pictureWidth ? Vector2(state.pictureWidth, state.pictureHeight) : RotatedDeviceSize(); }

// Returns the size of the interface: the window's if the picture has the same shape apart from rounding, otherwise the largest size
// of the picture's shape that fits. It is never smaller than the picture.
Vector2 InterfaceSizeFor(Vector2 picture, Vector2 window) {
  const auto [minRatio, maxRatio] = std::minmax({window.x / picture.x, window.y / picture.y});
  if (minRatio <= 1) return picture;
  return minRatio > maxRatio * .99f ? window : glm::round(picture * minRatio);
}
}  // namespace

int Screen::Width() { return int(PictureSize().x); }
int Screen::Height() { return int(PictureSize().y); }
float Screen::Density() { return state.density; }
bool Screen::IsFullScreen() { return state.fullScreen; }
ScreenOrientation Screen::Orientation() { return state.pictureOrientation; }
Screen::Rotations& Screen::AllowedRotations() { return state.allowedRotations; }
bool& Screen::DeviceRotates() { return state.deviceRotates; }

void Screen::SetResolution(int width, int height) {
  if (width < 1 || height < 1)
    throw std::invalid_argument("invalid screen size: " + std::to_string(width) + " x " + std::to_string(height) + " pixels");
  state.requestedWidth = width;
  state.requestedHeight = height;
}
void Screen::SetFullScreen(bool to) {
  state.requestsFullScreen = to;
  if (!state.requestedWidth) SetResolution(Width(), Height());
}

void Screen::SetOrientation(ScreenOrientation to) {
  state.autoRotates = to == ScreenOrientation::AutoRotation;
  if (!state.autoRotates && to != ScreenOrientation::Unknown) SetPictureOrientation(to);
}

void Screen::RotateDevice(ScreenOrientation to) {
  state.deviceOrientation = to;
  if (state.autoRotates && IsAllowed(to)) SetPictureOrientation(to);
}

void Screen::SetDeviceSize(int width, int height, float density) {
  state.width = width;
  state.height = height;
  state.density = density;
  if (IsPortraitOrientation(state.pictureOrientation) != (height > width))
    RotateDevice(height > width ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft);
}

Vector2 Screen::DeviceSize() { return {state.width, state.height}; }
Vector2 Screen::InterfaceSize() { return state.interfaceSize.x > 0 ? state.interfaceSize : PictureSize(); }
float Screen::InterfaceScale() {
  const Vector2 ratios = InterfaceSize() / PictureSize();
  return std::max(ratios.x, ratios.y);  // otherwise an edge would stay unpainted
}

void Screen::Update() {
  if (state.requestedWidth) {
    const bool keepsWindow = state.fullScreen == state.requestsFullScreen;  // otherwise the window will be resized
    state.pictureWidth = state.requestedWidth;
    state.pictureHeight = state.requestedHeight;
    state.fullScreen = state.requestsFullScreen;
    state.requestedWidth = state.requestedHeight = 0;
    if (keepsWindow) state.interfaceSize = InterfaceSizeFor(PictureSize(), RotatedDeviceSize());
  }
  // The game may have allowed this orientation only after the device was turned.
  if (state.autoRotates && state.deviceOrientation != state.pictureOrientation && IsAllowed(state.deviceOrientation))
    SetPictureOrientation(state.deviceOrientation);
}

}  // namespace engine
