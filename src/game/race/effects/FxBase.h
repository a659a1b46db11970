#pragma once
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

namespace engine {
class Camera;
class ParticleSystem;
}  // namespace engine

// Interface of car effects. Vehicle calls TriggerCrash when the car crashes, and Clear when the car is reset.
class IFxCar {
 public:
  virtual void TriggerCrash() = 0;
  virtual void Clear() = 0;

 protected:
  ~IFxCar() = default;
};

// A car effect whose amount must be set repeatedly; otherwise it fades out.
class FxBase : public engine::Component, public IFxCar {
 public:
  // amount: 0 to 1. timeFadeOut: s in which the amount fades.
  void SetAmount(float amount, float timeFadeOut);
  void SetAmountAndTime(float amount, float time, float timeFadeOut);  // time: s of game time, or of the controlling timeline
  void SetTime(float time);                                            // shows what remains of the amount at this time

  // The camera towards which sparks fly. It is shared by all car effects, and found when it is first needed.
  static void SetCacheCamera(engine::Ref<engine::Camera> to) { cachedCamera = to; }  // null: the main camera, found again
  static bool CacheCamera();  // finds it if necessary; false if there is none

  // Adds or removes a plane on the ground below the particle system, on which its particles bounce.
  enum class CollisionPlane { Remove, Add };
  static void SetCollisionPlane(engine::Ref<engine::ParticleSystem> system, CollisionPlane change);

  void EachFrame() override;  // not without a camera

 protected:
  virtual void UpdateAmount(float) {}  // shows this amount, 0 to 1; called in each frame
  static engine::Static<engine::Ref<engine::Camera>> cachedCamera;

  static void PlaceCollisionPlane(engine::ParticleSystem& system);
  static void RemoveCollisionPlane(engine::ParticleSystem& system);

 private:
  // Arguments of the last SetAmount.
  float setAmount_lastAmount = 0;    // 0 to 1
  float setAmount_lastTime = 0;      // s
  float setAmount_lastFadeTime = 0;  // s
};
