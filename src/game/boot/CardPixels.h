#pragma once
#include <array>

// How many pixels of the world a graphics card gets. Neither its name nor a test at rest tells how fast it is in a race: one that
// is too slow for all gets fewer. It may only have been hot, or busy with something else, so it has all of them again after the
// race; after four times as many races whenever that was in vain. How busy it is with fewer tells nothing: it may run slower to
// save power.
class CardPixels {
 public:
  float Most() const { return most; }
  // Each frame: milliseconds that the card took and that it has, and the pixels that it drew. True: it gets fewer from now on.
  bool TakeFrame(float card, float time, float drawn);
  bool EndRace();  // true: it gets all of them again

 private:
  static constexpr float all = 1e9f;
  float most = all;
  std::array<float, 90> shares{};  // of the time that it had for each of some frames: menus may give it twice as long as races
  size_t frames = 0;               // of them that have come
  int races = 0, wait = 1;         // for which it still has fewer, and will have the next time
};
