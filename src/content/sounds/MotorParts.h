#pragma once
#include "content/sounds/Synth.h"

// The parts of an engine that have a sound of their own. `Next` returns the next sample of this sound. Motor combines the parts.
// rpm: revolutions per minute; revRatio: 1 at the highest revs; throttle: 0 closed, 1 open; noise: the next sample of white noise
namespace content::sounds {

constexpr int samplesPerMotorUpdate = 16;  // slow changes of an engine are calculated only once in so many samples

// Pulses of gas run down the exhaust's pipe, and come back inverted from its open end.
class Exhaust {
 public:
  explicit Exhaust(float pipeLength);  // m

  // Adds the pulse of a firing. samplesLate: time since the firing, 0 to 1. The pulse is spread over this sample and the next one,
  // which keeps the pitch exact.
  void Fire(float strength, float samplesLate);
  // sharpness: how fast pulses rise and fall, 0 to 1; hiss: noise of the gas, relative to the pulse
  float Next(float sharpness, float hiss);
  float Flow() const { return pulse; }  // the gas that flows into the pipe at the moment

 private:
  Buffer pipe;                          // the sound on its way through the pipe and back
  size_t pipeIndex = 0;                 // of the sample that comes back next
  float firingNow = 0, firingNext = 0;  // strength of firings in this sample and the next one
  // States of low-pass filters
  float rise = 0, pulse = 0;  // the two that shape the pulse
  float returned = 0;         // the wave that comes back
  float bass = 0;             // low frequencies, which stay in the pipe
};

// Intake and exhaust valves clatter at each firing.
class Valves {
 public:
  explicit Valves(float volume) : volume(volume) {}

  void Clatter(float strength) { level = 0.6f + 0.4f * strength; }
  float Next(float noise);

 private:
  const float volume;
  float level = 0;
  Filter bandPass{2300, 1.8f};  // Hz, resonance
  Filter lowPass{4000, 0.7f};
};

// Supercharger, turbo or gears whine. Their pitch follows the engine at once, their volume with a delay.
class Whine {
 public:
  // order: pitch of the whine, in multiples of the crankshaft's speed. It is rounded, so that a loop with this number of turns of
  // the crankshaft contains whole waves.
  Whine(float volume, float order, float crankTurnsInLoop);

  float Next(float rpm, float revRatio, float throttle);

 private:
  const float volume;
  const float order;
  float spool = 0;  // how fast the whining part turns, 0 to 1
  Oscillator tone;
  Oscillator overtone;
};

// The turbo's pressure builds up while the throttle is open. When the throttle closes, the pressure escapes through the blow-off
// valve, which hisses and flutters.
class BlowOffValve {
 public:
  explicit BlowOffValve(float volume) : volume(volume) {}

  void UpdatePressure(float revRatio, float throttle);  // called once in samplesPerMotorUpdate samples
  float Next(float noise);

 private:
  const float volume;
  float pressure = 0;  // in the turbo, 0 to 1
  float escaping = 0;  // pressure that escapes through the valve
  Filter hiss{3300, 0.6f};
  Oscillator flutter;
};

}  // namespace content::sounds
