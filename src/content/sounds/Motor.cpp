// Simulates an engine: each firing sends a pulse down the exhaust; intake, valves and turbo add their sounds. The factors aren't
// measured from real engines, but were chosen for their sound.
#include "content/sounds/Motor.h"

namespace content::sounds {

// Returns the firings in a second. All cylinders fire once in two turns of the crankshaft.
static float FiringHertz(const EngineType& type, float rpm) { return rpm / 120 * type.firing.size(); }

// ---- the exhaust

// The buffer holds the sound on its way through the pipe and back.
Exhaust::Exhaust(float pipeLength) {
  constexpr float speedOfSound = 480;  // m/s, in hot gas
  pipe.resize(size_t(2 * pipeLength / speedOfSound * sampleRate) + 2);
}

void Exhaust::Fire(float strength, float samplesLate) {
  current += strength * samplesLate;
  next += strength * (1 - samplesLate);
}

float Exhaust::Step(float sharpness, float noise) {
  // Two low-pass filters in a row give the pulse its round shape. Each firing raises the output of the first filter by the firing's
  // strength.
  rise += (current / sharpness - rise) * sharpness;
  pulse += (rise - pulse) * sharpness;
  current = next;
  next = 0;
  // The open end returns a part of the wave, inverted and without its highest frequencies.
  constexpr float returnedPart = 0.56f, returnedSmoothing = 0.42f;
  returned += (pipe[writeIndex] - returned) * returnedSmoothing;
  const float wave = pulse * (1 + noise) - returnedPart * returned;
  pipe[writeIndex] = wave;
  AdvanceInRing(writeIndex, pipe.size());
  // Low frequencies hardly leave the pipe.
  constexpr float bassSmoothing = 0.075f;
  const float radiated = wave - lowPassed;
  lowPassed += radiated * bassSmoothing;
  return radiated;
}

// ---- the engine

Motor::Motor(const EngineType& engineType, size_t firingsPerRound, size_t noiseCount, Random& random)
    : type(engineType),
      strengths(firingsPerRound),
      offsets(firingsPerRound),
      noises(noiseCount),
      // Pipes of different lengths, which don't resonate at the same pitch.
      exhausts{Exhaust(type.pipeLength), Exhaust(type.pipeLength * 1.11f)},
      hissBand(1900, 0.6f),
      intakeBand(type.intakeHertz, 2.2f),
      intakeOvertones(type.intakeHertz * 2.7f, 1.5f),
      clatterBand(2300, 1.8f),
      clatterLowPass(4000, 0.7f),
      blowOffBand(3300, 0.6f) {
  const size_t cylinders = type.firing.size();
  std::vector<float> cylinderStrengths(cylinders), cylinderOffsets(cylinders);
  for (size_t c = 0; c < cylinders; ++c) {
    cylinderStrengths[c] = random.Signed() * type.cylinderVariation;
    cylinderOffsets[c] = random.Signed() * type.cylinderVariation * 0.08f;
  }
  for (size_t i = 0; i < firingsPerRound; ++i) {
    strengths[i] = 1 + cylinderStrengths[i % cylinders] + random.Signed() * type.firingVariation;
    offsets[i] = cylinderOffsets[i % cylinders] + random.Signed() * type.firingVariation * 0.04f;
  }
  for (float& noise : noises) noise = random.Signed();
  // A round must contain whole waves of the whine, and of its overtone with 1.5 times the pitch: hence an even number of waves.
  const float crankTurns = 2 * float(firingsPerRound) / cylinders;
  const float pairsOfWaves = std::round(type.whineOrder * crankTurns / 2);
  loopedWhineOrder = 2 * pairsOfWaves / crankTurns;
}

void Motor::Rewind() {
  firingProgress -= double(strengths.size());
  firingCount -= long(strengths.size());
  noiseIndex = 0;
}

float Motor::Step(float rpm, float throttle) {
  if (samplesToUpdate == 0) UpdateControls(rpm, throttle);
  --samplesToUpdate;
  AdvanceFirings(rpm, throttle);
  const float noise = noises[noiseIndex];
  AdvanceInRing(noiseIndex, noises.size());

  const float exhaustNoise = noise * type.gasNoise * (0.4f + throttle);
  const float firstExhaust = exhausts[0].Step(sharpness, exhaustNoise);
  const float secondExhaust = exhausts[1].Step(sharpness, exhaustNoise);
  constexpr float usualSecondGain = 0.86f;  // on all engines, the second exhaust is a little quieter
  const float secondGain = 1 - type.secondExhaustCut;
  const float flow = exhausts[0].Flow() + exhausts[1].Flow() * secondGain;

  const float hiss = Hiss(noise, flow, throttle);
  const float roar = firstExhaust + secondExhaust * usualSecondGain * secondGain + Intake(flow, throttle);
  const float distorted = Saturate(roar * drive) * driveGain + firingTone.Band(flow) * 0.16f;
  return muffler.Leaky(distorted + hiss, rasp) + Valves(noise) + Whine(rpm, throttle) + BlowOff(noise);
}

static constexpr int samplesPerUpdate = 16;

void Motor::UpdateControls(float rpm, float throttle) {
  samplesToUpdate = samplesPerUpdate;
  const float revRatio = rpm / type.topRpm;
  const float secondsPerDegree = 1 / (6 * std::max(rpm, 100.0f));  // time in which the crankshaft turns by one degree
  // Pulses are shorter with an open throttle, which makes the sound brighter.
  constexpr float shortestPulse = 0.00013f;  // s; limits the brightness at high revolutions
  const float pulseDegrees = 6 - 2.5f * throttle;
  const float pulseSeconds = shortestPulse + pulseDegrees * secondsPerDegree;
  sharpness = 1 - std::exp(-1 / (pulseSeconds * sampleRate));
  drive = 0.5f + type.distortion * throttle;
  driveGain = 1 / std::sqrt(drive);
  rasp = type.rasp * throttle * throttle;
  firingTone.Set(std::max(55.0f, FiringHertz(type, rpm)), 1.0f);
  UpdateTurbo(revRatio, throttle);
  muffler.Set(type.muffler * (0.38f + 0.36f * throttle + 0.26f * revRatio), 0.75f);
}

// Updates the turbo's pressure, which builds up while the throttle is open, and escapes when it closes.
void Motor::UpdateTurbo(float revRatio, float throttle) {
  constexpr float leastThrottle = 0.2f, closedThrottle = 0.13f, leastPressure = 0.15f;
  constexpr float buildUp = 0.004f;  // fraction of the missing pressure that each update adds, every 16 samples
  if (throttle > leastThrottle) pressure += (revRatio * throttle - pressure) * buildUp;
  if (throttle < closedThrottle && pressure > leastPressure) {
    escaping = pressure;
    pressure = 0;
  }
}

// Lets the next cylinder fire if it is due within this sample.
void Motor::AdvanceFirings(float rpm, float throttle) {
  const double firingsPerSample = FiringHertz(type, rpm) / sampleRate;
  firingProgress += firingsPerSample;
  // firingCount is -1 after Rewind if the last firing of the round before was late.
  const size_t index = size_t(firingCount + long(strengths.size())) % strengths.size();
  if (firingProgress < firingCount + offsets[index]) return;
  const float samplesLate = std::min(1.0f, float((firingProgress - firingCount - offsets[index]) / firingsPerSample));
  Fire(index, samplesLate, throttle);
  ++firingCount;
}

void Motor::Fire(size_t index, float samplesLate, float throttle) {
  constexpr float closedThrottle = 0.04f, backfireGain = 3;
  float strength = strengths[index] * (0.42f + 0.58f * throttle);
  // Unburnt fuel ignites in the hot pipe after the throttle has closed, at the strongest firings. Engines that run evenly never
  // backfire, since the threshold depends on their variation.
  const float backfireThreshold = 1 + 0.7f * (type.cylinderVariation + type.firingVariation);
  if (throttle < closedThrottle && strengths[index] > backfireThreshold) {
    strength *= backfireGain;
    backfireLevel = 1;
  }
  const bool isLeft = type.firing[index % type.firing.size()] == 'L';
  exhausts[isLeft ? 0 : 1].Fire(strength, samplesLate);
  valveLevel = 0.6f + 0.4f * strengths[index];
}

// ---- the parts of its sound

float Motor::Hiss(float noise, float flow, float throttle) {
  constexpr float backfireDecay = 0.9945f;  // per sample
  backfireLevel *= backfireDecay;
  const float gas = (flow * 0.5f + 0.02f) * type.gasNoise * throttle;
  return hissBand.Band(noise * (gas + backfireLevel * 0.6f)) * 0.9f;
}

float Motor::Intake(float flow, float throttle) {
  const float resonance = intakeBand.Band(flow) + 0.4f * intakeOvertones.Band(flow);
  return resonance * type.intake * (0.2f + 0.8f * throttle);
}

float Motor::Valves(float noise) {
  constexpr float decay = 0.982f;  // per sample
  valveLevel *= decay;
  return clatterLowPass.Low(clatterBand.Band(noise * valveLevel)) * type.clatter * 1.6f;
}

// Returns the sound of the blow-off valve, which flutters while the pressure escapes.
float Motor::BlowOff(float noise) {
  constexpr float decay = 0.99988f;    // per sample
  constexpr float inaudible = 0.001f;  // pressure below which nothing is heard
  if (type.blowOffVolume == 0 || escaping < inaudible) return 0;
  escaping *= decay;
  const float flutter = 0.65f + 0.35f * blowOffFlutter.Next(Wave::Triangle, 18 + 14 * escaping);
  return blowOffBand.Band(noise) * escaping * escaping * flutter * type.blowOffVolume;
}

// Returns the whine of supercharger, turbo or gears, which follows the engine with a delay.
float Motor::Whine(float rpm, float throttle) {
  if (type.whine == 0) return 0;
  const float revRatio = rpm / type.topRpm;
  constexpr float spoolRate = 0.0002f;  // per sample
  spool += (revRatio * (0.3f + 0.7f * throttle) - spool) * spoolRate;
  const float hertz = rpm / 60 * loopedWhineOrder;
  return (whine.Next(Wave::Sine, hertz) + 0.3f * whineOvertone.Next(Wave::Sine, hertz * 1.5f)) * type.whine * spool * spool;
}

}  // namespace content::sounds
