#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/NotBuilt.h"

// The picture shown while the game starts. It stays for a minimum time, and until the first screen is there.
class Splash : public MonoSingleton<Splash> {
 public:
  static inline engine::Static<bool> ReadyToClose{false};              // set by the start-up sequence, cleared by CloseSplashScreen
  static bool MinimumTimeMet() { return engine::NotBuilt("Splash::MinimumTimeMet"); }
  static void CloseSplashScreen() { engine::NotBuilt("Splash::CloseSplashScreen"); }
  static void SetSplashDrawOrder(bool inFront);        // of the interface, or behind it; nothing without a splash

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
inline void Splash::SetSplashDrawOrder(bool) { if (IsInstantiated()) engine::NotBuilt("Splash::SetSplashDrawOrder"); }
