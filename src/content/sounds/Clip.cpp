/*
 * Edits a clip in place: lengthens it, closes it into a loop, filters out rumble, and trims or
 * fades its ends. The steps share no state but the clip. Once CloseLoop has set `loops`, ExtendTo
 * leaves the length alone and RemoveRumble's filters run in on the clip's end.
 */
#include "content/sounds/Clip.h"
#include <cmath>
#include "content/sounds/Synth.h"

namespace content::sounds {

// The added samples are zero, which gives AddReverb silence for its echo to fade in.
void Clip::ExtendTo(size_t end) {
  if (loops || end <= left.size()) return;
  const bool wasStereo = IsStereo();
  left.resize(end);
  if (wasStereo) right.resize(end);
}

void CloseLoop(Clip& clip, float overlap) {
  const size_t fade = std::min(clip.left.size() / 2, size_t(overlap * sampleRate));
  for (Buffer* side : {&clip.left, &clip.right}) {
    if (side->empty()) continue;
    const size_t length = side->size() - fade;
    // At i = 0 the weights are 0 and 1, so the loop's last sample is followed by the one that came
    // after it before the cut.
    for (size_t i = 0; i < fade; ++i) {
      const float angle = float(i) / fade * 0.25f;  // in turns; sine and cosine fade at constant power
      const float fadeIn = Sine(angle), fadeOut = Sine(angle + 0.25f);
      (*side)[i] = (*side)[i] * fadeIn + (*side)[length + i] * fadeOut;
    }
    side->resize(length);
  }
  clip.loops = true;
}

void RemoveRumble(Clip& clip, float hertz) {
  constexpr float runIn = 0.3f;  // s
  // Each channel needs its own filter, because a filter carries state from sample to sample.
  Filter left(hertz, 0.7f);
  Filter right(hertz, 0.7f);
  ProcessSamples(clip, size_t(runIn * sampleRate), [&](StereoSample sample) {
    return StereoSample{left.High(sample.left), right.High(sample.right)};
  });
}

// Returns the higher absolute value of the two channels.
static float PeakAt(const Clip& clip, size_t index) {
  const float left = std::fabs(clip.left[index]);
  return clip.IsStereo() ? std::max(left, std::fabs(clip.right[index])) : left;
}

void TrimEnd(Clip& clip) {
  constexpr float inaudible = 0.0015f;  // relative to the clip's peak
  float peak = 0;
  for (size_t i = 0; i < clip.left.size(); ++i) peak = std::max(peak, PeakAt(clip, i));
  // With a peak of 0.8, samples below 0.0012 are cut. A silent clip keeps its length, since 0 < 0
  // is false.
  size_t end = clip.left.size();
  while (end > 1 && PeakAt(clip, end - 1) < peak * inaudible) --end;
  clip.left.resize(end);
  if (clip.IsStereo()) clip.right.resize(end);
}

void FadeEnds(Clip& clip, const FadeTimes& times) {
  for (Buffer* side : {&clip.left, &clip.right}) {
    const size_t length = side->size();
    const size_t fadeIn = std::min(length, size_t(times.in * sampleRate));
    const size_t fadeOut = std::min(length, size_t(times.out * sampleRate));
    for (size_t i = 0; i < fadeIn; ++i) (*side)[i] *= float(i) / fadeIn;
    // The last sample becomes exactly 0.
    for (size_t i = 0; i < fadeOut; ++i) {  // from the end backwards
      const float progress = float(i) / fadeOut;
      (*side)[length - 1 - i] *= progress * progress * (3 - 2 * progress);
    }
  }
}

}  // namespace content::sounds
