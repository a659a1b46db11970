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

// Base class of the effects of a car. Effects such as smoke have an amount that fades out automatically, so SetAmount has to be
// called in each frame in which the effect is caused. Other effects, such as flames, don't use the amount.
class FxBase : public engine::Component, public IFxCar {
 public:
  // Shows this amount (0 to 1) from now on, fading to 0 within timeFadeOut seconds.
  void SetAmount(float amount, float timeFadeOut);
  void SetAmountAndTime(float amount, float time, float timeFadeOut);  // time: s of game time, or of the controlling timeline
  void SetTime(float time);                                            // shows what remains of the amount at this time

  // The camera towards which sparks fly, shared by all car effects. CacheCamera makes sure that it is set: if it is null, it
  // becomes the main camera. Returns false if there is none.
  static void SetCacheCamera(engine::Ref<engine::Camera> to) { cachedCamera = to; }
  static bool CacheCamera();

  // Adds or removes a plane on the ground below the particle system, on which its particles bounce.
  enum class CollisionPlane { Remove, Add };
  static void SetCollisionPlane(engine::Ref<engine::ParticleSystem> system, CollisionPlane change);

  void EachFrame() override;  // fades the effect; does nothing while there is no camera

 protected:
  virtual void UpdateAmount(float) {}  // shows this amount, 0 to 1; called in each frame
  static engine::Static<engine::Ref<engine::Camera>> cachedCamera;

 private:
  // Arguments of the last SetAmount.
  float setAmount_lastAmount = 0;    // 0 to 1
  float setAmount_lastTime = 0;      // s
  float setAmount_lastFadeTime = 0;  // s
};
