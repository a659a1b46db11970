#include "game/race/cameras/FadingShake.h"
#include "core/Timers.h"
#include "engine/core/Noise.h"

using engine::Clamp01, engine::Vector2;

// Adds up the movements of all entries, and lets the entries fade. Entry i moves sideways by row i of the noise and upwards by
// column i, so that all entries move differently.
FadingShake::Waves FadingShake::AddUpWaves(const Noise& noise) {
  constexpr float negligible = 3e-4f;       // amplitude that moves the picture by less than a pixel
  constexpr float horizontalFactor = .33f;  // the camera shakes more up and down than sideways
  constexpr float fadeRate = 2.5f;          // share per second
  const float time = Timers::GameTime();
  Waves sum;
  for (size_t i = 0; i < amplitudes.size(); ++i) {
    Vector2& amplitude = amplitudes[i];
    if (std::abs(amplitude.x) + std::abs(amplitude.y) < negligible) {
      amplitude = Vector2(0);
      continue;
    }

    const float row = float(i);
    const float sampleTime = (row * noise.spacing + time) * noise.speed;
    const float horizontalNoise = engine::PerlinNoise(sampleTime, row) - .5f;
    const float verticalNoise = engine::PerlinNoise(row, sampleTime) - .5f;

    const Vector2 wave(horizontalNoise * amplitude.x * horizontalFactor, verticalNoise * amplitude.y);
    sum.offset += wave * noise.strength;
    sum.strength += (std::abs(wave.x) + std::abs(wave.y)) * .5f;
    amplitude *= 1 - Clamp01(fadeRate * Timers::GameDT());
  }
  return sum;
}

void FadingShake::Update(const Noise& noise) {
  constexpr float easeRate = 20;  // share per second
  const float delta = Timers::GameDT();
  Waves waves = AddUpWaves(noise);
  const bool isShaking = waves.strength > 0;
  // Many strong entries together would throw the car out of the picture.
  if (isShaking) waves.offset /= engine::Clamp(waves.strength, 1, float(maxEntries));
  if (isShaking || !noise.keepsLastOffset) easedOffset += (waves.offset - easedOffset) * Clamp01(easeRate * delta);

  if (sustain > 0 && delta > 0) AddSustained(delta);  // delta is 0 during a pause
}

void FadingShake::AddSustained(float delta) {
  const float lastSecond = Clamp01(sustain);  // 1 until the last second, in which it falls to 0
  Add(Vector2(lastSecond * lastSecond));
  sustain = std::max(sustain - delta, 0.f);
}

void FadingShake::UpdateAsRumble() {
  constexpr float fadeRate = 10, easeRate = 30;  // shares per second
  const float delta = Timers::GameDT();
  Vector2 sum(0);
  for (Vector2& amplitude : amplitudes) {
    sum += amplitude;
    amplitude *= 1 - Clamp01(fadeRate * delta);
  }
  easedOffset += (sum / float(maxEntries) - easedOffset) * Clamp01(easeRate * delta);
}
