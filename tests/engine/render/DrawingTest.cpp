#include "engine/interface/Canvas.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/ImageEffect.h"
#include "engine/render/Quality.h"
#include "tests/engine/render/Drawn.h"
using namespace engine;

// A shader that fills everything with the colour _Tone, from the property block, the material or the global values.
static const std::string toneShader = ShaderThatReturns("vec4(_Tone.rgb, 1)", "uniform vec4 _Tone = vec4(0, 0, 1, 1);");

TEST_F(Drawn, TheInterfaceCoversTheWholeWorld) {
  const float near = AddCamera()->nearPlane;
  AddSquare({0, 0, near * 1.01f});
  const auto canvas = SceneObject::Create("canvas");
  canvas->Add<Canvas>();
  const auto sheet = SceneObject::Create("sheet", canvas)->Add<Image>();
  sheet->rect.Stretch();
  sheet->SetColor({0, 1, 0, 1});
  world::Frames(2);
  EXPECT_EQ(MiddleColor(), pureGreen);
  sheet->SetAlpha(.5f);
  world::Frames(2);
  const uint32_t both = MiddleColor();
  sheet->object->SetActive(false);
  world::Frames(2);
  EXPECT_NE(MiddleColor(), 0u) << "the square behind the interface is missing";
  EXPECT_EQ(RedOf(both), RedOf(MiddleColor()) / 2) << "the square doesn't shine through the interface";
}

// With a wrong velocity, smoke would briefly be drawn as streaks across the car. The test plays at full speed, with a short pause,
// and then slower and slower.
TEST_F(Drawn, ACamerasVelocityIsIndependentOfTheTimeScale) {
  constexpr float pace = 80, step = .02f;  // m/s; s
  const auto camera = AddCamera();
  const auto car = camera->object->Add<RigidBody>();
  car->SetUseGravity(false);
  car->SetInterpolated(true);
  car->SetVelocity(Vector3Forward * pace);
  for (int i = 0; i < 60; ++i) {
    const bool isPaused = i > 10 && i < 15;
    const float slowdown = float(40 - i) / 15;  // below 1 from frame 26 on
    constexpr float slowest = .06f;
    Clock::scale = isPaused ? 0 : Clamp(slowdown, slowest, 1);
    Clock::step = std::max(Clock::scale * step, .001f);
    world::Frames(1, 1 / 60.);
    const bool hasMoved = i > 5;  // in the first frames, the car isn't interpolated yet
    if (hasMoved) {
      EXPECT_NEAR(camera->Velocity().z, pace, 10) << i;
    }
  }
}

TEST_F(Drawn, PropertyBlocksAreCopiedAndOverrideMaterialsAndGlobals) {
  Shader shader("Tone", "Tone.frag", toneShader);
  Owned<Material> material = Material::Create(&shader);
  AddCamera();
  auto square = AddSquare({0, 0, .6f}, material.get());
  auto strongestChannel = [] {
    const uint32_t color = MiddleColor();
    if (RedOf(color) > 128) return 'r';
    return GreenOf(color) > 128 ? 'g' : 'b';
  };

  world::Frames();
  EXPECT_EQ(strongestChannel(), 'b');  // the shader's default
  ShaderGlobals().SetVector("_Tone", {1, 0, 0, 1});
  world::Frames();
  EXPECT_EQ(strongestChannel(), 'r');
  material->SetVector("_Tone", {0, 1, 0, 1});
  world::Frames();
  EXPECT_EQ(strongestChannel(), 'g');

  PropertyBlock block;
  block.SetVector("_Tone", {0, 0, 1, 1});
  square->SetPropertyBlock(block);
  block.SetVector("_Tone", {1, 0, 0, 1});  // has no effect, since the block was copied
  world::Frames();
  EXPECT_EQ(strongestChannel(), 'b');
  square->SetPropertyBlock({});
  world::Frames();
  EXPECT_EQ(strongestChannel(), 'g');
}

TEST_F(Drawn, RepeatedRenderingSmoothsEdges) {
  Shader shader("Tone", "Tone.frag", toneShader);
  Owned<Material> black = Material::Create(&shader);
  black->SetVector("_Tone", {0, 0, 0, 1});
  // The square's left edge is a quarter of a pixel to the right of the screen's middle. Pixels have their centres at half a pixel,
  // so that of column 32 is just inside the square.
  constexpr float squareSize = 1, edgeX = .003f;  // m
  AddSquare({squareSize / 2 + edgeX, 0, .6f}, black.get());
  Owned<RenderTexture> picture = RenderTexture::Create(64, 64);
  auto camera = AddCamera();
  camera->SetEnabled(false);
  camera->clear = Camera::Clear::Sky;
  camera->target = picture.get();
  camera->allowMultisampling = false;
  auto lightAt = [&](int x) { return RedOf(picture->Read()->At(x, 32)); };

  camera->Render();
  constexpr int outside = 30, edge = 32, inside = 34;  // columns
  const int squareLight = lightAt(inside), skyLight = lightAt(outside);
  EXPECT_EQ(lightAt(edge), squareLight);

  for (int i = 1; i < 8; ++i) {
    camera->accumulatedFrames = i;
    camera->Render();
  }
  EXPECT_GT(lightAt(edge), squareLight + 20);
  EXPECT_LT(lightAt(edge), skyLight - 20);
  EXPECT_NEAR(lightAt(inside), squareLight, 3);
  EXPECT_NEAR(lightAt(outside), skyLight, 3);
}

