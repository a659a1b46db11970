#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Transform.h"
#include "race/session/GameEngine.h"

class GenericEventNode;
namespace KovraEngine { class TrackManager; }

// The root of a level: its ground, its track, and what it changes about the cars.
class LevelController : public engine::Component {
 public:
  engine::Vector3 initialVelocity{0};                  // m/s, of cars as they are set up
  float initialGearSpeed = 0;
  float BufferInitialSparks = 0;                       // s of driving before landings make sparks and noise
  bool IgnoreClassFrictionTraits = false;
  // Each flag puts the level's own share of the range in place of the car's stat.
  bool OverrideCarSpeed = false, OverrideCarAccel = false, OverrideCarHandling = false, OverrideCarBoost = false, OverrideCarArmour = false,
       OverrideHittingPower = false;
  float CPSpeedP = 0, CPAccelP = 0, CPHandlingP = 0, CPBoostSpeedP = 0, CPBoostDurationP = 0, CPArmourP = 0, CPHittingPowerP = 0;
  KovraEngine::LevelEndDelay levelEndDelay;
  int endlessSeedOverride = -1;
  COLORGRADE_ENVIRONMENT colorGradeEnvironment = COLORGRADE_ENVIRONMENT::None;
  bool SnapSpawnsToGround = false;
  engine::Ref<KovraEngine::ScriptedSequence> overrideIntroSequence;
  bool IsEndless() const { return engine::NotBuilt("LevelController::IsEndless"); }
  void Setup(Row<DRace>, int) { engine::NotBuilt("LevelController::Setup"); }
  engine::Ref<GenericEventNode> getSpawnPointByIndex(int, bool) { return engine::NotBuilt("LevelController::getSpawnPointByIndex"); }
  engine::Ref<GenericEventNode> getNextSpawnPoint() { return engine::NotBuilt("LevelController::getNextSpawnPoint"); }
  engine::Ref<GenericEventNode> getNextTakedownSpawnPoint() { return engine::NotBuilt("LevelController::getNextTakedownSpawnPoint"); }
  engine::Ref<engine::Transform> GetFinishLine() const { return engine::NotBuilt("LevelController::GetFinishLine"); }
  void CalculateTrackDistanceValues(engine::Vector3) { engine::NotBuilt("LevelController::CalculateTrackDistanceValues"); }
  void PlayLevelTimeline() { engine::NotBuilt("LevelController::PlayLevelTimeline"); }
  void PauseLevelTimeline() { engine::NotBuilt("LevelController::PauseLevelTimeline"); }
  void StopLevelTimeline() { engine::NotBuilt("LevelController::StopLevelTimeline"); }

  bool hollywoodEnabled = true;                        // slow motion for great moments
  float hollyWoodChanceMultiplier = 1, hollyWoodRepetitionBuffer = 10; // share refused; s
  engine::Ref<KovraEngine::TrackManager> trackManager; // none: a level of one piece

  float EndNodeDistanceValue() const { return 174; }   // m of driving line
  bool TryGetGroundHeightAt(engine::Vector3 worldPoint, float& groundY, float heightOffset) const;
};
