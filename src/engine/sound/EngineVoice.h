#pragma once
#include <span>
#include "engine/sound/Sound.h"

namespace engine {

// Turns speed into revolutions: they climb through a gear and fall back at each change, and tell how fast it goes.
class Gearbox {
 public:
  struct Engine {
    float revolutions;     // 0 idle to 1 top
    float load;            // 0 while the clutch is open, else 1
    bool changes = false;  // up, just now
  };
  // speed: 0 to 1, as fast as it ever goes; slip: 0 to 1, of sliding wheels; effort: above 1 it turns higher than the speed asks
  Engine Turn(float speed, float slip, float seconds, float effort = 1);
  Engine Rev(float to, float seconds);  // in neutral, towards these revolutions
  Engine Coast(float seconds);          // nothing holds its wheels, and nobody steps on it
  Engine Now() const { return now; }
  int Gear() const { return gear; }  // from 0

 private:
  Engine now{0, 0};
  int gear = 0;
  bool isInGear = false;
  float revolutions = -1, change = 0, time = 0;  // -1: not yet turned; s left of a change; s
  float coasting = 0, drift = 0;                 // s
  float fall = 0;                                // share of its revolutions that the last change still takes
};

// Plays the loops of an engine as one sound whose revolutions follow a value. One clock turns them all: two looping sources
// of a sound device drift apart and then cancel each other. A last recording without revolutions is what a change of gear sounds like.
class EngineVoice {
 public:
  explicit EngineVoice(std::span<const Recording> recordings);  // they outlive it
  void Change() { sinceChange = 0; }
  void Fill(std::span<int16_t> samples, float revolutions, float gain);  // gliding there from where it was
  void BeginSoftly() { atGain = 0; }                                     // after a silence

 private:
  float Read(const Recording& layer) const;
  std::span<const Recording> layers;
  std::span<const int16_t> change;
  size_t sinceChange = SIZE_MAX;         // samples
  double cycles = 0;                     // of the engine, since the start
  float atRevolutions = -1, atGain = 0;  // as the last fill ended
};

// The layers on both sides of a control's value; part: how far towards the higher one.
struct LayersAt {
  const Recording *low, *high;
  float part;
};
LayersAt FindLayers(std::span<const Recording> layers, float value);  // there must be one

}  // namespace engine
