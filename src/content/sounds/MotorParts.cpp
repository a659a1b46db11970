// The factors aren't measured from real engines: they were chosen by ear.
#include "content/sounds/MotorParts.h"
#include <cmath>

namespace content::sounds {

// ---- exhaust

Exhaust::Exhaust(float pipeLength) {
  constexpr float speedOfSound = 480;  // m/s, in hot gas
  // The number of samples that a wave needs to the open end and back. The 2 ensures that there is always one.
  pipe.resize(size_t(2 * pipeLength / speedOfSound * sampleRate) + 2);
}

void Exhaust::Fire(float strength, float samplesLate) {
  firingNow += strength * samplesLate;
  firingNext += strength * (1 - samplesLate);
}

float Exhaust::Next(float sharpness, float hiss) {
  // Two low-pass filters in a row give the pulse its round shape. Each firing raises the output of the first filter by the firing's
  // strength.
  rise += (firingNow / sharpness - rise) * sharpness;
  pulse += (rise - pulse) * sharpness;
  firingNow = firingNext;
  firingNext = 0;

  // The open end returns a part of the wave, inverted and without its highest frequencies.
  constexpr float returnedPart = 0.56f, returnedSmoothing = 0.42f;
  returned += (pipe[pipeIndex] - returned) * returnedSmoothing;
  const float wave = pulse * (1 + hiss) - returnedPart * returned;
  pipe[pipeIndex] = wave;
  AdvanceInRing(pipeIndex, pipe.size());

  // Low frequencies hardly leave the pipe.
  constexpr float bassSmoothing = 0.075f;
  const float radiated = wave - bass;
  bass += radiated * bassSmoothing;
  return radiated;
}

// ---- other parts

float Valves::Next(float noise) {
  constexpr float decay = 0.982f;  // per sample
  level *= decay;
  return lowPass.Low(bandPass.Band(noise * level)) * volume * 1.6f;
}

Whine::Whine(float volume, float order, float crankTurnsInLoop)
    : volume(volume),
      // The loop gets an even number of waves, so that the overtone with 1.5 times the pitch also has whole waves.
      order(2 * std::round(order * crankTurnsInLoop / 2) / crankTurnsInLoop) {}

float Whine::Next(float rpm, float revRatio, float throttle) {
  if (volume == 0) return 0;
  constexpr float spoolRate = 0.0002f;  // per sample
  spool += (revRatio * (0.3f + 0.7f * throttle) - spool) * spoolRate;
  const float hertz = rpm / 60 * order;
  return (tone.Next(Wave::Sine, hertz) + 0.3f * overtone.Next(Wave::Sine, hertz * 1.5f)) * volume * spool * spool;
}

void BlowOffValve::UpdatePressure(float revRatio, float throttle) {
  constexpr float openThrottle = 0.2f, closedThrottle = 0.13f;
  constexpr float minPressure = 0.15f;  // the valve stays closed below this pressure
  constexpr float buildUp = 0.004f;     // fraction of the missing pressure that each update adds
  if (throttle > openThrottle) pressure += (revRatio * throttle - pressure) * buildUp;
  if (throttle < closedThrottle && pressure > minPressure) {
    escaping = pressure;
    pressure = 0;
  }
}

float BlowOffValve::Next(float noise) {
  constexpr float decay = 0.99988f;    // per sample
  constexpr float inaudible = 0.001f;  // pressure below which nothing is heard
  if (volume == 0 || escaping < inaudible) return 0;
  escaping *= decay;
  const float flutterHertz = 18 + 14 * escaping;
  const float fluttering = 0.65f + 0.35f * flutter.Next(Wave::Triangle, flutterHertz);
  return hiss.Band(noise) * escaping * escaping * fluttering * volume;
}

}  // namespace content::sounds
