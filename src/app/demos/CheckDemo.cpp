// Checks all cars or track pieces, and reports their errors and which are the most expensive: ./play --headless --demo check
#include <chrono>
#include "app/demos/Demo.h"
#include "content/tracks/PieceModel.h"
#include "core/Layers.h"
#include "engine/core/Core.h"
#include "engine/core/Program.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Projector.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/data/Sheet.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackResources.h"
#include "game/vehicle/assembly/VehicleBuilder.h"

using namespace engine;
using KovraEngine::TrackPiece, KovraEngine::TrackResources, KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

namespace {

// Counts the triangles of an object and its children.
size_t CountTrianglesOf(SceneObject& object) {
  size_t count = 0;
  for (auto& renderer : object.All<MeshRenderer>(Scope::Descendants))
    if (renderer->mesh) count += CountTriangles(*renderer->mesh);
  return count;
}

// Measures how long each object takes to create, and how many triangles it has, to list the most expensive ones.
class CostList {
 public:
  template <class F> auto Measure(const std::string& name, F make) {
    const auto start = std::chrono::steady_clock::now();
    auto created = make();
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    if (created) costs.push_back({int(std::lround(seconds * 1000)), CountTrianglesOf(*created->object), name});
    return created;
  }
  void Log() {
    auto log = [this](const char* title, auto column) {
      constexpr size_t maxListed = 5;
      std::ranges::sort(costs, std::greater(), column);
      std::string text = title;
      for (size_t i = 0; i < std::min(costs.size(), maxListed); ++i)
        text += "  " + costs[i].name + " " + std::to_string(costs[i].*column);
      LogInfo(text);
    };
    log("Slowest to create, ms:", &Cost::milliseconds);
    log("Most triangles:", &Cost::triangles);
  }

