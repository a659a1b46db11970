#include <gtest/gtest.h>
#include "core/KDTree.h"
#include "core/RandomNorv.h"
using namespace engine;

struct Point : Component {};

static Ref<Point> MakePoint(Vector3 position) {
  Ref<Point> point = SceneObject::Create("point")->Add<Point>();
  point->object->Transform()->SetPosition(position);
  return point;
}

TEST(KDTree, FollowsMovedAndRemovedPoints) {
  KDTree<Point> tree(/*just2D=*/false);
  const std::vector<Ref<Point>> points{MakePoint({0, 0, 0}), MakePoint({1, 0, 0}), MakePoint({-1, 0, 0}), MakePoint({1, 1, 0})};
  tree.AddAll(points);
  const Vector3 from(.9f, .9f, 0);
  EXPECT_EQ(tree.FindClosest(from), points[3]);
  EXPECT_FLOAT_EQ(tree.AverageSearchLength, 4 / 100.f) << "the first search compared 4 points; the other 99 of 100 count as 0";
  EXPECT_EQ(tree.FindClose(from), points) << "in so small a tree, the search compares all points";

  points[3]->object->Transform()->SetPosition({50, 0, 0});
  tree.UpdatePositions();
  EXPECT_EQ(tree.FindClosest(from), points[1]);
  tree.RemoveAt(1);
  EXPECT_EQ(tree.FindClosest(from), points[0]);
}

TEST(KDTree, FindsTheSameAsASearchThroughAllPoints) {
  RandomNorv::InitState(5);
  const auto randomPosition = [] {
    const float x = RandomNorv::Value(), y = RandomNorv::Value(), z = RandomNorv::Value();
    return Vector3(x, y, z);
  };
  std::vector<Ref<Point>> points;
  for (int i = 0; i < 200; ++i) points.push_back(MakePoint(randomPosition()));
  KDTree<Point> tree(/*just2D=*/true);
  tree.AddAll(points);
  for (int i = 0; i < 50; ++i) {
    const Vector3 from = randomPosition();
    const auto squaredDistance = [&](Ref<Point> point) {  // without the height, as just2D demands
      const Vector3 offset = point->object->Transform()->Position() - from;
      return offset.x * offset.x + offset.z * offset.z;
    };
    ASSERT_EQ(tree.FindClosest(from), *std::ranges::min_element(points, {}, squaredDistance));
  }
}
