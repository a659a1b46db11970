#pragma once
#include <array>
#include <string_view>
#include "content/sounds/Synth.h"

namespace content::sounds {

// The properties that distinguish the sound of a type of engines. Volumes are relative to that of the exhaust.
struct EngineType {
  std::string_view name;
  std::string_view firing;  // exhaust of each firing, L or R, evenly spaced over two turns of the crankshaft
  float idleRpm, topRpm;
  float pipeLength;  // length of the exhaust pipe, in m
  // How much quieter the second exhaust is, 0 to 1. The first one only has half of the firings, so the quieter the second one is,
  // the more the engine sounds an octave lower. Without effect if all firings are "L".
  float secondExhaustCut;
  float cylinderVariation;  // lasting differences between the cylinders, 0 to 1
  float firingVariation;    // differences from one firing to the next, 0 to 1
  float distortion;         // how much the exhaust distorts the sound at full throttle
  float muffler;            // Hz above which the muffler damps the sound
  float rasp;               // how much of the sound above `muffler` still passes at full throttle, 0 to 1
  float gasNoise;           // volume of the hiss in the exhaust; .2 to .4 is usual
  float intake;             // volume of the roar in the air filter's box; about .5
  float intakeHertz;        // pitch of that roar
  float whine;              // volume of supercharger, turbo or gears; up to .07
  float whineOrder;         // pitch of the whine, in multiples of the crankshaft's speed
  float clatter;            // volume of valves and injectors; about .05
  float blowOffVolume;      // volume of the turbo's blow-off valve when the throttle closes
};

// One exhaust: pulses of gas run down a pipe, and come back inverted from its open end.
class Exhaust {
 public:
  explicit Exhaust(float pipeLength);  // m

  // Adds the pulse of a firing. samplesLate: time since the firing, 0 to 1. The pulse is spread over this sample and the next one,
  // which keeps the pitch exact.
  void Fire(float strength, float samplesLate);
  float Flow() const { return pulse; }  // the gas that flows into the pipe at the moment
  // Returns the next sample of the sound that leaves the pipe. sharpness: how fast pulses rise and fall, 0 to 1; noise: hiss of the
  // gas, relative to the pulse
  float Step(float sharpness, float noise);

 private:
  Buffer pipe;
  size_t writeIndex = 0;
  float current = 0, next = 0;  // strength of firings in this sample and the next one
  float rise = 0, pulse = 0;
  float returned = 0, lowPassed = 0;
};

// A running engine, simulated from the causes of its sound: exhausts, intake, valves, supercharger and turbo. Its irregularities
// are drawn once, in lists that repeat after each round. So a loop of one round ends as it began, and is seamless.
class Motor {
 public:
  // firingsPerRound, noiseCount: after how many firings and samples the irregularities repeat
  Motor(const EngineType& engineType, size_t firingsPerRound, size_t noiseCount, Random& random);

  void Rewind();                          // goes back by one round of the irregularities
  float Step(float rpm, float throttle);  // returns the next sample; throttle: 0 closed, 1 open

 private:
  void UpdateControls(float rpm, float throttle);
  void UpdateTurbo(float revRatio, float throttle);
  void AdvanceFirings(float rpm, float throttle);
  void Fire(size_t index, float samplesLate, float throttle);

  // Each of these functions returns one part of the sound.
  float Hiss(float noise, float flow, float throttle);
  float Intake(float flow, float throttle);
  float Valves(float noise);
  float BlowOff(float noise);
  float Whine(float rpm, float throttle);

  const EngineType& type;
  // For each firing: its strength, and how late it comes (negative: early), as a fraction of the time between two firings.
  Buffer strengths, offsets;
  double firingProgress = 0;  // number of firings that are due, with fractions
  long firingCount = 0;       // number of firings so far; -1 at the start of a round if the last one of the round before is late
  Buffer noises;
  size_t noiseIndex = 0;

  std::array<Exhaust, 2> exhausts;
  Filter muffler;                      // lets more through at high revolutions and with an open throttle
  Filter firingTone;                   // the pitch of the firings, which is audible at any speed
  Filter hissBand;                     // gas that streams out
  Filter intakeBand, intakeOvertones;  // the air filter's box resonates
  Filter clatterBand, clatterLowPass;
  Filter blowOffBand;
  Oscillator whine, whineOvertone, blowOffFlutter;

  // These change slowly, and are updated only every few samples.
  int samplesToUpdate = 0;
  float sharpness = 0.1f;          // see Exhaust
  float drive = 1, driveGain = 1;  // distortion, and the gain that makes up for its volume
  float rasp = 0;

  float valveLevel = 0, backfireLevel = 0;  // fade after each firing and each backfire
  float loopedWhineOrder = 0;               // type.whineOrder, rounded so that a loop contains whole waves
  float spool = 0;                          // how fast the supercharger turns, 0 to 1
  float pressure = 0, escaping = 0;         // pressure in the turbo, and pressure that its blow-off valve releases
};

}  // namespace content::sounds
