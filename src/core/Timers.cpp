/*
 * Turns the clock's frame and step lengths into limited durations for the game and the interface,
 * kept in one static state that the getters read. EachFrame refreshes the frame values and
 * EachStep the physics value. Both depend on the clock's scale, from which SetGameTimeScale also
 * derives the step length and the longest frame.
 */
#include "core/Timers.h"
#include "engine/core/Register.h"

using engine::Clamp, engine::Clock;

REGISTER(Timers);

engine::Static<Timers::State> Timers::state;

// Units of the DP values, in s
static constexpr float frameUnit = 0.016666668f;
static constexpr float stepUnit = .02f;

// Limits. The interface can catch up with a longer frame, since nothing in it collides.
static constexpr float maxGameDP = 6;
static constexpr float maxGameDT = .16f;           // s
static constexpr float maxInterfaceDT = .5f;       // s
static constexpr float maxDTAfterLoading = .016f;  // s

void Timers::EachFrame() {
  const float delta = Clock::delta;
  const float unscaledDelta = Clock::realDelta;
  // Read before the countdown, so a count of 10 shortens ten frames, for game and interface alike.
  const bool isAfterLoading = state.shortFramesLeft > 0;
  if (isAfterLoading) --state.shortFramesLeft;

  state.gameDT = Clamp(delta, 0, isAfterLoading ? maxDTAfterLoading : maxGameDT);
  state.gameDeltas.Add(state.gameDT);
  state.gameSmoothDT = state.gameDeltas.Average();
  // The limit applies before scaling: a real frame of 0.2 s is 12 units, cut to 6, which gives a
  // gameDP of 3 at half speed.
  if (delta > 0) state.gameDeltaCorrection = Clamp(unscaledDelta / frameUnit, 0, maxGameDP);
  state.gameDP = delta > 0 ? Clock::scale * state.gameDeltaCorrection : 0;

  state.uiDT = Clamp(unscaledDelta * state.uiTimeScale, 0, isAfterLoading ? maxDTAfterLoading : maxInterfaceDT);
  state.uiTime += state.uiDT;
  state.uiDP = unscaledDelta / frameUnit;
}

void Timers::EachStep() {
  // Clock::delta is the length of the step, which is scaled like game time.
  const float unscaledDelta = Clock::scale > 0 ? Clock::delta / Clock::scale : 0;
  // At scale 0.5, a step of 0.01 s is 0.02 s unscaled, so one unit, and the result is 0.5.
  state.gameFixedDP = Clamp(unscaledDelta / stepUnit, 0, maxGameDP) * Clock::scale;
}

void Timers::SetGameTimeScale(float to) {
  Clock::scale = state.isPaused ? 0 : Clamp(to, 0, CurrentTimeScale);
  // The minimum keeps this above zero even at scale 0.
  Clock::maxDelta = std::max(Clock::scale * DefaultMaximumDeltaTime, MinimumMaximumDeltaTime);
  ScalePhysicsStep();
}

void Timers::ScalePhysicsStep() { Clock::step = std::max(Clock::scale * DefaultFixedDeltaTime, MinimumFixedDeltaTime); }

void Timers::ResetInitialCompensationBuffer() {
  constexpr double restartAfter = 3600;  // s
  state.shortFramesLeft = framesAfterLoading;
  if (Clock::time - state.gameTimeBegan > restartAfter) state.gameTimeBegan = Clock::time;
}

void Timers::Reset() {
  Clock::scale = 1;
  Clock::step = DefaultFixedDeltaTime;
  Clock::maxDelta = DefaultMaximumDeltaTime;
  // Clearing fills the buffer with zeros, so the average climbs over the next ten frames.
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
