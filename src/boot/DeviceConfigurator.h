#pragma once
#include "boot/DQuality.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/window/Screen.h"

// Fits the game to the device. On its first run it measures the processor and picks a step of quality; on every run it applies
// the one that is stored: resolution, smooth edges, textures, frame rates, how far is drawn. The splash makes it; it stays.
class DeviceConfigurator : public engine::Component {
 public:
  ENUM_IN_CLASS(GameState, NONE, MENU, GAME_PLAY = 174)
  static engine::Static<engine::Ref<DeviceConfigurator>> Instance;
  static engine::Static<bool> AllowBatterySavingMenu;  // menus run at a lower frame rate
  static constexpr bool CommandLineRenderer = false;   // drawn through Vulkan or Metal
  static bool IsInstantiated() { return bool(Instance); }
  static void InstantiateIfRequired();
  static float Dpi();  // dots per inch, of the picture as it is drawn
  static std::string GetDeviceID();

  void GameStateChange(GameState gameState, bool force);
  static void SetQualityLevel();  // applies the stored step
  void SetTargetFrameRate(int rate);
  int GetDrawDistance() const;                                       // m
  float GetDefaultShadowDistance() const { return ShadowDistance; }  // m, in races

  GameState CurrentGameState() const { return currentGameState; }
  int TargetFrameRate() const { return targetFrameRate; }
  bool determinedResolution = false;  // the picture has its size
  bool cpuLoadTestDone = false;       // the processor was measured in this run

  // The step for a processor that makes so many SHA-1 digests in 1/60 s, and the samples for smooth edges, if it decides them.
  struct Choice {
    engine::Row<DQuality> row;
    int samples = -1;
  };
  static Choice QualityFor(float score, int systemLevel, int width, int height);
  static Choice QualityWithoutCard(int width, int height, unsigned cores);  // where the processor draws, too

  void AtCreation() override;
  void AtDestruction() override {
    if (Instance.Get() == this) Instance = nullptr;
  }

 private:
  void CheckCPUPerformance();
  void ApplyEdges(bool storeHigh);
  void ChooseMenuSaving();
  void ChooseTargetSize();
  void SetDPIBasedOnOrientation();
  engine::Routine SetResolution();

  static constexpr int menuFrameRate = 30;
  GameState currentGameState = GameState::MENU;
  int targetFrameRate = 60, defaultFrameRate = 60;
  int originalWidth = 0, originalHeight = 0, targetWidth = 720, targetHeight = 0;  // pixels
  engine::ScreenOrientation originalScreenOrientation = engine::ScreenOrientation::Unknown;
  float dpi = 0, ShadowDistance = 471;
  bool isReady = false;
};

namespace Kovra {

// Its object is there from a step of quality on.
class QualityEnabled : public engine::Component {
 public:
  ENUM_IN_CLASS(Quality, All, Low, Medium, High, Ultra)
  void SetActiveFromQualityImmediately();
  void UpdateForQuality(engine::Row<DQuality> row);
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  Quality m_MinQuality = Quality::All;
};

}  // namespace Kovra
