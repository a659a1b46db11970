// The factors aren't measured from real engines: they were chosen by ear.
#include "content/sounds/Motor.h"
#include <cmath>

namespace content::sounds {

Motor::Motor(const EngineType& engineType, size_t cyclesPerRound, size_t samplesPerRound, Random& random)
    : type(engineType),
      firings(cyclesPerRound * type.firing.size()),
      noises(samplesPerRound),
      // Pipes of different lengths, which don't resonate at the same pitch.
      exhausts{Exhaust(type.pipeLength), Exhaust(type.pipeLength * 1.11f)},
      valves(type.clatter),
      whine(type.whine, type.whineOrder, /*crankTurnsInLoop=*/float(2 * cyclesPerRound)),
      blowOffValve(type.blowOffVolume),
      hissBand(1900, 0.6f),
      intakeBand(type.intakeHertz, 2.2f),
      intakeOvertones(type.intakeHertz * 2.7f, 1.5f) {
  // Delays for a variation of 1, in relation to the time between two firings.
  constexpr float cylinderDelay = 0.08f, firingDelay = 0.04f;
  std::vector<Firing> cylinders(type.firing.size());  // lasting differences from the average firing
  for (Firing& cylinder : cylinders) {
    cylinder.strength = random.Signed() * type.cylinderVariation;
    cylinder.delay = random.Signed() * type.cylinderVariation * cylinderDelay;
  }
  for (size_t i = 0; i < firings.size(); ++i) {
    const Firing& cylinder = cylinders[i % cylinders.size()];
    firings[i].strength = 1 + cylinder.strength + random.Signed() * type.firingVariation;
    firings[i].delay = cylinder.delay + random.Signed() * type.firingVariation * firingDelay;
  }
  for (float& noise : noises) noise = random.Signed();
}

void Motor::Rewind() {
  firingProgress -= double(firings.size());
  firingCount -= long(firings.size());
  noiseIndex = 0;
}

float Motor::Next(float rpm, float throttle) {
  if (samplesToUpdate == 0) UpdateControls(rpm, throttle);
  --samplesToUpdate;
  AdvanceFirings(rpm, throttle);
  const float noise = noises[noiseIndex];
  AdvanceInRing(noiseIndex, noises.size());

  constexpr float hissWhenClosed = 0.4f;
  const float exhaustHiss = noise * type.gasNoise * (hissWhenClosed + throttle);
  const float firstExhaust = exhausts[0].Next(sharpness, exhaustHiss);
  const float secondExhaust = exhausts[1].Next(sharpness, exhaustHiss);
  const float secondGain = 1 - type.secondExhaustCut;
  const float flow = exhausts[0].Flow() + exhausts[1].Flow() * secondGain;

  constexpr float usualSecondGain = 0.86f;  // on all engines, the second exhaust sounds a little quieter
  constexpr float firingToneGain = 0.16f;
  const float roar = firstExhaust + secondExhaust * usualSecondGain * secondGain + Intake(flow, throttle);
  const float distorted = Saturate(roar * drive) * driveGain + firingTone.Band(flow) * firingToneGain;
  const float muffled = muffler.Leaky(distorted + Hiss(noise, flow, throttle), rasp);
  return muffled + valves.Next(noise) + whine.Next(rpm, rpm / type.topRpm, throttle) + blowOffValve.Next(noise);
}

// Returns the number of firings in a second.
static float FiringHertz(const EngineType& type, float rpm) { return rpm / secondsPerCycleAt1Rpm * type.firing.size(); }

void Motor::UpdateControls(float rpm, float throttle) {
  samplesToUpdate = samplesPerMotorUpdate;
  const float revRatio = rpm / type.topRpm;

  // Pulses are shorter with an open throttle, which makes the sound brighter.
  constexpr float shortestPulse = 0.00013f;                        // s; limits the brightness at high revolutions
  constexpr float minRpm = 100;                                    // avoids endless pulses of an engine that stands still
  const float secondsPerDegree = 1 / (6 * std::max(rpm, minRpm));  // time in which the crankshaft turns by one degree
  const float pulseDegrees = 6 - 2.5f * throttle;                  // turn of the crankshaft during a pulse
  const float pulseSeconds = shortestPulse + pulseDegrees * secondsPerDegree;
  sharpness = 1 - std::exp(-1 / (pulseSeconds * sampleRate));

  drive = 0.5f + type.distortion * throttle;
  driveGain = 1 / std::sqrt(drive);
  firingTone.Set(std::max(55.0f, FiringHertz(type, rpm)), 1.0f);

  const float openness = 0.38f + 0.36f * throttle + 0.26f * revRatio;  // 1 at full throttle and the highest revolutions
  muffler.Set(type.muffler * openness, 0.75f);
  rasp = type.rasp * throttle * throttle;
  blowOffValve.UpdatePressure(revRatio, throttle);
}

// Lets the next cylinder fire if it is due within this sample.
void Motor::AdvanceFirings(float rpm, float throttle) {
  const double firingsPerSample = FiringHertz(type, rpm) / sampleRate;
  firingProgress += firingsPerSample;
  const size_t index = size_t(firingCount + long(firings.size())) % firings.size();  // firingCount can be -1
  const float delay = firings[index].delay;
  if (firingProgress < firingCount + delay) return;
  const float samplesLate = float((firingProgress - firingCount - delay) / firingsPerSample);
  Fire(index, std::min(1.0f, samplesLate), throttle);
  ++firingCount;
}

void Motor::Fire(size_t index, float samplesLate, float throttle) {
  const float variation = firings[index].strength;
  float strength = variation * (0.42f + 0.58f * throttle);

  // Unburnt fuel ignites in the hot pipe after the throttle has closed, at the strongest firings. Engines that run evenly never
  // backfire, since the threshold depends on their variation.
  constexpr float closedThrottle = 0.04f, backfireGain = 3;
  const float backfireThreshold = 1 + 0.7f * (type.cylinderVariation + type.firingVariation);
  if (throttle < closedThrottle && variation > backfireThreshold) {
    strength *= backfireGain;
    backfireLevel = 1;
  }

  const bool isLeft = type.firing[index % type.firing.size()] == 'L';
  exhausts[isLeft ? 0 : 1].Fire(strength, samplesLate);
  valves.Clatter(variation);
}

// Returns the sound of the gas that streams out, and of backfires.
float Motor::Hiss(float noise, float flow, float throttle) {
  constexpr float backfireDecay = 0.9945f;  // per sample
  backfireLevel *= backfireDecay;
  const float gas = (flow * 0.5f + 0.02f) * type.gasNoise * throttle;
  return hissBand.Band(noise * (gas + backfireLevel * 0.6f)) * 0.9f;
}

// Returns the roar of the air filter's box.
float Motor::Intake(float flow, float throttle) {
  const float resonance = intakeBand.Band(flow) + 0.4f * intakeOvertones.Band(flow);
  return resonance * type.intake * (0.2f + 0.8f * throttle);
}

}  // namespace content::sounds
