#pragma once
#include <span>
#include "engine/sound/Sound.h"

namespace engine {

// Converts speed to the revolutions of an engine, which rise within each gear and drop when it shifts up.
class Gearbox {
 public:
  struct Engine {
    float revolutions;     // 0 idle to 1 top
    float load;            // 0 while the clutch is open, else 1
    bool changes = false;  // true at the moment of shifting up
  };
  // speed: 0 to 1, the top speed; slip: 0 to 1, of sliding wheels; effort: above 1, it revs higher than the speed requires
  Engine Turn(float speed, float slip, float seconds, float effort = 1);
  Engine Rev(float to, float seconds);  // in neutral, towards these revolutions
  Engine Coast(float seconds);          // in the air, where nothing loads the engine
  Engine Now() const { return now; }
  int Gear() const { return gear; }  // from 0

 private:
  Engine now{0, 0};
  int gear = 0;
  bool isInGear = false;
  // revolutions: -1 before the first call; change: s left of a change of gear; time: s
  float revolutions = -1, change = 0, time = 0;
  float coasting = 0, drift = 0;  // s
  float fall = 0;                 // share by which the revolutions are still lower after the last change of gear
};

// Mixes the loops of an engine into one sound with variable revolutions. They all share one clock: two looping sources of a sound
// device drift apart and then cancel each other out. If the last recording has no revolutions, it is the sound of changing gear.
class EngineVoice {
 public:
  explicit EngineVoice(std::span<const Recording> recordings);  // recordings: must outlive it
  void Change() { sinceChange = 0; }
  // revolutions and gain change gradually from the last call's
  void Fill(std::span<int16_t> samples, float revolutions, float gain);
  void BeginSoftly() { atGain = 0; }  // fades in after silence

 private:
  float Read(const Recording& layer) const;
  std::span<const Recording> layers;
  std::span<const int16_t> change;
  size_t sinceChange = SIZE_MAX;         // samples
  double cycles = 0;                     // engine cycles since the start
  float atRevolutions = -1, atGain = 0;  // values at the end of the last call
};

// The two layers around a control's value; part: position between them.
struct LayersAt {
  const Recording *low, *high;
  float part;
};
LayersAt FindLayers(std::span<const Recording> layers, float value);  // layers: at least one

}  // namespace engine
