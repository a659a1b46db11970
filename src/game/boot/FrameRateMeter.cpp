/*
 * Adds frame times to totals for the whole benchmark and to a group for the current second. Each
 * finished group goes into a ring of 60 entries, which Take reads and empties one rate at a time.
 * Nothing is counted until Reset(true), and Reset(false) deletes the results, so Take has to come
 * first.
 */
#include "game/boot/FrameRateMeter.h"
#include <algorithm>
#include <utility>
#include "engine/core/Frame.h"

void FrameRateMeter::CountFrame() {
  const float frameTime = engine::Clock::realDelta;
  if (!isMeasuring || frameTime <= 0) return;
  ++frameCount;
  duration += frameTime;
  average = float(frameCount) / duration;

  longest = std::max(longest, frameTime);
  shortest = framesInSecond ? std::min(shortest, frameTime) : frameTime;
  ++framesInSecond;
  secondElapsed += frameTime;
  if (secondElapsed >= 1) EndSecond();
}

void FrameRateMeter::EndSecond() {
  lastSecondRate = float(framesInSecond) / secondElapsed;
  // The extremes are swapped: a shortest frame of 10 ms gives a highest rate of 100, and a longest
  // frame of 40 ms gives a lowest rate of 25.
  seconds[nextSecond] = {.average = int(lastSecondRate), .highest = int(1 / shortest), .lowest = int(1 / longest)};
  nextSecond = (nextSecond + 1) % seconds.size();
  framesInSecond = 0;
  secondElapsed = longest = 0;
}

std::string FrameRateMeter::Take(std::optional<int> Second::*rate) {
  constexpr int maxRate = 240;  // fits into two hexadecimal digits
  constexpr char digits[] = "0123456789ABCDEF";
  std::string text;
  for (size_t i = 0; i < seconds.size(); ++i) {
    Second& second = seconds[(nextSecond + i) % seconds.size()];
    const std::optional<int> measuredRate = std::exchange(second.*rate, std::nullopt);
    if (!measuredRate) continue;
    const int shownRate = std::min(*measuredRate, maxRate);
    // 75 becomes 4B, and 300 is cut to 240, which becomes F0.
    text += {digits[shownRate / 16], digits[shownRate % 16]};
  }
  return text;
}
