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
  // ---- the picture
  static int Width();  // pixels, in the current orientation
  static int Height();
  static bool IsPortrait() { return Height() > Width(); }
  static void SetResolution(int width, int height);  // size of the picture, from the next frame on; the window keeps its size

  // ---- the interface
  static Vector2 InterfaceSize();  // pixels
  static float InterfaceScale();   // interface pixels per pixel of the picture, at least 1

  // ---- full screen
  static void SetFullScreen(bool to);  // takes effect in the next frame
  static bool IsFullScreen();

  // ---- orientation of the picture and the window. With AutoRotation, which is the default, they turn with the device, to the
  // orientations that SetAllowedRotations permits. Any other value keeps them as they are when the device is turned.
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

  // ---- the device itself. The window reports its changes here, and tests simulate them.
  static Vector2 DeviceSize();  // pixels
  static float Density();       // dots per inch; 0 if unknown
  static void SetDeviceSize(int width, int height, float density = 96);
  static void RotateDevice(ScreenOrientation to);  // F10 does this in a window

  static void Update();  // called by Input in each frame, before the sizes are used
};

}  // namespace engine
