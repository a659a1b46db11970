#include "engine/sound/EngineVoice.h"
#include "engine/core/Maths.h"

namespace engine {

// ---- the gearbox

// Speeds at which it shifts up.
static constexpr std::array<float, 6> shiftUpSpeeds{.11f, .19f, .29f, .42f, .58f, .74f};
static constexpr float ShiftTime = .16f;  // s

void Gearbox::SelectGear(float speed) {
  constexpr float shiftDownRatio = .86f;  // fraction of the speed for shifting up; a hysteresis prevents shifting back and forth
  if (gear < int(shiftUpSpeeds.size()) && speed > shiftUpSpeeds[gear]) ++gear;
  else if (gear > 0 && speed < shiftUpSpeeds[gear - 1] * shiftDownRatio) --gear;
}

Gearbox::State Gearbox::Drive(float speed, float slip, float seconds, float effort) {
  constexpr float minClutchRevolutions = .5f;  // when starting to move
  constexpr int lowGearCount = 4;
  if (!isInGear) {  // the car may start at speed, or land after a jump
    isInGear = true;
    gear = 0;
    while (gear < int(shiftUpSpeeds.size()) && speed > shiftUpSpeeds[gear]) ++gear;
  }
  shiftTimeLeft -= seconds;
  const int previousGear = gear;
  if (shiftTimeLeft <= 0) SelectGear(speed);

  // Sliding wheels spin faster than the car moves: a drift howls, and ends with a gear shift.
  // slip: noticeable from .1 on, full from .35 on
  const float sliding = Clamp01((slip - .1f) * 4), driftPitch = 1.17f + .07f * std::sin(time * 2.3f) * std::sin(time * .9f);
  constexpr float minDriftTime = 1;  // s after which a drift ends with a gear shift
  const bool hasGrip = sliding < .5f, endsDrift = hasGrip && driftTime > minDriftTime;
  driftTime = hasGrip ? 0 : driftTime + seconds;
  if (gear != previousGear || endsDrift) shiftTimeLeft = ShiftTime;

  // Races are driven in the higher gears. There the revolutions follow the speed, to make it audible, and only drop briefly.
  constexpr float dropAfterShift = .22f, dropRecovery = 2;  // fractions of the revolutions; per second
  constexpr float minRacingSpeed = .38f, racingSpeedRange = .55f;
  shiftDrop = gear > std::max(previousGear, lowGearCount) ? dropAfterShift : shiftDrop * (1 - Clamp01(dropRecovery * seconds));
  float engineSpeed = Lerp(.6f, 1.f, (speed - minRacingSpeed) / racingSpeedRange) * (1 - shiftDrop);
  if (gear < lowGearCount) engineSpeed = std::max(speed / shiftUpSpeeds[gear], 0.f);
  if (gear == 0) engineSpeed = std::max(engineSpeed, minClutchRevolutions);
  const float target = Clamp01(engineSpeed * effort * Lerp(1.f, driftPitch, sliding));
  if (revolutions < 0) revolutions = target;
  const bool isShifting = shiftTimeLeft > 0;
  const float approachRate = isShifting ? 16 : 11;  // fraction of the difference per second
  revolutions += (target - revolutions) * Clamp01(seconds * approachRate);
  time += seconds;
  const float jitter = .025f * std::sin(time * 1.3f) + .006f * std::sin(time * 4.3f);  // slight variations, as on an uneven road
  coastingTime = 0;
  constexpr float loadWhileShifting = .35f;
  current = {Clamp01(revolutions + jitter), isShifting ? loadWhileShifting : 1, gear > previousGear || endsDrift};
  return current;
}

Gearbox::State Gearbox::Rev(float target, float seconds) {
  constexpr float rise = 5, fall = 1.6f, limit = .96f;  // per second; above `limit`, the engine cuts out ten times per second
  if (revolutions < 0) revolutions = target;
  revolutions += Clamp(target - revolutions, -fall * seconds, rise * seconds);
  time += seconds;
  coastingTime = 0;
  isInGear = false;
  const bool isLimited = revolutions > limit && std::fmod(time, .1f) < .045f;
  current = {revolutions - (isLimited ? .05f : 0), isLimited ? .3f : 1};
  return current;
}

Gearbox::State Gearbox::Coast(float seconds) {
  coastingTime += seconds;
  isInGear = false;
  if (revolutions < 0) revolutions = .8f;  // typical value of the sound before it
  // Without a load, the engine revs up for a moment, and then slows down.
  revolutions = Clamp01(revolutions * (1 + (coastingTime < .12f ? .7f : -.3f) * seconds));
  current = {revolutions, std::max(1 - coastingTime * 2, .7f)};
  return current;
}

// ---- the loops

LayerBlend FindLayers(std::span<const Recording> layers, float value) {
  size_t upper = 0;
  while (upper < layers.size() && layers[upper].blendValue < value) ++upper;
  if (upper == 0) return {&layers.front(), &layers.front(), 0};
  if (upper == layers.size()) return {&layers.back(), &layers.back(), 0};
  const Recording &low = layers[upper - 1], &high = layers[upper];
  return {&low, &high, (value - low.blendValue) / (high.blendValue - low.blendValue)};
}

EngineVoice::EngineVoice(std::span<const Recording> recordings) : layers(recordings) {
  if (layers.back().revolutions > 0) return;
  shiftSamples = layers.back().samples;
  layers = layers.first(layers.size() - 1);
}

float EngineVoice::SampleAt(const Recording& layer) const {
  const size_t count = layer.samples.size();
  const double samplesPerCycle = 120. / double(layer.revolutions) * Recording::Rate;  // two revolutions make a cycle
  const double position = std::fmod(cycles * samplesPerCycle, double(count));
  const size_t first = std::min(size_t(position), count - 1), second = first + 1 == count ? 0 : first + 1;
  return LerpUnclamped(layer.samples[first], layer.samples[second], float(position - double(first)));
}

void EngineVoice::Fill(std::span<int16_t> samples, float revolutions, float gain) {
  if (lastRevolutions < 0) lastRevolutions = revolutions;
  const float revolutionStep = (revolutions - lastRevolutions) / float(samples.size()),
              gainStep = (gain - lastGain) / float(samples.size());
  for (int16_t& sample : samples) {
    lastRevolutions += revolutionStep;
    lastGain += gainStep;
    const auto [low, high, fraction] = FindLayers(layers, lastRevolutions);
    cycles += double(LerpUnclamped(low->revolutions, high->revolutions, fraction)) / 120 / Recording::Rate;
    float sound = fraction > 0 ? LerpUnclamped(SampleAt(*low), SampleAt(*high), fraction) : SampleAt(*low);
    sound *= lastGain;
    if (shiftPosition < shiftSamples.size()) {
      sound += shiftSamples[shiftPosition];
      ++shiftPosition;
    }
    sample = int16_t(Clamp(sound, -32767.f, 32767.f));
  }
  lastRevolutions = revolutions;
  lastGain = gain;
}

}  // namespace engine
