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

// Returns the run-in of a clip for ProcessSamples.
static size_t RunIn(const Clip& clip, float seconds) {
  return clip.loops ? std::min(clip.left.size(), size_t(seconds * sampleRate)) : 0;
}

// Adds the echo of a room, with a feedback delay network of eight lines.
void Reverb(Clip& clip, float seconds, float wet, float damping) {
  constexpr int lines = 8;
  // In samples. These are prime numbers, so that the lines' echoes hardly ever coincide.
  constexpr std::array<int, lines> lengths{1103, 1327, 1559, 1801, 2063, 2371, 2693, 3041};
  constexpr float audiblePart = 0.8f;  // fraction of the echo's time after which it has faded by 48 dB
  if (!clip.loops) clip.ExtendTo(clip.left.size() + size_t(seconds * audiblePart * sampleRate));

  std::array<Buffer, lines> delays;
  std::array<int, lines> positions{};
  std::array<float, lines> feedback{}, damped{};
  for (int i = 0; i < lines; ++i) {
    delays[i].resize(lengths[i]);
    feedback[i] = std::pow(0.001f, lengths[i] / (seconds * sampleRate));
  }
  const float dampingCoefficient = 1 - std::exp(-2 * std::numbers::pi_v<float> * damping / sampleRate);

  const bool stereo = !clip.right.empty();
  ProcessSamples(clip.left.size(), RunIn(clip, seconds), [&](size_t i, bool write) {
    const float left = clip.left[i];
    const float right = stereo ? clip.right[i] : left;
    std::array<float, lines> outputs;
    float sum = 0;
    for (int d = 0; d < lines; ++d) {
      damped[d] += (delays[d][positions[d]] - damped[d]) * dampingCoefficient;
      outputs[d] = damped[d] * feedback[d];
      sum += outputs[d];
    }

    // Each line feeds all others: its input is its own output, less twice the average of all outputs. This keeps the energy (a
    // Householder matrix).
    const float reflection = sum * (2.0f / lines);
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
  constexpr float runIn = 0.3f;  // s
  for (Buffer* side : {&clip.left, &clip.right}) {
    if (side->empty()) continue;
    Filter filter(hertz, 0.7f);
    ProcessSamples(side->size(), RunIn(clip, runIn), [&](size_t i, bool write) {
      const float sample = filter.High((*side)[i]);
      if (write) (*side)[i] = sample;
    });
  }
}

float Loudness(const Clip& clip) {
  constexpr size_t halfWindow = sampleRate / 10, window = 2 * halfWindow;
  std::vector<double> energies(clip.left.size() / halfWindow + 2);  // of each half window; windows overlap by half
  for (const Buffer* side : {&clip.left, &clip.right}) {
    Filter bass(60, 0.6f), treble(1500, 0.7f);  // the ear hardly hears the lowest frequencies, and high ones best
    for (size_t i = 0; i < side->size(); ++i) {
      const float sample = bass.High((*side)[i]);
      const float weighted = sample + 0.58f * treble.High(sample);
      energies[i / halfWindow] += double(weighted) * weighted;
    }
  }
  double loudest = 1e-12;
  for (size_t i = 0; i + 1 < energies.size(); ++i) loudest = std::max(loudest, (energies[i] + energies[i + 1]) / window);
  return float(10 * std::log10(loudest));
}

// ---- the limiter: it lowers the gain around peaks. The gains are calculated for the borders of short blocks, and blended in
// between.

static constexpr size_t blockLength = 64;  // samples

// Returns the greatest gain at each border that keeps the neighbouring blocks below the ceiling. gain: already applied to the clip
static std::vector<float> MaxGains(const Clip& clip, float gain) {
  constexpr float ceiling = 0.5f;  // -6 dB
  const size_t blocks = (clip.left.size() + blockLength - 1) / blockLength;
  std::vector<float> maxGains(blocks + 1, 1.0f);
  for (const Buffer* side : {&clip.left, &clip.right})
    for (size_t i = 0; i < side->size(); ++i) {
      const float peak = std::fabs((*side)[i]) * gain;
      if (peak > ceiling)
        for (size_t b : {i / blockLength, i / blockLength + 1}) maxGains[b] = std::min(maxGains[b], ceiling / peak);
    }
  return maxGains;
}

// Lets the gain fall within a few blocks ahead of a peak, and recover slowly after it.
static void SmoothGains(std::vector<float>& gains, bool loops) {
  constexpr float fallPerBlock = 1.25f, recoveryPerBlock = 1.012f;  // greatest ratios between neighbouring blocks
  const auto joinEnds = [&] {
    if (!loops) return;
    gains.front() = std::min(gains.front(), gains.back());
    gains.back() = gains.front();
  };
  joinEnds();
  // Two passes, so that a loop's end already takes the peak at its start into account.
  for (int pass = 0; pass < 2; ++pass) {
    for (size_t b = gains.size() - 1; b-- > 0;) gains[b] = std::min(gains[b], gains[b + 1] * fallPerBlock);
    for (size_t b = 1; b < gains.size(); ++b) gains[b] = std::min(gains[b], gains[b - 1] * recoveryPerBlock);
    joinEnds();
  }
}

void Level(Clip& clip, float loudness) {
  if (clip.left.empty()) return;
  const float gain = std::pow(10.0f, (loudness - Loudness(clip)) / 20);
  std::vector<float> limits = MaxGains(clip, gain);
  SmoothGains(limits, clip.loops);
  for (Buffer* side : {&clip.left, &clip.right})
    for (size_t i = 0; i < side->size(); ++i) {
      const size_t block = i / blockLength;
      const float progress = float(i % blockLength) / blockLength;
      (*side)[i] *= gain * (limits[block] * (1 - progress) + limits[block + 1] * progress);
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
