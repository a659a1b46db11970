/*
 * Draws small scenes off screen and checks single pixels of the result. The tests build cameras,
 * squares, canvases and effects with the helpers of DrawingTest, run frames, and then compare the
 * middle pixel, without its alpha, to an expected colour. Only the layer test renders into a
 * target of its own and reads all four channels.
 */
#include "tests/engine/render/DrawingTest.h"
#include "engine/interface/Canvas.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/ImageEffect.h"
using namespace engine;

// ---- layers

// Menus show cars this way: rendered into a picture with a transparent background.
TEST_F(DrawingTest, APictureOfOneLayerIsTransparentAroundItsObjects) {
  constexpr int layer = 31;
  const Owned<RenderTexture> target = RenderTexture::Create(64, 64, {.samples = 4});
  const Ref<Camera> camera = AddCamera();
  camera->target = target.get();
  camera->cullingMask = 1 << layer;
  camera->SetEnabled(false);
  AddSquare({0, 0, .9f})->object->layer = layer;
  // It is nearer than the other square, so if it were drawn, it would take up more of the picture.
  AddSquare({0, 0, .5f});  // this square is on a layer that the camera doesn't render

  camera->Render();
  const Owned<Texture> picture = target->Read();
  // The pixel is compared as a whole, so its alpha has to be 0 too.
  EXPECT_EQ(picture->At(0, 0), 0u);
  EXPECT_EQ(picture->At(63, 63), 0u);
  EXPECT_EQ(AlphaOf(picture->At(32, 32)), 255);
  EXPECT_GT(RedOf(picture->At(32, 32)), 60);
}

// ---- canvases

// Covers the screen with a green sheet.
static Ref<Image> AddGreenSheet() {
  const Ref<SceneObject> canvas = SceneObject::Create("canvas");
  canvas->Add<Canvas>();
  const Ref<Image> sheet = SceneObject::Create("sheet", canvas)->Add<Image>();
  sheet->rect.Stretch();
  sheet->SetColor({0, 1, 0, 1});
  return sheet;
}

TEST_F(DrawingTest, TheInterfaceCoversTheWholeWorld) {
  const float nearPlane = AddCamera()->nearPlane;
  // Just beyond the near plane, so hardly anything in the world could be closer to the camera.
  AddSquare({0, 0, nearPlane * 1.01f});
  AddGreenSheet();
  EXPECT_EQ(DrawMiddleColor(), pureGreen);
}

TEST_F(DrawingTest, TheWorldShinesThroughATransparentInterface) {
  AddCamera();
  AddSquare({0, 0, .6f});
  const Ref<Image> sheet = AddGreenSheet();
  sheet->SetAlpha(.5f);
  const int redBehindSheet = RedOf(DrawMiddleColor());
  sheet->object->SetActive(false);
  const int red = RedOf(DrawMiddleColor());
  // Without this check, a missing square would pass the next one, as both values would be 0.
  EXPECT_GT(red, 0) << "the square is missing";
  // The sheet has no red, so at half alpha it only halves the red behind it: 201 becomes 100, give
  // or take 1 for rounding.
  EXPECT_NEAR(redBehindSheet, red / 2, 1);
}

TEST_F(DrawingTest, ParticlesBelowACanvasLieOnIt) {
  AddCamera();
  const Ref<Canvas> canvas = SceneObject::Create("canvas")->Add<Canvas>();
  const Ref<SceneObject> coins = SceneObject::Create("coins", canvas->object);
  coins->Add<RectTransform>();
  const Ref<ParticleSystem> particles = coins->Add<ParticleSystem>();
  particles->settings = {.look = ParticleLook::Glow, .life = 10, .size = 2000, .alphas = {{0, 1}}};
  // The picture is black before the particles are emitted, so the red below can only come from
  // them.
  EXPECT_EQ(DrawMiddleColor(), 0u);
  particles->Emit(3);
  EXPECT_GT(RedOf(DrawMiddleColor()), 100);
}

// ---- image effects

struct FillEffect : ImageEffect {
  Vector4 color{1, 0, 0, 1};
  // Ignores its source, so the last enabled effect alone decides the colour.
  void Apply(RenderTexture&, RenderTexture& destination) override { destination.Clear(color); }
};

TEST_F(DrawingTest, EffectsChangeThePictureInTheirOrder) {
  const Ref<Camera> camera = AddCamera();
  camera->object->Add<FillEffect>();
  const Ref<FillEffect> second = camera->object->Add<FillEffect>();
  second->color = {0, 1, 0, 1};
  EXPECT_EQ(DrawMiddleColor(), pureGreen);
  second->SetEnabled(false);
  EXPECT_EQ(DrawMiddleColor(), pureRed);
}

TEST_F(DrawingTest, EffectsCanCopyThePicture) {
  struct CopyEffect : ImageEffect {
    void Apply(RenderTexture& source, RenderTexture& destination) override { Copy(source, destination); }
  };
  const Ref<Camera> camera = AddCamera();
  camera->object->Add<FillEffect>();
  camera->object->Add<CopyEffect>();
  // Red shows that the copy received the output of the effect before it, not the empty picture of
  // the camera.
  EXPECT_EQ(DrawMiddleColor(), pureRed);
}

// ---- faults

TEST_F(DrawingTest, NoCameraIsCurrentAfterAFault) {
  struct Faulty : Renderer {
    Bounds LocalBounds() const override { return {.center = {0, 0, 1}}; }  // in front of the camera
    bool DrawsItself() const override { return true; }
    void Paint(CameraDrawing&) override { throw std::runtime_error("out of paint"); }
  };
  world::CapturedLog log;
  AddCamera();
  world::Make<Faulty>();
  world::Frames();
  // Proves that Paint was reached and threw, without which the next check would say nothing about
  // faults.
  EXPECT_TRUE(log.Has("out of paint"));
  EXPECT_FALSE(Camera::Current());
}
