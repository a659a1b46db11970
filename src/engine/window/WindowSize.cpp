#include "engine/window/WindowSize.h"
#include <SDL2/SDL.h>
#include <optional>
#include "engine/core/Geometry.h"
#include "engine/window/Screen.h"

namespace engine {

// ---- the place on the desktop

// Wayland reports neither the size of the desktop's panels and of the window's frame, nor the window's position.
static bool IsOnWayland() { return SDL_GetCurrentVideoDriver() == std::string_view("wayland"); }
static constexpr int waylandFrameHeight = 84;  // height of panels and frame in common desktops

// Returns true if the window has a frame, with which the player can move it. Windows on Wayland are assumed to have one.
static bool HasFrame(SDL_Window* window) {
  int ignored = 0;
  return IsOnWayland() || SDL_GetWindowBordersSize(window, &ignored, &ignored, &ignored, &ignored) == 0;
}

// Returns the area that the window's content can cover, without panels and the window's frame. y points down. Empty if unknown.
static std::optional<Box> UsableArea(SDL_Window* window) {
  SDL_Rect usable;
  const int display = std::max(SDL_GetWindowDisplayIndex(window), 0);
  if (SDL_GetDisplayUsableBounds(display, &usable) != 0) return std::nullopt;
  int top = 0, left = 0, bottom = 0, right = 0;  // the window's frame
  SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
  if (IsOnWayland()) top = waylandFrameHeight;
  return Box{{usable.x + left, usable.y + top}, {usable.x + usable.w - right, usable.y + usable.h - bottom}};
}

// Moves the window so that all of it will be on the screen, with its centre in place if possible. Returns the size that the caller
// has to give it: the preferred one, or a smaller one that fits.
Vector2 WindowSize::MoveOntoScreen() const {
  const std::optional<Box> area = UsableArea(window);
  if (!area) return preferred;
  const Vector2 maxSize = area->Size();
  const float scale = std::min({1.f, maxSize.x / preferred.x, maxSize.y / preferred.y});
  const Vector2 newSize = glm::floor(preferred * scale);

  int x = 0, y = 0, width = 0, height = 0;
  SDL_GetWindowPosition(window, &x, &y);
  SDL_GetWindowSize(window, &width, &height);
  const Vector2 center(x + width / 2, y + height / 2);
  const Vector2 topLeft = glm::clamp(center - glm::floor(newSize / 2.f), area->min, area->max - newSize);

  SDL_RestoreWindow(window);  // a maximised window would keep its size
  SDL_SetWindowPosition(window, int(topLeft.x), int(topLeft.y));
  return newSize;
}

// ---- changes of the size

void WindowSize::ReportToScreen() const {
  const Vector2 pixels = InPixels();
  Screen::SetDeviceSize(int(pixels.x), int(pixels.y), Screen::Density());
}

void WindowSize::Resize(Vector2 newSize) {
  current = newSize;
  if (!Screen::IsFullScreen()) windowed = newSize;
  ReportToScreen();
  SDL_SetWindowSize(window, int(newSize.x), int(newSize.y));
}

void WindowSize::Begin(SDL_Window* openedWindow, bool visible) {
  window = openedWindow;
  isVisible = visible;
  current = Screen::DeviceSize();
  preferred = current;
  windowed = current;
  pixelsPerUnit = 1;
  if (isVisible && HasFrame(window)) Resize(MoveOntoScreen());
}

void WindowSize::HandleResize(Vector2 newSize) {
  if (newSize == current) return;
  current = newSize;
  const bool isChosenByPlayer = !Screen::IsFullScreen() && newSize != windowed;  // false if the window returns from full screen
  if (isChosenByPlayer) {
    preferred = newSize;
    windowed = newSize;
  }
  ReportToScreen();
}

// Resizes the window after the game's screen was turned or got another size.
void WindowSize::FollowScreenSize(Vector2 screenSize) {
  const auto isLandscape = [](Vector2 size) { return size.x > size.y; };
  const bool isTurned = screenSize == Vector2(current.y, current.x);
  if (!isTurned) preferred = screenSize;
  else if (isLandscape(screenSize) != isLandscape(preferred)) std::swap(preferred.x, preferred.y);
  const bool canMove = isTurned && isVisible && !Screen::IsFullScreen();
  Resize(canMove ? MoveOntoScreen() : screenSize);
}

// The pixel density changes when the player moves the window to another screen.
void WindowSize::UpdatePixelsPerUnit() {
  int pixels = 0, units = 0;
  SDL_GL_GetDrawableSize(window, &pixels, nullptr);
  SDL_GetWindowSize(window, &units, nullptr);
  const float newPixelsPerUnit = float(pixels) / float(std::max(units, 1));
  if (newPixelsPerUnit <= 0 || newPixelsPerUnit == pixelsPerUnit) return;
  pixelsPerUnit = newPixelsPerUnit;
  ReportToScreen();
}

void WindowSize::FollowScreen() {
  if (Screen::DeviceSize() != InPixels()) FollowScreenSize(glm::round(Screen::DeviceSize() / pixelsPerUnit));
  UpdatePixelsPerUnit();
  const bool isFullScreen = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
  if (isVisible && isFullScreen != Screen::IsFullScreen())
    SDL_SetWindowFullscreen(window, Screen::IsFullScreen() ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

}  // namespace engine
