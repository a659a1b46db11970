#pragma once
#include "engine/core/Scene.h"
#include "engine/physics/Collider.h"
#include "game/race/session/GameEvents.h"
#include "game/race/takedowns/FuryModeState.h"

class FxFuryModeJetstream;

namespace KovraEngine {
class DriftCar;
}

namespace KovraEngine::Gameplay::EndlessTakedown {

// On the player's car in endless takedown races. Once its meter is full and the wheels are on the ground, the car is for some
// seconds wider, hard to hurt and full of boost. A crash ends it, and so does the race.
class FuryMode : public engine::Component {
 public:
  FuryModeState& State() { return mState; }
  void SetMaxDuration(float seconds) { mState.SetMaxDuration(m_MaxDuration = seconds); }  // also before its creation

  float m_MaxDuration = 10;  // s
  bool m_BoostAutoTrigger = false, m_InfiniteBoost = false, m_ClearBoostOnStop = false, m_Invincible = false;
  float m_BoostFill = 1;                      // of the boost meter, that the start adds
  float m_DamageCooldown = 4;                 // s without damage
  engine::Vector3 m_HitBoxScale{2, 1, 1.5f};  // of the car's own hull

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override { SetupFx(); }
  void EachFrame() override;
  void AtDestruction() override;

 private:
  void OnCarSetupComplete(engine::Ref<DriftCar> car);
  void OnGameEngineStateChanged(const EngineStateEvent& event);
  void OnFuryModeStarted();
  void OnFuryModeStopped();
  void SetupFx();

  FuryModeState mState;
  engine::Ref<DriftCar> mDriftCar;
  engine::Ref<engine::MeshCollider> mFuryCollider;  // off while there is no fury
  engine::Ref<FxFuryModeJetstream> mFuryFx;
};

}  // namespace KovraEngine::Gameplay::EndlessTakedown
