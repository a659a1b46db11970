// Tests of the rendered pictures, with OpenGL and without a screen.
#include <epoxy/gl.h>
#include <random>
#include <thread>
#include "engine/interface/Canvas.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "engine/render/DeferredTexture.h"
#include "engine/render/Display.h"
#include "engine/render/Light.h"
#include "engine/render/Projector.h"
#include "engine/render/Quality.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/render/Shapes.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

class Drawn : public testing::Test {
 protected:
  void SetUp() override {
    Screen::SetDeviceSize(64, 64);
    Display::Open(Display::Kind::OffScreen);
  }
  void TearDown() override { Display::Close(); }

  Ref<Camera> Eye() {
    auto camera = SceneObject::Create("camera")->Add<Camera>();
    camera->clear = Camera::Clear::Color;
    camera->background = {0, 0, 0, 0};
    return camera;
  }
  Ref<MeshRenderer> Square(Vector3 place, Ref<Material> material = nullptr) {
    auto square = SceneObject::Create("square")->Add<MeshRenderer>();
    square->mesh = SquareMesh();
    square->object->Transform()->SetPosition(place);
    square->SetSharedMaterial(material);
    return square;
  }
  static uint32_t Middle() {
    Owned<Texture> picture = Display::Screenshot();
    return picture->At(32, 32) & 0xFFFFFF;
  }
};

// Outputs a single value: that of the property block, the material, or the global one.
static constexpr char tone[] =
    "#blend over\nuniform vec4 _Tone = vec4(0, 0, 1, 1);\nout vec4 result;\nvoid main() { result = vec4(_Tone.rgb, 1); }\n";

TEST_F(Drawn, TheInterfaceCoversTheWholeWorld) {
  const float near = Eye()->nearPlane;
  Square({0, 0, near * 1.01f});
  const auto canvas = SceneObject::Create("canvas");
  canvas->Add<Canvas>();
  const auto sheet = SceneObject::Create("sheet", canvas)->Add<Image>();
  sheet->rect.Stretch();
  sheet->SetColor({0, 1, 0, 1});
  world::Frames(2);
  EXPECT_EQ(Middle(), 0x00FF00u);
  sheet->SetAlpha(.5f);
  world::Frames(2);
  const uint32_t both = Middle();
  sheet->object->SetActive(false);
  world::Frames(2);
  EXPECT_NE(Middle(), 0u) << "the wall is there";
  EXPECT_EQ(both & 255, (Middle() & 255) / 2) << "and shines through";
}

// Otherwise smoke would briefly be drawn as streaks across the car.
TEST_F(Drawn, ACamerasVelocityIsIndependentOfTheTimeScale) {
  constexpr float pace = 80, step = .02f;  // m/s; s
  const auto camera = Eye();
  const auto car = camera->object->Add<RigidBody>();
  car->SetUseGravity(false);
  car->SetInterpolated(true);
  car->SetVelocity(Vector3Forward * pace);
  for (int i = 0; i < 60; ++i) {
    const bool isPaused = i > 10 && i < 15;
    Clock::scale = isPaused ? 0 : Clamp(float(40 - i) / 15, .06f, 1);
    Clock::step = std::max(Clock::scale * step, .001f);
    world::Frames(1, 1 / 60.);
    if (i > 5) {
      EXPECT_NEAR(camera->Velocity().z, pace, 10) << i;
    }
  }
}

