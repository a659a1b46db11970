#include "engine/window/Screen.h"
#include <optional>
#include <stdexcept>
#include <string>
#include "engine/core/Static.h"

namespace engine {

namespace {
struct ScreenState {
  // the device
  Vector2 deviceSize{1280, 720};  // pixels of the window
  float density = 96;
  ScreenOrientation deviceOrientation = ScreenOrientation::LandscapeLeft;

  // the picture
  ScreenOrientation pictureOrientation = deviceOrientation;
  bool followsDevice = true;  // true with AutoRotation: the picture turns with the device
  Screen::Rotations allowedRotations;
  // Set by the game, in the orientation shown: 640 x 360 for half the resolution of a window with 1280 x 720. Empty: the device's
  // size.
  std::optional<Vector2> pictureSize;
  // Size of the interface: 1280 x 720 in the example above. It only changes together with the picture's size, so that the interface
  // isn't repainted for each size while the player resizes the window. Empty: the picture's size.
  std::optional<Vector2> interfaceSize;
  bool isFullScreen = false;

  struct Request {  // picture size and mode that take effect in the next frame
    Vector2 pictureSize;
    bool isFullScreen;
  };
  std::optional<Request> request;
};
Static<ScreenState> state;

bool IsPortraitOrientation(ScreenOrientation o) {
  return o == ScreenOrientation::Portrait || o == ScreenOrientation::PortraitUpsideDown;
}

bool IsAllowed(ScreenOrientation o) {
  const Screen::Rotations& allowed = state.allowedRotations;
  switch (o) {
    case ScreenOrientation::Portrait: return allowed.portrait;
    case ScreenOrientation::PortraitUpsideDown: return allowed.portraitUpsideDown;
    case ScreenOrientation::LandscapeLeft: return allowed.landscapeLeft;
    case ScreenOrientation::LandscapeRight: return allowed.landscapeRight;
    default: return false;
  }
}

Vector2 Turned(Vector2 size) { return {size.y, size.x}; }
bool IsPortraitSize(Vector2 size) { return size.y > size.x; }

void SetPictureOrientation(ScreenOrientation o) {
  const bool isPortrait = IsPortraitOrientation(o);
  if (isPortrait != IsPortraitOrientation(state.pictureOrientation)) {
    if (state.pictureSize) state.pictureSize = Turned(*state.pictureSize);
    if (state.interfaceSize) state.interfaceSize = Turned(*state.interfaceSize);
    if (state.request) state.request->pictureSize = Turned(state.request->pictureSize);
  }
  if (isPortrait != IsPortraitSize(state.deviceSize)) state.deviceSize = Turned(state.deviceSize);  // the window turns, too
  state.pictureOrientation = o;
}

// The device's size in the orientation of the picture. Device and picture differ in orientation while the player has resized the
// window to an orientation that isn't allowed.
Vector2 RotatedDeviceSize() {
  const bool isTurned = IsPortraitOrientation(state.pictureOrientation) != IsPortraitSize(state.deviceSize);
  return isTurned ? Turned(state.deviceSize) : state.deviceSize;
}
Vector2 PictureSize() { return state.pictureSize.value_or(RotatedDeviceSize()); }

// Returns the size of the interface: the window's if the picture has the same shape apart from rounding, otherwise the largest size
// of the picture's shape that fits. It is never smaller than the picture.
Vector2 InterfaceSizeFor(Vector2 picture, Vector2 window) {
  const auto [minRatio, maxRatio] = std::minmax({window.x / picture.x, window.y / picture.y});
  if (minRatio <= 1) return picture;  // the picture has more pixels than the window
  constexpr float roundingTolerance = .99f;
  const bool isSameShape = minRatio > maxRatio * roundingTolerance;
  return isSameShape ? window : glm::round(picture * minRatio);
}
}  // namespace

int Screen::Width() { return int(PictureSize().x); }
int Screen::Height() { return int(PictureSize().y); }
float Screen::Density() { return state.density; }
bool Screen::IsFullScreen() { return state.isFullScreen; }
ScreenOrientation Screen::Orientation() { return state.pictureOrientation; }
void Screen::SetAllowedRotations(const Rotations& to) { state.allowedRotations = to; }

void Screen::SetResolution(int width, int height) {
  if (width < 1 || height < 1)
    throw std::invalid_argument("invalid screen size: " + std::to_string(width) + " x " + std::to_string(height) + " pixels");
  const bool isFullScreen = state.request ? state.request->isFullScreen : state.isFullScreen;
  state.request = {{width, height}, isFullScreen};
}
void Screen::SetFullScreen(bool to) {
  const Vector2 pictureSize = state.request ? state.request->pictureSize : PictureSize();
  state.request = {pictureSize, to};
}

void Screen::SetOrientation(ScreenOrientation to) {
  state.followsDevice = to == ScreenOrientation::AutoRotation;
  if (!state.followsDevice && to != ScreenOrientation::Unknown) SetPictureOrientation(to);
}

void Screen::RotateDevice(ScreenOrientation to) {
  state.deviceOrientation = to;
  if (state.followsDevice && IsAllowed(to)) SetPictureOrientation(to);
}

void Screen::SetDeviceSize(int width, int height, float density) {
  state.deviceSize = {width, height};
  state.density = density;
  const bool isPortrait = height > width;
  if (IsPortraitOrientation(state.pictureOrientation) != isPortrait)
    RotateDevice(isPortrait ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft);
}

Vector2 Screen::DeviceSize() { return state.deviceSize; }
Vector2 Screen::InterfaceSize() { return state.interfaceSize.value_or(PictureSize()); }
float Screen::InterfaceScale() {
  const Vector2 ratios = InterfaceSize() / PictureSize();
  return std::max(ratios.x, ratios.y);  // the larger ratio, so that no edge stays unpainted
}

void Screen::Update() {
  if (const auto request = std::exchange(state.request, std::nullopt)) {
    // Otherwise the window gets another size, and then the game sets a new resolution.
    const bool keepsWindow = state.isFullScreen == request->isFullScreen;
    state.pictureSize = request->pictureSize;
    state.isFullScreen = request->isFullScreen;
    if (keepsWindow) state.interfaceSize = InterfaceSizeFor(PictureSize(), RotatedDeviceSize());
  }
  // The game may have allowed this orientation only after the device was turned.
  if (state.followsDevice && state.deviceOrientation != state.pictureOrientation && IsAllowed(state.deviceOrientation))
    SetPictureOrientation(state.deviceOrientation);
}

}  // namespace engine
