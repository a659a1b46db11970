// Measures frame rates while a benchmark runs.
#include "engine/core/Frame.h"
#include "game/boot/DeviceConfigurator.h"

using namespace engine;

void DeviceConfigurator::BenchMark(bool state) {
  frames = Frames();
  frames.isOn = state;
}

void DeviceConfigurator::CountFrame() {
  if (Clock::realDelta <= 0) return;
  const float length = Clock::realDelta;
  frames.longest = std::max(frames.longest, length);
  frames.shortest = frames.inSecond ? std::min(frames.shortest, length) : length;
  ++frames.count;
  ++frames.inSecond;
  frames.time += length;
  frames.sinceSecond += length;
  frames.average = float(frames.count) / frames.time;
  if (frames.sinceSecond >= 1) EndSecond();
}

void DeviceConfigurator::EndSecond() {
  frames.fps = float(frames.inSecond) / frames.sinceSecond;
  frames.seconds[frames.next] = {int(frames.fps), int(1 / frames.shortest), int(1 / frames.longest)};
  frames.next = (frames.next + 1) % frames.seconds.size();
  frames.inSecond = 0;
  frames.sinceSecond = frames.longest = 0;
}

std::string DeviceConfigurator::Read(int FrameSecond::*of) {
  constexpr int maxRate = 240;
  constexpr char digits[] = "0123456789ABCDEF";
  std::string text;
  for (FrameSecond& second : frames.seconds) {
    const int rate = std::min(std::exchange(second.*of, -1), maxRate);
    if (rate < 0) break;
    text += {digits[rate / 16], digits[rate % 16]};
  }
  return text;
}
