#pragma once

// How well the player usually drives: which share of the road's own pace (RoadPace). Rivals who race for a place suit that.
struct DriverForm {
  static bool IsKnown();  // he has raced for a place before
  static float Usual();   // in a better car than ever less at first, so that its owner has something of it
  // Of a whole race, whoever has won it. His first ones count most; later on one learns for some twenty races before all rivals know.
  // anew: as if he had driven no other
  static void Remember(float pace, bool anew = false);
};