TEST_F(Drawn, PropertyBlocksAreCopiedAndOverrideMaterialsAndGlobals) {
  Shader shader("Tone", "Tone.frag", tone);
  Owned<Material> material = Material::Create(&shader);
  Eye();
  auto square = Square({0, 0, .6f}, material.get());
  auto brightest = [] {
    const uint32_t c = Middle();
    if ((c & 255) > 128) return 'r';
    return (c >> 8 & 255) > 128 ? 'g' : 'b';
  };
  world::Frames();
  EXPECT_EQ(brightest(), 'b');  // the shader's default
  ShaderGlobals().SetVector("_Tone", {1, 0, 0, 1});
  world::Frames();
  EXPECT_EQ(brightest(), 'r');
  material->SetVector("_Tone", {0, 0, 1, 1});
  world::Frames();
  EXPECT_EQ(brightest(), 'b');
  PropertyBlock block;
  block.SetVector("_Tone", {0, 1, 0, 1});
  square->SetPropertyBlock(block);
  block.SetVector("_Tone", {1, 0, 0, 1});  // has no effect, since the block was copied
  world::Frames();
  EXPECT_EQ(brightest(), 'g');
  square->SetPropertyBlock({});
  world::Frames();
  EXPECT_EQ(brightest(), 'b');
}

TEST_F(Drawn, RepeatedRenderingSmoothsEdges) {
  Shader shader("Tone", "Tone.frag", tone);
  Owned<Material> black = Material::Create(&shader);
  black->SetVector("_Tone", {0, 0, 0, 1});
  Square({.503f, 0, .6f}, black.get());  // its edge runs through column 32, to the left of the pixels' centres
  Owned<RenderTexture> picture = RenderTexture::Create(64, 64);
  auto camera = Eye();
  camera->SetEnabled(false);
  camera->clear = Camera::Clear::Sky;
  camera->target = picture.get();
  camera->allowMultisampling = false;
  auto lightAt = [&](int x) { return int(picture->Read()->At(x, 32) & 255); };
  camera->Render();
  const int within = lightAt(34), beyond = lightAt(30);
  EXPECT_EQ(lightAt(32), within);
  for (camera->accumulatedFrames = 1; camera->accumulatedFrames < 8; ++camera->accumulatedFrames) camera->Render();
  EXPECT_GT(lightAt(32), within + 20);
  EXPECT_LT(lightAt(32), beyond - 20);
  EXPECT_NEAR(lightAt(34), within, 3);
  EXPECT_NEAR(lightAt(30), beyond, 3);
}

// Without multisampling, as in software rendering: edges are smoothed, and nothing else changes.
TEST_F(Drawn, EdgesAreSmoothWithoutSamples) {
  Quality().level = 3;
  Shader shader("Tone", "Tone.frag", tone);
  Owned<Material> black = Material::Create(&shader);
  black->SetVector("_Tone", {0, 0, 0, 1});
  Square({.5f, 0, .6f}, black.get())->object->Transform()->SetRotation(Euler(0, 0, 8));
  auto camera = Eye();
  camera->clear = Camera::Clear::Sky;
  world::Frames();
  Owned<Texture> smooth = Display::Screenshot();
  camera->allowMultisampling = false;
  world::Frames();
  Owned<Texture> rough = Display::Screenshot();
  int steps = 0, others = 0;
  for (int y = 16; y < 48; ++y)
    for (int x = 8; x < 56; ++x) {
      const auto at = [&](int there) { return int(rough->At(there, y) >> 8 & 255); };
      const bool isChanged = std::abs(int(smooth->At(x, y) >> 8 & 255) - at(x)) > 8;
      (std::abs(at(x - 2) - at(x + 2)) > 40 ? steps : others) += isChanged;
    }
  EXPECT_GT(steps, 16);
  EXPECT_EQ(others, 0);
}

TEST_F(Drawn, ACardHasClearCornersAndPlainColors) {
  Owned<RenderTexture> card = RenderTexture::Create(64, 64, {.samples = 4});
  auto camera = Eye();
  camera->target = card.get();
  camera->SetEnabled(false);
  camera->cullingMask = 1 << 31;
  Square({0, 0, .9f})->object->layer = 31;
  Square({0, 0, .5f});  // on a layer that the camera doesn't render
  camera->Render();
  Owned<Texture> picture = card->Read();
  EXPECT_EQ(picture->At(0, 0), 0u);
  EXPECT_EQ(picture->At(63, 63), 0u);
  EXPECT_EQ(picture->At(32, 32) >> 24, 255u);
  EXPECT_GT(picture->At(32, 32) & 255, 60u);
}

