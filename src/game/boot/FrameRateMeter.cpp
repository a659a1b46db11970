#include "game/boot/FrameRateMeter.h"
#include <algorithm>
#include <utility>
#include "engine/core/Frame.h"

void FrameRateMeter::CountFrame() {
  const float frameTime = engine::Clock::realDelta;
  if (!isMeasuring || frameTime <= 0) return;
  longest = std::max(longest, frameTime);
  shortest = framesInSecond ? std::min(shortest, frameTime) : frameTime;
  ++frameCount;
  ++framesInSecond;
  duration += frameTime;
  secondElapsed += frameTime;
  average = float(frameCount) / duration;
  if (secondElapsed >= 1) EndSecond();
}

void FrameRateMeter::EndSecond() {
  lastSecondRate = float(framesInSecond) / secondElapsed;
  seconds[nextSecond] = {.average = int(lastSecondRate), .highest = int(1 / shortest), .lowest = int(1 / longest)};
  nextSecond = (nextSecond + 1) % seconds.size();
  framesInSecond = 0;
  secondElapsed = longest = 0;
}

std::string FrameRateMeter::Take(int Second::*rate) {
  constexpr int maxRate = 240;  // fits into two hexadecimal digits
  constexpr char digits[] = "0123456789ABCDEF";
  std::string text;
  for (size_t i = 0; i < seconds.size(); ++i) {
    Second& second = seconds[(nextSecond + i) % seconds.size()];  // the oldest first
    const int measuredRate = std::exchange(second.*rate, -1);     // the rate that the caller has chosen
    if (measuredRate < 0) continue;
    const int shownRate = std::min(measuredRate, maxRate);
    text += {digits[shownRate / 16], digits[shownRate % 16]};
  }
  return text;
}