// Without multisampling, as in software rendering: edges are smoothed, and nothing else changes.
TEST_F(Drawn, EdgesAreSmoothWithoutSamples) {
  constexpr int lowestSmoothLevel = 3;
  Quality().level = lowestSmoothLevel;
  Shader shader("Tone", "Tone.frag", toneShader);
  Owned<Material> black = Material::Create(&shader);
  black->SetVector("_Tone", {0, 0, 0, 1});
  AddSquare({.5f, 0, .6f}, black.get())->object->Transform()->SetRotation(Euler(0, 0, 8));
  auto camera = AddCamera();
  camera->clear = Camera::Clear::Sky;
  world::Frames();
  Owned<Texture> smooth = Display::Screenshot();
  camera->allowMultisampling = false;
  world::Frames();
  Owned<Texture> rough = Display::Screenshot();

  int changesAtEdges = 0, changesElsewhere = 0;
  for (int y = 16; y < 48; ++y)
    for (int x = 8; x < 56; ++x) {
      const auto roughLight = [&](int column) { return GreenOf(rough->At(column, y)); };
      const bool isChanged = std::abs(GreenOf(smooth->At(x, y)) - roughLight(x)) > 8;
      const bool isAtEdge = std::abs(roughLight(x - 2) - roughLight(x + 2)) > 40;
      if (isChanged && isAtEdge) ++changesAtEdges;
      if (isChanged && !isAtEdge) ++changesElsewhere;
    }
  EXPECT_GT(changesAtEdges, 16);
  EXPECT_EQ(changesElsewhere, 0);
}

// Menus show cars this way: rendered into a picture with a transparent background.
TEST_F(Drawn, APictureOfOneLayerIsTransparentAroundItsObjects) {
  constexpr int layer = 31;
  Owned<RenderTexture> target = RenderTexture::Create(64, 64, {.samples = 4});
  auto camera = AddCamera();
  camera->target = target.get();
  camera->SetEnabled(false);
  camera->cullingMask = 1 << layer;
  AddSquare({0, 0, .9f})->object->layer = layer;
  AddSquare({0, 0, .5f});  // this square is on a layer that the camera doesn't render
  camera->Render();
  Owned<Texture> picture = target->Read();
  EXPECT_EQ(picture->At(0, 0), 0u);
  EXPECT_EQ(picture->At(63, 63), 0u);
  EXPECT_EQ(AlphaOf(picture->At(32, 32)), 255);
  EXPECT_GT(RedOf(picture->At(32, 32)), 60);
}

// A pixel at an edge is drawn as soon as one of its samples lies on the face, even if its centre doesn't. Light computed for that
// centre would be extrapolated, and could be brighter than anywhere on the face.
TEST_F(Drawn, SmoothEdgesAreNoBrighterThanTheirFace) {
  Quality().samples = 4;
  AddCamera();
  Owned<Material> dark = Material::Create("Surface");
  dark->SetColor("_Color", {.2f, .2f, .2f, 1});
  auto strip = AddSquare({0, 0, 1}, dark.get());
  strip->object->Transform()->SetLocalScale({1, .01f, 1});
  strip->object->Transform()->SetRotation(Euler(0, 0, 8));
  Owned<Mesh> mesh{new Mesh};  // a copy, since all squares share one mesh
  mesh->vertices = strip->mesh->vertices;
  mesh->triangles = strip->mesh->triangles;
  strip->mesh = mesh.get();

  constexpr uint32_t fullLight = 0xFFFFFFFF, noLight = 0xFF000000;
  const auto brightest = [&](uint32_t lightBelow) {
    for (Vertex& corner : mesh->vertices) corner.light = corner.position.y < 0 ? lightBelow : fullLight;
    mesh->Changed();
    world::Frames();
    Owned<Texture> picture = Display::Screenshot();
    int maxRed = 0;
    for (int y = 0; y < 64; ++y)
      for (int x = 0; x < 64; ++x) maxRed = std::max(maxRed, RedOf(picture->At(x, y)));
    return maxRed;
  };
  const int evenlyLit = brightest(fullLight);
  EXPECT_GT(evenlyLit, 20);
  EXPECT_LE(brightest(noLight), evenlyLit) << "the light was extrapolated beyond the strip's edge";
}

TEST_F(Drawn, EveryShaderCompiles) {
  world::CapturedLog log;
  for (const bool hasGraphicsCard : {false, true}) {
    Display::emulatesGpu = hasGraphicsCard;
    for (const std::string& name : Shader::Names()) {
      // Compiles the shader with all features, and then without those that global keywords disable
      Shader::SetGlobalKeywords(0);
      Shader::Find(name)->CompileWithAllKeywords();
      Shader::SetGlobalKeywords(Shader::NoClouds | Shader::NoHalo | Shader::HardShadows | Shader::NoLamps | Shader::NoBlur);
      Shader::Find(name)->CompileAllKinds();
    }
    Shader::ForgetAll();
  }
  EXPECT_THAT(log.lines, testing::IsEmpty());
}

