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
    Files::WriteAllBytes(std::string(album) + "/" + name + ".png", picture.EncodePng(false));
}

// Drives a race and calls "look" after each frame. Nothing else is rendered.
static void DriveSeen(int race, const std::function<void(SheetRace& whole, Camera& camera)>& look) {
  if (race >= int(SheetRace::All().size())) return;
  Screen::SetSize(width, height);
  Display::Open(Display::Kind::OffScreen);
  Display::SetUnwatched(true);
  {
    SheetRace whole(*SheetRace::All()[size_t(race)]);
    EXPECT_TRUE(whole.StartForSimulatedPlayer());
    DriveToTheEnd(whole, practised, 120, [&] { look(whole, *whole.race->Camera()->Camera()); });
  }
  Reset();
  Display::Close();
}

// ---- objects that appear or disappear

namespace {
// What a renderer draws, so that it can be drawn again after the renderer is gone.
struct Drawn {
  Bounds box;
  std::string path;
  Ref<Mesh> mesh;
  std::vector<Ref<Material>> materials;
  PropertyBlock block;
  Vector3 place, scale;
  Quaternion turn;

  explicit Drawn(const Renderer& part)
      : box(part.WorldBounds()),
        path(part.object->Path()),
        mesh(part.GetMesh()),
        materials(part.materials),
        block(part.GetPropertyBlock()) {
    const Transform& at = *part.object->Transform();
    place = at.Position();
    scale = at.LossyScale();
    turn = at.Rotation();
    std::erase_if(materials, [](const auto& material) { return !material; });
  }
  Ref<SceneObject> Again() const {
    const Ref<MeshRenderer> part = SceneObject::Create("again")->Add<MeshRenderer>();
    part->mesh = mesh;
    part->materials = materials;
    part->SetPropertyBlock(block);
    part->object->Transform()->SetPositionAndRotation(place, turn);
    part->object->Transform()->SetLocalScale(scale);
    return part->object;
  }
};
using AllDrawn = std::map<Renderer*, Drawn>;
}  // namespace

static AllDrawn WhatIsOn(const Camera& camera) {
  constexpr float endless = 1000;  // m
  FrustumPlanes everywhere;
  everywhere.fill({0, 0, 0, 1e9f});
  std::vector<Renderer*> found;
  Renderer::Find(everywhere, camera.cullingMask, found);
  AllDrawn all;
  for (Renderer* part : found)
    if (part->GetMesh() && Magnitude(part->WorldBounds().extents) < endless) all.try_emplace(part, *part);
  return all;
}
static bool IsInSight(const Camera& camera, const Drawn& part) {
  constexpr float smallest = 5;  // pixels
  const float size = float(height) * Magnitude(part.box.extents) / std::max(Distance(PositionOf(camera), part.box.center), 1.f);
  return size > smallest && IsInside(camera.Planes(), part.box);
}

