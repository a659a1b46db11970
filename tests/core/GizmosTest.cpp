#include <gtest/gtest.h>
#include "core/ExtensionsGizmos.h"
using namespace engine;
using Norv::Extensions::ExtensionsGizmos;

TEST(ExtensionsGizmos, DrawArrows) {
  using Line = std::pair<Vector3, Vector3>;
  static std::vector<Line> lines;  // static, since `Show` is a plain function pointer, so the lambda can't capture anything
  lines.clear();
  ExtensionsGizmos::Show = [](const ExtensionsGizmos::Line& line) { lines.emplace_back(line.from, line.to); };
  const Vector2 headSize(2, 4);  // m; the second number is twice the length of the head
  ExtensionsGizmos::DrawArrow({0, 0, 0}, {0, 0, 10}, headSize);
  ExtensionsGizmos::Show = nullptr;

  const Vector3 tip(0, 0, 8);  // one head length, 2 m, before the target, which the arrow mustn't cover
  const Vector3 left(-1, 0, 6), right(1, 0, 6);
  const Line shaft{{0, 0, 0}, tip};
  const Line barAcrossTheTail{{1, 0, 0}, {-1, 0, 0}};
  const Line expected[] = {shaft, {tip, left}, {left, right}, {right, tip}, barAcrossTheTail};
  ASSERT_EQ(lines.size(), std::size(expected));
  for (size_t i = 0; i < lines.size(); ++i) {
    EXPECT_LT(Distance(lines[i].first, expected[i].first), .001f) << i;
    EXPECT_LT(Distance(lines[i].second, expected[i].second), .001f) << i;
  }
}
