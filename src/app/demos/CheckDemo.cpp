// Checks all cars or track pieces, and reports their errors and which are the most expensive: ./play --headless --demo check
#include <chrono>
#include "app/demos/Demo.h"
#include "app/demos/Faults.h"
#include "content/tracks/PieceNames.h"
#include "engine/core/Core.h"
#include "engine/core/Program.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/data/Sheet.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/assembly/VehicleBuilder.h"

using namespace engine;
using KovraEngine::TrackPiece, KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

namespace {

size_t CountTrianglesOf(SceneObject& object) {
  size_t count = 0;
  for (auto& renderer : object.All<MeshRenderer>(Scope::Descendants))
    if (renderer->mesh) count += CountTriangles(*renderer->mesh);
  return count;
}

// Measures how long each object takes to create, and how many triangles it has, to list the most expensive ones.
class CostList {
 public:
  // Calls `create`, and returns the created object. Adds the object to the list, unless it is null.
  template <class F> auto Measure(const std::string& name, F create) {
    const auto start = std::chrono::steady_clock::now();
    const auto created = create();
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    if (created) costs.push_back({name, int(std::lround(seconds * 1000)), CountTrianglesOf(*created->object)});
    return created;
  }
  void Log() {
    LogHighest("Slowest to create, ms:", &Cost::milliseconds);
    LogHighest("Most triangles:", &Cost::triangles);
  }

 private:
  struct Cost {
    std::string name;
    int milliseconds;
    size_t triangles;
  };
  template <class Number> void LogHighest(std::string text, Number Cost::*column) {
    constexpr size_t maxListed = 5;
    std::ranges::sort(costs, std::greater(), column);
    for (size_t i = 0; i < std::min(costs.size(), maxListed); ++i)
      text += "  " + costs[i].name + " " + std::to_string(costs[i].*column);
    LogInfo(text);
  }
  std::vector<Cost> costs;
};

struct Choice {
  bool cars;
  bool roads;
};

// Checks one object per frame, so that objects are destroyed in between. Then ends the program, unless it has a window.
class Checks : public Component {
 public:
  Routine Run(Choice choice) {
    if (choice.cars) co_await CheckVehicles();
    if (choice.roads) co_await CheckPieces();
    if (Program::isHeadless) Program::Quit();
  }

 private:
  static Routine CheckVehicles() {
    int count = 0, errors = 0;
    CostList costs;
    for (const Row<DCar> car : DCar::AllCars()) {
      const Ref<Vehicle> vehicle = costs.Measure(
          car->id, [&] { return VehicleBuilder::Build(*car->GetDefaultDescriptor(), {.Purpose = DPurpose::ePurpose::player}); });
      if (!vehicle) {
        LogError("Vehicle is null: " + car->id);
        ++errors;
        continue;
      }
      ++count;
      if (const std::string fault = FaultOf(*vehicle); !fault.empty()) {
        LogError("Error: " + fault + " for Car:" + car->id);
        ++errors;
      }
      vehicle->object->Destroy();
      co_await NextFrame();
    }
    LogInfo("Completed checked:" + std::to_string(count) + (errors ? " with Errors:" + std::to_string(errors) : " No Errors"));
    costs.Log();
  }

  static Routine CheckPieces() {
    int faultlessPieces = 0;
    CostList costs;
    for (const std::string& name : content::AllPieceNames()) {
      const Ref<TrackPiece> piece = costs.Measure(name, [&] { return MakePiece(name); });
      if (!piece) {
        LogError("track is null: " + name);
        continue;
      }
      co_await NextFrame();  // the physics engine adds new colliders in the next frame
      const std::string fault = FaultOf(*piece);
      if (fault.empty()) ++faultlessPieces;
      else LogError("Failed to update:" + name + ": " + fault);
      piece->object->Destroy();
      co_await NextFrame();
    }
    LogInfo("Completed Update All: " + std::to_string(faultlessPieces));
    costs.Log();
  }
  static Ref<TrackPiece> MakePiece(const std::string& name) {
    const Ref<SceneObject> original = Resources::Load<SceneObject>("Development/Trackpieces/" + name);
    return original ? original->Copy()->Get<TrackPiece>() : nullptr;
  }
};

PictureAfter Begin(const std::string& argument) {
  const Choice choice{.cars = argument.empty() || argument == "cars", .roads = argument.empty() || argument == "roads"};
  if (!choice.cars && !choice.roads) throw std::invalid_argument("unknown choice: " + argument);
  const Ref<Checks> checks = SceneObject::Create("checks")->Add<Checks>();
  checks->StartRoutine(checks->Run(choice));
  return PictureAfter{1};  // this demo only writes to the log; its picture is empty
}

const Demo demo("check", "checks cars and pieces of road for errors, and lists the slowest; check:cars, check:roads", &Begin);

}  // namespace
