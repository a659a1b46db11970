#include <gtest/gtest.h>
#include "engine/core/Core.h"
#include "game/race/effects/SkidLine.h"
#include "game/vehicle/physics/TyreMarks.h"
using namespace engine;
using KovraEngine::TyreMarks;

TEST(TyreMarks, EachTyreDrawsALineUntilItLiftsOff) {
  std::vector<Ref<SkidLine>> made;
  const auto newMark = [&] {
    Ref<SkidLine> mark = SceneObject::Create("mark")->Add<SkidLine>();
    mark->lr = mark->object->Add<LineRenderer>();
    return made.emplace_back(mark);
  };
  TyreMarks marks;
  const auto drive = [&](float from, float to, bool left, bool right) {
    for (float z = from; z < to; z += .5f) marks.Draw({{{left, {-1, 0, z}}, {right, {1, 0, z}}}}, newMark);
  };
  drive(0, 5, true, true);
  ASSERT_EQ(made.size(), 2u);
  EXPECT_EQ(made[0]->numPoints(), 10);
  drive(5, 6, false, true);
  drive(6, 8, true, true);
  ASSERT_EQ(made.size(), 3u) << "the left one begins anew, the right one goes on";
  EXPECT_EQ(made[1]->numPoints(), 16);
  drive(50, 51, true, true);
  EXPECT_EQ(made.size(), 5u) << "no mark leads to where the car was put";
  for (const int count : {20, 5}) made[1]->rebuild(count);
  EXPECT_EQ(made[1]->numPoints(), 5);
}
