// Measures the generation of car shapes, for a car of each class and two further cars. The label is a checksum of all vertices and
// triangles, which changes only if a shape does.
#include <benchmark/benchmark.h>
#include <cstdint>
#include <string>
#include "content/cars/CarMaker.h"

using content::CarClass;

static constexpr struct {
  const char* id;
  CarClass carClass;
  int tier;
} cars[] = {
    {"impala", CarClass::Classic, 1},
    {"gtx", CarClass::Muscle, 2},
    {"civic", CarClass::Street, 3},
    {"supra", CarClass::Sport, 4},
    {"gt40", CarClass::Super, 5},
    {"agera", CarClass::Hyper, 5},
    {"mini", CarClass::Street, 1},
    {"vorlan", CarClass::Street, 2},
};

namespace {
// Calculates the 64-bit hash FNV-1a.
class Checksum {
 public:
  void Add(const engine::Mesh& mesh) {
    for (const engine::Vertex& vertex : mesh.vertices) {
      AddBytes(&vertex.position, sizeof vertex.position);
      AddBytes(&vertex.normal, sizeof vertex.normal);
    }
    AddBytes(mesh.triangles.data(), mesh.triangles.size() * sizeof mesh.triangles[0]);
  }
  uint64_t Value() const { return value; }

 private:
  void AddBytes(const void* data, size_t size) {
    for (size_t i = 0; i < size; ++i) value = (value ^ static_cast<const uint8_t*>(data)[i]) * 1099511628211u;
  }
  uint64_t value = 14695981039346656037u;
};
}  // namespace

static void MakeCars(benchmark::State& state) {
  Checksum checksum;
  for (auto _ : state) {
    checksum = {};
    for (const auto& [id, carClass, tier] : cars) {
      const content::Car car = content::MakeCar(id, carClass, tier);
      state.PauseTiming();
      for (const content::CarPiece& piece : car.pieces) checksum.Add(*piece.mesh);
      state.ResumeTiming();
    }
  }
  state.SetLabel(std::to_string(checksum.Value()));
}
BENCHMARK(MakeCars)->Name("the shapes of eight cars")->Unit(benchmark::kMillisecond);
