#pragma once
#include <array>
#include <vector>
#include "content/sounds/EngineTypes.h"
#include "content/sounds/MotorParts.h"

namespace content::sounds {

// Duration of an engine's cycle at one revolution per minute, in s. In a cycle of two revolutions, each cylinder fires once.
constexpr int secondsPerCycleAt1Rpm = 120;

// A running engine, simulated from the causes of its sound. Its irregularities are drawn once, in lists that repeat after each
// round. So a loop of one round ends as it began, and is seamless.
class Motor {
 public:
  // cyclesPerRound, samplesPerRound: after how many cycles the irregular firings repeat, and after how many samples the noise
  Motor(const EngineType& engineType, size_t cyclesPerRound, size_t samplesPerRound, Random& random);

  float Next(float rpm, float throttle);  // returns the next sample; throttle: 0 closed, 1 open
  void Rewind();                          // goes back by one round of the irregularities

 private:
  void UpdateControls(float rpm, float throttle);
  void AdvanceFirings(float rpm, float throttle);
  void Fire(size_t index, float samplesLate, float throttle);
  float Hiss(float noise, float flow, float throttle);
  float Intake(float flow, float throttle);

  const EngineType& type;

  // ---- irregularities
  struct Firing {
    float strength;  // about 1
    float delay;     // fraction of the time between two firings; negative: early
  };
  std::vector<Firing> firings;
  double firingProgress = 0;  // number of firings that are due in this round, with fractions
  long firingCount = 0;       // number of firings in this round; -1 after Rewind if the previous round's last firing is still due
  Buffer noises;
  size_t noiseIndex = 0;

  // ---- parts
  std::array<Exhaust, 2> exhausts;
  Valves valves;
  Whine whine;
  BlowOffValve blowOffValve;
  Filter firingTone;        // the pitch of the firings, which is audible at any speed
  Filter hissBand;          // gas that streams out
  Filter intakeBand;        // resonance of the air filter's box
  Filter intakeOvertones;   // its overtones
  Filter muffler;           // lets more through at high revolutions and with an open throttle
  float backfireLevel = 0;  // fades after each backfire

  // ---- controls, which change slowly: updated only every few samples
  int samplesToUpdate = 0;
  float sharpness = 0.1f;  // see Exhaust
  float drive = 1;         // distortion
  float driveGain = 1;     // makes up for the volume that the distortion adds
  float rasp = 0;          // see EngineType, at the current throttle
};

}  // namespace content::sounds
