#pragma once
#include <array>
#include <string>
#include <vector>
#include "engine/core/Declaration.h"
#include "engine/core/Routine.h"
#include "engine/physics/Collider.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "game/data/cars/DCar.h"
#include "game/vehicle/assembly/CarWheelsController.h"
#include "game/vehicle/assembly/CosmeticWheel.h"
#include "game/vehicle/assembly/PartTypeMask.h"
#include "game/vehicle/assembly/VehicleBuildOptions.h"

class FxCrashingSpark;
class FxDamageSmoke;
class FxExhaust;
class FxLandingSpark;
class FxLightFlare;
class FxSmokeTyre;
class FxSpark;
namespace engine {
class Camera;
}

namespace KovraEngine::Vehicles {

class VehicleMaterials;
class VehicleReflection;
class VehicleVisuals;

// Dimensions of a car in metres. In its space, the ground is at y = 0, z points forwards, and the origin is the pivot for steering.
struct VehicleData {
  // Corners of the car's outline on the ground. Unlike wheels, they are listed in a circle: front left, front right, rear right,
  // rear left
  std::array<engine::Vector3, 4> collisionCorners{};
  engine::Vector3 collisionRoof{0};   // middle of the roof, above which markers and signs are placed
  float turnCenterZ = .25f;           // distance of the front axle from the origin, as a share of the wheelbase
  float bodyOffsetYGarage = 0;        // how much lower the body is than the axles in the garage
  float bodyOffsetYGame = 0;          // the same in races
  float wheelDistanceZ = 2;           // wheelbase
  float wheelDistanceX = 1;           // track width
  float wheelDistanceRearOffset = 0;  // additional distance of each rear wheel from the centre
  float wheelRadius = .5f;
  float rearWheelScale = 1;                           // size relative to the front wheels
  std::array<engine::Vector3, 2> wingLegPositions{};  // where universal wings are attached
  float wingAngle = 0;                                // degrees
  float wingHeight = 1;                               // scale factor; universal wings are made for boots and are lower on roofs
  void Declare(engine::Declaration& d);
};

// An assembled car: dimensions, colliders, lights and wheels. VehicleBuilder creates it from a template, and VehicleVisuals adds
// the parts. Then Startup completes it. It also switches the car's lights, and shows crashes.
//   Vehicle.cpp           dimensions, colliders, crashes
//   VehicleLights.cpp     headlights and brake lights
//   VehicleStartup.cpp    completion after all parts have been added
class Vehicle : public engine::Component {
 public:
  // ---- set in the template
  std::string m_CarDataId;  // id of the row in cars/car.tsv
  VehicleData Data;
  std::vector<engine::Ref<CosmeticWheel>> m_CosmeticWheels;     // one for each additional axle
  engine::Ref<CarWheelsController> m_WheelsControllerOverride;  // template; null for standard wheels

  // ---- available after building: set by VehicleVisuals and Startup, read by effects, physics and screens
  Row<DCar> CarData;
  engine::Ref<engine::Transform> TransformBody;      // leans and tilts
  engine::Ref<engine::Transform> TransformCollider;  // has the main collider
  engine::Ref<engine::MeshCollider> MeshCollider;
  engine::Ref<engine::Material> PaintMaterial;  // not shared with other cars
  engine::Ref<CarWheelsController> WheelsController;

  std::vector<engine::Ref<engine::Transform>> WheelTransforms;  // front left, front right, rear left, rear right
  std::vector<engine::Ref<engine::Transform>> CosmeticWheels;   // wheels of the additional axles, left and right

  float WheelbaseLength = 0;                         // length of the car's outline in m; the wheelbase is Data.wheelDistanceZ
  std::vector<engine::Vector3> BrakeLightPositions;  // positions relative to the body; only set for the player and rivals
  std::vector<engine::Ref<FxSmokeTyre>> TyreFx;
  std::vector<engine::Ref<FxExhaust>> ExhaustFx;
  engine::Ref<FxSpark> SparkPoint;          // for collisions and scraping
  engine::Ref<FxLandingSpark> SparkRear;    // for landings
  engine::Ref<FxCrashingSpark> SparkFront;  // for crashes
  engine::Ref<FxDamageSmoke> DamageSmoke;
  engine::Ref<VehicleReflection> Reflection;             // null if the floor doesn't reflect the car
  engine::Ref<engine::SceneObject> JetstreamMetaObject;  // outline for jet-stream effects; only in races
  engine::Event<Vehicle&> SetupCompleted;

