#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Transform.h"
#include "engine/render/Renderer.h"

namespace KovraEngine::Gameplay {

// The ring on the road where a projectile is going to hit. It narrows while tracking, glares once it is locked on, and disappears
// with the projectile.
class FormationAttackTargetMarker : public engine::Component {
 public:
  // Tracking: follows the road. LockedOn: will be fired at; stops half a second later. Discarded: no projectile comes. Launched:
  // the projectile is in the air.
  ENUM_IN_CLASS(State, Tracking, LockedOn, Discarded, Launched)
  engine::Event<engine::Ref<FormationAttackTargetMarker>> TrackedObjectLost;  // raised when the projectile is gone
  float DamageRadius = 0;                                                     // m
  engine::Ref<engine::Transform> m_Pointer;                                   // points towards the player
  engine::Ref<engine::Renderer> m_Ring;                                       // ring on the road around the target
  engine::Ref<engine::Renderer> m_Curtain;                                    // a column of light above it, visible from afar

  State CurrentState() const { return mState; }
  void SetCurrentState(State to);
  engine::Ref<engine::SceneObject> TrackedObject() const { return mTrackedObject; }  // the projectile; null before the launch
  void SetTrackedObject(engine::Ref<engine::SceneObject> trackedObj) {
    mTrackedObject = trackedObj;
    mTrackedObjectSet = bool(trackedObj);
  }

  static void DestroyAllActive();  // for the developers' race tester, see src/tools/tester

  void Declare(engine::Declaration& d) override;
  void AtEnable() override { stateTime = 0; }
  void AtDisable() override;
  void EachFrame() override;

 private:
  void TurnPointer();
  void ShowState();
  State mState = State::Tracking;
  float stateTime = 0;  // s since the current state began
  engine::Ref<engine::SceneObject> mTrackedObject;
  bool mTrackedObjectSet = false;  // distinguishes a destroyed projectile, whose reference is null, from none
};

}  // namespace KovraEngine::Gameplay
