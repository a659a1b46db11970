/*
 * Play sets the gains and switches the component on; EachFrame then fades them along a curve until
 * the time is up and switches it off again.
 */
#include "game/race/cameras/CameraRumble.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

namespace KovraEngine {

REGISTER(CameraRumble);

void CameraRumble::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(strengthOverTime);
  FIELD(amplitude);
  FIELD(frequency);
}

void CameraRumble::AtCreation() {
  vcam = object->Get<engine::VirtualCamera>();
  SwitchNoise(false);
}

void CameraRumble::Play(float newAmplitudeScale, float newFrequencyScale, float newDuration) {
  amplitudeScale = newAmplitudeScale;
  frequencyScale = newFrequencyScale;
  duration = timeLeft = newDuration;
  SetStrength(1);
  // With an amplitude scale of 0, EachFrame stays off, too.
  SwitchNoise(amplitudeScale != 0);
}

void CameraRumble::EachFrame() {
  // Returning here also keeps a duration of 0 out of the division below.
  if (timeLeft <= 0) return SwitchNoise(false);
  // With .5 s left of 2 s, the curve is read at .75.
  SetStrength(strengthOverTime.Evaluate(1 - timeLeft / duration));
  timeLeft -= engine::Clock::delta;
}

void CameraRumble::SwitchNoise(bool on) {
  if (vcam) vcam->noise = on ? profile : nullptr;
  SetEnabled(on);
}

void CameraRumble::SetStrength(float strength) {
  if (!vcam) return;
  vcam->amplitudeGain = strength * amplitude * amplitudeScale;
  vcam->frequencyGain = strength * frequency * frequencyScale;
}

}  // namespace KovraEngine
