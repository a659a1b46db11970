#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"

// Fits the game to the device: quality, resolution, frame rate.
class DeviceConfigurator : public engine::Component {
 public:
  ENUM_IN_CLASS(GameState, NONE, MENU, GAME_PLAY = 174)
  void GameStateChange(GameState, bool) { engine::NotBuilt("DeviceConfigurator::GameStateChange"); }
  static void SetQualityLevel() { engine::NotBuilt("DeviceConfigurator::SetQualityLevel"); }             // as the player's settings say
  static engine::Static<engine::Ref<DeviceConfigurator>> Instance;
  static bool IsInstantiated() { return bool(Instance); }
  int GetDrawDistance() const { return engine::NotBuilt("DeviceConfigurator::GetDrawDistance"), 1430; }                  // m
};
