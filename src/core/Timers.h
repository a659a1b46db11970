#pragma once
#include "core/MonoSingleton.h"
#include "core/ValueBuffers.h"
#include "engine/core/Frame.h"

// The durations of frames and physics steps for everything that moves, and the game's time scale. Long frames are shortened, so
// that nothing jumps. "DT" is a duration in seconds, "DP" one in frames of 1/60 s.
//   In a race:          GameDT or GameDP; GameFixedDP in a physics step. They follow slow motion and stand still in a pause.
//   In the interface:   UIDT or UIDP.
//   Delays, timestamps: engine::Clock. It doesn't shorten long frames.
// The values only change while a Timers component exists; the start-up scene has one.
class Timers : public MonoSingleton<Timers>::Default {  // Default: created at the first access
 public:
  // ---- durations
  // DT and DP have different limits, and only DT is shortened further in the first frames after loading.
  static float GameDT() { return state.gameDT; }
  static float GameDP() { return state.gameDP; }
  static float GameFixedDP() { return state.gameFixedDP; }  // of this physics step, in steps of 1/50 s
  static float UIDT() { return state.uiDT; }
  static float UIDP() { return state.uiDP; }  // never shortened

  // ---- times, in s since the start
  // Restarts with the first race after an hour, since a large float is too imprecise for animations.
  static float GameTime() { return float(engine::Clock::time - state.gameTimeBegan); }
  static double UITime() { return state.uiTime; }  // sum of all UIDT values

  // ---- values that approach a target
  // value += (target - value) * Timers::Frac10() covers 10 % of the distance in a frame of 1/60 s, and accordingly more in a longer
  // frame. The other functions cover 5, 20, 33 or 50 %, and ClampedScalar any part of the distance: .1f covers 10 %.
  static float ClampedScalar(float n) { return engine::Clamp01(GameDP() * n); }
  static float Frac5() { return ClampedScalar(.05f); }
  static float Frac10() { return ClampedScalar(.1f); }
  static float Frac20() { return ClampedScalar(.2f); }
  static float Frac33() { return ClampedScalar(.33f); }
  static float Frac50() { return ClampedScalar(.5f); }

  // ---- time scale: the speed of game time
  static constexpr float CurrentTimeScale = 1;  // time scale of normal play, which is also the maximum
  static float GameTimeScale() { return engine::Clock::scale; }
  static void SetGameTimeScale(float to);  // also scales physics steps and the longest frame; 0 while paused
  static void GameTimeScaleBackToOriginal() { SetGameTimeScale(CurrentTimeScale); }
  static void ScalePhysicsStep();  // adapts the length of physics steps to engine::Clock::scale
  static bool IsPaused() { return state.isPaused; }

  // Lengths in s of a physics step and of the longest possible frame. Default: at the normal time scale. Minimum: in slow motion.
  static constexpr float DefaultFixedDeltaTime = engine::Clock::defaultStep;
  static constexpr float MinimumFixedDeltaTime = .001f;
  static constexpr float DefaultMaximumDeltaTime = engine::Clock::defaultMaxDelta;
  static constexpr float MinimumMaximumDeltaTime = .001f;

  // ---- resets
  static void Reset();  // for the start of the game: restores the normal time scale, but doesn't end a pause
  // For the start of a race: shortens the next frames as after loading, and restarts GameTime if it has run for over an hour.
  static void ResetInitialCompensationBuffer();

  void EachFrame() override;
  void EachStep() override;

  // ---- not called by the game yet
  static float Frac25() { return ClampedScalar(.25f); }
  static float GameSmoothDT() { return state.gameSmoothDT; }  // s, average of the last 10 frames
  // Length of the last frame outside a pause, in frames of 1/60 s of real time
  static float GameDeltaCorrection() { return state.gameDeltaCorrection; }
  static float UITimeScale() { return state.uiTimeScale; }
  static void SetUITimeScale(float to);  // sets the speed of the interface's clock and of all tweens
  void PauseTimer(bool pause);           // a pause begins with the next call of SetGameTimeScale, but ends at once

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  static constexpr int framesAfterLoading = 10;  // number of frames to shorten after loading, since they take long

  struct State {
    float gameDT = 0;
    float gameSmoothDT = 0;
    float gameDP = 0;
    float gameDeltaCorrection = 0;
    float gameFixedDP = 0;
    float uiDT = 0;
    float uiDP = 0;
    float uiTimeScale = 1;
    double uiTime = 0;
    double gameTimeBegan = 0;  // engine::Clock::time at which GameTime was 0
    bool isPaused = false;
    int shortFramesLeft = framesAfterLoading;
    KovraEngine::FloatCircularBuffer gameDeltas{10};  // for GameSmoothDT
  };
  static engine::Static<State> state;
};
