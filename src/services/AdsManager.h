#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/NotBuilt.h"

// Adverts that bring rewards.
class AdsManager : public MonoSingleton<AdsManager>::Default {
 public:
  static void Init() { engine::NotBuilt("AdsManager::Init"); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
