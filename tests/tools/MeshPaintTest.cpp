#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "tests/World.h"
#include "tools/MeshPaint.h"

using namespace engine;

// A mesh with three vertices: in the middle of the brush, halfway to its edge, and outside of it.
struct MeshPainting : testing::Test {
  static constexpr Color black{0, 0, 0, 1};
  const Camera::Ray down{.origin = {0, 5, 0}, .direction = {0, -1, 0}};
  Mesh mesh;
  Ref<SceneObject> ground = SceneObject::Create("ground");
  Ref<MeshPaint> paint = ground->Add<MeshPaint>();

  MeshPainting() {
    for (const float x : {0.f, .5f, 2.f}) mesh.vertices.push_back({.position = {x, 0, 0}});
    ground->Add<MeshRenderer>()->mesh = &mesh;
    ground->Add<BoxCollider>()->SetCenter({0, -.5f, 0});  // its top is at the height of the mesh
  }
  ~MeshPainting() override { ground->Destroy(); }  // has to be destroyed before the mesh, to which it refers
};

TEST_F(MeshPainting, NeedsAFloodedMesh) {
  paint->Paint(down);
  EXPECT_TRUE(paint->Colors().empty());
  paint->FloodBlack();
  EXPECT_THAT(paint->Colors(), testing::Each(black));
  EXPECT_EQ(paint->Colors().size(), mesh.vertices.size());
}

TEST_F(MeshPainting, IsStrongerTowardsTheEdgeOfTheBrush) {
  paint->FloodBlack();
  paint->value = 2;
  paint->Paint(down);
  const Color halfPainted{0, 0, 1, 1.5f};  // halfway between black and the paint {0, 0, 2, 2}; blue is limited to 1
  EXPECT_THAT(paint->Colors(), testing::ElementsAre(black, halfPainted, black));
}
