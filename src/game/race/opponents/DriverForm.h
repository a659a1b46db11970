#pragma once

// How well the player usually drives: which share of the road's own pace (RoadPace). Rivals who race for a place suit that.
struct DriverForm {
  static bool IsKnown();  // he has raced for a place before
  static float Usual();   // in a better car than ever less at first, so that its owner has something of it
  static void Remember(float pace, float counts = .5f);  // of a whole race, whoever has won it; the share by which it does
};
