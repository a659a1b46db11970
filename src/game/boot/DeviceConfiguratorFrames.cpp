// Measures frame rates while a benchmark runs.
#include "engine/core/Frame.h"
#include "game/boot/DeviceConfigurator.h"

using namespace engine;

void DeviceConfigurator::BenchMark(bool state) {
  // Starting and ending both replace the whole record, so results have to be read before the
  // benchmark ends.
  frames = Frames();
  frames.isMeasuring = state;
}

void DeviceConfigurator::CountFrame() {
  // Without a positive duration, the divisions for the average and for the highest rate would have
  // no usable divisor.
  if (Clock::realDelta <= 0) return;
  const float frameTime = Clock::realDelta;
  frames.longest = std::max(frames.longest, frameTime);
  // The first frame of a second replaces the old minimum, since EndSecond doesn't reset it. The
  // maximum needs no such case because it restarts at 0.
  frames.shortest = frames.framesInSecond ? std::min(frames.shortest, frameTime) : frameTime;
  ++frames.count;
  ++frames.framesInSecond;
  frames.time += frameTime;
  frames.secondElapsed += frameTime;
  frames.average = float(frames.count) / frames.time;
  if (frames.secondElapsed >= 1) EndSecond();
}

void DeviceConfigurator::EndSecond() {
  // A second ends with the frame that reaches 1 s, so it is usually a little longer. Dividing by
  // the real time corrects this: 61 frames in 1.01 s give 60.4, stored as 60.
  frames.fps = float(frames.framesInSecond) / frames.secondElapsed;
  frames.seconds[frames.nextSecond] = {
      .average = int(frames.fps), .highest = int(1 / frames.shortest), .lowest = int(1 / frames.longest)};
  frames.nextSecond = (frames.nextSecond + 1) % frames.seconds.size();
  frames.framesInSecond = 0;
  frames.secondElapsed = frames.longest = 0;
}

std::string DeviceConfigurator::TakeFrameRates(int FrameSecond::*member) {
  constexpr int maxRate = 240;
  constexpr char digits[] = "0123456789ABCDEF";
  std::string text;
  for (size_t i = 0; i < frames.seconds.size(); ++i) {
    FrameSecond& second = frames.seconds[(frames.nextSecond + i) % frames.seconds.size()];  // the oldest first
    // Reading leaves -1 behind, which marks the entry as empty for the next call.
    const int measuredRate = std::exchange(second.*member, -1);
    if (measuredRate < 0) continue;
    const int rate = std::min(measuredRate, maxRate);
    text += {digits[rate / 16], digits[rate % 16]};
  }
  return text;
}