 private:
  struct Cost {
    int milliseconds;
    size_t triangles;
    std::string name;
  };
  std::vector<Cost> costs;
};

// Checks one object per frame, so that objects are destroyed in between.
class Checks : public Component {
 public:
  Routine CheckVehicles() {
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

  // Logs "Failed to update" for each piece with a fault, and at the end the number of pieces without any.
  Routine CheckPieces() {
    int faultlessPieces = 0;
    CostList costs;
    for (const std::string& name : content::AllPieceNames()) {
      const Ref<TrackPiece> piece = costs.Measure(name, [&]() -> Ref<TrackPiece> {
        const Ref<SceneObject> original = Resources::Load<SceneObject>("Development/Trackpieces/" + name);
        return original ? original->Copy()->Get<TrackPiece>() : nullptr;
      });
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

  // choice: "cars", "roads", or "" for both
  Routine Run(std::string choice) {
    if (choice != "roads") {
      Routine check = CheckVehicles();
      co_await check;
    }
    if (choice != "cars") {
      Routine check = CheckPieces();
      co_await check;
    }
    if (Program::isHeadless) Program::Quit();
  }

 private:
  // Returns a car's fault; "" if there is none. A car needs exactly one soft shadow, and all wheels have to touch the ground.
  static std::string FaultOf(Vehicle& car) {
    const std::vector<Ref<Projector>> shadows = car.object->All<Projector>(Scope::Descendants, Inactive::Include);
    if (shadows.empty()) return "Missing Shadow";
    if (shadows.size() > 1) return std::to_string(shadows.size()) + " shadows";
    const float height = shadows[0]->object->Transform()->LocalPosition().y;
    if (height < shadows[0]->nearClipPlane || height > shadows[0]->farClipPlane) return "Shadow that doesn't reach the ground";
    constexpr float maxGap = .03f;  // m between a wheel and the ground; too little to be seen
    for (size_t i = 0; i < car.WheelTransforms.size(); ++i) {
      const bool isFrontWheel = i < 2;
      const float radius = car.Data.wheelRadius * (isFrontWheel ? 1 : car.Data.rearWheelScale);
      const float wheelBottom = car.object->Transform()->InverseTransformPoint(car.WheelTransforms[i]->Position()).y - radius;
      if (std::abs(wheelBottom) > maxGap) return "Wheel " + std::to_string(wheelBottom) + " m above the ground";
    }
    return "";
  }
  static bool HasRoadWithShadows(TrackPiece& piece) {
    const Ref<SceneObject> track = piece.object->Child("track");
    return track &&
        std::ranges::any_of(track->All<MeshRenderer>(Scope::Descendants, Inactive::Include), [](const Ref<MeshRenderer>& renderer) {
          return renderer->object->layer == Layers::EngineGround && renderer->receivesShadow;
        });
  }
  // Returns a track piece's fault; "" if there is none.
  static std::string FaultOf(TrackPiece& piece) {
    if (!HasRoadWithShadows(piece)) return "has no road that receives shadows";
    if (!piece.Entrance || !piece.Exit) return "has no entrance or exit";
    if (piece.aiNodes().empty()) return "has no driving line";
    const std::string resourceFault = piece.resourceObjects ? FaultOfResources(*piece.resourceObjects) : "";
    return resourceFault.empty() ? FaultOfDrivingLine(piece) : resourceFault;
  }
  static std::string FaultOfResources(TrackResources& resources) {
    for (const KovraEngine::SceneObjectAsset* asset : resources.AllAssets())
      if (!TrackResources::LoadAsset(*asset)) return "refers to " + asset->assetPath + ", which doesn't exist";
    for (const auto& child : resources.object->Children())
      if (!resources.ContainsPersistent(child.get())) return "never shows " + child->name;
    return "";
  }
  // The driving line needs ground below it, and no walls across it.
  static std::string FaultOfDrivingLine(TrackPiece& piece) {
    constexpr Vector3 aboveRoad(0, 1.5f, 0);                    // m
    constexpr float rayLength = 10, maxHeightDifference = .3f;  // m
    const AISteeringNode* previous = nullptr;
    for (const Ref<AISteeringNode>& node : piece.aiNodes()) {
      const std::string location =
          " at " + std::to_string(int(node->Position().x)) + ", " + std::to_string(int(node->Position().z));
      const RaycastHit ground = Physics::RaycastDown(node->Position() + aboveRoad, rayLength, LayerMasks::EngineGround);
      const bool isOnGround = ground && std::abs(ground.point.y - node->Position().y) <= maxHeightDifference;
      if (!isOnGround) return "no ground below the driving line" + location;
      if (previous && previous->isAltPath == node->isAltPath &&
          Physics::Linecast(previous->Position() + aboveRoad, node->Position() + aboveRoad, LayerMasks::EngineWall))
        return "a wall across the driving line" + location;
      previous = node.Get();
      if (const std::string fault = FaultOfWidth(*node); !fault.empty()) return fault + "," + location;
    }
    return "";
  }
  // Returns a fault if a wall stands within the road width that a node states, since cars steer by this width; otherwise "".
  static std::string FaultOfWidth(const AISteeringNode& node) {
    if (node.isAltPath || !node.nextNode || node.altNextNode) return "";
    const std::string fault = FaultOfSide(node, node.width.leftDirection, node.width.left);
    return fault.empty() ? FaultOfSide(node, node.width.rightDirection, node.width.right) : fault;
  }
  static std::string FaultOfSide(const AISteeringNode& node, Vector3 direction, float statedWidth) {
    constexpr float tolerance = .5f;  // m
    RaycastHit wall;
    const Vector3 worldDirection = node.object->Transform()->TransformDirection(direction);
    const bool isWallHit = AISteeringNode::GetRaycastHitForWidth(node.Position() + Vector3Up, worldDirection, wall);
    if (!isWallHit || wall.distance >= statedWidth - tolerance) return "";
    return "a road that is " + std::to_string(wall.distance) + " m wide on one side, not " + std::to_string(statedWidth);
  }
};

}  // namespace

static const Demo check("check", "checks cars and pieces of road for errors, and lists the slowest; check:cars, check:roads",
    [](const std::string& choice) {
      if (!choice.empty() && choice != "cars" && choice != "roads") throw std::invalid_argument("unknown choice: " + choice);
      Ref<Checks> checks = SceneObject::Create("checks")->Add<Checks>();
      checks->StartRoutine(checks->Run(choice));
      return PictureAfter{1};  // this demo only writes to the log; its picture is empty
    });
