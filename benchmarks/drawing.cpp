// Measures frames of a scene like a race. x points to the right, y up, and z along the road.
//   Drawing               draws 60,000 triangles in 150 draws, at up to 1280 × 720
//   FrameWithoutDrawing   moves 5000 particles and makes their vertices, while no display is open
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>
#include <ctime>
#include "content/cars/CarMeshes.h"
#include "content/effects/Effects.h"
#include "content/tracks/Scheme.h"
#include "engine/core/Core.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Light.h"
#include "engine/render/Quality.h"
#include "engine/render/Shapes.h"
#include "engine/window/Screen.h"

using namespace engine;
using namespace content;

namespace {

// A straight road with cars and posts, and a camera that looks along it.
class RaceScene {
 public:
  explicit RaceScene(int carCount) {
    constexpr int postCount = 75;
    Reset();  // removes the scene of the previous benchmark
    AddRoad();
    for (int i = 0; i < carCount; ++i) AddCar(i);
    for (int i = 0; i < postCount; ++i) AddPost(i);

    AddCamera();
    SetScheme(SchemeOf(Area::River, Hour::Dusk), *SceneObject::Create("sun")->Add<Light>(), *sky);
  }
  static constexpr Vector3 cameraPosition{0, 2, 40};

 private:
  void AddCamera() {
    const Ref<SceneObject> camera = SceneObject::Create("camera");
    camera->tag = "MainCamera";
    camera->Add<Camera>()->farPlane = 4500;
    camera->Add<Skybox>()->material = sky.get();
    camera->Transform()->SetPosition(cameraPosition);
  }

  void AddRoad() {
    constexpr int pieceCount = 5;
    Vector3 end(0);  // of the previous piece
    for (int i = 0; i < pieceCount; ++i) {
      const Piece& piece = pieces.emplace_back(MakePiece(Area::River, Shape::Straight, uint32_t(i)));
      const Ref<SceneObject> object = SceneObject::Create("piece");
      object->Transform()->SetPosition(end);
      for (Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()}) {
        const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
        renderer->mesh = mesh;
        renderer->castsShadow = mesh != piece.road.get();
      }
      end += piece.exit;
    }
  }

  // Posts stand on both sides of the road, in turn.
  static void AddPost(int index) {
    const float x = index % 2 ? 6 : -6;
    const float z = 50 + 4 * float(index);
    const Ref<SceneObject> post = SceneObject::Create("post");
    post->Add<MeshRenderer>()->mesh = CubeMesh();
    post->Transform()->SetPosition({x, .5f, z});
    post->Transform()->SetLocalScale({.2f, 1, .2f});
  }

  // Cars drive on two lanes, in turn.
  void AddCar(int index) {
    const float x = index % 2 ? 2 : -2;
    const float z = 48 + 9 * float(index);
    constexpr std::array ids{"challenger1970", "skylineR34", "yambo", "gt40"};
    bodies.push_back(MakeWholeCar(MakeCar(ids[size_t(index) % ids.size()], CarClass::Street, /*tier=*/3)));
    const Ref<SceneObject> car = SceneObject::Create("car");
    car->Add<MeshRenderer>()->mesh = bodies.back().get();
    car->Transform()->SetPosition({x, .05f, z});
  }

  std::vector<Piece> pieces;
  std::vector<Owned<Mesh>> bodies;
  Owned<Material> sky = Material::Create("Sky");
};

void DrawFrame() {
  RunFrame(1 / 60.);
  glFinish();  // waits until the frame is drawn
}

void Drawing(benchmark::State& state) {
  if (!Display::IsOpen()) Display::Open(Display::Kind::OffScreen);
  const RaceScene race(/*carCount=*/4);
  Quality().level = int(state.range(0));
  Quality().samples = int(state.range(1));
  const int width = int(state.range(2));
  Screen::SetDeviceSize(width, width * 9 / 16);
  for (int i = 0; i < 3; ++i) DrawFrame();  // the first frames also load shaders

  const std::clock_t start = std::clock();
  for (auto _ : state) DrawFrame();
  const double time = double(std::clock() - start) / CLOCKS_PER_SEC;  // s

  state.counters["CPU time of all threads, ms"] = time * 1000 / double(state.iterations());
  state.counters["pixels"] = Screen::Width() * Screen::Height();
  state.counters["draws"] = Display::LastCounts().draws;
  state.counters["triangles"] = Display::LastCounts().triangles;
}
BENCHMARK(Drawing)  // the lowest quality at three sizes, then a medium and the highest one; see Quality.h
    ->ArgNames({"level", "samples", "width"})
    ->Args({0, 0, 640})
    ->Args({0, 0, 960})
    ->Args({0, 0, 1280})
    ->Args({3, 0, 1280})
    ->Args({5, 4, 1280})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

void FrameWithoutDrawing(benchmark::State& state) {
  if (Display::IsOpen()) Display::Close();
  const RaceScene race(/*carCount=*/0);
  constexpr int systemCount = 10;
  constexpr int particlesPerSystem = 500;
  for (int i = 0; i < systemCount; ++i) {
    Ref<ParticleSystem> smoke = MakeEffect("tyreSmoke");
    smoke->settings.life = {1000, 1000};  // s: none disappears
    smoke->settings.maxParticles = particlesPerSystem;
    smoke->object->Transform()->SetPosition({0, 0, 60.f + float(i)});
    smoke->Emit(particlesPerSystem);
  }
  std::vector<ParticleVertex> vertices;
  const ParticleSystem::Viewer viewer{.position = RaceScene::cameraPosition};
  for (auto _ : state) {
    RunFrame(1 / 60.);
    vertices.clear();
    for (auto& system : SceneObject::AllInScenes<ParticleSystem>()) system->AppendVertices(vertices, viewer);
  }
  state.counters["particles"] = double(vertices.size());
}
BENCHMARK(FrameWithoutDrawing)->Unit(benchmark::kMillisecond);

}  // namespace
