/*
 * Fills a Packing with rectangles and checks that they stay inside, don't overlap and waste little
 * room, and that it refuses what doesn't fit.
 */
#include <gtest/gtest.h>
#include <random>
#include "engine/interface/Packing.h"

using engine::Packing;

namespace {

struct Rectangle {
  int x, y, w, h;
};
// The comparisons are strict, so rectangles that merely share an edge don't overlap.
bool Overlap(const Rectangle& a, const Rectangle& b) {
  return a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h;
}

TEST(Packing, PutsLettersAndLargePicturesCloseTogether) {
  constexpr int width = 1000, height = 400;
  Packing packing(width, height);
  std::vector<Rectangle> all;
  // The fixed seed gives the same sizes in each run, so a failure can be repeated.
  std::mt19937 dice(1);
  int area = 0;
  for (int i = 0; i < 700; ++i) {
    // Each 40th rectangle, beginning with the first, is 105 to 124 wide and 55 to 74 high; the
    // others measure 5 to 24 each way.
    const int large = i % 40 == 0 ? 100 : 0, w = large + 5 + int(dice() % 20), h = large / 2 + 5 + int(dice() % 20);
    const auto at = packing.Add(w, h);
    ASSERT_TRUE(at);
    const Rectangle next{at->x, at->y, w, h};
    EXPECT_TRUE(next.x >= 0 && next.y >= 0 && next.x + w <= width && next.y + h <= packing.Used());
    for (const Rectangle& other : all) EXPECT_FALSE(Overlap(next, other));
    all.push_back(next);
    area += w * h;
  }
  EXPECT_GT(area, width * packing.Used() * 3 / 4);
}

TEST(Packing, SaysWhenItIsFull) {
  Packing packing(10, 10);
  EXPECT_FALSE(packing.Add(11, 1));
  EXPECT_FALSE(packing.Add(1, 11));
  EXPECT_TRUE(packing.Add(10, 6));
  // 6 + 5 rows exceed 10, but 6 + 4 fit exactly. The refused attempts must not use up any room.
  EXPECT_FALSE(packing.Add(1, 5));
  EXPECT_TRUE(packing.Add(1, 4));
  packing.Clear();
  EXPECT_TRUE(packing.Add(10, 10));
}

}  // namespace
