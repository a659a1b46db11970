// Measures the frames of a race:
//   Drawing               with 60,000 triangles in 150 draws, at up to 1280 × 720
//   FrameWithoutDrawing   while no display is open: particles, and making their 5000 vertices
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

    camera = SceneObject::Create("camera");
    camera->tag = "MainCamera";
    camera->Add<Camera>()->farPlane = 4500;
    camera->Add<Skybox>()->material = sky.get();
    camera->Transform()->SetPosition({0, 2, 40});
    SetScheme(SchemeOf(Area::River, Hour::Dusk), *SceneObject::Create("sun")->Add<Light>(), *sky);
  }

  Ref<SceneObject> camera;

 private:
  void AddRoad() {
    Vector3 end(0);
    for (int i = 0; i < 5; ++i) {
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
    constexpr float firstPost = 50, distance = 4, besideMiddle = 6;  // m
    const Ref<SceneObject> post = SceneObject::Create("post");
    post->Add<MeshRenderer>()->mesh = CubeMesh();
    post->Transform()->SetPosition({index % 2 ? besideMiddle : -besideMiddle, 0.5f, firstPost + float(index) * distance});
    post->Transform()->SetLocalScale({0.2f, 1, 0.2f});
  }

  // Cars drive on two lanes, in turn.
  void AddCar(int index) {
    constexpr float firstCar = 48, distance = 9, besideMiddle = 2;  // m
    constexpr std::array ids{"challenger1970", "skylineR34", "yambo", "gt40"};
    bodies.push_back(MakeWholeCar(MakeCar(ids[size_t(index) % ids.size()], CarClass::Street, /*tier=*/3)));
    const Ref<SceneObject> car = SceneObject::Create("car");
    car->Add<MeshRenderer>()->mesh = bodies.back().get();
    car->Transform()->SetPosition({index % 2 ? besideMiddle : -besideMiddle, 0.05f, firstCar + float(index) * distance});
  }

  std::vector<Piece> pieces;
  std::vector<Owned<Mesh>> bodies;
  Owned<Material> sky = Material::Create("Sky");
};

void Drawing(benchmark::State& state) {
  if (!Display::IsOpen()) Display::Open(Display::Kind::OffScreen);
  const int qualityLevel = int(state.range(0)), samples = int(state.range(1)), width = int(state.range(2));
  RaceScene race(/*carCount=*/4);
  Screen::SetDeviceSize(width, width * 9 / 16);
  Quality().level = qualityLevel;
  Quality().samples = samples;
  auto frame = [] {
    RunFrame(1 / 60.);
    glFinish();  // waits until the frame is drawn
  };
  for (int i = 0; i < 3; ++i) frame();  // the first frames also load shaders

  const std::clock_t start = std::clock();
  for (auto _ : state) frame();

  state.counters["CPU time of all threads, ms"] = double(std::clock() - start) / CLOCKS_PER_SEC * 1000 / double(state.iterations());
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
  constexpr int systems = 10, particlesPerSystem = 500;
  for (int i = 0; i < systems; ++i) {
    Ref<ParticleSystem> smoke = MakeEffect("tyreSmoke");
    smoke->settings.life = {1000, 1000};  // s: none disappears
    smoke->settings.maxParticles = particlesPerSystem;
    smoke->object->Transform()->SetPosition({0, 0, 60.f + float(i)});
    smoke->Emit(particlesPerSystem);
  }
  std::vector<ParticleVertex> vertices;
  const ParticleSystem::Viewer viewer{.position = race.camera->Transform()->Position()};
  for (auto _ : state) {
    RunFrame(1 / 60.);
    vertices.clear();
    for (auto& system : SceneObject::AllInScenes<ParticleSystem>()) system->AppendVertices(vertices, viewer);
  }
  state.counters["particles"] = double(vertices.size());
}
BENCHMARK(FrameWithoutDrawing)->Unit(benchmark::kMillisecond);

}  // namespace