// Returns the largest difference of a colour channel.
static int Off(uint32_t a, uint32_t b) {
  int most = 0;
  for (int shift : {0, 8, 16}) most = std::max(most, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
  return most;
}
// Returns the number of pixels that differ in "other". The pictures before and after it exclude pixels that change anyway, since
// the camera adapts to the light.
static int Differing(const Texture& before, const Texture& other, const Texture& after) {
  constexpr int strikes = 20, same = 6;
  int count = 0;
  for (size_t i = 0; i < other.pixels.size(); ++i)
    if (Off(before.pixels[i], after.pixels[i]) < same && Off(before.pixels[i], other.pixels[i]) > strikes) ++count;
  return count;
}

struct DISABLED_EveryRacePops : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRacePops, PrintAReport) {
  AllDrawn before;
  Vector3 eye(0);
  DriveSeen(GetParam(), [&](SheetRace& whole, Camera& camera) {
    constexpr float cut = 8;                             // m per frame; further than that, the camera has cut to another shot
    constexpr int worthALine = 60, worthAPicture = 300;  // pixels
    AllDrawn now = WhatIsOn(camera);
    const auto tell = [&](const char* what, const Drawn& part, const std::function<void()>& change,
                          const std::function<void()>& undo) {
      const Owned<Texture> first = PictureOf(camera);
      change();
      const Owned<Texture> other = PictureOf(camera);
      undo();
      const int pixels = Differing(*first, *other, *PictureOf(camera)), frame = int(whole.race->TimeElapsed() * 60);
      if (pixels < worthALine) return;
      std::cout << what << '\t' << whole.row.id << '\t' << frame << '\t' << pixels << '\t' << part.path << std::endl;
      if (pixels < worthAPicture) return;
      SavePicture(*first, whole.row.id + "-" + std::to_string(frame));
      SavePicture(*other, whole.row.id + "-" + std::to_string(frame) + "-otherwise");
    };
    const bool isCut = before.empty() || Distance(PositionOf(camera), eye) > cut;
    eye = PositionOf(camera);
    if (!isCut && whole.race->EngineState() == ENGINESTATE::running && !whole.race->CurrentScriptedSequence()) {
      for (const auto& [part, drawn] : now)
        if (!before.contains(part) && IsInSight(camera, drawn))
          tell(
              "comes", drawn, [&] { part->isShadowOnly = true; }, [&] { part->isShadowOnly = false; });
      Ref<SceneObject> again;
      for (const auto& [part, drawn] : before)
        if (!now.contains(part) && drawn.mesh && IsInSight(camera, drawn))
          tell(
              "goes", drawn, [&] { again = drawn.Again(); }, [&] { again->Destroy(); });
    }
    before = std::move(now);
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRacePops, SheetRace::Numbers());

// ---- flickering

static constexpr int block = 8, columns = width / block, rows = height / block;  // pixels
using Blocks = std::vector<float>;                                               // brightness of each block, 0 to 255

static Blocks BlocksOf(const Texture& picture) {
  Blocks all(size_t(columns * rows));
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const uint32_t pixel = picture.pixels[size_t(y * width + x)];
      const float light = .3f * float(pixel & 255) + .6f * float(pixel >> 8 & 255) + .1f * float(pixel >> 16 & 255);
      all[size_t(y / block * columns + x / block)] += light / (block * block);
    }
  return all;
}

struct DISABLED_EveryRaceFlickers : testing::TestWithParam<int> {};

// Analyses half a second at intervals of some seconds. Particles flicker more than in the game, which moves them in each frame that
// it renders.
TEST_P(DISABLED_EveryRaceFlickers, PrintAReport) {
  constexpr float apart = 7;  // s
  constexpr size_t frames = 32, settled = 3;
  float next = 4;
  std::vector<Blocks> series;
  DriveSeen(GetParam(), [&](SheetRace& whole, Camera& camera) {
    if (whole.race->TimeElapsed() < next) return;
    const Owned<Texture> picture = PictureOf(camera);
    series.push_back(BlocksOf(*picture));
    if (series.size() < frames) return;
    Blocks flicker(size_t(columns * rows));
    for (size_t t = settled; t + 1 < frames; ++t)
      for (size_t i = 0; i < flicker.size(); ++i) {
        const float before = series[t - 1][i] - series[t - 2][i], now = series[t][i] - series[t - 1][i],
                    after = series[t + 1][i] - series[t][i];
        if (now * before < 0 && now * after < 0)
          flicker[i] += std::min({std::abs(before), std::abs(now), std::abs(after)}) / float(frames);
      }
    const size_t worst = size_t(std::ranges::max_element(flicker) - flicker.begin());
    const std::string name = whole.row.id + "-" + std::to_string(int(next));
    std::cout << "flickers\t" << name << "\tby " << flicker[worst] << " at " << int(worst) % columns * block << ' '
              << height - int(worst) / columns * block << ", all of it by "
              << std::accumulate(flicker.begin(), flicker.end(), 0.f) / float(flicker.size()) << '\t' << PieceUnder(whole.Player())
              << std::endl;
    SavePicture(*picture, name);
    series.clear();
    next = whole.race->TimeElapsed() + apart;
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceFlickers, SheetRace::Numbers());
