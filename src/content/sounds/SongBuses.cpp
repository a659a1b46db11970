// Frequencies, gains and times are chosen by ear.
#include "content/sounds/SongBuses.h"
#include <algorithm>

namespace content::sounds {

SongBuses::SongBuses(size_t length, bool hasGuitars) : duckingGains(length, 1.0f) {
  for (Clip* bus : {&drums, &bass, &tones, &leads, &guitars}) {
    if (bus == &guitars && !hasGuitars) continue;  // each bus takes 30 MB
    *bus = {.left = Buffer(length), .right = Buffer(length), .loops = true};
  }
}

void SongBuses::DuckAt(double time, float depth) {
  constexpr float seconds = 0.3f;
  constexpr float fadeInSamples = 200;  // a sudden change would click
  const size_t start = size_t(time * sampleRate);
  const size_t length = size_t(seconds * sampleRate);
  for (size_t i = 0; i < length; ++i) {
    const float progress = float(i) / length;
    const float fadeIn = std::min(1.0f, i / fadeInSamples);
    float& gain = duckingGains[(start + i) % duckingGains.size()];
    gain = std::min(gain, 1 - depth * fadeIn * (1 - progress) * (1 - progress));
  }
}

namespace {

struct EchoSettings {
  float seconds;   // time between two echoes
  float feedback;  // volume of each echo relative to the previous echo
  float wet;       // volume of the first echo
};

// Adds echoes that alternate between left and right (a ping-pong delay).
void AddEcho(Clip& clip, const EchoSettings& settings) {
  constexpr float rightPart = 0.3f;  // the echoes mostly begin on the left, or they wouldn't alternate
  constexpr size_t audibleEchoes = 8;
  const size_t delay = size_t(settings.seconds * sampleRate);
  Buffer left(delay);
  Buffer right(delay);
  Filter leftLowPass(2600, 0.6f);
  Filter rightLowPass(2600, 0.6f);
  size_t index = 0;
  ProcessSamples(clip, /*runIn=*/delay * audibleEchoes, [&](StereoSample sample) {
    const StereoSample echo{left[index], right[index]};
    left[index] = leftLowPass.Low(sample.left + echo.right * settings.feedback);
    right[index] = rightLowPass.Low(echo.left * settings.feedback + sample.right * rightPart);
    AdvanceInRing(index, delay);
    return StereoSample{sample.left + echo.left * settings.wet, sample.right + echo.right * settings.wet};
  });
}

constexpr size_t filterRunIn = sampleRate / 10;  // samples; see ProcessSamples

// Raises the volume above a frequency (a high shelf). A little of it brings a mix forward.
void Brighten(Clip& clip, float hertz, float amount) {
  Filter left(hertz, 0.6f);
  Filter right(hertz, 0.6f);
  ProcessSamples(clip, filterRunIn, [&](StereoSample sample) {
    return StereoSample{sample.left + left.High(sample.left) * amount, sample.right + right.High(sample.right) * amount};
  });
}

// An amplifier distorts all strings of a guitar together, which makes them growl. Its speaker damps rumble and hiss.
class GuitarAmplifier {
 public:
  float Next(float sample) {
    const float cleaned = highPass.High(sample);
    const float driven = Saturate((cleaned + midBoost.Band(cleaned)) * 14);
    return hissLowPass.Low(speakerLowPass.Low(speakerHighPass.High(driven))) * 0.26f;
  }

 private:
  Filter highPass{130, 0.7f};
  Filter midBoost{1700, 0.8f};
  Filter speakerHighPass{110, 0.7f};
  Filter speakerLowPass{4600, 0.9f};
  Filter hissLowPass{6500, 0.6f};
};

void AmplifyGuitars(Clip& guitars) {
  GuitarAmplifier left;
  GuitarAmplifier right;
  ProcessSamples(guitars, filterRunIn, [&](StereoSample sample) {
    return StereoSample{left.Next(sample.left), right.Next(sample.right)};
  });
}

}  // namespace

Clip Mix(SongBuses buses, const Song& song) {
  AddEcho(buses.leads, {.seconds = float(StepSeconds(song) * 3), .feedback = 0.42f, .wet = 0.34f});
  if (song.hasGuitars) AmplifyGuitars(buses.guitars);

  // Mixes chords, melodies and guitars.
  Clip mix = std::move(buses.tones);
  for (const Clip* bus : {&buses.leads, &buses.guitars})
    for (size_t i = 0; i < bus->left.size(); ++i) {
      mix.left[i] += bus->left[i];
      mix.right[i] += bus->right[i];
    }
  for (size_t i = 0; i < mix.left.size(); ++i) {
    mix.left[i] *= buses.duckingGains[i];
    mix.right[i] *= buses.duckingGains[i];
  }
  constexpr float lowestTone = 150;  // Hz; bass and drums have the range below for themselves
  RemoveRumble(mix, lowestTone);
  Brighten(mix, 1400, 0.7f);
  Brighten(mix, 3600, 0.7f);
  AddReverb(mix, {.seconds = 1.8f, .wet = 0.22f, .damping = 4200});

  // Adds drums and bass.
  constexpr float upperGain = 1.35f;  // gain of all parts above the bass, since a phone's speaker plays little else
  for (size_t i = 0; i < mix.left.size(); ++i) {
    const float duckingGain = buses.duckingGains[i];
    mix.left[i] = mix.left[i] * upperGain + buses.drums.left[i] + buses.bass.left[i] * duckingGain;
    mix.right[i] = mix.right[i] * upperGain + buses.drums.right[i] + buses.bass.right[i] * duckingGain;
  }
  RemoveRumble(mix);
  SetLoudness(mix, song.loudness);
  return mix;
}

}  // namespace content::sounds
