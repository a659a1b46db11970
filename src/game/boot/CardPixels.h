#pragma once

// How many pixels of the world a graphics card gets. Neither its name nor a test at rest tells how fast it is in a race: one that is
// too slow for all of them gets fewer. Where that leaves it half idle for a race, it had only been busy with something else, and has
// all of them again.
class CardPixels {
 public:
  float Most() const { return most; }
  // Each frame: milliseconds that the card took and that it has, and the pixels that it drew. True: it gets fewer from now on.
  bool TakeFrame(float card, float time, float drawn);
  void BeginRace() { withFewer = {}; }
  bool EndRace();  // true: it gets all of them again

 private:
  static constexpr float all = 1e9f;
  float most = all;
  int slowFrames = 0;  // in a row, for which it needed longer than it had
  float quickest = 0;  // of them, milliseconds
  int failures = 0;    // with all pixels, one after the other
  struct {
    int frames = 0, busyFrames = 0;  // the latter took more than half of their time
  } withFewer;
};
