/*
 * Checks the tree's search for near points, first with four points whose distances are easy to
 * work out, then against a plain scan of 200 pseudo-random points. The tree holds positions of
 * scene objects, so a test that moves an object calls UpdatePositions before it searches again.
 * Removal goes by index, in the order in which the points were added.
 */
#include "core/KDTree.h"
#include "core/RandomNorv.h"
#include "tests/World.h"
using namespace engine;

struct KDPoint : Component {};

static Ref<KDPoint> MakeKDPoint(Vector3 position) {
  const Ref<KDPoint> point = world::Make<KDPoint>();
  point->object->Transform()->SetPosition(position);
  return point;
}

struct SmallKDTree : testing::Test {
  const Ref<KDPoint> middle = MakeKDPoint({0, 0, 0});
  const Ref<KDPoint> right = MakeKDPoint({1, 0, 0});
  const Ref<KDPoint> left = MakeKDPoint({-1, 0, 0});
  const Ref<KDPoint> aboveRight = MakeKDPoint({1, 1, 0});
  const std::vector<Ref<KDPoint>> points{middle, right, left, aboveRight};
  KDTree<KDPoint> tree{/*just2D=*/false};
  SmallKDTree() { tree.AddAll(points); }

  // The squared distance is .02 to aboveRight, .82 to right and 1.62 to middle, so right is next
  // in line once aboveRight has moved away.
  static constexpr Vector3 nearAboveRight{.9f, .9f, 0};
};

TEST_F(SmallKDTree, SearchComparesAllPoints) {
  EXPECT_EQ(tree.FindClosest(nearAboveRight), aboveRight);
  EXPECT_FLOAT_EQ(tree.AverageSearchLength, 4 / 100.f) << "4 points in this search, and 0 in the 99 before it";
  EXPECT_EQ(tree.FindClose(nearAboveRight), points);
}

TEST_F(SmallKDTree, FollowsMovedPoints) {
  aboveRight->object->Transform()->SetPosition({50, 0, 0});
  tree.UpdatePositions();
  EXPECT_EQ(tree.FindClosest(nearAboveRight), right);
}

TEST_F(SmallKDTree, DoesntFindRemovedPoints) {
  constexpr Vector3 nearRight{.9f, 0, 0};
  EXPECT_EQ(tree.FindClosest(nearRight), right);
  tree.RemoveAt(1);  // the second point, which is `right`
  EXPECT_EQ(tree.FindClosest(nearRight), middle);
}

TEST(KDTree, FindsTheSameAsASearchThroughAllPoints) {
  RandomNorv::InitState(5);
  const auto randomPosition = [] {
    // The three draws are separate declarators because the order in which function arguments are
    // evaluated isn't fixed; inside the call, x, y and z could be swapped between compilers.
    const float x = RandomNorv::Value(), y = RandomNorv::Value(), z = RandomNorv::Value();
    return Vector3(x, y, z);
  };
  std::vector<Ref<KDPoint>> points;
  for (int i = 0; i < 200; ++i) points.push_back(MakeKDPoint(randomPosition()));
  KDTree<KDPoint> tree(/*just2D=*/true);
  tree.AddAll(points);
  for (int search = 0; search < 50; ++search) {
    const Vector3 from = randomPosition();
    const auto squaredDistance = [&](Ref<KDPoint> point) {  // without the height, as just2D demands
      const Vector3 offset = point->object->Transform()->Position() - from;
      return offset.x * offset.x + offset.z * offset.z;
    };
    ASSERT_EQ(tree.FindClosest(from), *std::ranges::min_element(points, {}, squaredDistance));
  }
}
