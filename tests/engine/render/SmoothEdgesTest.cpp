// Tests of smooth edges: by multisampling, by a filter where that isn't available, and by averaging several pictures.
#include "engine/render/Quality.h"
#include "tests/engine/render/DrawingTest.h"
using namespace engine;

struct SmoothEdgesTest : DrawingTest {
  Shader blackShader{"Black", "Black.frag", ShaderThatReturns("vec4(0, 0, 0, 1)")};
  Owned<Material> black = Material::Create(&blackShader);
};

TEST_F(SmoothEdgesTest, RepeatedRenderingSmoothsEdges) {
  const Owned<RenderTexture> picture = RenderTexture::Create(64, 64);
  const Ref<Camera> camera = AddCamera();
  camera->SetEnabled(false);
  camera->clear = Camera::Clear::Sky;
  camera->target = picture.get();
  camera->allowMultisampling = false;
  const auto lightInColumn = [&](int x) { return RedOf(picture->Read()->At(x, 32)); };

  // The square's left edge is a quarter of a pixel to the right of the picture's middle, where column 32 begins. So the centre of
  // this column's pixels is just inside the square.
  constexpr int outside = 30, edge = 32, inside = 34;  // columns
  constexpr float quarterPixel = .003f;                // m at the square's distance
  AddSquare({.5f + quarterPixel, 0, .6f}, black.get());

  camera->Render();
  const int squareLight = lightInColumn(inside), skyLight = lightInColumn(outside);
  EXPECT_EQ(lightInColumn(edge), squareLight);

  for (int i = 1; i < 8; ++i) {
    camera->accumulatedFrames = i;
    camera->Render();
  }
  EXPECT_GT(lightInColumn(edge), squareLight + 20);
  EXPECT_LT(lightInColumn(edge), skyLight - 20);
  EXPECT_NEAR(lightInColumn(inside), squareLight, 3);
  EXPECT_NEAR(lightInColumn(outside), skyLight, 3);
}

struct PixelChanges {
  int atEdges = 0;
  int elsewhere = 0;
};

// Counts the pixels that smoothing has changed in the middle of a picture.
static PixelChanges CompareSmoothing(const Texture& rough, const Texture& smooth) {
  PixelChanges changes;
  for (int y = 16; y < 48; ++y)
    for (int x = 8; x < 56; ++x) {
      const auto roughLight = [&](int column) { return GreenOf(rough.At(column, y)); };
      const bool isChanged = std::abs(GreenOf(smooth.At(x, y)) - roughLight(x)) > 8;
      const bool isAtEdge = std::abs(roughLight(x - 2) - roughLight(x + 2)) > 40;
      if (isChanged && isAtEdge) ++changes.atEdges;
      if (isChanged && !isAtEdge) ++changes.elsewhere;
    }
  return changes;
}

// Without multisampling, as in software rendering.
TEST_F(SmoothEdgesTest, AFilterSmoothsEdgesAndNothingElse) {
  constexpr int lowestSmoothLevel = 3;
  Quality().level = lowestSmoothLevel;
  const Ref<MeshRenderer> square = AddSquare({.5f, 0, .6f}, black.get());
  square->object->Transform()->SetRotation(Euler(0, 0, 8));  // tilted, so that its edges cross pixels
  const Ref<Camera> camera = AddCamera();
  camera->clear = Camera::Clear::Sky;
  const Owned<Texture> smooth = Draw();
  camera->allowMultisampling = false;  // also disables the filter that replaces multisampling
  const Owned<Texture> rough = Draw();

  const PixelChanges changes = CompareSmoothing(*rough, *smooth);
  EXPECT_GT(changes.atEdges, 16);
  EXPECT_EQ(changes.elsewhere, 0);
}

// A pixel at an edge is drawn as soon as one of its samples lies on the face, even if its centre doesn't. Light computed for that
// centre would be extrapolated, and could be brighter than anywhere on the face.
TEST_F(SmoothEdgesTest, EdgesAreNoBrighterThanTheirFace) {
  Quality().samples = 4;
  AddCamera();
  const Owned<Material> dark = Material::Create("Surface");
  dark->SetColor("_Color", {.2f, .2f, .2f, 1});
  const Ref<MeshRenderer> strip = AddSquare({0, 0, 1}, dark.get());
  strip->object->Transform()->SetLocalScale({1, .01f, 1});
  strip->object->Transform()->SetRotation(Euler(0, 0, 8));
  const Owned<Mesh> mesh(new Mesh);  // a copy, since all squares share one mesh
  mesh->vertices = strip->mesh->vertices;
  mesh->triangles = strip->mesh->triangles;
  strip->mesh = mesh.get();

  constexpr uint32_t fullLight = 0xFFFFFFFF, noLight = 0xFF000000;
  const auto brightestRed = [&](uint32_t lightOfLowerCorners) {
    for (Vertex& corner : mesh->vertices) corner.light = corner.position.y < 0 ? lightOfLowerCorners : fullLight;
    mesh->Changed();
    const Owned<Texture> picture = Draw();
    return RedOf(std::ranges::max(picture->pixels, {}, &RedOf));
  };
  const int evenlyLit = brightestRed(fullLight);
  EXPECT_GT(evenlyLit, 20);
  EXPECT_LE(brightestRed(noLight), evenlyLit) << "the light was extrapolated beyond the strip's edge";
}