  engine::Ref<VehicleVisuals> Visuals();
  engine::Ref<VehicleMaterials> Materials();
  const VehicleBuildOptions& BuildOptions() const { return options; }
  Row<DQuality> Quality() const;
  bool IsForRace() const { return options.Purpose != DPurpose::ePurpose::ui; }
  // True if the graphics quality enables this feature for the car's purpose. Example: Allows(&DQuality::smoke)
  bool Allows(Row<DPurpose> DQuality::*feature);
  bool IsReady() const { return isReady; }
  bool IsCrashed() const { return isCrashed; }
  const std::vector<engine::Ref<engine::MeshRenderer>>& MeshRenderers();  // includes inactive ones
  void RefreshMeshRendererList();
  const std::array<engine::Vector3, 4>& LocalWheelPositions() const { return localWheelPositions; }
  // Returns the position of each cosmetic wheel; the fourth component is its radius.
  const std::vector<engine::Vector4>& CosmeticWheelPositions() const { return cosmeticWheelPositions; }
  // Returns the offset by which a car has to be moved so that its middle is at the origin.
  engine::Vector3 CenterOffset() const { return {0, 0, -(Data.collisionCorners[1].z + Data.collisionCorners[2].z) / 2}; }
  engine::Vector3 CenterWorld() const { return MeshCollider->WorldBounds().center; }
  engine::Ref<engine::Transform> GetClosestWheelTransformToPosition(engine::Vector3 position) const;
  void SetLayer(int layer);

  // ---- set-up, called by VehicleBuilder
  void PrepareForBuild(const VehicleBuildOptions& to);
  void Startup();
  engine::Routine StartupAsync();  // Startup, spread over several frames

  // ---- called by VehicleVisuals after a change of parts, in this order
  void UpdateColliderPosition();  // places the main collider and the wheels
  void ProcessColliders();        // takes the collision meshes out of the body's model
  void ApplyMaterials();

  // ---- crashes
  void TriggerCrash();
  void ResetCrash();
  void SetFlappyDoors();  // lets the doors swing before a crash, for trailers

  // ---- lights
  bool LightsEnabled() const { return lightsEnabled; }
  void SetLightsEnabled(bool to);
  void SetLightsIntensity(float front, float rear);
  void SetLightsIntensityFromParts();
  float LightsIntensityMultiplier() const { return lightsIntensityMultiplier; }
  void SetLightsIntensityMultiplier(float to);
  void SetupLightsForThumbnailCapture();                 // strong headlights until the next frame
  void SetLightsCamera(engine::Ref<engine::Camera> to);  // camera that the lens flares face; null for the main one

  // ---- reflection in the floor
  engine::Ref<VehicleReflection> CreateReflection();  // null if the player's graphics quality has no reflections
  void DestroyReflection();

  // ---- called by the engine
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override;

 private:
  engine::Routine SetUpInScene();
  void BeginStartup();
  // node: an object of the car's model
  bool IsUnusedEffect(engine::SceneObject& node);
  void PrepareEffects(engine::Ref<engine::SceneObject> node);
  void CollectComponents(engine::Ref<engine::SceneObject> node);
  void FinishStartup();
  void SetupLights();
  void SetupColliders();
  void SetupGlass();  // glass particles for crashes
  void SetupWheelsController();
  void UpdateLocalWheelPositions();
  void UpdateCosmeticWheelPositions(float rearRadius);
  float BodyOffsetY() const { return IsForRace() ? Data.bodyOffsetYGame : Data.bodyOffsetYGarage; }
  void OnPartChanged(DPart::ePartType type, Row<DPart> part, Row<DPart>);
  void OnVisualsApplied(VehicleVisuals&, PartTypeMask updatedParts);

  VehicleBuildOptions options;
  bool isPrepared = false;
  bool isReady = false;
  bool isCrashed = false;
  bool lightsEnabled = false;
  engine::Ref<engine::Mesh> gameMesh;    // collision mesh in races
  engine::Ref<engine::Mesh> garageMesh;  // collision mesh in the garage
  std::vector<engine::Ref<engine::MeshRenderer>> renderers;
  std::vector<engine::Ref<engine::Collider>> colliders;
  std::vector<engine::Ref<engine::Component>> crashEffects;  // all implement IFxCar
  std::vector<engine::Ref<FxLightFlare>> flares;
  float frontLightsIntensity = 1;
  float rearLightsIntensity = 1;
  float lightsIntensityMultiplier = 1;
  engine::Ref<engine::Camera> lightsCamera;
  std::array<engine::Vector3, 4> localWheelPositions{};
  std::vector<engine::Vector4> cosmeticWheelPositions;
};

}  // namespace KovraEngine::Vehicles
