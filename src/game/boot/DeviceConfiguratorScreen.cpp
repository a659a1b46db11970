// Resolution and orientation.
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/render/Display.h"
#include "engine/window/Window.h"
#include "game/boot/DQuality.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"

using namespace engine;

// ---- resolution

void DeviceConfigurator::ChooseTargetSize() {
  const float scale = UserSettingsData::Quality()->resolutionScale;
  targetWidth = int(scale * float(fullWidth));
  targetHeight = int(scale * float(fullHeight));
}

// Lets new players start in landscape, until they know that the game also works in portrait.
static void KeepNewPlayersInLandscape() {
  const bool isHandheld = Display::CurrentKind() != Display::Kind::Window;  // a window has the shape that the player gives it
  if (!isHandheld || UserTutorialData::HasAknowledgedLandscape()) return;
  using enum ScreenOrientation;
  Screen::SetAllowedRotations({.portrait = false, .portraitUpsideDown = false, .landscapeLeft = true, .landscapeRight = true});
  const ScreenOrientation orientation = Screen::Orientation();
  if (orientation == Portrait || orientation == PortraitUpsideDown)
    Screen::SetOrientation(Random::Value() < .471f ? LandscapeLeft : LandscapeRight);  // the player can turn it to either side
}

Routine DeviceConfigurator::SetResolution() {
  co_await NextFrame();  // waits until AtCreation has applied the quality level

  const auto hasSize = [](int width, int height) { return Screen::Width() == width && Screen::Height() == height; };
  // The screen may take some frames to change its resolution. The loop also ends if the screen has chosen another resolution.
  while (hasSize(fullWidth, fullHeight) && !hasSize(targetWidth, targetHeight)) {
    Screen::SetResolution(targetWidth, targetHeight);
    co_await NextFrame();
  }
  SetDPIBasedOnOrientation();
  LogInfo("Screen Dimensions Post Scaling [" + std::to_string(Screen::Width()) + " : " + std::to_string(Screen::Height()) + "]");
  determinedResolution = true;
  KeepNewPlayersInLandscape();
}

// Returns the size in pixels that a picture of full resolution has in this window. If the player has locked the orientation, the
// picture can be upright in a wide window, or the reverse.
static Vector2 PictureSizeIn(const Vector2& window) {
  const bool isWindowPortrait = window.y > window.x;
  return isWindowPortrait == Screen::IsPortrait() ? window : Vector2(window.y, window.x);
}

// Adapts the resolution to the window once the player has stopped resizing it, so that the picture isn't stretched.
void DeviceConfigurator::AdaptToWindowSize() {
  constexpr float settlingTime = .2f;  // s
  const Vector2 windowSize = Screen::DeviceSize();
  windowUnchangedTime = windowSize == previousWindowSize ? windowUnchangedTime + Clock::realDelta : 0;
  previousWindowSize = windowSize;
  if (!determinedResolution || windowUnchangedTime < settlingTime) return;

  const Vector2 size = PictureSizeIn(windowSize);
  if (size == Vector2(fullWidth, fullHeight)) return;
  fullWidth = int(size.x);
  fullHeight = int(size.y);
  fullSizeOrientation = Screen::Orientation();
  ApplyResolution();
}

// Updates the resolution after the window, the quality or the pixel limit has changed; SetResolution sets it at the start.
//   A graphics card draws at the scale of the quality setting, or fewer pixels if it is too slow.
//   Software rendering keeps the number of pixels of the first window, since its speed depends on them: a larger window gets a lower
//   scale, and a smaller window a higher scale.
void DeviceConfigurator::ApplyResolution() {
  const float chosenScale = UserSettingsData::Quality()->resolutionScale;
  const bool isSoftware = UsesSoftwareRendering();
  const float maxScale = isSoftware ? 1 : chosenScale;
  const float maxPixels = isSoftware ? chosenScale * chosenScale * initialPixels : pixelLimit.MaxPixels();

  const Vector2 size(fullWidth, fullHeight);
  const float scale = std::min(maxScale, std::sqrt(maxPixels / (size.x * size.y)));
  Screen::SetResolution(int(scale * size.x), int(scale * size.y));
  dpi = Screen::Density() * scale;
}

void DeviceConfigurator::LimitGpuLoad() {
  const Display::Counts& last = Display::LastCounts();
  const bool isMeasured = last.gpuMilliseconds > 0;
  if (!determinedResolution || !isMeasured) return;

  const int neededFrameRate = std::clamp(targetFrameRate, 30, 60);  // a card that only misses 120 isn't too slow
  const float frameTime = 1000 * float(Window::FrameTime(neededFrameRate, Window::RefreshRate()));

  // The measured time of the graphics card includes pauses in which it waits for the processor. So the card only counts as too slow
  // if its time is clearly longer than that of the processor. Otherwise, fewer pixels wouldn't help.
  constexpr float minTimeRatio = 1.5f;
  const bool isCpuBound = last.gpuMilliseconds < last.drawMilliseconds * minTimeRatio;
  const float gpuTime = isCpuBound ? 0 : last.gpuMilliseconds;

  const bool isLimitLower = pixelLimit.AddFrame(gpuTime, frameTime, float(Screen::Width()) * float(Screen::Height()));
  if (isLimitLower) ApplyResolution();
}

// Returns whether the orientation is portrait. If it is unknown, the picture's shape decides.
static bool IsPortrait(ScreenOrientation orientation) {
  using enum ScreenOrientation;
  if (orientation == Portrait || orientation == PortraitUpsideDown) return true;
  if (orientation == LandscapeLeft || orientation == LandscapeRight) return false;
  return Screen::IsPortrait();
}

// Sets the pixel density of the scaled picture, measured on its shorter side. Both axes have nearly the same scale.
void DeviceConfigurator::SetDPIBasedOnOrientation() {
  const float widthRatio = float(Screen::Width()) / float(std::max(fullWidth, 1));
  const float heightRatio = float(Screen::Height()) / float(std::max(fullHeight, 1));
  dpi = Screen::Density() * (IsPortrait(fullSizeOrientation) ? widthRatio : heightRatio);
}

// ---- orientation

// Allows all rotations, or none.
static void AllowRotation(bool allowed) {
  Screen::SetAllowedRotations(
      {.portrait = allowed, .portraitUpsideDown = allowed, .landscapeLeft = allowed, .landscapeRight = allowed});
}

void DeviceConfigurator::ToggleScreenAutoRotation() {
  if (!UserTutorialData::HasAknowledgedLandscape()) return;
  AllowRotation(Screen::DeviceRotates());
  Screen::SetOrientation(UserSettingsData::SavedScreenOrientation());
}

// ---- not called by the game yet

void DeviceConfigurator::ToggleScreenOrientationLock(bool lockRotation) {
  if (!Screen::DeviceRotates()) return;
  AllowRotation(!lockRotation);
  Screen::SetOrientation(UserSettingsData::SavedScreenOrientation());
}
