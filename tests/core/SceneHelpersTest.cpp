/*
 * Checks helpers that measure, scale and copy parts of a scene. Two cubes with known edges make up
 * the model, so its expected bounds and scale can be worked out by hand. The tests for copied
 * components check that fields arrive and that a second copy goes into the component already
 * there.
 */
#include "core/DzTools.h"
#include "core/extensions/RenderBounds.h"
#include "core/motion/Rotate.h"
#include "engine/render/Renderer.h"
#include "tests/World.h"
using namespace engine;
using Norv::Extensions::ExtensionsSceneObject;

// Returns a cube with edges of 2 m around the origin.
static Owned<Mesh> MakeCube() {
  Owned<Mesh> cube(new Mesh);
  for (float x : {-1.f, 1.f})
    for (float y : {-1.f, 1.f})
      for (float z : {-1.f, 1.f}) cube->vertices.push_back({.position = {x, y, z}});
  cube->Changed();
  return cube;
}

// A model of two cubes side by side.
struct CubeModel : testing::Test {
  // The fixture owns the mesh and the renderers only get a plain pointer to it, so it has to
  // outlive their use.
  const Owned<Mesh> cube = MakeCube();
  const Ref<SceneObject> model = SceneObject::Create("model");
  CubeModel() {
    AddCube("left", -4);
    AddCube("right", 4);
  }
  void AddCube(const std::string& name, float x) {
    const Ref<SceneObject> part = SceneObject::Create(name, model);
    part->Transform()->SetPosition({x, 0, 0});
    part->Add<MeshRenderer>()->mesh = cube.get();
  }
};

TEST_F(CubeModel, MergedBoundsLeaveOutIgnoredNames) {
  // At x = 50 this cube would stretch the bounds to 51 and make them 56 m wide if its name weren't
  // ignored.
  AddCube("left shadow", 50);
  const Bounds bounds = ExtensionsSceneObject::GetMergedRenderBounds(model, /*ignoredNameParts=*/{"shadow"});
  EXPECT_LT(Distance(bounds.Size(), Vector3(10, 2, 2)), .001f) << "it should reach from -5 to 5";
}

TEST_F(CubeModel, FitsIntoAFrameWithItsLengthAndHeight) {
  DzTools::Fit3DModelToFrame(model, /*inWidth=*/1, /*inHeight=*/1, /*scaleIfSmaller=*/false);
  // A frame of 1 m divided by 2 m gives .5; fitting the width as well would give .1.
  EXPECT_FLOAT_EQ(model->Transform()->LocalScale().x, .5f) << "it is 2 m long and high; its width of 10 m doesn't matter";
}

struct CopiedComponent : testing::Test {
  const Ref<Rotate> original = world::Make<Rotate>();
  const Ref<SceneObject> destination = SceneObject::Create("destination");
};

TEST_F(CopiedComponent, HasTheSameFields) {
  original->speed = 30;
  EXPECT_EQ(DzTools::CopyComponent(original, destination)->speed, 30);
}

TEST_F(CopiedComponent, IsReusedByTheNextCopy) {
  const Ref<Rotate> copy = DzTools::CopyComponent(original, destination);
  original->speed = 40;
  EXPECT_EQ(DzTools::CopyComponent(original, destination), copy) << "there are two components now";
  EXPECT_EQ(copy->speed, 40);
}
