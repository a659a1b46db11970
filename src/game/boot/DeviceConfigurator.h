#pragma once
#include <array>
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/window/Screen.h"
#include "game/boot/CardPixels.h"
#include "game/boot/DQuality.h"

// Fits the game to the device. On its first run it measures the processor and picks a step of quality; on every run it applies
// the one that is stored: resolution, smooth edges, textures, frame rates, how far is drawn. The splash makes it; it stays.
class DeviceConfigurator : public engine::Component {
 public:
  ENUM_IN_CLASS(GameState, NONE, MENU, GAME_PLAY = 174)
  static engine::Static<engine::Ref<DeviceConfigurator>> Instance;
  static engine::Static<bool> AllowBatterySavingMenu;  // menus run at a lower frame rate
  static bool CommandLineRenderer();                   // a graphics card draws, for which smooth edges are cheap
  static bool IsInstantiated() { return bool(Instance); }
  static void InstantiateIfRequired();
  static float Dpi();  // dots per inch, of the picture as it is drawn
  static std::string GetDeviceID();

  static void ToggleScreenAutoRotation();  // as the device's setting says, and the player's own; not before they know of both ways
  static void ToggleScreenOrientationLock(bool lockRotation);

  void GameStateChange(GameState gameState, bool force);
  static void SetQualityLevel();  // applies the stored step
  void SetTargetFrameRate(int rate);
  static void SetVSyncCount(int count);
  int GetDrawDistance() const;                                       // m
  float GetDefaultShadowDistance() const { return ShadowDistance; }  // m, in races

  GameState CurrentGameState() const { return currentGameState; }
  int TargetFrameRate() const { return targetFrameRate; }
  bool determinedResolution = false;  // the picture has its size
  bool cpuLoadTestDone = false;       // the processor was measured in this run

  // ---- how fast it runs, for developers: while a benchmark is on
  void BenchMark(bool state);                  // begins to count, or ends it and forgets the average
  float GetFPS() const { return frames.fps; }  // in the last second
  float GetRunningAvgFPS() const { return frames.average; }
  int GetFrameIndex() const { return frames.count; }
  float GetFrameTime() const { return frames.time; }  // s since it began
  // One second after the other, at most sixty, as two hexadecimal digits each; what was read is forgotten.
  std::string GetAvgFPS() { return Read(&FrameSecond::average); }
  std::string GetHighFPS() { return Read(&FrameSecond::highest); }
  std::string GetLowFPS() { return Read(&FrameSecond::lowest); }
  void EachFrame() override {
    FollowWindow();
    SpareCard();
    if (frames.isOn) CountFrame();
  }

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
  struct FrameSecond {
    int average = -1, highest = -1, lowest = -1;  // frames a second; -1: read, or not yet there
  };
  struct Frames {
    bool isOn = false;
    int count = 0, inSecond = 0;
    float time = 0, sinceSecond = 0, longest = 0, shortest = 0;  // s
    float fps = 0, average = 0;
    std::array<FrameSecond, 60> seconds{};
    size_t next = 0;
  };
  void CountFrame();
  void EndSecond();
  std::string Read(int FrameSecond::*of);

  void CheckCPUPerformance();
  void ApplyEdges(bool storeHigh);
  void ChooseMenuSaving();
  void ChooseTargetSize();
  void SetDPIBasedOnOrientation();
  engine::Routine SetResolution();
  void FollowWindow();
  void SpareCard();
  void TakePixels();

  static constexpr int menuFrameRate = 30;
  GameState currentGameState = GameState::MENU;
  int targetFrameRate = 60, defaultFrameRate = 60;
  int originalWidth = 0, originalHeight = 0, targetWidth = 720, targetHeight = 0;  // pixels
  float pixelsAtStart = 0;                                                         // of the whole screen or window
  engine::ScreenOrientation originalScreenOrientation = engine::ScreenOrientation::Unknown;
  float dpi = 0, ShadowDistance = 471;
  engine::Vector2 window{0, 0};  // its size in the last frame
  float windowRests = 0;         // s that it has had it
  CardPixels cardPixels;
  bool isReady = false;
  Frames frames;
};

namespace Kovra {

// Its object is there from a step of quality on.
class QualityEnabled : public engine::Component {
 public:
  ENUM_IN_CLASS(Quality, All, Low, Medium, High, Ultra)
  void SetMinQuality(Quality to) { m_MinQuality = to; }
  void SetActiveFromQualityImmediately();
  void UpdateForQuality(engine::Row<DQuality> row);
  void AtCreation() override;
  void AtFirstFrame() override { SetActiveFromQualityImmediately(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  Quality m_MinQuality = Quality::All;
};

}  // namespace Kovra
