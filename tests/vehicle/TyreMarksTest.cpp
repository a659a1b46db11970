/*
 * Moves a pair of tyres along a straight road and checks how their marks are split into lines.
 * Each call of Draw gets the state of both tyres and a function that creates a line when one is
 * needed, so the list of lines shows when a tyre has begun a new one. A second test shortens a
 * line directly.
 */
#include <gtest/gtest.h>
#include <algorithm>
#include <vector>
#include "engine/core/Core.h"
#include "game/race/effects/SkidLine.h"
#include "game/vehicle/physics/TyreMarks.h"
using namespace engine;
using KovraEngine::TyreMarks;

namespace {

struct Skid {
  float start = 0;  // m along the road
  float end = 0;
  bool leftSlides = true;
  bool rightSlides = true;
};

}  // namespace

TEST(TyreMarks, EachTyreDrawsALineUntilItLiftsOff) {
  std::vector<Ref<SkidLine>> lines;
  const auto newLine = [&] {
    Ref<SkidLine> line = SceneObject::Create("line")->Add<SkidLine>();
    line->lr = line->object->Add<LineRenderer>();
    return lines.emplace_back(line);
  };
  TyreMarks marks;
  constexpr int pointsPerMeter = 2;
  const auto drive = [&](const Skid& skid) {
    // The end is left out, so that consecutive skids join without a doubled point. Steps of 0.5 m
    // are exact in floating point: 0 to 5 m gives exactly 10 points.
    for (float z = skid.start; z < skid.end; z += 1.f / pointsPerMeter) {
      const TyreMarks::Tyre left{skid.leftSlides, {-1, 0, z}}, right{skid.rightSlides, {1, 0, z}};
      marks.Draw({left, right}, newLine);
    }
  };
  drive({.start = 0, .end = 5});
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0]->numPoints(), 5 * pointsPerMeter);

  drive({.start = 5, .end = 6, .leftSlides = false});
  drive({.start = 6, .end = 8});
  ASSERT_EQ(lines.size(), 3u) << "only the left tyre should have begun a new line";
  // The right tyre slid all the way from 0 to 8 m, so its first line goes on and has 16 points.
  EXPECT_EQ(lines[1]->numPoints(), 8 * pointsPerMeter);

  // The last points were at 7.5 m. A jump of 42.5 m must not be drawn as a mark, so two lines join
  // the three.
  drive({.start = 50, .end = 51});
  EXPECT_EQ(lines.size(), 5u) << "both tyres should begin new lines after the car was moved";
}

TEST(SkidLine, CanOnlyBeShortened) {
  const Ref<SkidLine> line = SceneObject::Create("line")->Add<SkidLine>();
  line->lr = line->object->Add<LineRenderer>();
  for (int i = 0; i < 10; ++i) line->addPoint({0, 0, float(i)});
  // Asking for 20 of 10 points must keep the 10; asking for 5 then cuts the line.
  for (const int pointCount : {20, 5}) {
    line->rebuild(pointCount);
    EXPECT_EQ(line->numPoints(), std::min(pointCount, 10));
  }
}
