#pragma once
#include <array>

// Limits the number of pixels that a slow graphics card draws. Neither a card's name nor a test at rest tells how fast it is in a
// race, so its frame times decide. The card may only have been hot, or busy with something else, so the limit ends after the race;
// each time that turns out to be wrong, the next limit lasts for four times as many races. A low load under the limit doesn't end
// it, since the card may have slowed down to save power.
class CardPixelLimit {
 public:
  float MaxPixels() const { return maxPixels; }
  // Called each frame with the milliseconds that the card took, the milliseconds that it had, and the pixels drawn. Returns true if
  // the limit has become lower.
  bool AddFrame(float gpuTime, float frameTime, float pixels);
  bool EndRace();  // returns true if the limit has ended

 private:
  static constexpr float unlimited = 1e9f;
  float maxPixels = unlimited;
  std::array<float, 90> loads{};  // time taken / time available, for the last frames; menus may allow twice the time of races
  size_t frames = 0;              // number of loads measured
  int racesLeft = 0;              // number of races until the limit ends
  int nextLimitRaces = 1;         // number of races for which the next limit will stay
};
