// Compares successive frames in every race of the sheets, driven by a practised player. Since it renders the frames, a race takes
// half a minute, and these tests run only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRacePops*'
// EveryRacePops reports objects that appear or disappear abruptly, and how much of the picture that changes. EveryRaceFlickers
// reports where the picture alternates between light and dark. VEXA_ROAD_ALBUM is the folder for pictures of the worst cases.
#include <numeric>
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Files.h"
#include "engine/window/Screen.h"
#include "game/race/cameras/CarCamera.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/ViewChecks.h"

using namespace engine;

static constexpr int width = 640, height = 360;  // pixels

static Owned<Texture> PictureOf(Camera& camera) {
  const Ref<RenderTexture> picture = RenderTexture::Borrow(width, height);
  camera.target = picture;
  camera.Render();
  camera.target = nullptr;
  Owned<Texture> copy = picture->Read();
  RenderTexture::GiveBack(picture);
  return copy;
}

static void SavePicture(const Texture& picture, const std::string& name) {
  if (const char* const album = getenv("VEXA_ROAD_ALBUM"))
    Files::WriteAllBytes(std::string(album) + "/" + name + ".png", picture.EncodePng({.withAlpha = false}));
}

// Drives a race and calls "afterFrame" after each frame. Nothing else is rendered.
static void DriveAndLook(int race, const std::function<void(SheetRace& whole, Camera& camera)>& afterFrame) {
  if (race >= int(SheetRace::All().size())) return;
  Screen::SetDeviceSize(width, height);
  Display::Open(Display::Kind::OffScreen);
  Display::SetUnwatched(true);
  {
    SheetRace whole(*SheetRace::All()[size_t(race)]);
    EXPECT_TRUE(whole.StartForSimulatedPlayer());
    DriveToTheEnd(whole, practised, 120, [&] { afterFrame(whole, *whole.race->Camera()->Camera()); });
  }
  Reset();
  Display::Close();
}

// ---- objects that appear or disappear

namespace {
// What a renderer draws, so that it can be drawn again after the renderer is gone.
struct DrawnObject {
  Bounds bounds;
  std::string path;
  Ref<Mesh> mesh;
  std::vector<Ref<Material>> materials;
  PropertyBlock properties;
  Vector3 position;
  Vector3 scale;
  Quaternion rotation;

  explicit DrawnObject(const Renderer& renderer)
      : bounds(renderer.WorldBounds()),
        path(renderer.object->Path()),
        mesh(renderer.GetMesh()),
        materials(renderer.materials),
        properties(renderer.GetPropertyBlock()) {
    const Transform& transform = *renderer.object->Transform();
    position = transform.Position();
    scale = transform.LossyScale();
    rotation = transform.Rotation();
    std::erase_if(materials, [](const auto& material) { return !material; });
  }
  Ref<SceneObject> CreateCopy() const {
    const Ref<MeshRenderer> copy = SceneObject::Create("copy")->Add<MeshRenderer>();
    copy->mesh = mesh;
    copy->materials = materials;
    copy->SetPropertyBlock(properties);
    copy->object->Transform()->SetPositionAndRotation(position, rotation);
    copy->object->Transform()->SetLocalScale(scale);
    return copy->object;
  }
};
using DrawnObjects = std::map<Renderer*, DrawnObject>;
}  // namespace

static DrawnObjects FindDrawnObjects(const Camera& camera) {
  constexpr float maxSize = 1000;  // m; larger objects, such as the sky, are always drawn
  FrustumPlanes unlimited;
  unlimited.fill({0, 0, 0, 1e9f});
  std::vector<Renderer*> renderers;
  Renderer::Find(unlimited, camera.cullingMask, renderers);
  DrawnObjects objects;
  for (Renderer* renderer : renderers)
    if (renderer->GetMesh() && Magnitude(renderer->WorldBounds().extents) < maxSize) objects.try_emplace(renderer, *renderer);
  return objects;
}
static bool IsInSight(const Camera& camera, const DrawnObject& object) {
  constexpr float minSize = 5;  // pixels
  const float size =
      float(height) * Magnitude(object.bounds.extents) / std::max(Distance(PositionOf(camera), object.bounds.center), 1.f);
  return size > minSize && IsInside(camera.Planes(), object.bounds);
}

