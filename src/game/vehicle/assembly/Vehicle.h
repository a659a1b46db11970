#pragma once
#include <array>
#include <string>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/physics/Collider.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "game/data/cars/DCar.h"
#include "game/vehicle/assembly/CarWheelsController.h"
#include "game/vehicle/assembly/CosmeticWheel.h"
#include "game/vehicle/assembly/PartTypeMask.h"
#include "game/vehicle/assembly/VehicleBuildOptions.h"
#include "game/vehicle/assembly/VehicleData.h"

class FxCrashingSpark;
class FxDamageSmoke;
class FxExhaust;
class FxLandingSpark;
class FxLightFlare;
class FxSmokeTyre;
class FxSpark;
class IFxCar;
namespace engine {
class Camera;
}

namespace KovraEngine::Vehicles {

class VehicleMaterials;
class VehicleReflection;
class VehicleVisuals;

// The root component of a car. VehicleBuilder copies it from a template, VehicleVisuals adds the parts, and Startup completes it.
// Afterwards, it gives access to the car's parts and effects, switches the lights, and shows crashes.
//   Vehicle.cpp           set-up, wheels, colliders, crashes
//   VehicleLights.cpp     headlights and brake lights
//   VehicleStartup.cpp    completion after all parts have been added
class Vehicle : public engine::Component {
 public:
  // ---- set in the template
  std::string m_CarDataId;  // id of the row in cars/car.tsv
  VehicleData Data;
  std::vector<engine::Ref<CosmeticWheel>> m_CosmeticWheels;     // one for each additional axle
  engine::Ref<CarWheelsController> m_WheelsControllerOverride;  // template; null for standard wheels

  // ---- parts of the finished car
  Row<DCar> CarData;
  engine::Ref<engine::Transform> TransformBody;      // leans and tilts
  engine::Ref<engine::Transform> TransformCollider;  // has the main collider; parent of the body and the wheels
  engine::Ref<engine::MeshCollider> MeshCollider;    // the main collider
  engine::Ref<engine::Material> PaintMaterial;       // not shared with other cars
  engine::Ref<CarWheelsController> WheelsController;
  std::vector<engine::Ref<engine::Transform>> WheelTransforms;  // front left, front right, rear left, rear right
  std::vector<engine::Ref<engine::Transform>> CosmeticWheels;   // wheels of the additional axles, left and right
  engine::Ref<VehicleReflection> Reflection;                    // null if the floor doesn't reflect the car

  // ---- effects of the finished car; only in races
  std::vector<engine::Ref<FxSmokeTyre>> TyreFx;
  std::vector<engine::Ref<FxExhaust>> ExhaustFx;
  engine::Ref<FxSpark> SparkPoint;          // for collisions and scraping
  engine::Ref<FxLandingSpark> SparkRear;    // for landings
  engine::Ref<FxCrashingSpark> SparkFront;  // for crashes
  engine::Ref<FxDamageSmoke> DamageSmoke;
  engine::Ref<engine::SceneObject> JetstreamMetaObject;  // outline for jet-stream effects
  std::vector<engine::Vector3> BrakeLightPositions;      // relative to the body; only set for the player and rivals

  // ---- purpose and quality
  const VehicleBuildOptions& BuildOptions() const { return options; }
  bool IsForRace() const { return options.Purpose != DPurpose::ePurpose::ui; }
  Row<DQuality> Quality() const;
  // True if the graphics quality enables this feature for the car's purpose. Example: Allows(&DQuality::smoke)
  bool Allows(Row<DPurpose> DQuality::*feature) const;

  // ---- set-up, called by VehicleBuilder
  void PrepareForBuild(const VehicleBuildOptions& to);
  void Startup();
  engine::Routine StartupAsync();  // Startup, spread over several frames
  bool IsReady() const { return isReady; }
  engine::Event<Vehicle&> SetupCompleted;

  // ---- called by VehicleVisuals after a change of parts, in this order
  void UpdateColliderPosition();  // also updates the positions of the wheels
  void ProcessColliders();        // takes the collision meshes out of the body's model
  void RefreshMeshRendererList();
  void ApplyMaterials();

