#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"

namespace engine {

ENUM(ScreenOrientation, Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation);

// The screen as the game sees it: a phone's, that is held one way or the other. It has a size whether or not there is a
// window; a window shows the picture scaled to its own pixels.
struct Screen {
  static int Width();  // pixels of the picture, as it is held
  static int Height();
  static float Density();  // dots per inch of the whole screen; 0: not known
  static bool IsPortrait() { return Height() > Width(); }

  // The size of the picture from the next frame on. The window keeps its own.
  static void SetResolution(int width, int height, bool fullScreen);
  static bool IsFullScreen();

  // Which way the picture stands, and the window with it. A direction that is set stays; AutoRotation follows the player again,
  // within what is allowed.
  static ScreenOrientation Orientation();
  static void SetOrientation(ScreenOrientation to);
  struct Rotations {
    bool portrait = true, portraitUpsideDown = true, landscapeLeft = true, landscapeRight = true;
  };
  static Rotations& Allowed();
  static bool& DeviceRotates();            // the device's own setting; whoever asks for rotation asks it first
  static void Turn(ScreenOrientation to);  // the player turns the device (F10 in a window); it follows if it may

  // The device itself: a window, or a test's own
  static void SetSize(int width, int height, float density = 96);
  static Vector2 DeviceSize();   // pixels of the window
  static Vector2 PaintedSize();  // pixels of the interface: the window's, also where the world is drawn with fewer
  static float Fineness();       // how many of them stand for one of the picture's, at least 1
  static void Update();          // once a frame, before anyone asks
};

}  // namespace engine
