#include "core/Timers.h"
#include "engine/core/Register.h"

using engine::Clamp, engine::Clock;

REGISTER(Timers);

engine::Static<float> Timers::DefaultFixedDeltaTime{.02f}, Timers::DefaultMaximumDeltaTime{.1f}, Timers::CurrentTimeScale{1};
engine::Static<Timers::State> Timers::now;

static constexpr float frame60 = 0.016666668f, step50 = .02f;  // s

void Timers::EachFrame() {
  const float delta = Clock::delta, unscaled = Clock::realDelta;
  const bool capped = now.compensationBuffer > 0;
  now.gameDT = Clamp(delta, 0, capped ? .016f : .16f);
  now.gameDeltas.Add(now.gameDT);
  now.gameSmoothDT = now.gameDeltas.Average();
  now.uiDT = Clamp(unscaled * now.uiTimeScale, 0, capped ? .016f : .5f);
  now.uiTime += now.uiDT;
  if (capped) --now.compensationBuffer;
  if (delta > 0) now.gameDeltaCorrection = Clamp(unscaled / frame60, 0, 6);
  now.gameDP = delta > 0 ? Clock::scale * now.gameDeltaCorrection : 0;
  now.uiDP = unscaled / frame60;
}

void Timers::EachStep() {  // within a step, the engine's delta is the step length multiplied by the time scale
  const float unscaled = Clock::scale > 0 ? Clock::delta / Clock::scale : 0;
  now.gameFixedDP = Clamp(unscaled / step50, 0, 6) * Clock::scale;
}

void Timers::SetGameTimeScale(float to) {
  const float scale = now.isPaused ? 0 : Clamp(to, 0, CurrentTimeScale);
  Clock::scale = scale;
  Clock::step = std::max(scale * DefaultFixedDeltaTime, MinimumFixedDeltaTime);
  Clock::maxDelta = std::max(scale * DefaultMaximumDeltaTime, MinimumMaximumDeltaTime);
}

void Timers::SetUITimeScale(float to) {
  now.uiTimeScale = to;
  Clock::tweenScale = to;
}

void Timers::PauseTimer(bool pause) {
  now.isPaused = pause;
  if (!pause) GameTimeScaleBackToOriginal();
}

void Timers::ResetInitialCompensationBuffer() {
  constexpr double restartAfter = 3600;  // s
  now.compensationBuffer = 10;
  if (Clock::time - now.gameTimeBegan > restartAfter) now.gameTimeBegan = Clock::time;
}

void Timers::Reset() {
  Clock::scale = 1;
  Clock::step = DefaultFixedDeltaTime;
  Clock::maxDelta = DefaultMaximumDeltaTime;
  now.gameDeltas.Clear();
}
