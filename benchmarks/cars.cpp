// Measures the generation of car shapes. The label is a checksum of all vertices, which changes only if a shape does.
#include <benchmark/benchmark.h>
#include "content/cars/CarMaker.h"

static void MakeCars(benchmark::State& state) {
  static constexpr const char* ids[] = {"civic", "supra", "mustang", "countach", "charger", "veyron", "impreza", "camaro"};
  uint64_t digest = 14695981039346656037u;
  auto add = [&](const void* data, size_t size) {
    for (size_t i = 0; i < size; ++i) digest = (digest ^ static_cast<const uint8_t*>(data)[i]) * 1099511628211u;
  };
  for (auto _ : state) {
    digest = 14695981039346656037u;
    for (int i = 0; i < int(std::size(ids)); ++i) {
      const content::Car car = content::MakeCar(ids[i], content::CarClass(i % 6), 1 + i % 5);
      state.PauseTiming();
      for (const content::CarPiece& piece : car.pieces) {
        for (const auto& vertex : piece.mesh->vertices) {
          add(&vertex.position, sizeof vertex.position);
          add(&vertex.normal, sizeof vertex.normal);
        }
        add(piece.mesh->triangles.data(), piece.mesh->triangles.size() * sizeof piece.mesh->triangles[0]);
      }
      state.ResumeTiming();
    }
  }
  state.SetLabel(std::to_string(digest));
}
BENCHMARK(MakeCars)->Name("the shapes of eight cars")->Unit(benchmark::kMillisecond);