TEST_F(Drawn, ShadowsFallOnWhatReceivesThem) {
  auto camera = Eye();
  camera->object->Transform()->SetPosition({0, 2, 0});
  camera->object->Transform()->SetRotation(LookRotation(-Vector3Up, Vector3Forward));
  auto sun = SceneObject::Create("sun")->Add<Light>();
  sun->object->Transform()->SetRotation(LookRotation({1, -1, 0}, Vector3Forward));
  sun->shadowStrength = 1;
  auto ground = Square({0, 0, 0});
  ground->object->Transform()->SetRotation(LookRotation(-Vector3Up, Vector3Forward));
  auto roof = Square({-3, 3, 0});  // between the ground and the sun, outside the view
  roof->object->Transform()->SetRotation(LookRotation(-Vector3Up, Vector3Forward));
  auto light = [] {
    world::Frames();
    return Middle() & 255;
  };
  const uint32_t shaded = light();
  Owned<Mesh> wall{new Mesh};  // a house wall that faces the sun
  wall->vertices = roof->mesh->vertices;
  wall->triangles = roof->mesh->triangles;
  for (Vertex& corner : wall->vertices) corner.surface = float(Surface::Facade);
  wall->Changed();
  roof->mesh = wall.get();
  EXPECT_EQ(light(), shaded);
  ground->receivesShadow = false;
  const uint32_t open = light();
  EXPECT_GT(open, shaded + 30);
  ground->receivesShadow = true;
  roof->castsShadow = false;
  EXPECT_EQ(light(), open);
  // the first lamp, whose resources are created while the picture is rendered
  auto lamp = SceneObject::Create("lamp")->Add<Light>();
  lamp->kind = Light::Kind::Lamp;
  lamp->range = .2f;
  lamp->object->Transform()->SetPosition({.4f, .1f, .4f});
  EXPECT_EQ(light(), open);
}

TEST_F(Drawn, ASoftShadowReachesTheOutlineOfWhatStandsInIt) {
  auto camera = Eye();
  camera->allowMultisampling = false;
  camera->object->Transform()->SetPosition({0, 1, -1});
  camera->object->Transform()->SetRotation(LookRotation({0, -1, 1}));
  auto ground = Square({0, 0, 0});
  ground->object->Transform()->SetRotation(LookRotation(-Vector3Up, Vector3Forward));
  ground->object->Transform()->SetLocalScale(Vector3(8));
  Owned<Material> red = Material::Create("Surface");
  red->SetColor("_Color", {1, 0, 0, 1});
  auto post = Square({0, .3f, -.3f}, red.get());
  post->object->Transform()->SetLocalScale({.3f, 1, 1});
  post->object->Transform()->SetRotation(Euler(0, 0, 8));  // tilted, so that its edges cross pixels
  world::Frames();
  Owned<Texture> open = Display::Screenshot();
  auto shade = SceneObject::Create("shade")->Add<Projector>();
  shade->object->Transform()->SetPosition({0, 1, 0});
  shade->object->Transform()->SetRotation(LookRotation(-Vector3Up, Vector3Forward));
  shade->orthographicSize = 4;
  shade->farClipPlane = 3;
  world::Frames();
  Owned<Texture> shaded = Display::Screenshot();
  int dots = 0, grounds = 0;
  for (int y = 20; y < 44; ++y)
    for (int x = 16; x < 48; ++x) {
      const int before = open->At(x, y) >> 16 & 255, after = shaded->At(x, y) >> 16 & 255;
      if (before < 40) continue;  // skips the post
      ++grounds;
      if (after > before * 9 / 10) ++dots;
    }
  EXPECT_GT(grounds, 300);
  EXPECT_EQ(dots, 0);
}

