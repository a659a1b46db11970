#pragma once
#include "core/MonoSingleton.h"
#include "core/ValueBuffers.h"
#include "engine/core/Frame.h"

// The game's time base: each frame's and each physics step's length, clamped and in several measures, and the game's
// time scale. The values stand still while no Timers component is there; the start-up scene holds one.
class Timers : public MonoSingleton<Timers>::Default {
 public:
  static constexpr float MinimumFixedDeltaTime = .001f, MinimumMaximumDeltaTime = .001f;  // s
  static engine::Static<float> DefaultFixedDeltaTime, DefaultMaximumDeltaTime;            // s, at time scale 1
  static engine::Static<float> CurrentTimeScale;  // the normal game time scale, and the upper bound of all others

  static float GameDT() { return now.gameDT; }                            // s, with the time scale
  static float GameSmoothDT() { return now.gameSmoothDT; }                // s, mean of the last 10 frames
  static float GameDP() { return now.gameDP; }                            // in frames of 1/60 s, with the time scale
  static float GameDeltaCorrection() { return now.gameDeltaCorrection; }  // the same without it, 0 to 6
  static float GameFixedDP() { return now.gameFixedDP; }                  // this physics step in steps of 1/50 s
  // s since the start, with the time scale. After an hour it begins anew with a race: a big float is too coarse for what flies.
  static float GameTime() { return float(engine::Clock::time - now.gameTimeBegan); }
  static float UIDT() { return now.uiDT; }       // s, without the game's time scale
  static float UIDP() { return now.uiDP; }       // in frames of 1/60 s
  static double UITime() { return now.uiTime; }  // s, sum of all UIDT

  static float GameTimeScale() { return engine::Clock::scale; }
  static void SetGameTimeScale(float to);  // rescales the physics step with it; 0 while paused
  static void GameTimeScaleBackToOriginal() { SetGameTimeScale(CurrentTimeScale); }
  static float UITimeScale() { return now.uiTimeScale; }
  static void SetUITimeScale(float to);  // of the interface's clock and of all tweens

  static bool IsPaused() { return now.isPaused; }
  void PauseTimer(bool pause);  // holds from the next time that the time scale is set

  // Shares for blending that don't depend on the frame rate, 0 to 1
  static float ClampedScalar(float n) { return engine::Clamp01(GameDP() * n); }
  static float Frac5() { return ClampedScalar(.05f); }
  static float Frac10() { return ClampedScalar(.1f); }
  static float Frac20() { return ClampedScalar(.2f); }
  static float Frac25() { return ClampedScalar(.25f); }
  static float Frac33() { return ClampedScalar(.33f); }
  static float Frac50() { return ClampedScalar(.5f); }

  static void Reset();                           // scale 1, normal steps, nothing to smooth
  static void ResetInitialCompensationBuffer();  // a race begins: see below

  void EachFrame() override;
  void EachStep() override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  struct State {
    float gameDT = 0, gameSmoothDT = 0, gameDP = 0, gameDeltaCorrection = 0, gameFixedDP = 0;
    float uiDT = 0, uiDP = 0, uiTimeScale = 1;
    double uiTime = 0, gameTimeBegan = 0;
    bool isPaused = false;
    int compensationBuffer = 10;  // frames to come that count as 0.016 s at most
    KovraEngine::FloatCircularBuffer gameDeltas{10};
  };
  static engine::Static<State> now;
};
