#include "engine/sound/Gearbox.h"
#include <array>
#include "engine/core/Maths.h"

namespace engine {

// ---- driving

// Speed at which each gear but the highest shifts up, as a share of the top speed.
static constexpr std::array<float, 6> shiftUpSpeeds{.11f, .19f, .29f, .42f, .58f, .74f};

// The lowest gear in races. Gears are counted from 0.
static constexpr int firstRacingGear = 4;

static int GearAt(float speed) {
  return int(std::ranges::count_if(shiftUpSpeeds, [&](float shiftUpSpeed) { return speed > shiftUpSpeed; }));
}

void Gearbox::ShiftByOneGear(float speed) {
  constexpr float shiftDownRatio = .86f;  // fraction of the speed for shifting up; a hysteresis prevents shifting back and forth
  if (gear < int(shiftUpSpeeds.size()) && speed > shiftUpSpeeds[gear]) ++gear;
  else if (gear > 0 && speed < shiftUpSpeeds[gear - 1] * shiftDownRatio) --gear;
}

float Gearbox::RevolutionsAt(float speed) const {
  if (gear >= firstRacingGear) {  // the revolutions follow the speed, to make it audible, and only drop briefly after a shift
    constexpr float minRacingSpeed = .38f;
    constexpr float racingSpeedRange = .55f;
    constexpr float minRacingRevolutions = .6f;
    return Lerp(minRacingRevolutions, 1.f, (speed - minRacingSpeed) / racingSpeedRange) * (1 - shiftDrop);
  }
  const float geared = std::max(speed / shiftUpSpeeds[gear], 0.f);  // 1 where the gear shifts up
  constexpr float clutchRevolutions = .5f;  // in the lowest gear, while the clutch slips when the car starts to move
  return gear == 0 ? std::max(geared, clutchRevolutions) : geared;
}

// Returns true in the frame in which the tyres grip again after a long drift.
bool Gearbox::HasEndedDrift(float sliding, float seconds) {
  constexpr float minDriftTime = 1;  // s
  const bool hasGrip = sliding < .5f;
  const bool hasEnded = hasGrip && driftTime > minDriftTime;
  driftTime = hasGrip ? 0 : driftTime + seconds;
  return hasEnded;
}

// Factor on the revolutions in a drift: a howl that wavers irregularly.
static float DriftHowl(float time) { return 1.17f + .07f * std::sin(time * 2.3f) * std::sin(time * .9f); }

// Slight variations of the revolutions, as on an uneven road.
static float Jitter(float time) { return .025f * std::sin(time * 1.3f) + .006f * std::sin(time * 4.3f); }

void Gearbox::Drive(float speed, float slip, float seconds, float effort) {
  if (mode != Mode::Driving) gear = GearAt(speed);  // the car may start at speed, or land after a jump
  mode = Mode::Driving;

  const int previousGear = gear;
  shiftTimeLeft -= seconds;
  if (shiftTimeLeft <= 0) ShiftByOneGear(speed);
  const bool hasShiftedUp = gear > previousGear;

  // Sliding wheels spin faster than the car moves: a drift howls, and a long one ends with the sound of a gear shift.
  const float sliding = Clamp01((slip - .1f) * 4);  // audible from a slip of .1 on, with its full effect from .35 on
  const bool hasEndedDrift = HasEndedDrift(sliding, seconds);

  constexpr float shiftTime = .16f;  // s
  if (gear != previousGear || hasEndedDrift) shiftTimeLeft = shiftTime;
  const bool isShifting = shiftTimeLeft > 0;

  // In the lower gears, the revolutions drop by themselves after shifting up: see RevolutionsAt.
  constexpr float dropAfterShift = .22f;  // fraction of the revolutions
  constexpr float dropRecovery = 2;       // per second
  if (hasShiftedUp && previousGear >= firstRacingGear) shiftDrop = dropAfterShift;
  else shiftDrop *= 1 - Clamp01(dropRecovery * seconds);

  const float target = Clamp01(RevolutionsAt(speed) * effort * Lerp(1.f, DriftHowl(time), sliding));
  const float approach = isShifting ? 16 : 11;  // fraction of the difference per second
  smoothRevolutions = Lerp(smoothRevolutions.value_or(target), target, seconds * approach);

  time += seconds;
  constexpr float loadWhileShifting = .35f;
  current = {.revolutions = Clamp01(*smoothRevolutions + Jitter(time)),
      .load = isShifting ? loadWhileShifting : 1,
      .startsShiftSound = hasShiftedUp || hasEndedDrift};
}

// ---- standing

void Gearbox::Rev(float target, float seconds) {
  mode = Mode::Neutral;
  time += seconds;

  constexpr float rise = 5;     // per second
  constexpr float fall = 1.6f;  // per second
  const float previous = smoothRevolutions.value_or(target);
  smoothRevolutions = previous + Clamp(target - previous, -fall * seconds, rise * seconds);

  // Above the limit, the engine cuts out again and again.
  constexpr float limit = .96f;
  constexpr float cutOutPeriod = .1f;  // s
  constexpr float cutOutTime = .045f;  // s
  constexpr float cutOutDrop = .05f;   // of the revolutions
  constexpr float cutOutLoad = .3f;
  const bool isCutOut = *smoothRevolutions > limit && std::fmod(time, cutOutPeriod) < cutOutTime;
  current = {.revolutions = *smoothRevolutions - (isCutOut ? cutOutDrop : 0), .load = isCutOut ? cutOutLoad : 1};
}

// ---- in the air

void Gearbox::Coast(float seconds) {
  if (mode != Mode::Coasting) coastingTime = 0;
  mode = Mode::Coasting;
  coastingTime += seconds;

  // Without a load, the engine revs up for a moment, and then slows down.
  constexpr float usualRevolutions = .8f;                    // assumed if the car is in the air in the first frame
  constexpr float revTime = .12f;                            // s
  const float change = coastingTime < revTime ? .7f : -.3f;  // fraction per second
  smoothRevolutions = Clamp01(smoothRevolutions.value_or(usualRevolutions) * (1 + change * seconds));

  constexpr float loadDecrease = 2;  // per second
  constexpr float minLoad = .7f;
  current = {.revolutions = *smoothRevolutions, .load = std::max(1 - coastingTime * loadDecrease, minLoad)};
}

}  // namespace engine
