// Mixes the instruments of a song. Frequencies, gains and times are chosen by ear.
#include "content/sounds/SongBuses.h"
#include <algorithm>

namespace content::sounds {

SongBuses::SongBuses(size_t length, bool hasGuitars) {
  for (Clip* bus : {&drums, &bass, &tones, &leads, &guitars}) {
    if (bus == &guitars && !hasGuitars) continue;  // each bus takes 30 MB
    bus->left.resize(length);
    bus->right.resize(length);
    bus->loops = true;
  }
  duckingGains.assign(length, 1);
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

constexpr size_t filterRunIn = sampleRate / 10;  // samples; see ProcessSamples

struct EchoSettings {
  float seconds;   // time between two echoes
  float feedback;  // volume of each echo relative to the previous echo
  float wet;       // volume of the first echo
};

// Adds a ping-pong delay: echoes that alternate between left and right, in time with the song.
void Echo(Clip& clip, const EchoSettings& settings) {
  const size_t delay = size_t(settings.seconds * sampleRate);
  Buffer left(delay), right(delay);
  Filter leftLowPass(2600, 0.6f), rightLowPass(2600, 0.6f);
  size_t index = 0;
  const size_t length = clip.left.size();
  ProcessSamples(length, std::min(length, delay * 8), [&](size_t i, bool write) {
    constexpr float rightPart = 0.3f;  // the echoes mostly begin on the left, or they wouldn't alternate
    const float echoLeft = left[index], echoRight = right[index];
    left[index] = leftLowPass.Low(clip.left[i] + echoRight * settings.feedback);
    right[index] = rightLowPass.Low(echoLeft * settings.feedback + clip.right[i] * rightPart);
    AdvanceInRing(index, delay);
    if (!write) return;
    clip.left[i] += echoLeft * settings.wet;
    clip.right[i] += echoRight * settings.wet;
  });
}

// Applies a high shelf, which raises the volume above a frequency. A little of it brings a mix forward.
void Brighten(Clip& clip, float hertz, float amount) {
  Filter left(hertz, 0.6f), right(hertz, 0.6f);
  ProcessSamples(clip.left.size(), filterRunIn, [&](size_t i, bool write) {
    const float addedLeft = left.High(clip.left[i]) * amount, addedRight = right.High(clip.right[i]) * amount;
    if (!write) return;
    clip.left[i] += addedLeft;
    clip.right[i] += addedRight;
  });
}

// Sends the guitars through an amplifier: notes that are distorted together growl. Its speaker cuts rumble and hiss.
void DriveGuitars(Clip& guitars) {
  for (Buffer* side : {&guitars.left, &guitars.right}) {
    Filter highPass(130, 0.7f), midBoost(1700, 0.8f), cabinetHighPass(110, 0.7f), speakerLowPass(4600, 0.9f),
        hissLowPass(6500, 0.6f);
    ProcessSamples(side->size(), filterRunIn, [&](size_t i, bool write) {
      const float sample = highPass.High((*side)[i]);
      const float driven = Saturate((sample + midBoost.Band(sample)) * 14);
      const float output = hissLowPass.Low(speakerLowPass.Low(cabinetHighPass.High(driven))) * 0.26f;
      if (write) (*side)[i] = output;
    });
  }
}

}  // namespace

Clip Mix(SongBuses buses, const Song& song) {
  auto& [drums, bass, tones, leads, guitars, duckingGains] = buses;
  Echo(leads, {.seconds = float(StepSeconds(song) * 3), .feedback = 0.42f, .wet = 0.34f});
  if (song.band.hasGuitars) DriveGuitars(guitars);

  // Mixes chords, melodies and guitars. Each kick lowers them for a moment; then they are made brighter.
  for (const Clip* bus : {&leads, &guitars})
    for (size_t i = 0; i < bus->left.size(); ++i) {
      tones.left[i] += bus->left[i];
      tones.right[i] += bus->right[i];
    }
  for (size_t i = 0; i < duckingGains.size(); ++i) {
    tones.left[i] *= duckingGains[i];
    tones.right[i] *= duckingGains[i];
  }
  RemoveRumble(tones, 150);
  Brighten(tones, 1400, 0.7f);
  Brighten(tones, 3600, 0.7f);
  Reverb(tones, /*seconds=*/1.8f, /*wet=*/0.22f, /*damping=*/4200);

  // Adds drums and bass.
  constexpr float upperGain = 1.35f;  // gain of all parts above the bass, since a phone's speaker plays little else
  Clip& mix = tones;                  // takes in the other buses, which saves memory
  for (size_t i = 0; i < duckingGains.size(); ++i) {
    mix.left[i] = tones.left[i] * upperGain + drums.left[i] + bass.left[i] * duckingGains[i];
    mix.right[i] = tones.right[i] * upperGain + drums.right[i] + bass.right[i] * duckingGains[i];
  }
  RemoveRumble(mix);
  Level(mix, song.loudness);
  return std::move(mix);  // moved, since it is a part of `buses`
}

}  // namespace content::sounds
