#include "engine/sound/EngineVoice.h"
#include "engine/core/Maths.h"

namespace engine {

// ---- the gears

static constexpr std::array<float, 6> gearTops{.15f, .26f, .39f, .54f, .70f, .92f};  // speed at top revolutions
static constexpr float ChangeTime = .16f;                                            // s
static constexpr float PullAfter = .62f, PullMost = 1.05f;                           // just after a change, and before the next

Gearbox::Engine Gearbox::Turn(float speed, float slip, float seconds, float haste) {
  if (!std::exchange(isInGear, true)) {  // it may begin at speed, or come down from a leap
    pull = -1;
    for (gear = 0; speed > gearTops[gear] * .97f && gear + 1 < int(gearTops.size());) ++gear;
  }
  const bool mayChange = (change -= seconds) <= 0;
  const int before = gear;
  if (mayChange && speed > gearTops[gear] * .97f && gear + 1 < int(gearTops.size())) ++gear;
  else if (mayChange && gear > 0 && speed < gearTops[gear - 1] * .78f) --gear;  // well below, or it would hunt
  if (gear != before) change = ChangeTime;
  bool changes = gear > before;

  // Wheels that slide turn faster than the car goes: a drift is heard as a howl, and at its end the car is caught in another gear.
  const float sliding = Clamp01((slip - .1f) * 4), howl = .92f + .06f * std::sin(time * 2.3f) * std::sin(time * .9f);
  const bool grips = sliding < .5f;
  const bool isCaught = grips && drift > 1;
  drift = grips ? 0 : drift + seconds;

  // Most of a race is driven at full speed: there it goes on climbing and changing up, or one would hear a single tone all the way.
  if (gear + 1 < int(gearTops.size())) pull = 1;
  else if (pull < 0) pull = PullAfter;
  else if (grips) pull += (1.3f - pull) * .19f * haste * seconds;
  if (isCaught || pull > PullMost + .03f * std::sin(time * .8f)) {  // no two climbs last alike
    pull = PullAfter;
    change = ChangeTime;
    changes = true;
  }

  const float wanted = Clamp01(Lerp(std::max(speed / gearTops[gear], .12f) * pull, howl, sliding));
  if (revolutions < 0) revolutions = wanted;
  revolutions += (wanted - revolutions) * Clamp01(seconds * (change > 0 ? 16 : 11));
  time += seconds;
  const float unrest = .010f * std::sin(time * 1.7f) + .006f * std::sin(time * 4.3f);  // no road is quite even
  coasting = 0;
  return now = {Clamp01(revolutions + unrest), change > 0 ? .35f : 1, changes};
}

Gearbox::Engine Gearbox::Rev(float to, float seconds) {
  constexpr float rise = 5, fall = 1.6f, limit = .96f;  // a second; beyond the limit it is cut off ten times a second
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
  if (revolutions < 0) revolutions = .8f;  // what was heard before left it about there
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
