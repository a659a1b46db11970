#pragma once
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

// A car's measures, in metres. Its space has the ground at y = 0, z forward, and the point about which it turns at the origin.
struct VehicleData {
  std::array<engine::Vector3, 4> collisionCorners{};  // of its footprint: front left, front right, rear right, rear left
  engine::Vector3 collisionRoof{0};
  float turnCenterZ = .25f;                           // share of the wheelbase that the front axle lies ahead of the origin
  float bodyOffsetYGarage = 0, bodyOffsetYGame = 0;   // how much lower the body hangs than the axles
  float wheelDistanceZ = 2, wheelDistanceX = 1;       // between the axles; between the wheels of one
  float wheelDistanceRearOffset = 0;                  // that each rear wheel stands further out
  float wheelRadius = .5f, rearWheelScale = 1;        // the second: of the rear wheels against the front ones
  std::array<engine::Vector3, 2> wingLegPositions{};  // where a wing of any make is set on
  float wingAngle = 0;                                // degrees
  float wingHeight = 1;                               // factor: such wings are made for boots, and stand lower on a roof
  void Declare(engine::Declaration& d);
};

// An assembled car: its measures, colliders, lights and wheels. The builder makes it from a template and lets VehicleVisuals
// put the parts on; then it sets itself up, and is ready. In a race it shows crashes, in the garage its lights.
//   Vehicle.cpp           measures, colliders, crashes, lights
//   VehicleStartup.cpp    what happens between its last part and the first time that it is seen
class Vehicle : public engine::Component {
 public:
  // ---- set in the template
  std::string m_CarDataId;
  VehicleData Data;
  std::vector<engine::Ref<CosmeticWheel>> m_CosmeticWheels;     // one for each further axle
  engine::Ref<CarWheelsController> m_WheelsControllerOverride;  // a template; none: wheels on tyres

  // ---- known once it is built
  Row<DCar> CarData;
  engine::Ref<engine::Transform> TransformBody, TransformCollider;  // rolls and tilts; carries the main collider
  engine::Ref<engine::MeshCollider> MeshCollider;
  engine::Ref<engine::Material> PaintMaterial;  // this car's own
  engine::Ref<CarWheelsController> WheelsController;
  std::vector<engine::Ref<engine::Transform>> WheelTransforms, CosmeticWheels;  // front left, right, rear left, right; others
  float WheelbaseLength = 0;
  std::vector<engine::Vector3> BrakeLightPositions;  // from the body; of player and rivals
  std::vector<engine::Ref<FxSmokeTyre>> TyreFx;
  std::vector<engine::Ref<FxExhaust>> ExhaustFx;
  engine::Ref<FxSpark> SparkPoint;
  engine::Ref<FxLandingSpark> SparkRear;
  engine::Ref<FxCrashingSpark> SparkFront;
  engine::Ref<FxDamageSmoke> DamageSmoke;
  engine::Ref<VehicleReflection> Reflection;             // none: its floor doesn't shine
  engine::Ref<engine::SceneObject> JetstreamMetaObject;  // the outline that jet-streams wrap; in races
  engine::Event<Vehicle&> SetupCompleted;

  engine::Ref<VehicleVisuals> Visuals();
  engine::Ref<VehicleMaterials> Materials();
  const VehicleBuildOptions& BuildOptions() const { return options; }
  Row<DQuality> Quality();
  bool IsForRace() const { return options.Purpose != DPurpose::ePurpose::ui; }
  bool Allows(Row<DPurpose> DQuality::*feature);  // the quality has it for this car's purpose
  bool IsReady() const { return isReady; }
  bool IsCrashed() const { return isCrashed; }
  const std::vector<engine::Ref<engine::MeshRenderer>>& MeshRenderers();  // inactive ones too
  void RefreshMeshRendererList();
  const std::array<engine::Vector3, 4>& LocalWheelPositions() const { return localWheelPositions; }
  const std::vector<engine::Vector4>& CosmeticWheelPositions() const { return cosmeticWheelPositions; }  // with the radius
  engine::Vector3 CenterOffset() const { return {0, 0, -(Data.collisionCorners[1].z + Data.collisionCorners[2].z) / 2}; }
  engine::Vector3 CenterWorld() const { return MeshCollider->WorldBounds().center; }
  engine::Ref<engine::Transform> GetClosestWheelTransformToPosition(engine::Vector3 position) const;

  // ---- set-up
  void PrepareForBuild(const VehicleBuildOptions& to);
  void Startup();
  engine::Routine StartupAsync();  // the same, over several frames
  void ProcessColliders();         // takes the collision meshes out of the body's model
  void UpdateColliderPosition();   // and all wheels'
  void SetLayer(int layer);

  // ---- crashes
  void ApplyMaterials();
  void TriggerCrash();
  void ResetCrash();
  void SetFlappyDoors();  // they swing from the start

  // ---- lights
  bool LightsEnabled() const { return lightsEnabled; }
  void SetLightsEnabled(bool to);
  void SetLightsIntensity(float front, float rear);
  void SetLightsIntensityFromParts();
  float LightsIntensityMultiplier() const { return lightMultiplier; }
  void SetLightsIntensityMultiplier(float to);
  void SetupLightsForThumbnailCapture();                 // head lamps glare, until they are turned to a camera again
  void SetLightsCamera(engine::Ref<engine::Camera> to);  // that their glare faces; none: the main one

  // ---- its image in the floor
  engine::Ref<VehicleReflection> CreateReflection();  // none: the player's quality goes without
  void DestroyReflection();

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override;

 private:
  friend class VehicleVisuals;
  engine::Routine SetUpInScene();
  void BeginStartup();
  void PrepareEffects(engine::Ref<engine::SceneObject> part);
  void Collect(engine::Ref<engine::SceneObject> part);
  void FinishStartup();
  void SetupLights();
  void SetupColliders();
  void SetupGlass();  // what flies when it crashes
  void SetupWheelsController();
  void UpdateLocalWheelPositions();
  float BodyOffsetY() const { return IsForRace() ? Data.bodyOffsetYGame : Data.bodyOffsetYGarage; }
  void OnPartChanged(DPart::ePartType type, Row<DPart> part, Row<DPart>);
  void OnVisualsApplied(VehicleVisuals&, PartTypeMask updatedParts);

  VehicleBuildOptions options;
  bool isPrepared = false, isReady = false, isCrashed = false, lightsEnabled = false;
  engine::Ref<engine::Mesh> gameMesh, garageMesh;  // what others touch
  std::vector<engine::Ref<engine::MeshRenderer>> renderers;
  std::vector<engine::Ref<engine::Collider>> colliders;
  std::vector<engine::Ref<engine::Component>> crashEffects;  // each an IFxCar
  std::vector<engine::Ref<FxLightFlare>> flares;
  float frontLight = 1, rearLight = 1, lightMultiplier = 1;
  engine::Ref<engine::Camera> lightsCamera;
  std::array<engine::Vector3, 4> localWheelPositions{};
  std::vector<engine::Vector4> cosmeticWheelPositions;
};

}  // namespace KovraEngine::Vehicles
