#pragma once
#include <algorithm>
#include <string>
#include "core/MonoSingleton.h"
#include "engine/core/Event.h"
#include "engine/window/Screen.h"

namespace Kovra {

// The size of a screen in pixels, never negative.
class ScreenDimensions {
 public:
  ScreenDimensions(int width = 0, int height = 0) : m_Width(std::max(width, 0)), m_Height(std::max(height, 0)) {}
  static ScreenDimensions Current() { return {engine::Screen::Width(), engine::Screen::Height()}; }

  int Width() const { return m_Width; }
  int Height() const { return m_Height; }
  float AspectRatio() const { return m_Height < 1 ? 0 : float(m_Width) / float(m_Height); }
  float InverseAspectRatio() const { return m_Width < 1 ? 0 : float(m_Height) / float(m_Width); }
  bool IsPortrait() const { return m_Width < m_Height; }  // a square is neither
  bool IsLandscape() const { return m_Height < m_Width; }
  bool operator==(const ScreenDimensions&) const = default;

  // ---- not called by the game yet
  void SetWidth(int to) { m_Width = std::max(to, 0); }
  void SetHeight(int to) { m_Height = std::max(to, 0); }
  std::string ToString() const;

 private:
  int m_Width = 0;
  int m_Height = 0;
};

// Tracks the size and orientation of the screen, and notifies widgets whose layout depends on them. While the device's
// auto-rotation is off, changes wait until it is on again. After a rotation:
//   1. ScreenOrientationChanged is sent, with the old layout still in place.
//   2. Templates apply their values for the new screen, and the layout is updated.
//   3. ScreenDimensionsChanged and ResponsiveOrientationTrigger::OnChanged are sent, for code that positions widgets by hand.
// Widgets ask the global IsPortrait() (see ResponsiveOrientationTrigger.h), cameras the functions of this class.
class DeviceScreen : public MonoSingleton<DeviceScreen> {
 public:
  static engine::Static<engine::Event<engine::ScreenOrientation, engine::ScreenOrientation>> ScreenOrientationChanged;  // new, old
  static engine::Static<engine::Event<ScreenDimensions, ScreenDimensions>> ScreenDimensionsChanged;                     // new, old

  // Shape of the screen according to the events, so it doesn't change while a rotation waits for the auto-rotation.
  static bool IsPortrait() { return _screenDimensions.IsPortrait(); }
  static bool IsLandscape() { return _screenDimensions.IsLandscape(); }

  // Sends the events if the screen has changed. Called in each frame.
  static void CheckAndDispatchScreenChanges();
  static bool DeviceAutoRotationIsOn() { return engine::Screen::DeviceRotates(); }

  void EachFrame() override { CheckAndDispatchScreenChanges(); }

  // ---- not called by the game yet
  // Return true if the last check found a change; they stay true while that change waits for the auto-rotation.
  static bool DidDimensionsChange() { return didDimensionsChange; }
  static bool DidOrientationChange() { return didOrientationChange; }
  static bool DimensionsOrOrientationChanged() { return didDimensionsChange || didOrientationChange; }
  // These two also check whether the screen has changed, and send the events for it.
  static engine::ScreenOrientation Orientation() {
    CheckAndDispatchScreenChanges();
    return _screenOrientation;
  }
  static ScreenDimensions Dimensions() {
    CheckAndDispatchScreenChanges();
    return _screenDimensions;
  }

 protected:
  void OnAwake() override;
  void OnDestroyed() override;

 private:
  // The screen according to the events sent so far
  static engine::Static<engine::ScreenOrientation> _screenOrientation;
  static engine::Static<ScreenDimensions> _screenDimensions;
  static engine::Static<bool> didDimensionsChange;
  static engine::Static<bool> didOrientationChange;
};

}  // namespace Kovra
