#include "game/race/cameras/FadingShake.h"
#include "core/Timers.h"
#include "engine/core/Noise.h"

using engine::Clamp01, engine::Vector2;

void FadingShake::Update(const Noise& noise) {
  constexpr float negligible = 3e-4f;              // a tenth of a pixel
  constexpr float horizontalFactor = .33f;         // share of the vertical shake
  constexpr float fadeRate = 2.5f, easeRate = 20;  // shares per second
  const float delta = Timers::GameDT();
  const float time = Timers::GameTime();
  Vector2 offset(0);
  float totalStrength = 0;
  for (size_t i = 0; i < entries.size(); ++i) {
    if (std::abs(entries[i].x) + std::abs(entries[i].y) < negligible) {
      entries[i] = Vector2(0);
      continue;
    }
    const float row = float(i);
    const float sampleTime = (row * noise.spacing + time) * noise.speed;
    const float horizontalNoise = engine::PerlinNoise(sampleTime, row) - .5f;
    const float verticalNoise = engine::PerlinNoise(row, sampleTime) - .5f;
    const Vector2 wave(horizontalNoise * entries[i].x * horizontalFactor, verticalNoise * entries[i].y);
    offset += wave * noise.strength;
    totalStrength += (std::abs(wave.x) + std::abs(wave.y)) * .5f;
    entries[i] *= 1 - Clamp01(fadeRate * delta);
  }
  if (totalStrength > 0)
    offset /= engine::Clamp(totalStrength, 1, float(entries.size()));  // many strong entries don't add up fully
  if (totalStrength > 0 || !noise.keepsLastOffset) easedOffset += (offset - easedOffset) * Clamp01(easeRate * delta);

  if (sustain <= 0 || delta <= 0) return;  // a pause would fill all entries
  Add(Vector2(Clamp01(sustain) * Clamp01(sustain)));
  sustain = std::max(sustain - delta, 0.f);
}

void FadingShake::UpdateAsRumble() {
  constexpr float fadeRate = 10, easeRate = 30;  // shares per second
  const float delta = Timers::GameDT();
  Vector2 sum(0);
  for (Vector2& entry : entries) {
    sum += entry;
    entry *= 1 - Clamp01(fadeRate * delta);
  }
  easedOffset += (sum / float(entries.size()) - easedOffset) * Clamp01(easeRate * delta);
}
