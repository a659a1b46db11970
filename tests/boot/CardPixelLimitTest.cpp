#include <gtest/gtest.h>
#include "game/boot/CardPixelLimit.h"

static constexpr float pixelsOf4K = 3840 * 2160;
static constexpr float frameTime = 16;  // ms that the card has for a frame

// Simulates a graphics card that needs `milliseconds` to draw the whole window. Every fifth frame takes less time, as if there were
// little to see. Returns the number of pixels per frame that the limit allows in the end.
static float Draw(CardPixelLimit& limit, float milliseconds, float windowPixels = pixelsOf4K) {
  for (int frame = 0; frame < 1200; ++frame) {
    const float drawnPixels = std::min(windowPixels, limit.MaxPixels());
    const float load = frame % 5 ? 1.f : .6f;
    limit.AddFrame(load * milliseconds * drawnPixels / windowPixels, frameTime, drawnPixels);
  }
  return std::min(windowPixels, limit.MaxPixels());
}

TEST(CardPixels, AreLimitedToWhatASlowCardDrawsInTime) {
  // The same values as targetLoad and minPixels in CardPixelLimit.cpp
  constexpr float usedTime = .8f * frameTime;  // ms; leaves a reserve
  constexpr float minPixels = 500'000;
  const struct {
    const char* description;
    float milliseconds;  // time that the card needs for the whole window
    float windowPixels;
    float drawnPixels;  // expected number
  } cases[] = {
      {"fast card", 15, pixelsOf4K, pixelsOf4K},
      {"slow card", 40, pixelsOf4K, pixelsOf4K * usedTime / 40},
      {"much too slow card", 4000, pixelsOf4K, minPixels},
      {"small window", 40, 640 * 360, 640 * 360},
  };
  for (auto& [description, milliseconds, windowPixels, drawnPixels] : cases) {
    CardPixelLimit limit;
    EXPECT_NEAR(Draw(limit, milliseconds, windowPixels), drawnPixels, 10) << description;
  }
}

TEST(CardPixels, AreUnlimitedAgainAfterARaceWithABusyCard) {
  CardPixelLimit limit;
  EXPECT_LT(Draw(limit, 60), pixelsOf4K);
  EXPECT_LT(Draw(limit, 8), pixelsOf4K) << "the limit stays until the race ends";
  EXPECT_TRUE(limit.EndRace());
  EXPECT_EQ(Draw(limit, 8), pixelsOf4K);
}

// In menus, a graphics card may slow down to save power.
TEST(CardPixels, AreUnlimitedAfterMenusAtHalfTheFrameRate) {
  constexpr int menuFrames = 80, raceFrames = 220;
  constexpr float timeInMenus = 25, timeInRaces = 12;  // ms that the card needs; both are less than it has
  CardPixelLimit limit;
  for (int i = 0; i < menuFrames; ++i) EXPECT_FALSE(limit.AddFrame(timeInMenus, 2 * frameTime, pixelsOf4K)) << i;
  for (int i = 0; i < raceFrames; ++i) EXPECT_FALSE(limit.AddFrame(timeInRaces, frameTime, pixelsOf4K)) << i;
}

TEST(CardPixels, StayLimitedForMoreRacesEachTime) {
  CardPixelLimit limit;
  std::vector<int> unlimitedAfter;  // numbers of races
  for (int race = 1; race <= 30; ++race) {
    Draw(limit, 40);
    if (limit.EndRace()) unlimitedAfter.push_back(race);
  }
  EXPECT_EQ(unlimitedAfter, (std::vector{1, 5, 21})) << "limits last for 1, 4 and 16 races";
}
