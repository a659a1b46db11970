#include "engine/sound/EngineVoice.h"
#include "engine/core/Maths.h"

namespace engine {

// ---- the gears

// Speeds at which it shifts up.
static constexpr std::array<float, 6> gearTops{.11f, .19f, .29f, .42f, .58f, .74f};
static constexpr float ChangeTime = .16f;  // s

Gearbox::Engine Gearbox::Turn(float speed, float slip, float seconds, float effort) {
  constexpr float down = .86f;   // share of the speed for shifting up; a hysteresis prevents shifting back and forth
  constexpr float clutch = .5f;  // minimum revolutions when starting to move
  constexpr int lowGearCount = 4;
  const auto wantsUp = [&] { return gear < int(gearTops.size()) && speed > gearTops[gear]; };
  if (!std::exchange(isInGear, true))  // the car may start at speed, or land after a jump
    for (gear = 0; wantsUp();) ++gear;
  const bool mayChange = (change -= seconds) <= 0;
  const int before = gear;
  if (mayChange && wantsUp()) ++gear;
  else if (mayChange && gear > 0 && speed < gearTops[gear - 1] * down) --gear;

  // Sliding wheels spin faster than the car moves: a drift howls, and ends with a change of gear.
  const float sliding = Clamp01((slip - .1f) * 4), howl = 1.17f + .07f * std::sin(time * 2.3f) * std::sin(time * .9f);
  const bool grips = sliding < .5f, isCaught = grips && drift > 1;
  drift = grips ? 0 : drift + seconds;
  if (gear != before || isCaught) change = ChangeTime;

  // Races are driven in the higher gears. There the revolutions follow the speed, to make it audible, and only drop briefly.
  fall = gear > std::max(before, lowGearCount) ? .22f : fall * (1 - Clamp01(2 * seconds));
  const float driven = gear < lowGearCount ? std::max(speed / gearTops[gear], gear == 0 ? clutch : 0)
                                           : Lerp(.6f, 1.f, (speed - .38f) / .55f) * (1 - fall);
  const float target = Clamp01(driven * effort * Lerp(1.f, howl, sliding));
  if (revolutions < 0) revolutions = target;
  revolutions += (target - revolutions) * Clamp01(seconds * (change > 0 ? 16 : 11));
  time += seconds;
  const float unrest = .025f * std::sin(time * 1.3f) + .006f * std::sin(time * 4.3f);  // slight variations, as on an uneven road
  coasting = 0;
  return now = {Clamp01(revolutions + unrest), change > 0 ? .35f : 1, gear > before || isCaught};
}

Gearbox::Engine Gearbox::Rev(float to, float seconds) {
  constexpr float rise = 5, fall = 1.6f, limit = .96f;  // per second; above `limit`, the engine cuts out ten times per second
  if (revolutions < 0) revolutions = to;
  revolutions += Clamp(to - revolutions, -fall * seconds, rise * seconds);
  time += seconds;
  coasting = 0;
  isInGear = false;
  const bool isCut = revolutions > limit && std::fmod(time, .1f) < .045f;
  return now = {revolutions - (isCut ? .05f : 0), isCut ? .3f : 1};
}

Gearbox::Engine Gearbox::Coast(float seconds) {
  coasting += seconds;
  isInGear = false;
  if (revolutions < 0) revolutions = .8f;  // typical value of the sound before it
  revolutions = Clamp01(revolutions * (1 + (coasting < .12f ? .7f : -.3f) * seconds));
  return now = {revolutions, std::max(1 - coasting * 2, .7f)};
}

// ---- the loops

LayersAt FindLayers(std::span<const Recording> layers, float value) {
  size_t upper = 0;
  while (upper < layers.size() && layers[upper].at < value) ++upper;
  if (upper == 0) return {&layers.front(), &layers.front(), 0};
  if (upper == layers.size()) return {&layers.back(), &layers.back(), 0};
  const Recording &low = layers[upper - 1], &high = layers[upper];
  return {&low, &high, (value - low.at) / (high.at - low.at)};
}

EngineVoice::EngineVoice(std::span<const Recording> recordings) : layers(recordings) {
  if (layers.back().revolutions > 0) return;
  change = layers.back().samples;
  layers = layers.first(layers.size() - 1);
}

float EngineVoice::Read(const Recording& layer) const {
  const size_t count = layer.samples.size();
  const double perCycle = 120. / double(layer.revolutions) * Recording::Rate;  // two revolutions make a cycle
  const double place = std::fmod(cycles * perCycle, double(count));
  const size_t first = std::min(size_t(place), count - 1), second = first + 1 == count ? 0 : first + 1;
  return LerpUnclamped(layer.samples[first], layer.samples[second], float(place - double(first)));
}

void EngineVoice::Fill(std::span<int16_t> samples, float revolutions, float gain) {
  if (atRevolutions < 0) atRevolutions = revolutions;
  const float turn = (revolutions - atRevolutions) / float(samples.size()), swell = (gain - atGain) / float(samples.size());
  for (int16_t& sample : samples) {
    const auto [low, high, part] = FindLayers(layers, atRevolutions += turn);
    cycles += double(LerpUnclamped(low->revolutions, high->revolutions, part)) / 120 / Recording::Rate;
    const float sound = part > 0 ? LerpUnclamped(Read(*low), Read(*high), part) : Read(*low);
    const float between = sinceChange < change.size() ? change[sinceChange++] : 0;
    sample = int16_t(Clamp(sound * (atGain += swell) + between, -32767.f, 32767.f));
  }
  atRevolutions = revolutions;
  atGain = gain;
}

}  // namespace engine
