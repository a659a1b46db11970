#include "engine/sound/Gearbox.h"
#include <array>
#include "engine/core/Maths.h"

namespace engine {

// Speed at which each gear but the highest shifts up, as a share of the top speed.
static constexpr std::array<float, 6> shiftUpSpeeds{.11f, .19f, .29f, .42f, .58f, .74f};
static constexpr int lowGearCount = 4;  // races are driven in the higher gears

// Returns the gear for a speed, whatever the current one is.
static int GearAt(float speed) {
  return int(std::ranges::count_if(shiftUpSpeeds, [&](float shiftUpSpeed) { return speed > shiftUpSpeed; }));
}

// Shifts by one gear at most.
void Gearbox::SelectGear(float speed) {
  constexpr float shiftDownRatio = .86f;  // fraction of the speed for shifting up; a hysteresis prevents shifting back and forth
  if (gear < int(shiftUpSpeeds.size()) && speed > shiftUpSpeeds[gear]) ++gear;
  else if (gear > 0 && speed < shiftUpSpeeds[gear - 1] * shiftDownRatio) --gear;
}

float Gearbox::RevolutionsAt(float speed) const {
  if (gear >= lowGearCount) {  // the revolutions follow the speed, to make it audible, and only drop briefly after a shift
    constexpr float minRacingSpeed = .38f, racingSpeedRange = .55f;
    constexpr float lowest = .6f, highest = 1;
    return Lerp(lowest, highest, (speed - minRacingSpeed) / racingSpeedRange) * (1 - shiftDrop);
  }
  constexpr float minClutchRevolutions = .5f;  // in the lowest gear, while the clutch slips when the car starts to move
  const float geared = std::max(speed / shiftUpSpeeds[gear], 0.f);
  return gear == 0 ? std::max(geared, minClutchRevolutions) : geared;
}

bool Gearbox::UpdateDrift(float sliding, float seconds) {
  constexpr float minDriftTime = 1;  // s
  const bool hasGrip = sliding < .5f;
  const bool endsDrift = hasGrip && driftTime > minDriftTime;
  driftTime = hasGrip ? 0 : driftTime + seconds;
  return endsDrift;
}

void Gearbox::Approach(float target, float rate, float seconds) {
  if (!smoothRevolutions) smoothRevolutions = target;
  *smoothRevolutions += (target - *smoothRevolutions) * Clamp01(seconds * rate);
}

static float DriftPitch(float time) {  // a howl that wavers irregularly
  return 1.17f + .07f * std::sin(time * 2.3f) * std::sin(time * .9f);
}

static float Jitter(float time) {  // slight variations of the revolutions, as on an uneven road
  return .025f * std::sin(time * 1.3f) + .006f * std::sin(time * 4.3f);
}

Gearbox::State Gearbox::Drive(float speed, float slip, float seconds, float effort) {
  if (!isInGear) gear = GearAt(speed);  // the car may start at speed, or land after a jump
  isInGear = true;
  coastingTime = 0;
  shiftTimeLeft -= seconds;
  const int previousGear = gear;
  if (shiftTimeLeft <= 0) SelectGear(speed);

  // Sliding wheels spin faster than the car moves: a drift howls, and a long one ends with the sound of a gear shift.
  const float sliding = Clamp01((slip - .1f) * 4);  // audible from a slip of .1 on, with its full effect from .35 on
  const bool endsDrift = UpdateDrift(sliding, seconds);

  constexpr float shiftTime = .16f;       // s
  constexpr float dropAfterShift = .22f;  // fraction of the revolutions
  constexpr float dropRecovery = 2;       // per second
  if (gear != previousGear || endsDrift) shiftTimeLeft = shiftTime;
  // This drop only applies to the racing gears: in the lower gears, RevolutionsAt drops by itself.
  const bool shiftsToRacingGear = gear > std::max(previousGear, lowGearCount);
  if (shiftsToRacingGear) shiftDrop = dropAfterShift;
  else shiftDrop *= 1 - Clamp01(dropRecovery * seconds);

  const float target = Clamp01(RevolutionsAt(speed) * effort * Lerp(1.f, DriftPitch(time), sliding));
  const bool isShifting = shiftTimeLeft > 0;
  Approach(target, /*rate=*/isShifting ? 16 : 11, seconds);

  time += seconds;
  constexpr float loadWhileShifting = .35f;
  current = {.revolutions = Clamp01(*smoothRevolutions + Jitter(time)),
      .load = isShifting ? loadWhileShifting : 1,
      .hasShiftedUp = gear > previousGear || endsDrift};
  return current;
}

Gearbox::State Gearbox::Rev(float target, float seconds) {
  constexpr float rise = 5, fall = 1.6f;  // per second
  isInGear = false;
  coastingTime = 0;
  if (!smoothRevolutions) smoothRevolutions = target;
  *smoothRevolutions += Clamp(target - *smoothRevolutions, -fall * seconds, rise * seconds);

  constexpr float limit = .96f;                            // above it, the engine cuts out again and again
  constexpr float cutOutPeriod = .1f, cutOutTime = .045f;  // s
  time += seconds;
  constexpr float cutOutDrop = .05f;  // of the revolutions
  constexpr float cutOutLoad = .3f;
  const bool isCutOut = *smoothRevolutions > limit && std::fmod(time, cutOutPeriod) < cutOutTime;
  current = {.revolutions = *smoothRevolutions - (isCutOut ? cutOutDrop : 0), .load = isCutOut ? cutOutLoad : 1};
  return current;
}

Gearbox::State Gearbox::Coast(float seconds) {
  constexpr float usualRevolutions = .8f;  // assumed engine speed if none is known yet: the usual speed before a jump
  isInGear = false;
  coastingTime += seconds;
  // Without a load, the engine revs up for a moment, and then slows down.
  constexpr float revTime = .12f;                            // s
  const float change = coastingTime < revTime ? .7f : -.3f;  // per second
  smoothRevolutions = Clamp01(smoothRevolutions.value_or(usualRevolutions) * (1 + change * seconds));
  constexpr float loadDecrease = 2;  // per second
  constexpr float minLoad = .7f;
  current = {.revolutions = *smoothRevolutions, .load = std::max(1 - coastingTime * loadDecrease, minLoad)};
  return current;
}

}  // namespace engine
