#pragma once
#include <memory>
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Frame.h"
#include "game/vehicle/physics/RoadSurface.h"

class CarCamera;
class CivilianTrafficManager;
class CollectableFX;
class TakedownSequenceSelector;
namespace engine {
class Material;
class PhysicMaterial;
}  // namespace engine
namespace KovraEngine {
class DriftCar;
class OutOfBoundsCinematic;
class RaceIntroFallbackSelector;
class RaceIntroSequence;
class RaceIntroSet;
class ScriptedSequence;
struct EndRaceSequences;
}  // namespace KovraEngine

// What a scene gives to its race controller: templates of cars and camera, curves, cinematics, traffic and road surfaces.
// GameEngine derives from this class, which keeps these settings apart from the course of the race. The scene sets the protected
// fields once, by the setters below.
class RaceSceneSettings {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  RaceSceneSettings();
  ~RaceSceneSettings();

  // ---- cars and camera
  Car gameplaySetupCar;                        // template of cars that the player drives
  Car aiCar;                                   // template of cars that the computer drives
  engine::Ref<CarCamera> gameplaySetupCamera;  // template of the race camera
  bool useAIPlayer = false;                    // the computer drives the player's car, too

  // Returns the template of the player's car.
  Car playerSetupCar() const { return useAIPlayer ? aiCar : gameplaySetupCar; }

  // ---- performance of the cars
  // Each curve turns a stat of the car (x, 0 to 1) into its value in races: y is 0 for the lowest value of all cars, and 1 for the
  // highest.
  engine::Curve performanceCurve_TopSpeed;
  engine::Curve performanceCurve_Accel;
  engine::Curve performanceCurve_Handling;
  engine::Curve performanceCurve_TireGrip;
  engine::Curve performanceCurve_MaxTurn;
  engine::Curve performanceCurve_Boost;
  engine::Curve performanceCurve_BoostRefillRate;

  // ---- effects and physics
  engine::Curve takedownFlashCurve;                  // glow of a takedown target after a hit, over takedownHitFlashDuration
  float takedownHitFlashDuration = 1;                // s
  float surfaceFrictionMultiplier = 1;               // factor for the tyres' grip; each race sets it, lower on a wet road
  engine::Ref<engine::Transform> skidLineContainer;  // parent of the tyre marks
  engine::Ref<engine::PhysicMaterial> civilianPhysicsMaterial;  // of traffic cars
  engine::Ref<CollectableFX> collectionFXTemplate;              // copied for each player's car

  // ---- road surfaces, by the physics material of the ground
  struct RoadSurfaceMapping {
    engine::Ref<engine::PhysicMaterial> PhysicMaterial;
    Kovra::RoadSurfaceType SurfaceType = Kovra::RoadSurfaceType::None;
    void Declare(engine::Declaration& d);
  };
  void AddSurface(engine::Ref<engine::PhysicMaterial> material, Kovra::RoadSurfaceType type) {
    _surfaceMaps.push_back({material, type});
  }
  // Returns defaultType for materials without an entry.
  Kovra::RoadSurfaceType GetRoadSurfaceTypeByPhysicMaterial(
      engine::Ref<engine::PhysicMaterial> material, Kovra::RoadSurfaceType defaultType) const;

  // ---- cinematics and traffic
  engine::Ref<KovraEngine::ScriptedSequence> respawnSequence;      // plays after the player's car has respawned
  engine::Ref<KovraEngine::ScriptedSequence> playerCrashSequence;  // shows the wreck of the player's car

  const KovraEngine::EndRaceSequences& EndSequences() const { return *endRaceSequences; }
  void SetEndSequences(const KovraEngine::EndRaceSequences& to);
  engine::Ref<KovraEngine::OutOfBoundsCinematic> OutOfBounds() const { return outOfBoundsCinematic; }
  void SetOutOfBounds(engine::Ref<KovraEngine::OutOfBoundsCinematic> to) { outOfBoundsCinematic = to; }
  void SetIntros(engine::Ref<KovraEngine::RaceIntroSequence> sequence, engine::Ref<KovraEngine::RaceIntroSet> set,
      engine::Ref<KovraEngine::RaceIntroFallbackSelector> fallbacks) {
    raceIntroSequence = sequence;
    raceIntroSet = set;
    raceIntroFallbacks = fallbacks;
  }

  // The finish line, which the race controller moves to the end of the track.
  void SetFinishMesh(engine::Ref<engine::SceneObject> to) { finishMeshParent = to; }
  void SetTraffic(engine::Ref<CivilianTrafficManager> to) { trafficManager = to; }
  engine::Ref<CivilianTrafficManager> Traffic() const { return trafficManager; }
  engine::Ref<TakedownSequenceSelector> TakedownSequences() const { return takedownSequences; }
  void SetTakedownSequences(engine::Ref<TakedownSequenceSelector> to) { takedownSequences = to; }

  // ---- set by developers' tools and tests
  bool skipsIntro = false;             // leaves out cinematics and countdown
  bool isTest = false;                 // a race without menus, unknown to the server
  bool restartsAtEnd = false;          // restarts the race when it is over
  bool autoOverrideAllEnviro = false;  // road and scenery all use overrideMaterial
  engine::Ref<engine::Material> overrideMaterial;

 protected:
  void DeclareSettings(engine::Declaration& d);

  engine::Ref<CivilianTrafficManager> trafficManager;
  engine::Ref<TakedownSequenceSelector> takedownSequences;
  const std::unique_ptr<KovraEngine::EndRaceSequences> endRaceSequences;
  engine::Ref<KovraEngine::RaceIntroSet> raceIntroSet;
  engine::Ref<KovraEngine::RaceIntroSequence> raceIntroSequence;
  engine::Ref<KovraEngine::RaceIntroFallbackSelector> raceIntroFallbacks;
  engine::Ref<KovraEngine::OutOfBoundsCinematic> outOfBoundsCinematic;
  engine::Ref<engine::SceneObject> finishMeshParent;
  std::vector<RoadSurfaceMapping> _surfaceMaps;
};
