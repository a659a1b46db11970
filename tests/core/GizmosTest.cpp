#include <gtest/gtest.h>
#include "core/ExtensionsGizmos.h"
#include "engine/core/Static.h"
using namespace engine;
using Norv::Extensions::ExtensionsGizmos;

struct DrawnLine {
  Vector3 from;
  Vector3 to;
};
static Static<std::vector<DrawnLine>> drawnLines;  // global, since `Show` is a plain function pointer, which can't capture anything

TEST(ExtensionsGizmos, DrawArrows) {
  ExtensionsGizmos::Show = [](const ExtensionsGizmos::Line& line) { drawnLines.push_back({line.from, line.to}); };
  const float headWidth = 2, headLength = 2;
  ExtensionsGizmos::DrawArrow({0, 0, 0}, {0, 0, 10}, /*tipWidthLengh=*/{headWidth, 2 * headLength});
  ExtensionsGizmos::Show = nullptr;

  const Vector3 tip(0, 0, 8);  // one head length before the target, which the arrow mustn't cover
  const Vector3 headLeft(-1, 0, 6), headRight(1, 0, 6);
  const DrawnLine expected[] = {
      {{0, 0, 0}, tip},         // shaft
      {tip, headLeft},          // head
      {headLeft, headRight},    // base of the head
      {headRight, tip},         // other side of the head
      {{1, 0, 0}, {-1, 0, 0}},  // bar across the tail
  };
  ASSERT_EQ(drawnLines.size(), std::size(expected));
  for (size_t i = 0; i < std::size(expected); ++i) {
    EXPECT_LT(Distance(drawnLines[i].from, expected[i].from), .001f) << "beginning of line " << i;
    EXPECT_LT(Distance(drawnLines[i].to, expected[i].to), .001f) << "end of line " << i;
  }
}
