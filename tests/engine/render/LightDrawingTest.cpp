// Tests of shadows and lamps. z points ahead, x to the right, y up.
#include "engine/render/Light.h"
#include "engine/render/Projector.h"
#include "engine/render/Quality.h"
#include "tests/engine/render/DrawingTest.h"
using namespace engine;

static const Quaternion downwards = LookRotation(-Vector3Up, Vector3Forward);

// ---- the sun

// A camera looks down at the ground. The sun shines to the lower right, past a roof that the camera doesn't see. The roof's shadow
// falls on the middle of the picture.
struct ShadowTest : DrawingTest {
  static constexpr int visibleDifference = 30;  // smallest difference in light that a player notices
  Ref<MeshRenderer> ground = AddSquare({0, 0, 0});
  Ref<MeshRenderer> roof = AddSquare({-3, 3, 0});

  ShadowTest() {
    AddCamera()->object->Transform()->SetPositionAndRotation({0, 2, 0}, downwards);
    const Ref<Light> sun = SceneObject::Create("sun")->Add<Light>();
    sun->object->Transform()->SetRotation(LookRotation({1, -1, 0}, Vector3Forward));
    sun->shadowStrength = 1;
    for (const Ref<MeshRenderer>& square : {ground, roof}) square->object->Transform()->SetRotation(downwards);
  }
  // Draws a single picture, and returns the light in its middle.
  static int DrawGroundLight() {
    world::Frames();
    return RedOf(MiddleColor());
  }
};

TEST_F(ShadowTest, FallsOnWhatReceivesIt) {
  const int shaded = DrawGroundLight();
  ground->receivesShadow = false;
  EXPECT_GT(DrawGroundLight(), shaded + visibleDifference);
}

TEST_F(ShadowTest, ComesFromWhatCastsIt) {
  const int shaded = DrawGroundLight();
  roof->castsShadow = false;
  EXPECT_GT(DrawGroundLight(), shaded + visibleDifference);
}

// Of houses, the shadow map contains only the faces towards the sun: see IsClosed in CameraDrawingShadows.cpp.
TEST_F(ShadowTest, FacadesCastShadowsLikeOtherSurfaces) {
  const int shaded = DrawGroundLight();
  const Owned<Mesh> facade(new Mesh);
  facade->vertices = roof->mesh->vertices;
  facade->triangles = roof->mesh->triangles;
  for (Vertex& corner : facade->vertices) corner.surface = float(Surface::Facade);
  facade->Changed();
  roof->mesh = facade.get();
  EXPECT_EQ(DrawGroundLight(), shaded);
}

// The resources for lamps are created while the first picture with a lamp is rendered, which mustn't disturb the shadow map.
TEST_F(ShadowTest, DoesntAppearWithTheFirstLamp) {
  roof->castsShadow = false;
  const int open = DrawGroundLight();
  const Ref<Light> lamp = SceneObject::Create("lamp")->Add<Light>();
  lamp->kind = Light::Kind::Lamp;
  lamp->range = .2f;
  lamp->object->Transform()->SetPosition({.4f, .1f, .4f});  // doesn't reach the middle of the picture
  EXPECT_EQ(DrawGroundLight(), open);
}

// ---- projected shadows

// A camera looks down at a red post that stands on the ground. The post is tilted, so that its edges cross pixels.
struct ProjectedShadowTest : DrawingTest {
  Owned<Material> red = Material::Create("Surface");

  ProjectedShadowTest() {
    const Ref<Camera> camera = AddCamera();
    camera->allowMultisampling = false;
    camera->object->Transform()->SetPositionAndRotation({0, 1, -1}, LookRotation({0, -1, 1}));
    const Ref<MeshRenderer> ground = AddSquare({0, 0, 0});
    ground->object->Transform()->SetRotation(downwards);
    ground->object->Transform()->SetLocalScale(Vector3(8));
    red->SetColor("_Color", {1, 0, 0, 1});
    const Ref<MeshRenderer> post = AddSquare({0, .3f, -.3f}, red.get());
    post->object->Transform()->SetRotation(Euler(0, 0, 8));
    post->object->Transform()->SetLocalScale({.3f, 1, 1});
  }
  // Adds a projector that darkens everything below it.
  static void AddShadow() {
    const Ref<Projector> shadow = SceneObject::Create("shadow")->Add<Projector>();
    shadow->object->Transform()->SetPositionAndRotation({0, 1, 0}, downwards);
    shadow->orthographicSize = 4;
    shadow->farClipPlane = 3;
  }
};

struct GroundPixels {
  int all = 0;
  int unshaded = 0;
};

// Compares the ground around the foot of the post, before and after a shadow falls on it.
static GroundPixels CompareGround(const Texture& open, const Texture& shaded) {
  GroundPixels count;
  for (int y = 20; y < 44; ++y)
    for (int x = 16; x < 48; ++x) {
      const int before = BlueOf(open.At(x, y)), after = BlueOf(shaded.At(x, y));
      const bool isPost = before < 40;  // the red post has almost no blue
      if (isPost) continue;
      ++count.all;
      const bool isUnshaded = after > before * 9 / 10;
      if (isUnshaded) ++count.unshaded;
    }
  return count;
}

TEST_F(ProjectedShadowTest, ReachesTheOutlineOfWhatStandsInIt) {
  const Owned<Texture> open = Draw();
  AddShadow();
  const Owned<Texture> shaded = Draw();
  const GroundPixels pixels = CompareGround(*open, *shaded);
  EXPECT_GT(pixels.all, 300) << "the post covers the ground";
  EXPECT_EQ(pixels.unshaded, 0);
}

// ---- lamps

// With software rendering, lamps are added in a separate pass. It has to work with and without multisampling.
TEST_F(DrawingTest, AMovingLampLightsOnlyWhatItReaches) {
  constexpr int lowestLevelWithLamps = 3;  // in software rendering
  Quality().level = lowestLevelWithLamps;
  AddCamera()->clear = Camera::Clear::Sky;
  constexpr float squareZ = .6f, range = 1;  // m
  AddSquare({0, 0, squareZ});
  const Ref<Light> lamp = SceneObject::Create("lamp")->Add<Light>();
  lamp->kind = Light::Kind::Lamp;
  lamp->color = {1, 0, 0};
  lamp->intensity = 4;
  lamp->range = range;
  const auto redWithLampAt = [&](float z) {
    lamp->object->Transform()->SetPosition({0, 0, z});
    world::Frames();
    return RedOf(MiddleColor());
  };
  for (const int samples : {0, 4}) {
    Quality().samples = samples;
    const int lit = redWithLampAt(squareZ - range / 2);
    const int unlit = redWithLampAt(squareZ - range * 1.2f);
    EXPECT_GT(lit, unlit + 40) << samples << " samples";
  }
}