// Samples at an edge lie on the face, while the pixel's centre lies beyond it: light that varies strongly would be extrapolated
// there.
TEST_F(Drawn, SmoothEdgesAreNoBrighterThanTheirFace) {
  Quality().samples = 4;
  Eye();
  Owned<Material> dark = Material::Create("Surface");
  dark->SetColor("_Color", {.2f, .2f, .2f, 1});
  auto strip = Square({0, 0, 1}, dark.get());
  strip->object->Transform()->SetLocalScale({1, .01f, 1});
  strip->object->Transform()->SetRotation(Euler(0, 0, 8));
  Owned<Mesh> mesh{new Mesh};
  mesh->vertices = strip->mesh->vertices;
  mesh->triangles = strip->mesh->triangles;
  strip->mesh = mesh.get();
  const auto brightest = [&](uint32_t below) {
    for (Vertex& corner : mesh->vertices) corner.light = corner.position.y < 0 ? below : 0xFFFFFFFF;
    mesh->Changed();
    world::Frames();
    Owned<Texture> picture = Display::Screenshot();
    uint32_t most = 0;
    for (int y = 0; y < 64; ++y)
      for (int x = 0; x < 64; ++x) most = std::max(most, picture->At(x, y) & 255);
    return most;
  };
  const uint32_t lit = brightest(0xFFFFFFFF);
  EXPECT_GT(lit, 20u);
  EXPECT_LE(brightest(0xFF000000), lit);
}

TEST_F(Drawn, EveryShaderCompiles) {
  world::CapturedLog log;
  for (bool isForCard : {false, true}) {
    Display::emulatesGpu = isForCard;
    for (const std::string& name : Shader::Names()) {
      Shader::SetGlobalKeywords(0);
      Shader::Find(name)->CompileWithAllKeywords();
      Shader::SetGlobalKeywords(Shader::NoClouds | Shader::NoHalo | Shader::HardShadows | Shader::NoLamps | Shader::NoBlur);
      Shader::Find(name)->CompileAllKinds();
    }
    Shader::ForgetAll();
  }
  Display::emulatesGpu = false;
  EXPECT_THAT(log.lines, testing::IsEmpty());
}

TEST_F(Drawn, AFaultInAShaderNamesItsPlaceAndTheDefaultOneIsDrawn) {
  world::CapturedLog log;
  Shader shader("Broken", "shaders/broken.frag", "#include frame.glsl\nout vec4 result;\n\nvoid main() { result = nothing; }\n");
  Owned<Material> material = Material::Create(&shader);
  Eye();
  Square({0, 0, .6f}, material.get());
  world::Frames();
  world::Frames();
  EXPECT_THAT(log.lines, testing::ElementsAre(testing::HasSubstr("shaders/broken.frag:4")));
  EXPECT_NE(Middle(), 0u);
}

TEST_F(Drawn, EffectsChangeThePictureInTheirOrder) {
  struct Fill : ImageEffect {
    Vector4 color;
    void Apply(RenderTexture& source, RenderTexture& destination) override {
      if (color.w > 0) destination.Clear(color);
      else Copy(source, destination);
    }
  };
  auto camera = Eye();
  camera->object->Add<Fill>()->color = {1, 0, 0, 1};
  auto second = camera->object->Add<Fill>();
  second->color = {0, 1, 0, 1};
  world::Frames();
  EXPECT_EQ(Middle(), 0x00FF00u);
  second->color = Vector4(0);
  world::Frames();
  EXPECT_EQ(Middle(), 0x0000FFu);
  second->SetEnabled(false);
  world::Frames();
  EXPECT_EQ(Middle(), 0x0000FFu);
}