// Returns the largest difference of a colour channel.
static int LargestDifference(uint32_t a, uint32_t b) {
  int largest = 0;
  for (int shift : {0, 8, 16}) largest = std::max(largest, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
  return largest;
}
// Returns the number of pixels that differ in "other". The pictures before and after it exclude pixels that change anyway, since
// the camera adapts to the light.
static int CountDifferences(const Texture& before, const Texture& other, const Texture& after) {
  constexpr int minDifference = 20, maxNoise = 6;
  int count = 0;
  for (size_t i = 0; i < other.pixels.size(); ++i)
    if (LargestDifference(before.pixels[i], after.pixels[i]) < maxNoise &&
        LargestDifference(before.pixels[i], other.pixels[i]) > minDifference)
      ++count;
  return count;
}

struct DISABLED_EveryRacePops : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRacePops, PrintAReport) {
  DrawnObjects before;
  Vector3 lastEye(0);
  DriveAndLook(GetParam(), [&](SheetRace& whole, Camera& camera) {
    constexpr float maxMovement = 8;  // m per frame; further than that, the camera has cut to another shot
    constexpr int minPixelsToPrint = 60, minPixelsToSave = 300;
    DrawnObjects now = FindDrawnObjects(camera);
    const auto report = [&](const char* event, const DrawnObject& object, const std::function<void()>& change,
                            const std::function<void()>& undo) {
      const Owned<Texture> first = PictureOf(camera);
      change();
      const Owned<Texture> other = PictureOf(camera);
      undo();
      const int pixels = CountDifferences(*first, *other, *PictureOf(camera)), frame = int(whole.race->TimeElapsed() * 60);
      if (pixels < minPixelsToPrint) return;
      std::cout << event << '\t' << whole.row.id << '\t' << frame << '\t' << pixels << '\t' << object.path << std::endl;
      if (pixels < minPixelsToSave) return;
      SavePicture(*first, whole.row.id + "-" + std::to_string(frame));
      SavePicture(*other, whole.row.id + "-" + std::to_string(frame) + "-otherwise");
    };
    const bool isCut = before.empty() || Distance(PositionOf(camera), lastEye) > maxMovement;
    lastEye = PositionOf(camera);
    if (!isCut && whole.race->EngineState() == ENGINESTATE::running && !whole.race->CurrentScriptedSequence()) {
      for (const auto& [renderer, object] : now)
        if (!before.contains(renderer) && IsInSight(camera, object))
          report(
              "comes", object, [&] { renderer->isShadowOnly = true; }, [&] { renderer->isShadowOnly = false; });
      Ref<SceneObject> copy;
      for (const auto& [renderer, object] : before)
        if (!now.contains(renderer) && object.mesh && IsInSight(camera, object))
          report(
              "goes", object, [&] { copy = object.CreateCopy(); }, [&] { copy->Destroy(); });
    }
    before = std::move(now);
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRacePops, SheetRace::Numbers());

// ---- flickering

static constexpr int block = 8, columns = width / block, rows = height / block;  // pixels
using Blocks = std::vector<float>;                                               // brightness of each block, 0 to 255

static Blocks BlocksOf(const Texture& picture) {
  Blocks blocks(size_t(columns * rows));
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const uint32_t pixel = picture.pixels[size_t(y * width + x)];
      const float brightness = .3f * float(pixel & 255) + .6f * float(pixel >> 8 & 255) + .1f * float(pixel >> 16 & 255);
      blocks[size_t(y / block * columns + x / block)] += brightness / (block * block);
    }
  return blocks;
}

struct DISABLED_EveryRaceFlickers : testing::TestWithParam<int> {};

// Analyses half a second at intervals of some seconds. Particles flicker more than in the game, which moves them in each frame that
// it renders.
TEST_P(DISABLED_EveryRaceFlickers, PrintAReport) {
  constexpr float interval = 7;  // s
  constexpr size_t frames = 32, firstFrame = 3;
  float nextTime = 4;  // s of the race
  std::vector<Blocks> series;
  DriveAndLook(GetParam(), [&](SheetRace& whole, Camera& camera) {
    if (whole.race->TimeElapsed() < nextTime) return;
    const Owned<Texture> picture = PictureOf(camera);
    series.push_back(BlocksOf(*picture));
    if (series.size() < frames) return;
    Blocks flicker(size_t(columns * rows));
    for (size_t t = firstFrame; t + 1 < frames; ++t)
      for (size_t i = 0; i < flicker.size(); ++i) {
        const float before = series[t - 1][i] - series[t - 2][i], now = series[t][i] - series[t - 1][i],
                    after = series[t + 1][i] - series[t][i];
        if (now * before < 0 && now * after < 0)
          flicker[i] += std::min({std::abs(before), std::abs(now), std::abs(after)}) / float(frames);
      }
    const size_t worst = size_t(std::ranges::max_element(flicker) - flicker.begin());
    const std::string name = whole.row.id + "-" + std::to_string(int(nextTime));
    std::cout << "flickers\t" << name << "\tby " << flicker[worst] << " at " << int(worst) % columns * block << ' '
              << height - int(worst) / columns * block << ", all of it by "
              << std::accumulate(flicker.begin(), flicker.end(), 0.f) / float(flicker.size()) << '\t' << PieceUnder(whole.Player())
              << std::endl;
    SavePicture(*picture, name);
    series.clear();
    nextTime = whole.race->TimeElapsed() + interval;
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceFlickers, SheetRace::Numbers());
