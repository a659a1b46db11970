#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "tests/World.h"
#include "tools/MeshPaint.h"

using namespace engine;

// A mesh with three vertices: in the middle of the brush, halfway to its edge, and outside of it.
struct MeshPainting : testing::Test {
  Mesh mesh;
  Ref<SceneObject> ground = SceneObject::Create("ground");
  Ref<MeshPaint> paint = ground->Add<MeshPaint>();
  const Camera::Ray down{{0, 5, 0}, {0, -1, 0}};

  MeshPainting() {
    for (float x : {0.f, .5f, 2.f}) mesh.vertices.push_back({.position = {x, 0, 0}});
    ground->Add<MeshRenderer>()->mesh = &mesh;
    ground->Add<BoxCollider>()->SetCenter({0, -.5f, 0});
  }
  ~MeshPainting() override { ground->Destroy(); }  // has to be destroyed before the mesh, to which it refers
};

TEST_F(MeshPainting, NeedsAFloodedMesh) {
  paint->Paint(down);
  EXPECT_TRUE(paint->Colors().empty());
  paint->FloodBlack();
  EXPECT_EQ(paint->Colors().size(), 3);
}

TEST_F(MeshPainting, IsStrongerTowardsTheEdgeOfTheBrush) {
  paint->FloodBlack();
  paint->value = 2;
  paint->Paint(down);
  EXPECT_EQ(paint->Colors()[0], (Color{0, 0, 0, 1}));     // the middle stays clean
  EXPECT_EQ(paint->Colors()[1], (Color{0, 0, 1, 1.5f}));  // halfway between black and the paint {0, 0, 2, 2}; blue is limited to 1
  EXPECT_EQ(paint->Colors()[2], (Color{0, 0, 0, 1}));
}
