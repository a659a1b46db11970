#pragma once
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

namespace engine {
class Camera;
class ParticleSystem;
}  // namespace engine

// Shows a crash, until it is cleared.
class IFxCar {
 public:
  virtual void TriggerCrash() = 0;
  virtual void Clear() = 0;

 protected:
  ~IFxCar() = default;
};

// An effect on a car that lasts as long as somebody sets its amount again and again; left alone it fades out.
class FxBase : public engine::Component, public IFxCar {
 public:
  void SetAmount(float amount, float timeFadeOut);                                   // 0 to 1; s
  void SetAmountAndTime(float amount, float time, float timeFadeOut);                // time: of the game's clock, s
  void SetTime(float time);                                                          // shows what is left of it then
  static bool CacheCamera();                                                         // false: there is none
  static void SetCacheCamera(engine::Ref<engine::Camera> to) { cachedCamera = to; }  // all car effects face it; none: the main one

  // Puts a plane on the ground below the system, for its particles to bounce off, or takes it away.
  static void SetCollisionPlane(engine::Ref<engine::ParticleSystem> system, bool isEnabled);

  void EachFrame() override;

 protected:
  virtual void UpdateAmount(float) {}
  static engine::Static<engine::Ref<engine::Camera>> cachedCamera;

 private:
  float setAmount_lastAmount = 0, setAmount_lastTime = 0, setAmount_lastFadeTime = 0;
};
