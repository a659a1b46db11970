#include <gtest/gtest.h>
#include "core/ValueBuffers.h"

TEST(ValueBuffers, CircularBufferKeepsTheLatestValues) {
  KovraEngine::FloatCircularBuffer buffer(10);
  for (int i = 1; i <= 12; ++i) buffer.Add(float(i));
  EXPECT_EQ(buffer[0], 11) << "the eleventh value has replaced the first";
  EXPECT_EQ(buffer[2], 3) << "an index is a position in the buffer, not an age";
  EXPECT_EQ(buffer.Sum(), 3 + 4 + 5 + 6 + 7 + 8 + 9 + 10 + 11 + 12);
}

// A shortened buffer leaves room for one new value, since the steering code always adds one after it has changed the length.
TEST(ValueBuffers, ShortenedBufferExpectsANewValue) {
  KovraEngine::FloatExpandingBuffer buffer(6);
  for (int i = 1; i <= 6; ++i) buffer.Add(float(i));
  buffer.SetLength(3);
  EXPECT_EQ(buffer.Sum(), 4 + 5) << "the next value replaces the last";
  buffer.Add(100);
  EXPECT_EQ(buffer[2], 100);
  EXPECT_EQ(buffer.Sum(), 4 + 5 + 100);
}

TEST(ValueBuffers, AnUnfilledBufferLosesItsFirstValues) {
  KovraEngine::FloatExpandingBuffer buffer(6);
  for (int i = 1; i <= 3; ++i) buffer.Add(float(i));
  buffer.SetLength(4);
  EXPECT_EQ(buffer.Sum(), 3) << "1 and 2 are removed from 1 2 3 0 0 0";
}
