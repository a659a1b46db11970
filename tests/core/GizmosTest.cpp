#include <gtest/gtest.h>
#include "core/ExtensionsGizmos.h"
using namespace engine;
using Norv::Extensions::ExtensionsGizmos;

TEST(ExtensionsGizmos, DrawArrows) {
  using Line = std::pair<Vector3, Vector3>;
  static std::vector<Line> lines;
  lines.clear();
  ExtensionsGizmos::Show = [](const ExtensionsGizmos::Line& line) { lines.emplace_back(line.from, line.to); };
  ExtensionsGizmos::DrawArrow({0, 0, 0}, {0, 0, 10}, {2, 4});
  ExtensionsGizmos::Show = nullptr;

  const Vector3 tip(0, 0, 8), left(-1, 0, 6), right(1, 0, 6);
  const Line expected[] = {{{0, 0, 0}, tip}, {tip, left}, {left, right}, {right, tip}, {{1, 0, 0}, {-1, 0, 0}}};
  ASSERT_EQ(lines.size(), std::size(expected));
  for (size_t i = 0; i < lines.size(); ++i) {
    EXPECT_LT(Distance(lines[i].first, expected[i].first), .001f) << i;
    EXPECT_LT(Distance(lines[i].second, expected[i].second), .001f) << i;
  }
}
