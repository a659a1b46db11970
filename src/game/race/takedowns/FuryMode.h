#pragma once
#include "engine/core/Scene.h"
#include "engine/physics/Collider.h"
#include "game/race/session/GameEvents.h"
#include "game/race/takedowns/FuryModeState.h"

class FxFuryModeJetstream;

namespace KovraEngine {
class DriftCar;
class DriftHandling;
}  // namespace KovraEngine

namespace KovraEngine::Gameplay::EndlessTakedown {

// The fury mode of the player's car in endless takedown races. It starts once the meter is full and the wheels are on the ground.
// For some seconds, each hit takes a target down; the car also has a larger hit box and full boost, and at first takes no damage. A
// crash or the end of the race ends it.
class FuryMode : public engine::Component {
 public:
  FuryModeState& State() { return mState; }
  void SetMaxDuration(float seconds) {
    m_MaxDuration = seconds;
    mState.SetMaxDuration(seconds);
  }

  float m_MaxDuration = 10;                   // s; after its creation, use SetMaxDuration
  float m_BoostFill = 1;                      // fraction of the boost meter that is added at the start
  float m_DamageCooldown = 4;                 // s for which the player's car takes no damage
  engine::Vector3 m_HitBoxScale{2, 1, 1.5f};  // size relative to the car's own collider; a larger one hits targets more easily

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override { SetupFx(); }
  void EachFrame() override;
  void AtDestruction() override;

  // ---- not used by the game yet
  bool m_BoostAutoTrigger = false;  // the car boosts as soon as fury mode starts
  bool m_InfiniteBoost = false;
  bool m_ClearBoostOnStop = false;  // empties the boost meter when fury mode ends
  bool m_Invincible = false;

 private:
  void OnCarSetupComplete(engine::Ref<DriftCar> car);  // adds the larger hit box
  void SetupFx();                                      // adds the visual effect, if that hasn't been done yet

  void OnGameEngineStateChanged(const EngineStateEvent& event);
  void OnFuryModeStarted();
  void OnFuryModeStopped();

  FuryModeState mState;
  engine::Ref<DriftCar> mDriftCar;
  engine::Ref<engine::MeshCollider> mFuryCollider;  // only active in fury mode
  engine::Ref<FxFuryModeJetstream> mFuryFx;

  // ---- the settings that aren't used yet
  void StartOptionalEffects(DriftHandling& handling);
  void StopOptionalEffects(DriftHandling& handling);
};

}  // namespace KovraEngine::Gameplay::EndlessTakedown
