// Tests of shadows and lamps.
#include "engine/render/Light.h"
#include "engine/render/Projector.h"
#include "engine/render/Quality.h"
#include "tests/engine/render/Drawn.h"
using namespace engine;

TEST_F(Drawn, ShadowsFallOnWhatReceivesThem) {
  auto camera = Eye();
  camera->object->Transform()->SetPosition({0, 2, 0});
  camera->object->Transform()->SetRotation(LookRotation(-Vector3Up, Vector3Forward));
  auto sun = SceneObject::Create("sun")->Add<Light>();
  sun->object->Transform()->SetRotation(LookRotation({1, -1, 0}, Vector3Forward));
  sun->shadowStrength = 1;
  auto ground = Square({0, 0, 0});
  ground->object->Transform()->SetRotation(LookRotation(-Vector3Up, Vector3Forward));
  auto roof = Square({-3, 3, 0});  // the roof is between the ground and the sun, outside the view
  roof->object->Transform()->SetRotation(LookRotation(-Vector3Up, Vector3Forward));
  auto light = [] {
    world::Frames();
    return MiddleColor() & 255;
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
  int brightPixels = 0, groundPixels = 0;  // bright: the shadow is missing there
  for (int y = 20; y < 44; ++y)
    for (int x = 16; x < 48; ++x) {
      const int before = open->At(x, y) >> 16 & 255, after = shaded->At(x, y) >> 16 & 255;
      if (before < 40) continue;  // skips the post
      ++groundPixels;
      if (after > before * 9 / 10) ++brightPixels;
    }
  EXPECT_GT(groundPixels, 300);
  EXPECT_EQ(brightPixels, 0);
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
      return RedOf(MiddleColor());
    };
    EXPECT_GT(redAt(.1f), redAt(-.6f) + 40) << samples << " samples";
  }
}
