#include "content/sounds/Clip.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include "content/sounds/Synth.h"

namespace content::sounds {

void Clip::ExtendTo(size_t end) {
  if (loops || end <= left.size()) return;
  const bool isStereo = !right.empty();
  left.resize(end);
  if (isStereo) right.resize(end);
}

// Runs a clip through a process that has a state, such as a filter. The end of a loop is processed first, to reach the state in
// which the loop starts again.
template <typename Process> static void ProcessSamples(Clip& clip, float runIn, Process process) {
  const size_t length = clip.left.size();
  if (length == 0) return;
  if (clip.loops) {
    const size_t runInLength = std::min(length, size_t(runIn * sampleRate));
    for (size_t i = length - runInLength; i < length; ++i) process(i, /*write=*/false);
  }
  for (size_t i = 0; i < length; ++i) process(i, /*write=*/true);
}

// Adds the echo of a room, with a feedback delay network of eight lines.
void Reverb(Clip& clip, float seconds, float wet, float damping) {
  constexpr int lines = 8;
  constexpr std::array<int, lines> lengths{1103, 1327, 1559, 1801, 2063, 2371, 2693, 3041};
  if (!clip.loops) clip.ExtendTo(clip.left.size() + size_t(seconds * 0.8f * sampleRate));
  std::array<Buffer, lines> delays;
  std::array<int, lines> positions{};
  std::array<float, lines> feedback{}, damped{};
  for (int i = 0; i < lines; ++i) {
    delays[i].resize(lengths[i]);
    feedback[i] = std::pow(0.001f, lengths[i] / (seconds * sampleRate));
  }
  const float dampingCoefficient = 1 - std::exp(-2 * std::numbers::pi_v<float> * damping / sampleRate);
  const bool stereo = !clip.right.empty();
  ProcessSamples(clip, seconds, [&](size_t i, bool write) {
    const float left = clip.left[i];
    const float right = stereo ? clip.right[i] : left;
    std::array<float, lines> outputs;
    float sum = 0;
    for (int d = 0; d < lines; ++d) {
      damped[d] += (delays[d][positions[d]] - damped[d]) * dampingCoefficient;
      outputs[d] = damped[d] * feedback[d];
      sum += outputs[d];
    }
    const float reflection = sum * (2.0f / lines);
    // Each line passes its output on to all of them: by a Householder matrix, which keeps the energy.
    for (int d = 0; d < lines; ++d) {
      const float input = d & 1 ? right : left;  // odd lines take the right side
      delays[d][positions[d]] = outputs[d] - reflection + input * 0.5f;
      AdvanceInRing(positions[d], lengths[d]);
    }
    if (!write) return;
    clip.left[i] = left + wet * (outputs[0] - outputs[2] + outputs[4] - outputs[6]);
    if (stereo) clip.right[i] = right + wet * (outputs[1] - outputs[3] + outputs[5] - outputs[7]);
  });
}

void CloseLoop(Clip& clip, float overlap) {
  const size_t fade = std::min(clip.left.size() / 2, size_t(overlap * sampleRate));
  for (Buffer* side : {&clip.left, &clip.right}) {
    if (side->empty()) continue;
    const size_t length = side->size() - fade;
    for (size_t i = 0; i < fade; ++i) {
      const float angle = float(i) / fade * 0.25f;  // in turns; sine and cosine fade at constant power
      (*side)[i] = (*side)[i] * Sine(angle) + (*side)[length + i] * Sine(angle + 0.25f);
    }
    side->resize(length);
  }
  clip.loops = true;
}

void RemoveRumble(Clip& clip, float hertz) {
  for (Buffer* side : {&clip.left, &clip.right}) {
    if (side->empty()) continue;
    Filter filter(hertz, 0.7f);
    ProcessSamples(clip, 0.3f, [&](size_t i, bool write) {
      const float sample = filter.High((*side)[i]);
      if (write) (*side)[i] = sample;
    });
  }
}

float Loudness(const Clip& clip) {
  constexpr size_t halfWindow = sampleRate / 10, window = 2 * halfWindow;
  // Energy of the sound in each half window; windows overlap by half.
  std::vector<double> power(clip.left.size() / halfWindow + 2);
  for (const Buffer* side : {&clip.left, &clip.right}) {
    Filter bass(60, 0.6f), treble(1500, 0.7f);  // the ear hardly hears the lowest frequencies, and high ones best
    for (size_t i = 0; i < side->size(); ++i) {
      const float sample = bass.High((*side)[i]);
      const float weighted = sample + 0.58f * treble.High(sample);
      power[i / halfWindow] += double(weighted) * weighted;
    }
  }
  double loudest = 1e-12;
  for (size_t i = 0; i + 1 < power.size(); ++i) loudest = std::max(loudest, (power[i] + power[i + 1]) / window);
  return float(10 * std::log10(loudest));
}

void Level(Clip& clip, float loudness) {
  const float gain = std::pow(10.0f, (loudness - Loudness(clip)) / 20);
  constexpr float ceiling = 0.5f;
  constexpr size_t block = 64;
  const size_t blocks = (clip.left.size() + block - 1) / block;
  if (blocks == 0) return;

  std::vector<float> maxGains(blocks + 1, 1.0f);
  for (const Buffer* side : {&clip.left, &clip.right})
    for (size_t i = 0; i < side->size(); ++i) {
      const float peak = std::fabs((*side)[i]) * gain;
      if (peak > ceiling)
        for (size_t b : {i / block, i / block + 1}) maxGains[b] = std::min(maxGains[b], ceiling / peak);
    }
  const auto joinEnds = [&] {
    if (!clip.loops) return;
    maxGains[0] = std::min(maxGains[0], maxGains[blocks]);
    maxGains[blocks] = maxGains[0];
  };
  joinEnds();

  // The gain falls within a few blocks ahead of a peak, and recovers slowly after it.
  constexpr float fallPerBlock = 1.25f, recoveryPerBlock = 1.012f;  // greatest ratios between neighbouring blocks
  // Two passes, so that a loop's end already takes the peak at its start into account.
  for (int pass = 0; pass < 2; ++pass) {
    for (size_t b = blocks; b-- > 0;) maxGains[b] = std::min(maxGains[b], maxGains[b + 1] * fallPerBlock);
    for (size_t b = 1; b <= blocks; ++b) maxGains[b] = std::min(maxGains[b], maxGains[b - 1] * recoveryPerBlock);
    joinEnds();
  }
  for (Buffer* side : {&clip.left, &clip.right})
    for (size_t i = 0; i < side->size(); ++i) {
      const float progress = float(i % block) / block;
      (*side)[i] *= gain * (maxGains[i / block] * (1 - progress) + maxGains[i / block + 1] * progress);
    }
}

void TrimEnd(Clip& clip) {
  constexpr float inaudible = 0.0015f;  // volume below which nothing is heard, relative to the clip's peak
  float peak = 0;
  for (const Buffer* side : {&clip.left, &clip.right})
    for (float sample : *side) peak = std::max(peak, std::fabs(sample));
  size_t end = clip.left.size();
  const auto isSilent = [&](size_t i) {
    const auto isQuiet = [&](const Buffer& side) { return side.empty() || std::fabs(side[i]) < peak * inaudible; };
    return isQuiet(clip.left) && isQuiet(clip.right);
  };
  while (end > 1 && isSilent(end - 1)) --end;
  clip.left.resize(end);
  if (!clip.right.empty()) clip.right.resize(end);
}

void FadeEnds(Clip& clip, float in, float out) {
  for (Buffer* side : {&clip.left, &clip.right}) {
    const size_t length = side->size();
    const size_t first = std::min(length, size_t(in * sampleRate));
    const size_t last = std::min(length, size_t(out * sampleRate));
    for (size_t i = 0; i < first; ++i) (*side)[i] *= float(i) / first;
    for (size_t i = 0; i < last; ++i) {
      const float progress = float(i) / last;
      (*side)[length - 1 - i] *= progress * progress * (3 - 2 * progress);
    }
  }
}

}  // namespace content::sounds
