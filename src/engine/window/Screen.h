#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"

namespace engine {

ENUM(ScreenOrientation, Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation);

// The screen of the device that the game runs on, such as a phone that can be turned. It has a size even without a window; a window
// shows the picture scaled to its own pixels.
struct Screen {
  static int Width();  // pixels of the picture, in its current orientation
  static int Height();
  static float Density();  // dots per inch of the whole screen; 0 if unknown
  static bool IsPortrait() { return Height() > Width(); }

  // SetResolution and SetFullScreen take effect in the next frame.
  static void SetResolution(int width, int height);  // size of the picture; the window keeps its size
  static void SetFullScreen(bool to);
  static bool IsFullScreen();

  // The orientation of the picture and the window. One that the game sets is fixed; with AutoRotation, the picture follows the
  // device again, if that orientation is allowed.
  static ScreenOrientation Orientation();
  static void SetOrientation(ScreenOrientation to);
  struct Rotations {
    bool portrait = true;
    bool portraitUpsideDown = true;
    bool landscapeLeft = true;
    bool landscapeRight = true;
  };
  static Rotations& AllowedRotations();
  // The device's own setting: false keeps the picture as it is when the device is turned. Screen ignores it; callers respect it.
  static bool& DeviceRotates();
  static void RotateDevice(ScreenOrientation to);  // the player turns the device (F10 in a window); the picture follows if allowed

  // The device itself: the window, or a simulated device in tests
  static void SetDeviceSize(int width, int height, float density = 96);
  static Vector2 DeviceSize();     // pixels of the window
  static Vector2 InterfaceSize();  // pixels of the interface: the window's, even if the scene is drawn with fewer
  static float InterfaceScale();   // interface pixels per pixel of the picture, at least 1
  static void Update();            // once per frame, before the sizes are used
};

}  // namespace engine
