/*
 * Registers AudioTimelineEvent and declares its container, Play and Stop on top of what Component
 * declares.
 */
#include "game/audio/AudioTimelineEvent.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

namespace KovraAudio {

REGISTER(AudioTimelineEvent);

void AudioTimelineEvent::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(container);
  CALL(Play);
  CALL(Stop);
}

}  // namespace KovraAudio
