#pragma once
#include <array>

// Limits the number of pixels that are drawn if the graphics card takes too long in a race. Frame times decide, since neither a
// card's name nor a test at rest tells how fast it is in a race.
//   A limit ends with the race, since the card may only have been hot, or busy with something else. If the next race needs a limit
//   again, that one lasts for four times as many races.
//   A low load doesn't end a limit, since the card may have slowed down to save power.
class CardPixelLimit {
 public:
  float MaxPixels() const { return maxPixels; }
  // Called each frame with the milliseconds that the card took, the milliseconds between two frames, and the number of pixels
  // drawn. Returns true if the limit has become lower.
  bool AddFrame(float gpuTime, float frameTime, float pixels);
  bool EndRace();  // returns true if the limit has ended

 private:
  float TakeTypicalLoad();

  static constexpr float unlimited = 1e9f;
  float maxPixels = unlimited;
  int racesLeft = 0;       // number of races until the current limit ends
  int nextLimitRaces = 1;  // number of races that the next limit will last

  // ---- frames since the limit was last checked
  std::array<float, 90> loads{};  // drawing time of the graphics card / time available for the frame
  size_t loadCount = 0;
};
