/*
 * Checks, mostly by sums, which values two float buffers keep when they overflow or are shortened.
 */
#include <gtest/gtest.h>
#include "core/ValueBuffers.h"

using KovraEngine::FloatCircularBuffer, KovraEngine::FloatExpandingBuffer;

// Adds 1, 2, 3 and so on, so that a sum shows which values are left.
template <class Buffer> static void AddNumbersUpTo(int last, Buffer& buffer) {
  for (int i = 1; i <= last; ++i) buffer.Add(float(i));
}

TEST(CircularBuffer, KeepsTheLatestValues) {
  FloatCircularBuffer buffer(3);
  AddNumbersUpTo(4, buffer);
  // Iteration follows the storage, not the age: 4 sits in the slot of 1, ahead of the older 2 and
  // 3.
  EXPECT_EQ(std::vector(buffer.begin(), buffer.end()), (std::vector<float>{4, 2, 3})) << "4 should have replaced 1";
  EXPECT_EQ(buffer.Sum(), 4 + 2 + 3);
}

// The steering code always adds a value after it has changed the length.
TEST(ExpandingBuffer, LeavesRoomForAValueWhenShortened) {
  FloatExpandingBuffer buffer(6);
  AddNumbersUpTo(6, buffer);
  buffer.SetLength(3);
  EXPECT_EQ(buffer.Sum(), 4 + 5) << "6 doesn't count any more";
  buffer.Add(100);
  EXPECT_EQ(buffer.Sum(), 4 + 5 + 100) << "100 should have replaced 6";
}

// Slots are dropped from the front even though the last three are still unused.
TEST(ExpandingBuffer, LosesItsFirstValuesWhenShortened) {
  FloatExpandingBuffer buffer(6);
  AddNumbersUpTo(3, buffer);
  buffer.SetLength(4);
  EXPECT_EQ(buffer.Sum(), 3) << "1 and 2 are removed from 1 2 3 0 0 0";
}
