#include <gtest/gtest.h>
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
  const auto drive = [&](const Skid& skid) {
    for (float z = skid.start; z < skid.end; z += .5f)
      marks.Draw({{{skid.leftSlides, {-1, 0, z}}, {skid.rightSlides, {1, 0, z}}}}, newLine);
  };
  drive({.start = 0, .end = 5});
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0]->numPoints(), 10);

  drive({.start = 5, .end = 6, .leftSlides = false});
  drive({.start = 6, .end = 8});
  ASSERT_EQ(lines.size(), 3u) << "only the left tyre should have begun a new line";
  EXPECT_EQ(lines[1]->numPoints(), 16);

  drive({.start = 50, .end = 51});
  EXPECT_EQ(lines.size(), 5u) << "both tyres should begin new lines after the car was moved";

  for (const int pointCount : {20, 5}) lines[1]->rebuild(pointCount);
  EXPECT_EQ(lines[1]->numPoints(), 5);
}
