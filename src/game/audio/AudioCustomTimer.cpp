/*
 * Makes itself the custom timer of the AudioHost in the first frame, if one exists, and supplies
 * Clock::realTime.
 */
#include "game/audio/AudioCustomTimer.h"
#include "engine/core/Clock.h"
#include "engine/core/Register.h"

namespace KovraAudio {

REGISTER(AudioCustomTimer);

double AudioCustomTimer::Get() { return engine::Clock::realTime; }

void AudioCustomTimer::AtFirstFrame() {
  if (const engine::Ref<engine::AudioHost> host = engine::AudioHost::Find()) host->SetCustomTimer(this);
}

}  // namespace KovraAudio
