#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/window/Screen.h"
#include "game/boot/CardPixelLimit.h"
#include "game/boot/FrameRateMeter.h"

struct GameStateOptions {
  bool force = false;  // applies the settings even if the state is the same
};

// Adapts the game to the device. The first run measures the processor and chooses a quality level. Every run applies the stored
// level: resolution, anti-aliasing, textures, frame rates, draw distance. Created by the splash screen, and kept across scenes.
//   DeviceConfigurator.cpp         set-up, and the frame rates of menus and races
//   DeviceConfiguratorQuality.cpp  quality level
//   DeviceConfiguratorScreen.cpp   resolution and orientation
class DeviceConfigurator : public engine::Component {
 public:
  ENUM_IN_CLASS(GameState, NONE, MENU, GAME_PLAY = 174)
  static engine::Static<engine::Ref<DeviceConfigurator>> Instance;
  // Menus run at a lower frame rate. The player's setting decides, or else the quality level.
  static engine::Static<bool> AllowBatterySavingMenu;
  static bool IsInstantiated() { return bool(Instance); }
  static void InstantiateIfRequired();
  static float Dpi();  // dots per inch at the rendered resolution
  static std::string GetDeviceID();
  static bool CommandLineRenderer();  // true if a graphics card draws, which makes anti-aliasing cheap

  // Lets the picture rotate if the device's settings allow it, and restores the orientation that the player has saved. Does nothing
  // until the player knows that both orientations are possible.
  static void ToggleScreenAutoRotation();

  // Sets the frame rate. Call it when a race begins or has ended. After a race, it can also lift the limit that CardPixelLimit has
  // set for a slow graphics card.
  void GameStateChange(GameState gameState, GameStateOptions options = {});
  static void SetQualityLevel();  // applies the stored quality level
  int GetDrawDistance() const;    // m
  // True once the game can be drawn. At the first start, measuring the processor is enough, since the resolution follows soon.
  bool IsSettled() const { return determinedResolution || cpuLoadTestDone; }

  void AtCreation() override;
  void EachFrame() override {
    AdaptToWindowSize();
    LimitGpuLoad();
    frameRates.CountFrame();
  }
  void AtDestruction() override {
    if (Instance.Get() == this) Instance = nullptr;
  }

  // ---- not called by the game yet
  // Keeps the saved orientation, or lets the picture rotate. Does nothing if rotation is off on the device.
  static void ToggleScreenOrientationLock(bool lockRotation);
  static void SetVSyncCount(int count);
  float GetDefaultShadowDistance() const { return ShadowDistance; }  // m, in races
  GameState CurrentGameState() const { return currentGameState; }
  int TargetFrameRate() const { return targetFrameRate; }
  // Frame rates during a benchmark, see FrameRateMeter
  void BenchMark(bool state) { frameRates.Reset(/*measures=*/state); }  // starts or ends a benchmark
  float GetFPS() const { return frameRates.LastSecond(); }
  float GetRunningAvgFPS() const { return frameRates.Average(); }
  int GetFrameIndex() const { return frameRates.FrameCount(); }
  float GetFrameTime() const { return frameRates.Duration(); }  // s since the benchmark began
  std::string GetAvgFPS() { return frameRates.Take(&FrameRateMeter::Second::average); }
  std::string GetHighFPS() { return frameRates.Take(&FrameRateMeter::Second::highest); }
  std::string GetLowFPS() { return frameRates.Take(&FrameRateMeter::Second::lowest); }

 private:
  // True if the processor draws the window. Pictures for files aren't affected, and always have the full resolution.
  static bool UsesSoftwareRendering();

  // ---- quality level
  enum class Occasion { Start, QualityChange };  // when the game applies the quality level
  void ChooseQualityIfMissing();                 // chooses the quality level at the first start with each renderer
  void CheckCPUPerformance();                    // measures the processor, and chooses the quality level
  static void ApplyTextureQuality();
  void ApplyAntiAliasing(Occasion occasion);

  bool cpuLoadTestDone = false;  // the processor was measured in this run

  // ---- frame rates
  void ChooseBatterySavingMenu();
  void SetTargetFrameRate(int rate);

  static constexpr int menuFrameRate = 30;  // in menus that save battery
  GameState currentGameState = GameState::MENU;
  int targetFrameRate = 60;   // frame rate in use
  int defaultFrameRate = 60;  // frame rate in races, and usually in menus
  FrameRateMeter frameRates;

  // ---- resolution at the start
  void MeasureScreen();
  void ChooseTargetSize();
  engine::Routine SetResolution();
  void SetDPIBasedOnOrientation();

  int fullWidth = 0;  // pixels at full resolution; follows the window when the player resizes it
  int fullHeight = 0;
  engine::ScreenOrientation fullSizeOrientation = engine::ScreenOrientation::Unknown;  // when the full size was measured
  int targetWidth = 0;  // the full size, scaled by the quality setting
  int targetHeight = 0;
  bool determinedResolution = false;  // the resolution has been set
  float dpi = 0;                      // see Dpi()

  // ---- later changes of the resolution
  void AdaptToWindowSize();
  void LimitGpuLoad();
  void ApplyResolution();

  float initialPixels = 0;                   // number of pixels of the first window or screen
  engine::Vector2 previousWindowSize{0, 0};  // size in the last frame
  float windowUnchangedTime = 0;             // s since the window's size last changed
  CardPixelLimit pixelLimit;

  // ---- not used by the game yet
  float ShadowDistance = 0;  // m, in races
};
