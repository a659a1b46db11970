#pragma once
#include "core/MonoSingleton.h"
#include "data/races/DRace.h"
#include "engine/core/Curve.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Transform.h"
#include "race/session/GameEvents.h"
#include "vehicle/physics/RoadSurface.h"

class AISteeringNode;
class CarCamera;
class CarManager;
class HollywoodTime;
class LevelController;
class StatsTrackingManager;
class TakedownEventManager;
class TakedownSequenceSelector;
namespace engine { class PhysicMaterial; }
namespace KovraEngine { class DriftCar; class ScriptedSequence; }

ENUM(COLORGRADE_ENVIRONMENT, None = -1, cgScheme_LAOvercast = 7)

// The race controller: one race from its set-up to its end, as a machine of states with a loop for each.
class GameEngine : public MonoSingleton<GameEngine> {
 public:
  static engine::Static<Row<DRace>> currentRace;       // none outside a race
  static StatsTrackingManager& StatsTracking();        // of the current race
  static engine::Ref<KovraEngine::DriftCar> PlayerCar() { return _playerCarStaticRef; }

  ENGINESTATE EngineState() const { return _engineState; }
  void SetEngineState(ENGINESTATE inState);
  bool IsCarEngineEnabled() const;                     // cars drive: running, the cinematic, the rolling start, the finish
  float TimeElapsed() const { return _timeElapsed; }   // s of the race clock
  bool IsEndlessTakedownMode() const;
  float GlobalCarSpeed() const { return 1; }
  void PlayerDied();
  void AddTakedownTime();
  void SendHUDEvent(const EngineHUDEvent& inEvent) { GameEvents::BroadcastHUDEvent(inEvent); }

  engine::Ref<CarCamera> Camera() const { return _currentCamera; }
  engine::Ref<LevelController> Level() const { return _currentLevel; }
  engine::Ref<::CarManager> CarManager() const { return _carManager; }
  engine::Ref<::TakedownEventManager> TakedownEventManager() const { return _takedownEventManager; }
  engine::Ref<TakedownSequenceSelector> TakedownSequences() const { return takedownSequences; }
  COLORGRADE_ENVIRONMENT CGEnvironment() const { return cgEnvironment; }

  // Scripted sequences
  engine::Ref<KovraEngine::ScriptedSequence> CurrentScriptedSequence() const { return _currentScriptedSequence; }
  bool CurrentScriptedSequenceHasAIControl() const;
  bool CurrentScriptedSequenceHasInvinciblePlayer() const;
  void SetScriptedSequence(engine::Ref<KovraEngine::ScriptedSequence> sequence, bool forceReset);
  void RemoveCurrentScriptedSequence();

  Kovra::RoadSurfaceType GetRoadSurfaceTypeByPhysicMaterial(engine::Ref<engine::PhysicMaterial> material, Kovra::RoadSurfaceType defaultType) const;

  // Set in the scene
  engine::Curve performanceCurve_TopSpeed, performanceCurve_Accel, performanceCurve_Handling, performanceCurve_TireGrip, performanceCurve_Boost,
      performanceCurve_BoostRefillRate;                // from a stat to its share of the range
  engine::Curve takedownFlashCurve;
  float takedownHitFlashDuration = 1;                  // s
  float surfaceFrictionMultiplier = 1;                 // of drift grip; less in the wet
  engine::Ref<engine::Transform> skidLineContainer;
  engine::Ref<KovraEngine::ScriptedSequence> respawnSequence;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  friend struct RaceBench;                             // tests put a race together by hand
  static engine::Static<engine::Ref<KovraEngine::DriftCar>> _playerCarStaticRef;
  ENGINESTATE _engineState = ENGINESTATE::loading;
  float _timeElapsed = 0;
  engine::Ref<::CarManager> _carManager;
  engine::Ref<CarCamera> _currentCamera;
  engine::Ref<LevelController> _currentLevel;
  engine::Ref<KovraEngine::ScriptedSequence> _currentScriptedSequence;
  engine::Ref<::TakedownEventManager> _takedownEventManager;
  engine::Ref<TakedownSequenceSelector> takedownSequences;
  COLORGRADE_ENVIRONMENT cgEnvironment = COLORGRADE_ENVIRONMENT::None;
};