TEST_F(Drawn, NoCameraIsCurrentAfterAFault) {
  struct Faulty : Component, AfterCamera {
    void AtCameraDone(Camera&, RenderTexture&) override { throw std::runtime_error("out of paint"); }
  };
  world::CapturedLog log;
  Eye()->object->Add<Faulty>();
  world::Frames();
  EXPECT_TRUE(log.Has("out of paint"));
  EXPECT_FALSE(Camera::Current());
}

TEST_F(Drawn, ParticlesBelowACanvasLieOnIt) {
  Eye()->clear = Camera::Clear::Color;
  auto canvas = SceneObject::Create("canvas")->Add<Canvas>();
  auto coins = SceneObject::Create("coins", canvas->object);
  coins->Add<RectTransform>();
  auto particles = coins->Add<ParticleSystem>();
  particles->settings = {.look = ParticleLook::Glow, .life = 10, .size = 2000, .alphas = {{0, 1}}};
  world::Frames();
  EXPECT_EQ(Middle(), 0u);
  particles->Emit(3);
  world::Frames();
  EXPECT_GT(Middle() & 255, 100u);
}

TEST_F(Drawn, PackedPicturesAreReadAsTheCardReadsThem) {
  std::mt19937 dice(5);                  // 64 blocks of 16 bytes, which include all kinds of blocks
  std::vector<uint8_t> blocks(32 * 32);  // 64 of 16 bytes; all kinds come up
  for (uint8_t& byte : blocks) byte = uint8_t(dice());
  for (auto [format, card, size] : {std::tuple(TextureFormat::ETC2_RGBA8, GL_COMPRESSED_RGBA8_ETC2_EAC, 1024),
           {TextureFormat::ETC_RGB4, GL_COMPRESSED_RGB8_ETC2, 512}}) {
    Owned<Texture> mine = Texture::Unpack(32, 32, format, blocks);
    unsigned texture;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glCompressedTexImage2D(GL_TEXTURE_2D, 0, GLenum(card), 32, 32, 0, size, blocks.data());
    std::vector<uint32_t> theirs(32 * 32);
    glGetTexImage(GL_TEXTURE_2D, 0, GL_RGBA, GL_UNSIGNED_BYTE, theirs.data());
    EXPECT_EQ(mine->pixels, theirs);
  }
}

// An unchanged menu isn't repainted; any possible change of the screen repaints it.
TEST_F(Drawn, OverlaysArePaintedOnlyWhenSomethingHasChanged) {
  struct Counted : Overlay {
    int painted = 0;
    bool changed = false;
    void Paint(int, int) override { ++painted; }
    std::vector<Vector4> ChangedAreas(int width, int height) override {
      return changed ? Overlay::ChangedAreas(width, height) : std::vector<Vector4>();
    }
  } menu;
  auto paints = [&](int frames) {
    menu.painted = 0;
    world::Frames(frames);
    return menu.painted;
  };
  EXPECT_EQ(paints(3), 1);
  menu.changed = true;
  EXPECT_EQ(paints(3), 3);
  menu.changed = false;
  Screen::SetDeviceSize(48, 48);
  EXPECT_EQ(paints(3), 1);
  auto camera = Eye();
  EXPECT_EQ(paints(3), 3);
  camera->object->Destroy();
  EXPECT_EQ(paints(3), 1);  // so that nothing of the camera's picture remains
  Owned<RenderTexture> mirror = RenderTexture::Create(8, 8);
  Eye()->target = mirror.get();  // its picture isn't on the screen
  EXPECT_EQ(paints(3), 0);
}

// In software rendering, lamps are added in a separate pass; also with multisampling.
TEST_F(Drawn, AMovingLampLightsOnlyWhatItReaches) {
  Eye()->clear = Camera::Clear::Sky;
  Square({0, 0, .6f});
  auto lamp = SceneObject::Create("lamp")->Add<Light>();
  lamp->kind = Light::Kind::Lamp;
  lamp->color = {1, 0, 0};
  lamp->intensity = 4;
  lamp->range = 1;
  Quality().level = 3;
  for (int samples : {0, 4}) {
    Quality().samples = samples;
    auto redAt = [&](float z) {
      lamp->object->Transform()->SetPosition({0, 0, z});
      world::Frames();
      return int(Middle() & 255);
    };
    EXPECT_GT(redAt(.1f), redAt(-.6f) + 40) << samples << " samples";
  }
}

