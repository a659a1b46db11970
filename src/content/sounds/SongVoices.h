#pragma once
#include "content/sounds/Songs.h"
#include "content/sounds/Voice.h"

// The instruments of songs, except for the drums. openness: see Section::filterOpenness
namespace content::sounds {

Voice BassVoice(const Song& song, float openness);
Voice PadVoice(float openness);
Voice StabVoice(const Song& song, float openness);
Voice ArpeggioVoice(const Song& song, float openness);
Voice MelodyVoice(const Song& song, float openness);

// A sine wave that accompanies each note of the bass at the same pitch, to strengthen the note's lowest tone.
inline const Voice subBassVoice{
    .wave = Wave::Sine, .envelope = {.attack = 0.004f, .decay = 0.6f, .sustain = 0.7f, .release = 0.02f}};

// A string of a guitar. AmplifyGuitars adds the distortion.
inline const Voice guitarVoice{
    .wave = Wave::Saw, .cutoff = 3200, .envelope = {.attack = 0.002f, .decay = 1.1f, .sustain = 0.3f, .release = 0.025f}};

}  // namespace content::sounds
