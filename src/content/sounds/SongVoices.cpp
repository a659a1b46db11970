// The values are chosen by ear. Voice explains their units.
#include "content/sounds/SongVoices.h"

namespace content::sounds {

// Openness raises both the cutoff, from 210 to 770, and the filter's sweep, from 1.6 to 2.6.
Voice BassVoice(const Song& song, float openness) {
  return {.wave = Wave::Saw,
      .unison = 2,
      .detune = 0.08f,
      .cutoff = 210 + 560 * openness,
      .filterSweep = 1.6f + openness,
      .filterDecay = 0.09f,
      .resonance = 1.1f,
      .drive = song.distortion,
      .envelope = {.attack = 0.003f, .decay = 0.5f, .sustain = 0.6f, .release = 0.02f}};
}

// Takes no song, so pads differ only by openness. The attack is 40 times as long as the bass's,
// which lets chords swell in instead of striking.
Voice PadVoice(float openness) {
  return {.wave = Wave::Saw,
      .unison = 4,
      .detune = 0.22f,
      .cutoff = 500 + 2200 * openness,
      .width = 0.9f,
      .envelope = {.attack = 0.12f, .decay = 1, .sustain = 0.9f, .release = 0.16f}};
}

// Gets half of the song's distortion: 0.9 gives a drive of 0.45, while the bass gets the full 0.9.
Voice StabVoice(const Song& song, float openness) {
  return {.wave = Wave::Saw,
      .unison = 4,
      .detune = 0.15f,
      .cutoff = 900 + 2200 * openness,
      .filterSweep = 1.4f,
      .filterDecay = 0.12f,
      .drive = song.distortion * 0.5f,
      .width = 0.8f,
      .envelope = {.attack = 0.004f, .decay = 0.3f, .sustain = 0.4f, .release = 0.05f}};
}

// Drums::Club takes the default, a saw.
static Wave ArpeggioWave(Drums drums) {  // the drums show the song's style
  switch (drums) {
    case Drums::Machine: return Wave::Square;
    case Drums::Live: return Wave::Triangle;
    default: return Wave::Saw;
  }
}

// The short decay to a sustain of 0.1 makes even held notes sound plucked.
Voice ArpeggioVoice(const Song& song, float openness) {
  return {.wave = ArpeggioWave(song.drums),
      .cutoff = 1000 + 3200 * openness,
      .filterSweep = 1,
      .filterDecay = 0.06f,
      .envelope = {.attack = 0.003f, .decay = 0.13f, .sustain = 0.1f, .release = 0.04f}};
}

// Ignores the song's distortion; only leadWave varies the tone between songs. At an openness of
// 0.25, the cutoff is 2350.
Voice MelodyVoice(const Song& song, float openness) {
  return {.wave = song.leadWave,
      .unison = 3,
      .detune = 0.13f,
      .vibrato = 0.16f,
      .cutoff = 1700 + 2600 * openness,
      .filterSweep = 0.8f,
      .filterDecay = 0.25f,
      .width = 0.5f,
      .envelope = {.attack = 0.012f, .decay = 0.5f, .sustain = 0.65f, .release = 0.08f}};
}

}  // namespace content::sounds
