#include <gtest/gtest.h>
#include <random>
#include "engine/interface/RectPacker.h"

using engine::RectPacker;

namespace {

struct Rectangle {
  int x;
  int y;
  int w;
  int h;
};
bool Overlap(const Rectangle& a, const Rectangle& b) {
  return a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h;
}

TEST(RectPacker, PutsLettersAndLargePicturesCloseTogether) {
  constexpr int width = 1000, height = 400;
  RectPacker packer(width, height);
  std::vector<Rectangle> all;
  std::mt19937 dice(1);
  int area = 0;
  for (int i = 0; i < 700; ++i) {
    const int extra = i % 40 == 0 ? 100 : 0;  // a large picture among letters
    const int w = extra + 5 + int(dice() % 20);
    const int h = extra / 2 + 5 + int(dice() % 20);
    const auto at = packer.Add(w, h);
    ASSERT_TRUE(at);
    const Rectangle next{at->x, at->y, w, h};
    EXPECT_GE(next.x, 0);
    EXPECT_GE(next.y, 0);
    EXPECT_LE(next.x + w, width);
    EXPECT_LE(next.y + h, packer.UsedHeight());
    for (const Rectangle& other : all) EXPECT_FALSE(Overlap(next, other));
    all.push_back(next);
    area += w * h;
  }
  EXPECT_GT(area, width * packer.UsedHeight() * 3 / 4);
}

TEST(RectPacker, SaysWhenItIsFull) {
  RectPacker packer(10, 10);
  EXPECT_FALSE(packer.Add(11, 1));
  EXPECT_FALSE(packer.Add(1, 11));
  EXPECT_TRUE(packer.Add(10, 6));
  EXPECT_FALSE(packer.Add(1, 5));
  EXPECT_TRUE(packer.Add(1, 4));
  packer.Clear();
  EXPECT_TRUE(packer.Add(10, 10));
}

}  // namespace
