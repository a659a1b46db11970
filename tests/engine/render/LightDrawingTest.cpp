// Tests of shadows and lamps.
#include "engine/render/Light.h"
#include "engine/render/Projector.h"
#include "engine/render/Quality.h"
#include "tests/engine/render/Drawn.h"
using namespace engine;

// A piece of ground seen from above. A roof outside of the view is between the ground and the sun.
class ShadowTest : public Drawn {
 protected:
  void SetUp() override {
    Drawn::SetUp();
    const Quaternion downwards = LookRotation(-Vector3Up, Vector3Forward);
    AddCamera()->object->Transform()->SetPositionAndRotation({0, 2, 0}, downwards);
    auto sun = SceneObject::Create("sun")->Add<Light>();
    sun->object->Transform()->SetRotation(LookRotation({1, -1, 0}, Vector3Forward));
    sun->shadowStrength = 1;
    ground = AddSquare({0, 0, 0});
    ground->object->Transform()->SetRotation(downwards);
    roof = AddSquare({-3, 3, 0});
    roof->object->Transform()->SetRotation(downwards);
  }
  static int LightOnGround() {
    world::Frames();
    return RedOf(MiddleColor());
  }
  static constexpr int visible = 30;  // smallest difference that a player notices
  Ref<MeshRenderer> ground;
  Ref<MeshRenderer> roof;
};

TEST_F(ShadowTest, FallsOnWhatReceivesIt) {
  const int shaded = LightOnGround();
  ground->receivesShadow = false;
  EXPECT_GT(LightOnGround(), shaded + visible);
}

TEST_F(ShadowTest, ComesFromWhatCastsIt) {
  const int shaded = LightOnGround();
  roof->castsShadow = false;
  EXPECT_GT(LightOnGround(), shaded + visible);
}

// Of houses, the shadow map contains only the faces towards the sun: see IsClosed in CameraDrawingShadows.cpp.
TEST_F(ShadowTest, FacadesCastShadowsLikeOtherSurfaces) {
  const int shaded = LightOnGround();
  Owned<Mesh> wall{new Mesh};
  wall->vertices = roof->mesh->vertices;
  wall->triangles = roof->mesh->triangles;
  for (Vertex& corner : wall->vertices) corner.surface = float(Surface::Facade);
  wall->Changed();
  roof->mesh = wall.get();
  EXPECT_EQ(LightOnGround(), shaded);
}

// The resources for lamps are created while the first picture with a lamp is rendered, which mustn't disturb the shadow map.
TEST_F(ShadowTest, DoesntAppearWithTheFirstLamp) {
  roof->castsShadow = false;
  const int open = LightOnGround();
  auto lamp = SceneObject::Create("lamp")->Add<Light>();
  lamp->kind = Light::Kind::Lamp;
  lamp->range = .2f;
  lamp->object->Transform()->SetPosition({.4f, .1f, .4f});  // doesn't reach the middle of the picture
  EXPECT_EQ(LightOnGround(), open);
}

// Adds a projector that darkens everything below it.
static void AddSoftShadow() {
  auto shade = SceneObject::Create("shade")->Add<Projector>();
  shade->object->Transform()->SetPosition({0, 1, 0});
  shade->object->Transform()->SetRotation(LookRotation(-Vector3Up, Vector3Forward));
  shade->orthographicSize = 4;
  shade->farClipPlane = 3;
}

namespace {
struct GroundPixels {
  int all = 0;
  int bright = 0;  // number of pixels where the shadow is missing
};
}  // namespace

// Compares the ground around the foot of a red post, in two pictures of 64 by 64 pixels: before and after a shadow falls on it.
static GroundPixels CompareGround(Texture& open, Texture& shaded) {
  GroundPixels count;
  for (int y = 20; y < 44; ++y)
    for (int x = 16; x < 48; ++x) {
      const int before = BlueOf(open.At(x, y)), after = BlueOf(shaded.At(x, y));
      const bool isPost = before < 40;  // the red post has almost no blue
      if (isPost) continue;
      ++count.all;
      const bool isStillBright = after > before * 9 / 10;
      if (isStillBright) ++count.bright;
    }
  return count;
}

TEST_F(Drawn, ASoftShadowReachesTheOutlineOfWhatStandsInIt) {
  auto camera = AddCamera();
  camera->allowMultisampling = false;
  camera->object->Transform()->SetPosition({0, 1, -1});
  camera->object->Transform()->SetRotation(LookRotation({0, -1, 1}));

  auto ground = AddSquare({0, 0, 0});
  ground->object->Transform()->SetRotation(LookRotation(-Vector3Up, Vector3Forward));
  ground->object->Transform()->SetLocalScale(Vector3(8));
  Owned<Material> red = Material::Create("Surface");
  red->SetColor("_Color", {1, 0, 0, 1});
  auto post = AddSquare({0, .3f, -.3f}, red.get());
  post->object->Transform()->SetLocalScale({.3f, 1, 1});
  post->object->Transform()->SetRotation(Euler(0, 0, 8));  // tilted, so that its edges cross pixels

  world::Frames();
  Owned<Texture> open = Display::Screenshot();
  AddSoftShadow();
  world::Frames();
  Owned<Texture> shaded = Display::Screenshot();

  const GroundPixels pixels = CompareGround(*open, *shaded);
  EXPECT_GT(pixels.all, 300) << "the post covers the ground";
  EXPECT_EQ(pixels.bright, 0);
}

// With software rendering, lamps are added in a separate pass. It has to work with and without multisampling.
TEST_F(Drawn, AMovingLampLightsOnlyWhatItReaches) {
  AddCamera()->clear = Camera::Clear::Sky;
  AddSquare({0, 0, .6f});
  auto lamp = SceneObject::Create("lamp")->Add<Light>();
  lamp->kind = Light::Kind::Lamp;
  lamp->color = {1, 0, 0};
  lamp->intensity = 4;
  lamp->range = 1;
  Quality().level = 3;  // the lowest level with lamps in software rendering
  for (int samples : {0, 4}) {
    Quality().samples = samples;
    auto redAt = [&](float z) {
      lamp->object->Transform()->SetPosition({0, 0, z});
      world::Frames();
      return RedOf(MiddleColor());
    };
    EXPECT_GT(redAt(.1f), redAt(-.6f) + 40) << samples << " samples";
  }
}
