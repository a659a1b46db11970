#include "engine/window/Screen.h"
#include "engine/core/Static.h"

namespace engine {

namespace {
struct Device {
  int width = 1280, height = 720;  // of the window
  float density = 96;
  ScreenOrientation held = ScreenOrientation::LandscapeLeft, shown = held;  // of the device; of the picture
  bool autoRotates = true, fullScreen = false, rotates = true;
  Screen::Rotations allowed;
  int pictureWidth = 0, pictureHeight = 0;  // set by the game, in the orientation shown; 0: the device's size
  // Size of the interface when the picture's size was set. It isn't repainted for each size while the player resizes the window.
  Vector2 painted{0};
  struct {
    int width, height;
    bool fullScreen;
  } asked{0, 0, false};  // resolution for the next frame; 0: unchanged
};
Static<Device> device;

bool IsUpright(ScreenOrientation o) { return o == ScreenOrientation::Portrait || o == ScreenOrientation::PortraitUpsideDown; }

bool IsAllowed(ScreenOrientation o) {
  const Screen::Rotations& a = device.allowed;
  switch (o) {
    case ScreenOrientation::Portrait: return a.portrait;
    case ScreenOrientation::PortraitUpsideDown: return a.portraitUpsideDown;
    case ScreenOrientation::LandscapeLeft: return a.landscapeLeft;
    case ScreenOrientation::LandscapeRight: return a.landscapeRight;
    default: return false;
  }
}

void Show(ScreenOrientation o) {
  if (IsUpright(o) != IsUpright(device.shown)) {
    std::swap(device.pictureWidth, device.pictureHeight);
    std::swap(device.asked.width, device.asked.height);
    std::swap(device.painted.x, device.painted.y);
  }
  if (IsUpright(o) != (device.height > device.width)) std::swap(device.width, device.height);
  device.shown = o;
}

Vector2 DeviceSizeAsShown() {
  const bool turned = IsUpright(device.shown) != (device.height > device.width);
  return turned ? Vector2(device.height, device.width) : Vector2(device.width, device.height);
}
Vector2 Size() { return device.pictureWidth ? Vector2(device.pictureWidth, device.pictureHeight) : DeviceSizeAsShown(); }

// Returns the size of the interface: the window's if the picture has the same shape apart from rounding, otherwise the largest size
// of the picture's shape that fits. It is never smaller than the picture.
Vector2 PaintedFor(Vector2 picture, Vector2 window) {
  const auto [minRatio, maxRatio] = std::minmax({window.x / picture.x, window.y / picture.y});
  if (minRatio <= 1) return picture;
  return minRatio > maxRatio * .99f ? window : glm::round(picture * minRatio);
}
}  // namespace

int Screen::Width() { return int(Size().x); }
int Screen::Height() { return int(Size().y); }
float Screen::Density() { return device.density; }
bool Screen::IsFullScreen() { return device.fullScreen; }
ScreenOrientation Screen::Orientation() { return device.shown; }
Screen::Rotations& Screen::Allowed() { return device.allowed; }
bool& Screen::DeviceRotates() { return device.rotates; }

void Screen::SetResolution(int width, int height, bool fullScreen) {
  if (width < 1 || height < 1)
    throw std::invalid_argument("a screen of " + std::to_string(width) + " x " + std::to_string(height) + " pixels");
  device.asked = {width, height, fullScreen};
}

void Screen::SetOrientation(ScreenOrientation to) {
  device.autoRotates = to == ScreenOrientation::AutoRotation;
  if (!device.autoRotates && to != ScreenOrientation::Unknown) Show(to);
}

void Screen::Turn(ScreenOrientation to) {
  device.held = to;
  if (device.autoRotates && IsAllowed(to)) Show(to);
}

void Screen::SetSize(int width, int height, float density) {
  device.width = width;
  device.height = height;
  device.density = density;
  if (IsUpright(device.shown) != (height > width))
    Turn(height > width ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft);
}

Vector2 Screen::DeviceSize() { return {device.width, device.height}; }
Vector2 Screen::PaintedSize() { return device.painted.x > 0 ? device.painted : Size(); }
float Screen::Fineness() {
  const Vector2 shares = PaintedSize() / Size();
  return std::max(shares.x, shares.y);  // otherwise an edge would stay unpainted
}

void Screen::Update() {
  if (device.asked.width) {
    const bool keepsWindow = device.fullScreen == device.asked.fullScreen;  // otherwise the window is about to get another size
    device.pictureWidth = device.asked.width;
    device.pictureHeight = device.asked.height;
    device.fullScreen = device.asked.fullScreen;
    device.asked.width = device.asked.height = 0;
    if (keepsWindow) device.painted = PaintedFor(Size(), DeviceSizeAsShown());
  }
  // The game may have allowed this orientation only after the device was turned.
  if (device.autoRotates && device.held != device.shown && IsAllowed(device.held)) Show(device.held);
}

}  // namespace engine
