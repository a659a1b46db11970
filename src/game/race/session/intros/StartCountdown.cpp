/*
 * Adds up time and begins at most one step per call, so a long frame skips no sound.
 */
#include "game/race/session/intros/StartCountdown.h"
#include "game/data/sheets/audio/sounds.h"

namespace KovraEngine {

int StartCountdown::Advance(float seconds) {
  time += seconds;
  // With a delay of 2, the first step begins after 2.2 s.
  if (step >= int(times.size()) || time <= delay + times[size_t(step)]) return 0;
  auto& sounds = Data_Audio::sounds();
  const Row<DAudio> words[] = {
      sounds.UIGameCountdown3(), sounds.UIGameCountdown2(), sounds.UIGameCountdown1(), sounds.UIGameCountdownGo()};
  words[step]->Play();
  return ++step;
}

}  // namespace KovraEngine
