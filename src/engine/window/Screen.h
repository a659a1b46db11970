#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"

namespace engine {

ENUM(ScreenOrientation, Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation);

// The screen of the device that the game runs on, such as a phone that can be turned. It exists even without a window. Its sizes:
//   the device: the window, or a simulated screen in tests
//   the picture: what cameras draw; it may have fewer pixels than the device, and is then enlarged
//   the interface, over that picture: has all pixels of the device
struct Screen {
  static int Width();  // pixels of the picture, in its current orientation
  static int Height();
  static float Density();  // dots per inch of the whole screen; 0 if unknown
  static bool IsPortrait() { return Height() > Width(); }

  // SetResolution and SetFullScreen take effect in the next frame.
  static void SetResolution(int width, int height);  // size of the picture; the window keeps its size
  static void SetFullScreen(bool to);
  static bool IsFullScreen();

  // The orientation of the picture and the window. It is fixed once the game sets one. With AutoRotation, picture and window turn
  // with the device, to the orientations that SetAllowedRotations permits.
  static ScreenOrientation Orientation();
  static void SetOrientation(ScreenOrientation to);
  struct Rotations {
    bool portrait = true;
    bool portraitUpsideDown = true;
    bool landscapeLeft = true;
    bool landscapeRight = true;
  };
  static void SetAllowedRotations(const Rotations& to);
  // Always true on computers. Phones have a setting that keeps the picture as it is when the phone is turned.
  static bool DeviceRotates() { return true; }
  // Simulates that the player turns the device; F10 does this in a window.
  static void RotateDevice(ScreenOrientation to);

  // ---- the device itself: the window, or a simulated device in tests
  static void SetDeviceSize(int width, int height, float density = 96);
  static Vector2 DeviceSize();     // pixels
  static Vector2 InterfaceSize();  // pixels
  static float InterfaceScale();   // interface pixels per pixel of the picture, at least 1
  static void Update();            // once per frame, before the sizes are used
};

}  // namespace engine