TEST_F(Drawn, DistantTexturesAreAveraged) {
  Shader shader("Seen", "Seen.frag",
      "#blend over\nin vec2 uv;\nuniform sampler2D _MainTex;\nout vec4 result;\n"
      "void main() { result = vec4(texture(_MainTex, uv).rgb, 1); }\n");
  Owned<Material> material = Material::Create(&shader);
  Eye();
  Square({0, 0, 12}, material.get());  // a few pixels wide
  auto seen = [&](int size, uint32_t odd, uint32_t even) {
    Owned<Texture> checkered = Texture::Create(size, size);
    for (int i = 0; i < size * size; ++i) checkered->pixels[size_t(i)] = (i % size + i / size) % 2 ? odd : even;
    material->SetTexture("_MainTex", checkered.get());
    world::Frames(2);
    return int(Middle() & 255);
  };
  const int grey = seen(8, 0xFF808080, 0xFF808080);
  EXPECT_GT(grey, 0);
  for (int size : {256, 201}) EXPECT_NEAR(seen(size, 0xFFFFFFFF, 0xFF000000), grey, 3) << size;
}

TEST_F(Drawn, UrgentTexturesAreReloadedAtOnce) {
  Shader shader("Plain", "Plain.frag",
      "#blend over\nin vec2 uv;\nuniform sampler2D _MainTex;\nout vec4 result;\nvoid main() { result = texture(_MainTex, uv); }\n");
  Owned<Material> material = Material::Create(&shader);
  Eye();
  Square({0, 0, .6f}, material.get());
  const Owned<Texture> white = MakeLater(4, 4, [] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    Owned<Texture> made = Texture::Create(4, 4);
    std::ranges::fill(made->pixels, 0xFFFFFFFF);
    return made;
  });
  Ref<Texture>(white.get()).As<DeferredTexture>()->PaintNow();
  material->SetTexture("_MainTex", white.get());
  world::Frames(2);
  const uint32_t shown = Middle();
  ASSERT_GT(shown, 0u);
  material->SetTexture("_MainTex", nullptr);
  world::Frames(130);
  white->Unload();
  material->SetTexture("_MainTex", white.get());
  Clock::isRealTime = true;  // as in a normal game, where other textures are created in the background
  world::Frames(2);
  Clock::isRealTime = false;
  EXPECT_EQ(Middle(), shown);
}

TEST_F(Drawn, TexturesAreAsFineAsTheQualityChosenLast) {
  Shader shader("Near", "Near.frag",
      "#blend over\nin vec2 uv;\nuniform sampler2D _MainTex;\nout vec4 result;\n"
      "void main() { result = vec4(texture(_MainTex, vec2(512.5 / 1024.) + uv * 1e-6).rgb, 1); }\n");
  Owned<Material> material = Material::Create(&shader);
  Eye();
  Square({0, 0, .6f}, material.get());
  constexpr int size = 1024;
  const Owned<Texture> checkered = MakeLater(size, size, [] {  // its pixels are released once the graphics card has them
    Owned<Texture> made = Texture::Create(size, size);
    for (int i = 0; i < size * size; ++i) made->pixels[size_t(i)] = (i % size + i / size) % 2 ? 0xFF000000 : 0xFFFFFFFF;
    return made;
  });
  material->SetTexture("_MainTex", checkered.get());
  const auto seen = [](int limit) {
    Quality().textureHalvings = limit;
    world::Frames(2);
    return int(Middle() & 255);
  };
  const int grey = seen(2), white = seen(0);
  EXPECT_GT(white, grey);
  EXPECT_EQ(seen(2), grey);
}
