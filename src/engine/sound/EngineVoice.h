#pragma once
#include <cstdint>
#include <span>
#include "engine/sound/Sound.h"

namespace engine {

// Converts speed to the revolutions of an engine, which rise within each gear and drop when it shifts up.
class Gearbox {
 public:
  struct State {
    float revolutions;  // 0 idle to 1 top
    float load;         // 0 while the clutch is open, else 1
    bool hasShiftedUp = false;
  };
  // speed: 0 to 1, the top speed; slip: 0 to 1, of sliding wheels; effort: above 1, it revs higher than the speed requires
  State Drive(float speed, float slip, float seconds, float effort = 1);
  State Rev(float target, float seconds);  // in neutral, towards these revolutions
  State Coast(float seconds);              // in the air, where nothing loads the engine
  State Current() const { return current; }
  int Gear() const { return gear; }  // from 0

 private:
  void SelectGear(float speed);
  State current{0, 0};
  int gear = 0;
  bool isInGear = false;
  float revolutions = -1;   // 0 to 1; -1 before the first call
  float shiftTimeLeft = 0;  // s
  float time = 0;           // s
  float coastingTime = 0;   // s
  float driftTime = 0;      // s
  float shiftDrop = 0;      // fraction by which the revolutions are still lower after shifting up
};

// Mixes the loops of an engine into one sound with variable revolutions. They all share one clock: two looping sources of a sound
// device drift apart and then cancel each other out. If the last recording has no revolutions, it is the sound of shifting.
class EngineVoice {
 public:
  explicit EngineVoice(std::span<const Recording> recordings);  // recordings: must outlive it
  void PlayShift() { shiftPosition = 0; }
  // revolutions and gain change gradually from the last call's
  void Fill(std::span<int16_t> samples, float revolutions, float gain);
  void FadeIn() { lastGain = 0; }  // after silence

 private:
  float SampleAt(const Recording& layer) const;
  std::span<const Recording> layers;
  std::span<const int16_t> shiftSamples;
  size_t shiftPosition = SIZE_MAX;  // in shiftSamples
  double cycles = 0;                // engine cycles since the start
  float lastRevolutions = -1;       // at the end of the last call
  float lastGain = 0;               // at the end of the last call
};

// The two layers around a control's value; fraction: position between them.
struct LayerBlend {
  const Recording* low;
  const Recording* high;
  float fraction;
};
LayerBlend FindLayers(std::span<const Recording> layers, float value);  // layers: at least one

}  // namespace engine
