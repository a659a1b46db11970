#include "game/race/takedowns/FuryModeState.h"
#include "core/Timers.h"
#include "game/race/session/GameEngine.h"

namespace KovraEngine::Gameplay::EndlessTakedown {

static constexpr float startDelay = 1;     // s at the start of fury mode that don't count, so that the player can notice it
static constexpr float emptyingTime = 75;  // s in which a full meter empties if no target is damaged

void FuryModeState::SetPool(float to) {
  to = engine::Clamp(to, 0, mPoolMax);
  if (to == mPool) return;
  mPool = to;
  PoolValueChanged();
  if (AutoStartOnMaxPool && mPoolMax > 0 && mPool >= mPoolMax) Start();
}

void FuryModeState::SetPoolPercentage(float to) { SetPool(engine::Clamp01(to) * mPoolMax); }

float FuryModeState::MaxDuration() const {
  const float raceOverride = GameEngine::gameplayOverrides.furyModeDuration;
  return raceOverride > 0 ? raceOverride : mMaxDuration;
}

float FuryModeState::TimeElapsed() const { return mActive ? std::max(Timers::GameTime() - mTimeStarted - startDelay, 0.f) : 0; }

float FuryModeState::TimeRemainingPercentage() const {
  return mActive && mDuration > 0 ? engine::Clamp01(TimeRemaining() / mDuration) : 0;
}

void FuryModeState::Start() {
  const float duration = mPoolMax > 0 ? PoolPercentage() * MaxDuration() : 0;
  if (mActive && duration < mDuration) return;  // never shortens the current fury mode
  mDuration = duration;
  mActive = true;
  mTimeStarted = Timers::GameTime();
  mPool = 0;  // set without the event PoolValueChanged, since the event Started informs listeners, too
  Started();
}

void FuryModeState::Stop() {
  if (!mActive) return;
  mActive = false;
  mPool = 0;
  Stopped();
}

void FuryModeState::Step(float delta) {
  if (mActive) {
    if (TimeRemaining() <= 0) Stop();
    return;
  }
  if (mPool > 0) SetPoolPercentage(PoolPercentage() - delta / emptyingTime);
}

// ---- not used by the game yet

void FuryModeState::SetPoolMax(float to) {
  mPoolMax = std::max(to, 0.f);
  SetPool(mPool);
}

void FuryModeState::Start(float poolPercentageOverride) {
  const bool autoStart = std::exchange(AutoStartOnMaxPool, false);  // otherwise, SetPoolPercentage(1) would already start fury mode
  SetPoolPercentage(poolPercentageOverride);
  AutoStartOnMaxPool = autoStart;
  Start();
}

}  // namespace KovraEngine::Gameplay::EndlessTakedown
