#include <gtest/gtest.h>
#include "core/DzTools.h"
#include "core/extensions/ImageExtensions.h"
#include "core/extensions/RenderBounds.h"
#include "core/motion/Rotate.h"
#include "engine/core/Core.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
using namespace engine;
using namespace Norv::Extensions;

TEST(SceneHelpers, MergesTheBoundsOfRenderers) {
  Owned<Mesh> cube(new Mesh);
  for (float x : {-1.f, 1.f})
    for (float y : {-1.f, 1.f})
      for (float z : {-1.f, 1.f}) cube->vertices.push_back({.position = {x, y, z}});
  cube->Changed();

  auto model = SceneObject::Create("model");
  for (auto [name, x] : {std::pair{"left", -4.f}, {"right", 4.f}, {"left shadow", 50.f}}) {
    auto part = SceneObject::Create(name, model);
    part->Transform()->SetPosition({x, 0, 0});
    part->Add<MeshRenderer>()->mesh = cube.get();
  }
  const Bounds box = ExtensionsSceneObject::GetMergedRenderBounds(model, /*ignoredNameParts=*/{"shadow"});
  EXPECT_LT(Distance(box.Size(), Vector3(10, 2, 2)), .001f) << "it should reach from -5 to 5, without the shadow";

  model->Child("left shadow")->SetActive(false);
  // The model is seen from its side: its length along z, 2 m, has to fit into 1 m.
  DzTools::Fit3DModelToFrame(model, 1, 1, /*scaleIfSmaller=*/false);
  EXPECT_FLOAT_EQ(model->Transform()->LocalScale().x, .5f);
}

TEST(SceneHelpers, CopiesAComponentWithItsFields) {
  auto from = SceneObject::Create("from")->Add<Rotate>();
  from->speed = 30;
  from->axis = {1, 0, 0};
  auto to = SceneObject::Create("to");
  Ref<Rotate> copy = DzTools::CopyComponent(from, to);
  EXPECT_EQ(copy->speed, 30);
  from->speed = 40;
  EXPECT_EQ(DzTools::CopyComponent(from, to), copy) << "has added a second component instead of changing the first";
  EXPECT_EQ(copy->speed, 40);
}

TEST(SceneHelpers, BlendsPictures) {
  constexpr uint32_t red = 0xFF0000FF, blue = 0xFFFF0000;  // 0xAABBGGRR
  constexpr uint32_t invisibleRed = 0x000000FF, halfRed = 0x800000FF, faintBlue = 0x40FF0000, purple = 0xFF7F0080;
  struct Case {
    uint32_t top;
    uint32_t below;
    uint32_t expected;
  };
  for (const Case& c : {Case{red, blue, red}, Case{invisibleRed, faintBlue, faintBlue}, Case{halfRed, blue, purple}}) {
    auto top = Texture::Create(1, 1), below = Texture::Create(1, 1);
    top->pixels = {c.top};
    below->pixels = {c.below};
    EXPECT_EQ(ImageHelpers::AlphaBlend(*top, *below)->At(0, 0), c.expected);
  }
}
