#include <cmath>
#include "content/sounds/Clip.h"
#include "content/sounds/Synth.h"

namespace content::sounds {

// Returns the loudness of the loudest 0.2 s in dB, weighted roughly as the ear does.
static float LoudnessOf(const Clip& clip) {
  constexpr size_t halfWindow = sampleRate / 10;                    // windows of 0.2 s overlap by half
  std::vector<double> energies(clip.left.size() / halfWindow + 2);  // of each half window
  for (const Buffer* side : {&clip.left, &clip.right}) {
    // The ear hardly hears the lowest frequencies, and high ones best.
    Filter bass(60, 0.6f);
    Filter treble(1500, 0.7f);
    for (size_t i = 0; i < side->size(); ++i) {
      const float audible = bass.High((*side)[i]);
      const float weighted = audible + 0.58f * treble.High(audible);
      energies[i / halfWindow] += double(weighted) * weighted;
    }
  }
  double loudest = 1e-12;  // the logarithm of 0 would be infinite
  for (size_t i = 0; i + 1 < energies.size(); ++i) loudest = std::max(loudest, (energies[i] + energies[i + 1]) / (2 * halfWindow));
  return float(10 * std::log10(loudest));
}

// ---- The limiter lowers the gain around peaks. It calculates the gain at the borders of short blocks; within a block, the gain
// changes evenly from one border to the next.

static constexpr size_t blockLength = 64;  // samples

// Returns the greatest gain at each border that keeps both neighbouring blocks below the ceiling. clipGain: gain of the whole clip,
// which is applied as well
static std::vector<float> GreatestGains(const Clip& clip, float clipGain) {
  constexpr float ceiling = 0.5f;  // -6 dB
  const size_t blocks = (clip.left.size() + blockLength - 1) / blockLength;
  std::vector<float> gains(blocks + 1, 1.0f);
  for (const Buffer* side : {&clip.left, &clip.right})
    for (size_t i = 0; i < side->size(); ++i) {
      const float peak = std::fabs((*side)[i]) * clipGain;
      if (peak <= ceiling) continue;
      const size_t block = i / blockLength;
      gains[block] = std::min(gains[block], ceiling / peak);
      gains[block + 1] = std::min(gains[block + 1], ceiling / peak);
    }
  return gains;
}

// Lets the gain fall within a few blocks before a peak, and recover slowly after it.
static void SmoothGains(std::vector<float>& gains, bool loops) {
  constexpr float fallPerBlock = 1.25f, recoveryPerBlock = 1.012f;  // greatest ratios of neighbouring gains
  const auto joinEnds = [&] {
    if (loops) gains.front() = gains.back() = std::min(gains.front(), gains.back());
  };
  joinEnds();
  // The second pass is for loops: the gain at their end also depends on peaks at their start, and vice versa.
  for (int pass = 0; pass < 2; ++pass) {
    for (size_t b = gains.size() - 1; b-- > 0;) gains[b] = std::min(gains[b], gains[b + 1] * fallPerBlock);
    for (size_t b = 1; b < gains.size(); ++b) gains[b] = std::min(gains[b], gains[b - 1] * recoveryPerBlock);
    joinEnds();
  }
}

void SetLoudness(Clip& clip, float loudness) {
  if (clip.left.empty()) return;
  const float clipGain = std::pow(10.0f, (loudness - LoudnessOf(clip)) / 20);
  std::vector<float> gains = GreatestGains(clip, clipGain);
  SmoothGains(gains, clip.loops);
  for (Buffer* side : {&clip.left, &clip.right})
    for (size_t i = 0; i < side->size(); ++i) {
      const size_t block = i / blockLength;
      const float progress = float(i % blockLength) / blockLength;
      (*side)[i] *= clipGain * (gains[block] * (1 - progress) + gains[block + 1] * progress);
    }
}

}  // namespace content::sounds
