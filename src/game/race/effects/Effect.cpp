/*
 * Keeps the playing state and age of an effect, and ends it through Stop once its lifetime is
 * over.
 */
#include "game/race/effects/Effect.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"

void Effect::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Lifetime);
  FIELD(m_PlayOnEnable);
}

void Effect::Play() {
  mAge = 0;
  mPlaying = true;
  OnStarted();
  Started(this);
}
void Effect::Stop() {
  if (!mPlaying) return;
  // Cleared before the callbacks, so a further Stop from within them does nothing.
  mPlaying = false;
  OnStopped();
  Stopped(this);
}

void Effect::AtFirstFrame() {
  mStarted = true;
  if (m_PlayOnEnable && !mPlaying) Play();
}
void Effect::AtEnable() {
  // Before the first frame, AtFirstFrame does this instead.
  if (mStarted && m_PlayOnEnable) Play();
}
void Effect::EachFrame() {
  if (!mPlaying) return;
  mAge += engine::Clock::delta;
  if (m_Lifetime > 0 && mAge >= m_Lifetime) Stop();
}
