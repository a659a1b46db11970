// The part of PlayedSound that computes its volume and pitch from the event, its controls, the mixer and the distance.
#include "engine/core/Maths.h"
#include "engine/sound/PlayedSound.h"

namespace engine {

float AudioControls::Value(std::string_view parameter, float fallback) const {
  const auto found = parameters.find(parameter);
  return found == parameters.end() ? fallback : Clamp01(found->second);
}

// Returns how far the control's parameter is within its range, from 0 to 1.
static float ValueOf(const AudioEvent::Control& control, const AudioControls& controls) {
  return InverseLerp(control.range[0], control.range[1], controls.Value(control.parameter));
}

AudioVoice::Settings PlayedSound::ComputeSettings(const Context& context) const {
  return {.gain = ComputeGain(context),
      .pitch = ComputePitch(context.mixer),
      .brightness = context.mixer.Brightness(event.bus),
      .hasReverb = IsInWorld(event.bus),
      .position = isPositional ? std::optional(lastPosition) : std::nullopt,
      .fullVolumeDistance = event.fullVolumeDistance};
}

float PlayedSound::ComputeGain(const Context& context) const {
  constexpr float takeFadeTime = 8;  // s in which a take fades out before the next one begins
  const float takeFade = Clamp01(RemainingTime() / takeFadeTime);
  float gain = context.mixer.Gain(event.bus) * controls.volume * overlapGain * fade;
  gain *= presence * takeFade;
  for (const AudioEvent::Control& control : event.controls)
    gain *= Lerp(control.gain[0], control.gain[1], ValueOf(control, controls));

  // The device doesn't make stereo sounds, such as wind, softer with distance.
  const bool isStereo = sound->layers[0].channels == 2;
  if (event.bus == AudioBus::Road && isStereo) gain *= DistanceGain(context.listener);

  // After this age in s, a crash becomes softer, so that the next one is heard.
  constexpr float duckedAfter = .6f;
  if (event.ducking > 0 && age > duckedAfter) gain *= context.mixer.DuckedGain();
  return Clamp01(gain);
}

float PlayedSound::ComputePitch(const AudioMixer& mixer) const {
  float result = pitch;
  for (const AudioEvent::Control& control : event.controls)
    result *= Lerp(control.pitch[0], control.pitch[1], ValueOf(control, controls));

  // Two slow waves with different periods vary the pitch slightly, which hides the repetition.
  constexpr float maxVariation = .03f;
  constexpr float fastWave = .9f;   // radians per second
  constexpr float slowWave = .37f;  // radians per second
  if (event.bus == AudioBus::Road && event.loops) result *= 1 + maxVariation * std::sin(age * fastWave) * std::sin(age * slowWave);

  if (event.bus == AudioBus::Road || event.bus == AudioBus::Engine) result *= mixer.Pace();
  return result;
}

float PlayedSound::DistanceGain(Vector3 listener) const {
  if (!isPositional) return 1;
  const float distance = Magnitude(Position() - listener);
  return event.fullVolumeDistance / std::max(distance, event.fullVolumeDistance);
}

float PlayedSound::Loudness(Vector3 listener) const {
  constexpr float minLoudness = .01f;  // others are divided by it
  return std::max(Strength() * controls.volume, minLoudness) * DistanceGain(listener);
}

}  // namespace engine
