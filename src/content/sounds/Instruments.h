#pragma once
#include "content/sounds/Voice.h"

// Notes, and instruments for the recipes of single sounds. The instruments of songs are in SongVoices.h.
namespace content::sounds {

// In semitones, as for Hertz(). The interface only uses the notes F, G, A, C and D, which fit all music of the game.
constexpr float G1 = 31, A1 = 33;
constexpr float D2 = 38, F2 = 41, G2 = 43, A2 = 45;
constexpr float D3 = 50, F3 = 53, G3 = 55, A3 = 57;
constexpr float C4 = 60, D4 = 62, F4 = 65, G4 = 67, A4 = 69;
constexpr float C5 = 72, D5 = 74, F5 = 77, G5 = 79, A5 = 81;
constexpr float C6 = 84, D6 = 86, F6 = 89;

// Short and wooden
inline const Voice mallet{.modulatorRatio = 4,
    .modulationDepth = 0.14f,
    .filterDecay = 0.03f,
    .envelope = {.attack = 0.002f, .decay = 0.16f, .sustain = 0, .release = 0.3f}};

// Clear and long
inline const Voice bell{.modulatorRatio = 3,
    .modulationDepth = 0.16f,
    .filterDecay = 0.22f,
    .envelope = {.attack = 0.002f, .decay = 0.45f, .sustain = 0, .release = 0.8f}};

// A muted tone
inline const Voice soft{
    .wave = Wave::Triangle, .cutoff = 2400, .envelope = {.attack = 0.006f, .decay = 0.14f, .sustain = 0, .release = 0.2f}};

// A warm chord in the background
inline const Voice glow{.wave = Wave::Saw,
    .unison = 4,
    .detune = 0.16f,
    .cutoff = 1100,
    .filterSweep = 1.2f,
    .filterDecay = 0.3f,
    .width = 0.8f,
    .envelope = {.attack = 0.03f, .decay = 0.5f, .sustain = 0.5f, .release = 0.16f}};

// Bright and strong
inline const Voice brass{.wave = Wave::Saw,
    .unison = 4,
    .detune = 0.14f,
    .cutoff = 700,
    .filterSweep = 2.2f,
    .filterDecay = 0.25f,
    .width = 0.7f,
    .envelope = {.attack = 0.012f, .decay = 0.6f, .sustain = 0.45f, .release = 0.12f}};

}  // namespace content::sounds