TEST_F(Drawn, AFaultInAShaderNamesItsPlaceAndTheDefaultOneIsDrawn) {
  world::CapturedLog log;
  Shader shader("Broken", "shaders/broken.frag", "#include frame.glsl\nout vec4 result;\n\nvoid main() { result = nothing; }\n");
  Owned<Material> material = Material::Create(&shader);
  AddCamera();
  AddSquare({0, 0, .6f}, material.get());
  world::Frames();
  world::Frames();
  EXPECT_THAT(log.lines, testing::ElementsAre(testing::HasSubstr("shaders/broken.frag:4")));
  EXPECT_NE(MiddleColor(), 0u);
}

TEST_F(Drawn, EffectsChangeThePictureInTheirOrder) {
  struct Fill : ImageEffect {
    Vector4 color;
    void Apply(RenderTexture& source, RenderTexture& destination) override {
      if (color.w > 0) destination.Clear(color);
      else Copy(source, destination);
    }
  };
  auto camera = AddCamera();
  camera->object->Add<Fill>()->color = {1, 0, 0, 1};
  auto second = camera->object->Add<Fill>();
  second->color = {0, 1, 0, 1};

  world::Frames();
  EXPECT_EQ(MiddleColor(), pureGreen);
  second->color = Vector4(0);
  world::Frames();
  EXPECT_EQ(MiddleColor(), pureRed);
  second->SetEnabled(false);
  world::Frames();
  EXPECT_EQ(MiddleColor(), pureRed);
}

TEST_F(Drawn, NoCameraIsCurrentAfterAFault) {
  struct Faulty : Renderer {
    Bounds LocalBounds() const override { return {.center = {0, 0, 1}}; }  // in front of the camera
    bool DrawsItself() const override { return true; }
    void Paint(CameraDrawing&) override { throw std::runtime_error("out of paint"); }
  };
  world::CapturedLog log;
  AddCamera();
  world::Make<Faulty>();
  world::Frames();
  EXPECT_TRUE(log.Has("out of paint"));
  EXPECT_FALSE(Camera::Current());
}

TEST_F(Drawn, ParticlesBelowACanvasLieOnIt) {
  AddCamera()->clear = Camera::Clear::Color;
  auto canvas = SceneObject::Create("canvas")->Add<Canvas>();
  auto coins = SceneObject::Create("coins", canvas->object);
  coins->Add<RectTransform>();
  auto particles = coins->Add<ParticleSystem>();
  particles->settings = {.look = ParticleLook::Glow, .life = 10, .size = 2000, .alphas = {{0, 1}}};
  world::Frames();
  EXPECT_EQ(MiddleColor(), 0u);
  particles->Emit(3);
  world::Frames();
  EXPECT_GT(RedOf(MiddleColor()), 100);
}

// ---- overlays, such as menus, are repainted only if the screen may have changed

namespace {
struct CountedOverlay : Overlay {
  int paintCount = 0;
  bool isChanging = false;
  void Paint(int, int) override { ++paintCount; }
  std::vector<Box> ChangedAreas(int width, int height) override {
    return isChanging ? Overlay::ChangedAreas(width, height) : std::vector<Box>();
  }
  // Runs three frames, and returns in how many of them the overlay was painted.
  int PaintsInThreeFrames() {
    paintCount = 0;
    world::Frames(3);
    return paintCount;
  }
};
}  // namespace

TEST_F(Drawn, OverlaysArePaintedOnceAndThenWhileTheyChange) {
  CountedOverlay menu;
  EXPECT_EQ(menu.PaintsInThreeFrames(), 1);
  menu.isChanging = true;
  EXPECT_EQ(menu.PaintsInThreeFrames(), 3);
}

TEST_F(Drawn, OverlaysAreRepaintedWhenTheScreenHasAnotherSize) {
  CountedOverlay menu;
  world::Frames();
  Screen::SetDeviceSize(48, 48);
  EXPECT_EQ(menu.PaintsInThreeFrames(), 1);
}

TEST_F(Drawn, OverlaysAreRepaintedOverEachPictureOfACamera) {
  CountedOverlay menu;
  world::Frames();
  const auto camera = AddCamera();
  EXPECT_EQ(menu.PaintsInThreeFrames(), 3);
  camera->object->Destroy();
  EXPECT_EQ(menu.PaintsInThreeFrames(), 1) << "the camera's last picture has to be removed";
}

TEST_F(Drawn, OverlaysAreNotRepaintedForCamerasThatRenderIntoATexture) {
  CountedOverlay menu;
  world::Frames();
  const Owned<RenderTexture> mirror = RenderTexture::Create(8, 8);
  AddCamera()->target = mirror.get();
  EXPECT_EQ(menu.PaintsInThreeFrames(), 0);
}
