#include "game/boot/CardPixels.h"
#include <algorithm>
#include <utility>

bool CardPixels::TakeFrame(float card, float time, float drawn) {
  constexpr int enough = 90;                      // frames, one after the other: loading takes some, too
  constexpr float fewest = 500'000, spare = .8f;  // the road must stay readable
  ++withFewer.frames;
  withFewer.busyFrames += card > time / 2;

  if (card <= time) slowFrames = 0;
  else quickest = slowFrames++ ? std::min(quickest, card) : card;
  if (slowFrames < enough) return false;
  slowFrames = 0;
  failures += most == all;
  most = std::max(fewest, drawn * time * spare / quickest);
  withFewer = {};
  return most < drawn * .95f;
}

bool CardPixels::EndRace() {
  constexpr int aWhile = 900, mostFailures = 2;  // after which it is left alone
  const auto driven = std::exchange(withFewer, {});
  if (most == all) failures = 0;
  const bool wasIdle = driven.frames >= aWhile && driven.busyFrames * 4 < driven.frames;
  if (most == all || !wasIdle || failures >= mostFailures) return false;
  most = all;
  return true;
}
