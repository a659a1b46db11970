// The nodes that AI drivers follow, and that measure the progress of all cars.
#include "game/race/track/AISteeringNode.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;

static Ref<AISteeringNode> AddNode(Ref<SceneObject> level, Vector3 position) {
  Ref<AISteeringNode> node = SceneObject::Create("node", level)->Add<AISteeringNode>();
  node->object->Transform()->SetPosition(position);
  return node;
}

TEST(DrivingLine, ProgressOnABranchContinuesFromTheFork) {
  Ref<LevelController> level = world::Make<LevelController>();
  std::vector<Ref<AISteeringNode>> nodes;
  for (int i = 0; i < 5; ++i) {
    nodes.push_back(AddNode(level->object, {0, 0, 10 * i}));
    if (i) nodes[size_t(i) - 1]->nextNode = nodes.back();
  }
  Ref<AISteeringNode> branch = AddNode(level->object, {10, 0, 10}), end = AddNode(level->object, {10, 0, 20});
  nodes[1]->altNextNode = branch;
  branch->nextNode = end;
  end->nextNode = nodes[3];
  branch->isAltPath = end->isAltPath = true;
  world::CapturedLog log;  // the level has no finish, which is logged
  level->CalculateTrackDistanceValues(Vector3Zero);
  for (int i = 0; i < 5; ++i) EXPECT_FLOAT_EQ(nodes[size_t(i)]->trackProgressValue, float(10 * i));
  EXPECT_FLOAT_EQ(branch->trackProgressValue, 20);
  EXPECT_FLOAT_EQ(end->trackProgressValue, 30);  // average of its own distance and that of the next node, which are both 30
  EXPECT_EQ(nodes[3]->prevNode, nodes[2]);
  EXPECT_EQ(nodes[0]->segmentNormalForward, Vector3(0, 0, 1));
  EXPECT_EQ(nodes[0]->segmentNormalRight, Vector3(-1, 0, 0));

  nodes[4]->nextNode = nodes[0];  // the nodes now form a circle
  for (auto& node : nodes) {
    node->prevNode = nullptr;
    node->trackProgressValue = 0;
  }
  nodes[1]->altNextNode = nullptr;
  level->doPrevNodeChainLinking(nodes[0]);
  EXPECT_TRUE(log.Has("bailed out"));
}

// For track designers: ValidateNodeChain links the nodes that they have placed, and UpdateWidth measures the road there.
TEST(DrivingLine, ValidatingNodesLinksAndMeasuresThem) {
  RaceBench bench;
  bench.AddBox(Layers::EngineWall, {-7, 1, 50}, {1, 4, 200});
  bench.AddBox(Layers::EngineWall, {9, 1, 35}, {1, 4, 12});  // beside the road between the first two nodes
  const Ref<SceneObject> line = SceneObject::Create("line");
  std::vector<Ref<AISteeringNode>> nodes;
  for (float z : {20.f, 50.f, 80.f}) {
    nodes.push_back(SceneObject::Create("node", line)->Add<AISteeringNode>());
    nodes.back()->object->Transform()->SetPosition({0, 1, z});
  }
  nodes[2]->nextNode = nodes[2];
  nodes[0]->ValidateNodeChain();
  EXPECT_EQ(nodes[0]->nextNode, nodes[1]);
  EXPECT_EQ(nodes[1]->nextNode, nodes[2]);
  nodes[2]->ValidateNodeChain();
  EXPECT_FALSE(nodes[2]->nextNode);
  nodes[0]->width = {20, 20, false, {}, {}};
  nodes[0]->UpdateWidth(true);
  EXPECT_NEAR(nodes[0]->width.totalWidth(), 15, .2f);
  EXPECT_FALSE(nodes[0]->width.raycast);
}
