// The nodes that AI drivers follow, and that measure the progress of all cars.
#include "game/race/track/AISteeringNode.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;

using Nodes = std::vector<Ref<AISteeringNode>>;

static Ref<AISteeringNode> AddNode(Ref<SceneObject> level, Vector3 position) {
  Ref<AISteeringNode> node = SceneObject::Create("node", level)->Add<AISteeringNode>();
  node->object->Transform()->SetPosition(position);
  return node;
}

// Adds five linked nodes, 10 m apart.
static Nodes AddLine(Ref<SceneObject> level) {
  Nodes nodes;
  for (int i = 0; i < 5; ++i) {
    nodes.push_back(AddNode(level, {0, 0, 10 * i}));
    if (i) nodes[size_t(i) - 1]->nextNode = nodes.back();
  }
  return nodes;
}

TEST(DrivingLine, ProgressIsMeasuredAlongTheNodes) {
  const Ref<LevelController> level = world::Make<LevelController>();
  const Nodes nodes = AddLine(level->object);
  const world::CapturedLog log;  // the level has no finish, which is logged
  level->CalculateTrackDistanceValues(Vector3Zero);
  for (int i = 0; i < 5; ++i) EXPECT_FLOAT_EQ(nodes[size_t(i)]->trackProgressValue, float(10 * i));
  EXPECT_EQ(nodes[3]->prevNode, nodes[2]);
  EXPECT_EQ(nodes[0]->segmentNormalForward, Vector3(0, 0, 1));
  EXPECT_EQ(nodes[0]->segmentNormalRight, Vector3(-1, 0, 0)) << "left and right are swapped, see AISteeringNode.h";
}

// The road forks at node 1, and the branch returns at node 3:
//
//   0 - 1 ----- 2 ------ 3 - 4
//        \              /
//         branch - end -
TEST(DrivingLine, ProgressOnABranchContinuesFromTheFork) {
  const Ref<LevelController> level = world::Make<LevelController>();
  const Nodes nodes = AddLine(level->object);
  const Ref<AISteeringNode> branch = AddNode(level->object, {10, 0, 10}), end = AddNode(level->object, {10, 0, 20});
  nodes[1]->altNextNode = branch;
  branch->nextNode = end;
  end->nextNode = nodes[3];
  branch->isAltPath = end->isAltPath = true;
  const world::CapturedLog log;  // the level has no finish, which is logged
  level->CalculateTrackDistanceValues(Vector3Zero);
  EXPECT_FLOAT_EQ(branch->trackProgressValue, 20);
  // The last node of a branch gets the average of its own distance and that of the node where the branch ends; here, both are 30.
  EXPECT_FLOAT_EQ(end->trackProgressValue, 30);
  EXPECT_FLOAT_EQ(nodes[3]->trackProgressValue, 30);
  EXPECT_EQ(nodes[3]->prevNode, nodes[2]);
}

TEST(DrivingLine, ACircleOfNodesIsReported) {
  const Ref<LevelController> level = world::Make<LevelController>();
  const Nodes nodes = AddLine(level->object);
  nodes.back()->nextNode = nodes.front();
  const world::CapturedLog log;
  level->doPrevNodeChainLinking(nodes.front());
  EXPECT_TRUE(log.Has("bailed out"));
}

// ---- for track designers, who place the nodes by hand

TEST(DrivingLine, ValidatingANodeLinksItWithTheNextOne) {
  const Ref<SceneObject> line = SceneObject::Create("line");
  // Nodes are linked in the order in which they are added.
  const Nodes nodes{AddNode(line, {0, 1, 20}), AddNode(line, {0, 1, 50}), AddNode(line, {0, 1, 80})};
  nodes[2]->nextNode = nodes[2];  // a mistake, which is corrected
  nodes[0]->ValidateNodeChain();
  EXPECT_EQ(nodes[0]->nextNode, nodes[1]);
  EXPECT_EQ(nodes[1]->nextNode, nodes[2]);
  nodes[2]->ValidateNodeChain();
  EXPECT_FALSE(nodes[2]->nextNode);
}

TEST(DrivingLine, ANodeMeasuresTheRoadBetweenItsWalls) {
  RaceBench bench;
  // The walls are 1 m thick, so the road between them extends from x = -6.5 m to 8.5 m.
  bench.AddBox(Layers::EngineWall, {-7, 1, 50}, {1, 4, 200});
  bench.AddBox(Layers::EngineWall, {9, 1, 35}, {1, 4, 12});  // only beside the road between the two nodes
  const Ref<SceneObject> line = SceneObject::Create("line");
  const Ref<AISteeringNode> node = AddNode(line, {0, 1, 20});
  node->nextNode = AddNode(line, {0, 1, 50});
  node->width.left = node->width.right = 20;
  node->UpdateWidth(/*forceRaycast=*/true);
  EXPECT_NEAR(node->width.totalWidth(), 15, .2f);
  EXPECT_FALSE(node->width.raycast) << "measuring once has changed the setting";
}

TEST(DrivingLine, MeasuredDirectionsAreRelativeToTheNode) {
  const Ref<SceneObject> line = SceneObject::Create("line");
  const Ref<AISteeringNode> node = AddNode(line, {0, 1, 0});
  AddNode(line, {20, 1, 0});
  node->ValidateNodeChain();  // turns the node towards the next one, along x
  EXPECT_GT(Dot(node->width.leftDirection, Vector3Right), .99f) << "NodeWidth::left isn't on the driver's right";
}