  // ---- appearance
  engine::Ref<VehicleVisuals> Visuals();
  engine::Ref<VehicleMaterials> Materials();
  const std::vector<engine::Ref<engine::MeshRenderer>>& MeshRenderers();  // includes inactive renderers
  void SetLayer(int layer);
  engine::Ref<VehicleReflection> CreateReflection();  // null if the player's graphics quality has no reflections
  void DestroyReflection();

  // ---- positions, in the car's space unless noted otherwise
  float WheelbaseLength() const { return Data.Length(); }  // in spite of its name, the length of the whole car in m
  const std::array<engine::Vector3, 4>& LocalWheelPositions() const { return localWheelPositions; }  // ordered like WheelTransforms
  // Positions of the cosmetic wheels (x, y, z) and their radii (w).
  const std::vector<engine::Vector4>& CosmeticWheelPositions() const { return cosmeticWheelPositions; }
  // Returns the offset by which a car has to be moved so that its middle is at the origin.
  engine::Vector3 CenterOffset() const { return {0, 0, -Data.MiddleZ()}; }
  engine::Vector3 CenterWorld() const { return MeshCollider->WorldBounds().center; }  // in world space
  // position: in world space
  engine::Ref<engine::Transform> GetClosestWheelTransformToPosition(engine::Vector3 position) const;

  // ---- crashes
  void TriggerCrash();
  void ResetCrash();
  bool IsCrashed() const { return isCrashed; }
  void SetFlappyDoors();  // lets the doors swing without a crash, for trailers

  // ---- lights
  // Switches headlights and tail lights, but not brake lights.
  void SetLightsEnabled(bool to);
  bool LightsEnabled() const { return lightsEnabled; }
  void SetLightsIntensity(float front, float rear);
  void SetLightsIntensityFromParts();
  void SetLightsIntensityMultiplier(float to);
  float LightsIntensityMultiplier() const { return lightsIntensityMultiplier; }
  void SetLightsCamera(engine::Ref<engine::Camera> to);  // camera that the lens flares face; null for the main one
  void SetupLightsForThumbnailCapture();                 // strong headlights until the next frame

  // ---- called by the engine
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override;

 private:
  // ---- Vehicle.cpp
  engine::Routine SetUpInScene();
  void OnPartChanged(DPart::ePartType type, Row<DPart> part, Row<DPart>);
  void OnVisualsApplied(VehicleVisuals&, PartTypeMask);
  void UpdateLocalWheelPositions();
  void UpdateCosmeticWheelPositions();
  void SetupColliders();

  VehicleBuildOptions options;
  bool isPrepared = false;  // PrepareForBuild was called
  bool isReady = false;
  bool isCrashed = false;
  std::array<engine::Vector3, 4> localWheelPositions{};
  std::vector<engine::Vector4> cosmeticWheelPositions;
  engine::Ref<engine::Mesh> gameMesh;    // collision mesh in races
  engine::Ref<engine::Mesh> garageMesh;  // collision mesh in the garage
  std::vector<engine::Ref<engine::MeshRenderer>> renderers;

  // ---- VehicleLights.cpp
  void SetupLights();
  void SetupFlare(FxLightFlare& flare);
  void SetupBrakeLights();

  std::vector<engine::Ref<FxLightFlare>> flares;
  bool lightsEnabled = false;
  float frontLightsIntensity = 1;
  float rearLightsIntensity = 1;
  float lightsIntensityMultiplier = 1;
  engine::Ref<engine::Camera> lightsCamera;

  // ---- VehicleStartup.cpp; node: an object of the car's model
  void BeginStartup();
  void PrepareEffects(engine::Ref<engine::SceneObject> node);
  bool IsUnusedEffect(engine::SceneObject& node) const;
  void CollectComponents(engine::Ref<engine::SceneObject> node);
  void FinishStartup();
  void SetupGlass();  // glass particles for crashes
  void SetupWheelsController();

  std::vector<engine::Ref<engine::Collider>> colliders;  // the main one, and those of pieces that come loose in a crash
  std::vector<engine::Ref<IFxCar>> crashEffects;
};

}  // namespace KovraEngine::Vehicles
