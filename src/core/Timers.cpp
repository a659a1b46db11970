#include "core/Timers.h"
#include "engine/core/Register.h"

using engine::Clamp, engine::Clock;

REGISTER(Timers);

engine::Static<float> Timers::DefaultFixedDeltaTime{.02f}, Timers::DefaultMaximumDeltaTime{.1f}, Timers::CurrentTimeScale{1};
engine::Static<Timers::State> Timers::state;

static constexpr float frame60 = 0.016666668f;  // s; the unit of GameDP and UIDP
static constexpr float step50 = .02f;           // s; the unit of GameFixedDP
static constexpr float maxFrames = 6;           // limit of GameDP and GameFixedDP

// Limits of GameDT and UIDT, in s. The interface can catch up with a longer frame, since nothing in it collides.
static constexpr float maxGameDelta = .16f;
static constexpr float maxInterfaceDelta = .5f;
static constexpr float maxDeltaAfterLoading = .016f;

void Timers::EachFrame() {
  const float delta = Clock::delta, unscaledDelta = Clock::realDelta;
  const bool isAfterLoading = state.shortFramesLeft > 0;
  if (isAfterLoading) --state.shortFramesLeft;

  state.gameDT = Clamp(delta, 0, isAfterLoading ? maxDeltaAfterLoading : maxGameDelta);
  state.gameDeltas.Add(state.gameDT);
  state.gameSmoothDT = state.gameDeltas.Average();
  if (delta > 0) state.gameDeltaCorrection = Clamp(unscaledDelta / frame60, 0, maxFrames);
  state.gameDP = delta > 0 ? Clock::scale * state.gameDeltaCorrection : 0;

  state.uiDT = Clamp(unscaledDelta * state.uiTimeScale, 0, isAfterLoading ? maxDeltaAfterLoading : maxInterfaceDelta);
  state.uiTime += state.uiDT;
  state.uiDP = unscaledDelta / frame60;
}

void Timers::EachStep() {  // within a step, the engine's delta is the step length multiplied by the time scale
  const float unscaledDelta = Clock::scale > 0 ? Clock::delta / Clock::scale : 0;
  state.gameFixedDP = Clamp(unscaledDelta / step50, 0, maxFrames) * Clock::scale;
}

void Timers::SetGameTimeScale(float to) {
  const float scale = state.isPaused ? 0 : Clamp(to, 0, CurrentTimeScale);
  Clock::scale = scale;
  ScalePhysicsStep();
  Clock::maxDelta = std::max(scale * DefaultMaximumDeltaTime, MinimumMaximumDeltaTime);
}

void Timers::ScalePhysicsStep() { Clock::step = std::max(Clock::scale * DefaultFixedDeltaTime, MinimumFixedDeltaTime); }

void Timers::ResetInitialCompensationBuffer() {
  constexpr double restartAfter = 3600;  // s
  state.shortFramesLeft = 10;
  if (Clock::time - state.gameTimeBegan > restartAfter) state.gameTimeBegan = Clock::time;
}

void Timers::Reset() {
  Clock::scale = 1;
  Clock::step = DefaultFixedDeltaTime;
  Clock::maxDelta = DefaultMaximumDeltaTime;
  state.gameDeltas.Clear();
}

// ---- not called by the game yet

void Timers::SetUITimeScale(float to) {
  state.uiTimeScale = to;
  Clock::tweenScale = to;
}

void Timers::PauseTimer(bool pause) {
  state.isPaused = pause;
  if (!pause) GameTimeScaleBackToOriginal();
}
