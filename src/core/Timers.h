#pragma once
#include "core/MonoSingleton.h"
#include "core/ValueBuffers.h"
#include "engine/core/Frame.h"

// The durations of frames and physics steps for everything that moves, and the game's time scale. Long frames are shortened so that
// nothing jumps. "DT" is a duration in s, and is shortened most after loading. "DP" is a duration in frames of 1/60 s (GameFixedDP:
// in steps of 1/50 s); it has a limit of its own, so it can differ from "DT" in long frames.
//   In a race:          GameDT or GameDP; GameFixedDP in a physics step. They follow slow motion and stand still in a pause.
//   In the interface:   UIDT or UIDP.
//   Delays, timestamps: engine::Clock, whose time isn't shortened.
// The values only change while a Timers component exists; the start-up scene has one.
class Timers : public MonoSingleton<Timers>::Default {  // Default: created at the first access
 public:
  static constexpr float MinimumFixedDeltaTime = .001f;    // s, at any time scale
  static constexpr float MinimumMaximumDeltaTime = .001f;  // s, at any time scale
  static engine::Static<float> DefaultFixedDeltaTime;      // length of a physics step, in s at time scale 1
  static engine::Static<float> DefaultMaximumDeltaTime;    // longest time that a frame can take, in s at time scale 1
  // The time scale of normal play, which is also the highest. The current one is GameTimeScale().
  static engine::Static<float> CurrentTimeScale;

  static float GameDT() { return state.gameDT; }            // s, scaled
  static float GameDP() { return state.gameDP; }            // frames, scaled
  static float GameFixedDP() { return state.gameFixedDP; }  // duration of this physics step, in steps of 1/50 s
  // s since the start, scaled. After an hour, it restarts with the next race, since a large float is too imprecise for animations.
  static float GameTime() { return float(engine::Clock::time - state.gameTimeBegan); }
  static float UIDT() { return state.uiDT; }       // s, unaffected by the game's time scale
  static float UIDP() { return state.uiDP; }       // frame length in 1/60 s; unlike UIDT, never limited
  static double UITime() { return state.uiTime; }  // s, sum of all UIDT values

  static float GameTimeScale() { return engine::Clock::scale; }
  static void SetGameTimeScale(float to);  // also scales the physics step; 0 while paused
  static void GameTimeScaleBackToOriginal() { SetGameTimeScale(CurrentTimeScale); }
  static void ScalePhysicsStep();  // adapts the length of physics steps to engine::Clock::scale

  static bool IsPaused() { return state.isPaused; }

  // For values that approach a target: value += (target - value) * Timers::Frac10() covers 10 % of the distance in a frame of 1/60
  // s, and accordingly more in a longer frame. The other functions cover 5, 20, 33 or 50 %.
  // n: the part of the distance to cover in a frame of 1/60 s
  static float ClampedScalar(float n) { return engine::Clamp01(GameDP() * n); }
  static float Frac5() { return ClampedScalar(.05f); }
  static float Frac10() { return ClampedScalar(.1f); }
  static float Frac20() { return ClampedScalar(.2f); }
  static float Frac33() { return ClampedScalar(.33f); }
  static float Frac50() { return ClampedScalar(.5f); }

  static void Reset();  // resets the time scale, the step length and the average of GameSmoothDT; doesn't end a pause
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
    double gameTimeBegan = 0;
    bool isPaused = false;
    int shortFramesLeft = 10;  // number of coming frames that count as 0.016 s at most, since the first ones after loading are long
    KovraEngine::FloatCircularBuffer gameDeltas{10};
  };
  static engine::Static<State> state;
};
