/*
 * Fills a sheet with boxes and checks that they stay inside, don't overlap and waste little room,
 * and that a full sheet refuses more. The fixture packs the same boxes anew for each of its tests.
 */
#include <gtest/gtest.h>
#include <random>
#include "engine/core/Geometry.h"
#include "engine/interface/RectPacker.h"
using namespace engine;

// Packs 700 letters of random sizes, with a large picture among each 40 of them.
struct PackedLettersTest : testing::Test {
  static constexpr int width = 1000;
  static constexpr int height = 400;
  RectPacker packer{width, height};
  std::vector<Box> packed;

  PackedLettersTest() {
    // The fixed seed gives the same sizes in each run, so a failure can be repeated.
    std::mt19937 dice(1);
    for (int i = 0; i < 700; ++i) {
      const bool isPicture = i % 40 == 0;
      const int boxWidth = (isPicture ? 105 : 5) + int(dice() % 20);
      const int boxHeight = (isPicture ? 55 : 5) + int(dice() % 20);
      // value() throws if there is no room, so the fixture also demands that all 700 boxes fit.
      const RectPacker::Position corner = packer.Add(boxWidth, boxHeight).value();
      packed.push_back({.min = {corner.x, corner.y}, .max = {corner.x + boxWidth, corner.y + boxHeight}});
    }
  }
};

TEST_F(PackedLettersTest, AreWithinTheUsedPartOfTheSheet) {
  const Box used{{0, 0}, {width, packer.UsedHeight()}};
  // The union equals `used` only if the box doesn't extend it.
  for (const Box& box : packed) EXPECT_EQ(box.Union(used), used);
}

TEST_F(PackedLettersTest, DontOverlap) {
  for (size_t i = 0; i < packed.size(); ++i)
    for (size_t other = 0; other < i; ++other) {
      // Boxes that merely touch share an area of width or height 0, which is allowed.
      const Vector2 common = packed[i].Intersection(packed[other]).Size();
      EXPECT_TRUE(common.x <= 0 || common.y <= 0) << i << " and " << other;
    }
}

TEST_F(PackedLettersTest, LeaveLittleRoomBetweenThem) {
  float area = 0;
  for (const Box& box : packed) area += box.Size().x * box.Size().y;
  EXPECT_GT(area, width * packer.UsedHeight() * 3 / 4);
}

TEST(RectPacker, SaysWhenItIsFull) {
  RectPacker packer(10, 10);
  EXPECT_FALSE(packer.Add(11, 1));
  EXPECT_FALSE(packer.Add(1, 11));
  EXPECT_TRUE(packer.Add(10, 6));
  // The first box leaves 4 free rows, so a height of 5 fails and 4 fits.
  EXPECT_FALSE(packer.Add(1, 5));
  EXPECT_TRUE(packer.Add(1, 4));
  packer.Clear();
  EXPECT_TRUE(packer.Add(10, 10));
}
