#include "engine/window/Screen.h"
#include <optional>
#include <stdexcept>
#include <string>
#include "engine/core/Static.h"

namespace engine {

// ---- state

namespace {
struct PictureMode {
  Vector2 size;
  bool isFullScreen;
};
struct ScreenState {
  // the device
  Vector2 deviceSize{1280, 720};  // pixels of the window
  float density = 96;
  ScreenOrientation deviceOrientation = ScreenOrientation::LandscapeLeft;

  // the orientation of the picture
  ScreenOrientation pictureOrientation = deviceOrientation;
  bool followsDevice = true;  // with AutoRotation
  Screen::Rotations allowedRotations;

  // Size of the picture, as the game has set it. Empty: the device's size.
  std::optional<Vector2> pictureSize;
  // Size of the interface. It only changes together with the picture's size, so that the interface isn't repainted for each size
  // while the player resizes the window. Empty: the picture's size.
  std::optional<Vector2> interfaceSize;
  bool isFullScreen = false;
  std::optional<PictureMode> nextMode;  // takes effect in the next frame; empty: no change
};
}  // namespace
static Static<ScreenState> state;

// ---- sizes

static Vector2 Turned(Vector2 size) { return {size.y, size.x}; }
static bool IsPortraitSize(Vector2 size) { return size.y > size.x; }
static bool IsPortraitOrientation(ScreenOrientation o) {
  return o == ScreenOrientation::Portrait || o == ScreenOrientation::PortraitUpsideDown;
}

// Returns the device's size in the orientation of the picture. The two differ in orientation while the player has resized the
// window to an orientation that isn't allowed.
static Vector2 RotatedDeviceSize() {
  const bool isTurned = IsPortraitOrientation(state.pictureOrientation) != IsPortraitSize(state.deviceSize);
  return isTurned ? Turned(state.deviceSize) : state.deviceSize;
}
static Vector2 PictureSize() { return state.pictureSize.value_or(RotatedDeviceSize()); }

// Returns the size of the interface: the window's if the picture has the same shape apart from rounding, otherwise the largest size
// of the picture's shape that fits. It is never smaller than the picture.
static Vector2 InterfaceSizeFor(Vector2 picture, Vector2 window) {
  const auto [minRatio, maxRatio] = std::minmax({window.x / picture.x, window.y / picture.y});
  if (minRatio <= 1) return picture;  // the picture has more pixels than the window
  constexpr float roundingTolerance = .99f;
  const bool isSameShape = minRatio > maxRatio * roundingTolerance;
  return isSameShape ? window : glm::round(picture * minRatio);
}

int Screen::Width() { return int(PictureSize().x); }
int Screen::Height() { return int(PictureSize().y); }
Vector2 Screen::InterfaceSize() { return state.interfaceSize.value_or(PictureSize()); }
float Screen::InterfaceScale() {
  const Vector2 ratios = InterfaceSize() / PictureSize();
  return std::max(ratios.x, ratios.y);  // the larger ratio, so that no edge stays unpainted
}

// ---- resolution and full screen

bool Screen::IsFullScreen() { return state.isFullScreen; }

// Returns the mode of the next frame, for changing it.
static PictureMode& NextMode() {
  if (!state.nextMode) state.nextMode = {.size = PictureSize(), .isFullScreen = state.isFullScreen};
  return *state.nextMode;
}

void Screen::SetResolution(int width, int height) {
  if (width < 1 || height < 1)
    throw std::invalid_argument("invalid screen size: " + std::to_string(width) + " x " + std::to_string(height) + " pixels");
  NextMode().size = {width, height};
}
void Screen::SetFullScreen(bool to) { NextMode().isFullScreen = to; }

static void ApplyMode(const PictureMode& mode) {
  const bool resizesWindow = mode.isFullScreen != state.isFullScreen;
  state.pictureSize = mode.size;
  state.isFullScreen = mode.isFullScreen;
  // A window that is resized doesn't have its new size yet. Once it has, the game sets a new resolution.
  if (!resizesWindow) state.interfaceSize = InterfaceSizeFor(mode.size, RotatedDeviceSize());
}

// ---- orientation

static bool IsAllowed(ScreenOrientation o) {
  const Screen::Rotations& allowed = state.allowedRotations;
  switch (o) {
    case ScreenOrientation::Portrait: return allowed.portrait;
    case ScreenOrientation::PortraitUpsideDown: return allowed.portraitUpsideDown;
    case ScreenOrientation::LandscapeLeft: return allowed.landscapeLeft;
    case ScreenOrientation::LandscapeRight: return allowed.landscapeRight;
    default: return false;
  }
}

static void SetPictureOrientation(ScreenOrientation o) {
  const bool isPortrait = IsPortraitOrientation(o);
  if (isPortrait != IsPortraitOrientation(state.pictureOrientation)) {
    if (state.pictureSize) state.pictureSize = Turned(*state.pictureSize);
    if (state.interfaceSize) state.interfaceSize = Turned(*state.interfaceSize);
    if (state.nextMode) state.nextMode->size = Turned(state.nextMode->size);
  }
  if (isPortrait != IsPortraitSize(state.deviceSize)) state.deviceSize = Turned(state.deviceSize);  // the window turns, too
  state.pictureOrientation = o;
}

// Turns the picture like the device, if the game allows that.
static void FollowDevice() {
  if (state.followsDevice && IsAllowed(state.deviceOrientation)) SetPictureOrientation(state.deviceOrientation);
}

ScreenOrientation Screen::Orientation() { return state.pictureOrientation; }
void Screen::SetAllowedRotations(const Rotations& to) { state.allowedRotations = to; }
void Screen::SetOrientation(ScreenOrientation to) {
  state.followsDevice = to == ScreenOrientation::AutoRotation;
  if (!state.followsDevice && to != ScreenOrientation::Unknown) SetPictureOrientation(to);
}

// ---- the device

Vector2 Screen::DeviceSize() { return state.deviceSize; }
float Screen::Density() { return state.density; }

void Screen::RotateDevice(ScreenOrientation to) {
  state.deviceOrientation = to;
  FollowDevice();
}

void Screen::SetDeviceSize(int width, int height, float density) {
  state.deviceSize = {width, height};
  state.density = density;
  const bool isPortrait = height > width;
  if (IsPortraitOrientation(state.pictureOrientation) != isPortrait)
    RotateDevice(isPortrait ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft);
}

void Screen::Update() {
  if (const auto mode = std::exchange(state.nextMode, std::nullopt)) ApplyMode(*mode);
  // The game may have allowed an orientation only after the device was turned.
  if (state.deviceOrientation != state.pictureOrientation) FollowDevice();
}

}  // namespace engine
