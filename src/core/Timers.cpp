#include "core/Timers.h"
#include "engine/core/Register.h"

using engine::Clamp, engine::Clock;

REGISTER(Timers);

engine::Static<float> Timers::DefaultFixedDeltaTime{.02f}, Timers::DefaultMaximumDeltaTime{.1f}, Timers::CurrentTimeScale{1};
engine::Static<Timers::State> Timers::state;

static constexpr float frame60 = 0.016666668f, step50 = .02f;  // s
// Longest frames in s. Right after loading, only the first applies.
static constexpr float maxCompensatedDelta = .016f, maxGameDelta = .16f, maxInterfaceDelta = .5f;

void Timers::EachFrame() {
  const float delta = Clock::delta, unscaledDelta = Clock::realDelta;
  const bool isCapped = state.compensationBuffer > 0;
  state.gameDT = Clamp(delta, 0, isCapped ? maxCompensatedDelta : maxGameDelta);
  state.gameDeltas.Add(state.gameDT);
  state.gameSmoothDT = state.gameDeltas.Average();
  state.uiDT = Clamp(unscaledDelta * state.uiTimeScale, 0, isCapped ? maxCompensatedDelta : maxInterfaceDelta);
  state.uiTime += state.uiDT;
  if (isCapped) --state.compensationBuffer;
  if (delta > 0) state.gameDeltaCorrection = Clamp(unscaledDelta / frame60, 0, 6);
  state.gameDP = delta > 0 ? Clock::scale * state.gameDeltaCorrection : 0;
  state.uiDP = unscaledDelta / frame60;
}

void Timers::EachStep() {  // within a step, the engine's delta is the step length multiplied by the time scale
  const float unscaledDelta = Clock::scale > 0 ? Clock::delta / Clock::scale : 0;
  state.gameFixedDP = Clamp(unscaledDelta / step50, 0, 6) * Clock::scale;
}

void Timers::SetGameTimeScale(float to) {
  const float scale = state.isPaused ? 0 : Clamp(to, 0, CurrentTimeScale);
  Clock::scale = scale;
  Clock::step = std::max(scale * DefaultFixedDeltaTime, MinimumFixedDeltaTime);
  Clock::maxDelta = std::max(scale * DefaultMaximumDeltaTime, MinimumMaximumDeltaTime);
}

void Timers::SetUITimeScale(float to) {
  state.uiTimeScale = to;
  Clock::tweenScale = to;
}

void Timers::PauseTimer(bool pause) {
  state.isPaused = pause;
  if (!pause) GameTimeScaleBackToOriginal();
}

void Timers::ResetInitialCompensationBuffer() {
  constexpr double restartAfter = 3600;  // s
  state.compensationBuffer = 10;
  if (Clock::time - state.gameTimeBegan > restartAfter) state.gameTimeBegan = Clock::time;
}

void Timers::Reset() {
  Clock::scale = 1;
  Clock::step = DefaultFixedDeltaTime;
  Clock::maxDelta = DefaultMaximumDeltaTime;
  state.gameDeltas.Clear();
}
