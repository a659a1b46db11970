#pragma once
#include <optional>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Transform.h"
#include "engine/render/Renderer.h"

namespace KovraEngine::Gameplay {

// Marks a place on the road where a projectile is going to hit, with a ring and a column of light.
class FormationAttackTargetMarker : public engine::Component {
 public:
  // Tracking   the target still moves
  // LockedOn   a sound warns of the imminent shot or explosion
  // Discarded  no projectile comes; the marker fades out
  // Launched   the projectile is in the air
  ENUM_IN_CLASS(State, Tracking, LockedOn, Discarded, Launched)

  float DamageRadius = 0;                    // m; the size of the ring
  engine::Ref<engine::Renderer> m_Ring;      // lies on the road around the target
  engine::Ref<engine::Renderer> m_Curtain;   // column of light above the ring, visible from afar
  engine::Ref<engine::Transform> m_Pointer;  // parent of the curtain; always turned towards the player
  engine::Event<engine::Ref<FormationAttackTargetMarker>> TrackedObjectLost;  // raised when the projectile is gone

  State CurrentState() const { return mState; }
  void SetCurrentState(State to);
  // The projectile; null before the launch, and once it is destroyed.
  engine::Ref<engine::SceneObject> TrackedObject() const { return mTrackedObject.value_or(nullptr); }
  void SetTrackedObject(engine::Ref<engine::SceneObject> trackedObj) { mTrackedObject = trackedObj; }

  static void DestroyAllActive();  // for the developers' race tester, see src/tools/tester

  void Declare(engine::Declaration& d) override;
  void AtEnable() override { stateTime = 0; }
  void AtDisable() override;
  void EachFrame() override;

 private:
  void TurnPointerToPlayer();
  void FitSizeToDamageRadius();
  void ShowState();

  State mState = State::Tracking;
  float stateTime = 0;                                             // s since the current state began
  std::optional<engine::Ref<engine::SceneObject>> mTrackedObject;  // empty before the launch
};

}  // namespace KovraEngine::Gameplay
