#include "game/race/cameras/FadingShake.h"
#include "core/Timers.h"
#include "engine/core/Noise.h"

using engine::Clamp01, engine::Vector2;

// Returns true if a jolt has faded so far that it moves the picture by less than a pixel.
static bool HasFaded(Vector2 jolt) { return std::abs(jolt.x) + std::abs(jolt.y) < 3e-4f; }

void FadingShake::Add(Vector2 amplitude) {
  jolts[next] = amplitude;
  next = (next + 1) % maxJolts;
}

void FadingShake::Clear() {
  jolts.fill(Vector2(0));
  sustain = 0;
  easedOffset = Vector2(0);
}

// ---- shakes along waves of noise

void FadingShake::Update(const Noise& noise) {
  constexpr float easeRate = 20, fadeRate = 2.5f;
  Sum sum = AddUpJolts(noise);
  const bool isShaking = sum.strength > 0;
  if (isShaking) sum.offset /= engine::Clamp(sum.strength, 1, float(maxJolts));  // keeps the car in the picture
  if (isShaking || !noise.keepsLastOffset) EaseOffset(sum.offset, easeRate);
  FadeJolts(fadeRate);
  AddSustainedJolt();
}

FadingShake::Sum FadingShake::AddUpJolts(const Noise& noise) const {
  constexpr float horizontalFactor = .33f;  // the camera shakes more up and down than sideways
  const float time = Timers::GameTime();
  Sum sum;
  for (size_t i = 0; i < maxJolts; ++i) {
    const Vector2 amplitude = jolts[i];
    if (HasFaded(amplitude)) continue;

    // Each jolt moves along a line of its own through the noise, and so differently from all others.
    const float line = float(i);
    const float progress = (line * noise.spacing + time) * noise.speed;
    const float horizontalNoise = engine::PerlinNoise(progress, line) - .5f;
    const float verticalNoise = engine::PerlinNoise(line, progress) - .5f;

    const Vector2 offset(horizontalNoise * amplitude.x * horizontalFactor, verticalNoise * amplitude.y);
    sum.offset += offset * noise.strength;
    sum.strength += (std::abs(offset.x) + std::abs(offset.y)) * .5f;
  }
  return sum;
}

void FadingShake::AddSustainedJolt() {
  const float delta = Timers::GameDT();
  if (sustain <= 0 || delta <= 0) return;     // delta is 0 during a pause
  const float lastSecond = Clamp01(sustain);  // 1 until the last second, in which it falls to 0
  Add(Vector2(lastSecond * lastSecond));
  sustain = std::max(sustain - delta, 0.f);
}

// ---- rumble

void FadingShake::UpdateAsRumble() {
  constexpr float easeRate = 30, fadeRate = 10;
  Vector2 sum(0);
  for (const Vector2& jolt : jolts) sum += jolt;
  EaseOffset(sum / float(maxJolts), easeRate);
  FadeJolts(fadeRate);
}

// ---- common steps

void FadingShake::FadeJolts(float rate) {
  const float remaining = 1 - Clamp01(rate * Timers::GameDT());
  for (Vector2& jolt : jolts) jolt = HasFaded(jolt) ? Vector2(0) : jolt * remaining;
}

void FadingShake::EaseOffset(Vector2 target, float rate) {
  easedOffset += (target - easedOffset) * Clamp01(rate * Timers::GameDT());
}
