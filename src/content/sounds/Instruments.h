#pragma once
#include "content/sounds/Synth.h"

// Notes, and instruments for the recipes of single sounds. Music.cpp has its own instruments.
namespace content::sounds {

// Notes in semitones, as for Hertz(). The interface only uses the notes F, G, A, C and D, which fit all music of the game.
constexpr float G1 = 31, A1 = 33, D2 = 38, F2 = 41, G2 = 43, A2 = 45, D3 = 50, F3 = 53, G3 = 55, A3 = 57, C4 = 60, D4 = 62, F4 = 65,
                G4 = 67, A4 = 69, C5 = 72, D5 = 74, F5 = 77, G5 = 79, A5 = 81, C6 = 84, D6 = 86, F6 = 89;

// mallet: short and wooden; bell: clear and long; soft: a muted tone; glow: a warm pad; brass: bright and strong. Envelopes:
// attack, decay, sustain (0 to 1) and release, in s
inline const Voice mallet{
    .modulatorRatio = 4, .modulationDepth = 0.14f, .filterDecay = 0.03f, .envelope = {0.002f, 0.16f, 0, 0.3f}};
inline const Voice bell{.modulatorRatio = 3, .modulationDepth = 0.16f, .filterDecay = 0.22f, .envelope = {0.002f, 0.45f, 0, 0.8f}};
inline const Voice soft{.wave = Wave::Triangle, .cutoff = 2400, .envelope = {0.006f, 0.14f, 0, 0.2f}};
inline const Voice glow{.wave = Wave::Saw,
    .unison = 4,
    .detune = 0.16f,
    .cutoff = 1100,
    .filterSweep = 1.2f,
    .filterDecay = 0.3f,
    .width = 0.8f,
    .envelope = {0.03f, 0.5f, 0.5f, 0.16f}};
inline const Voice brass{.wave = Wave::Saw,
    .unison = 4,
    .detune = 0.14f,
    .cutoff = 700,
    .filterSweep = 2.2f,
    .filterDecay = 0.25f,
    .width = 0.7f,
    .envelope = {0.012f, 0.6f, 0.45f, 0.12f}};

}  // namespace content::sounds
