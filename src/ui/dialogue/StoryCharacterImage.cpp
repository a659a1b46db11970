#include "ui/dialogue/StoryCharacterImage.h"
#include <algorithm>
#include <cmath>
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

namespace UI {

REGISTER(StoryCharacterImage);

void StoryCharacterImage::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Image);
  d.Field("context", m_MetaDataContext);  // name of the field in templates
  FIELD(m_FlipXOffset);
  FIELD(m_FlipYOffset);
  FIELD(m_LoadImageOnBinding);
  FIELD(m_UnloadImageOnUnbinding);
}

void StoryCharacterImage::Bind(Row<DStoryCharacter> character, eMood newMood) {
  if (!character) {
    data = nullptr;
    if (m_UnloadImageOnUnbinding) UnloadImage();
    return;
  }
  if (data == character && mood == newMood) return;
  data = character;
  mood = newMood;
  if (m_LoadImageOnBinding) LoadImage();
}

void StoryCharacterImage::LoadImage() {
  if (!data) return;
  UnloadImage();
  faces[Resting] = data->GetCharacterImage(mood);
  m_Image->SetTexture(faces[Resting]);
  m_Image->SetEnabled(true);
  UpdateOffset();
}

void StoryCharacterImage::UnloadImage() {
  m_Image->SetEnabled(false);
  m_Image->SetTexture(nullptr);
  for (auto& face : faces)
    if (face) Assets::UnloadResourcesTexture(std::exchange(face, nullptr));
}

void StoryCharacterImage::Speak(size_t letterCount) {
  if (!data || !IsImageLoaded()) return;
  constexpr double durationPerLetter = .04, maxDuration = 2.6;  // s
  speechStart = Clock::realTime;
  speechDuration = std::min(double(letterCount) * durationPerLetter, maxDuration);
  if (!faces[Talking]) faces[Talking] = data->GetCharacterImage(mood, DStoryCharacter::eMoment::Talks);
  if (!faces[Blinking]) faces[Blinking] = data->GetCharacterImage(mood, DStoryCharacter::eMoment::Blinks);
}

void StoryCharacterImage::SetOffsetContext(const std::string& to) {
  if (m_MetaDataContext == to) return;
  m_MetaDataContext = to;
  UpdateOffset();
}

void StoryCharacterImage::UpdateOffset() {
  if (!data) return;
  m_Image->rect.Stretch();
  m_Image->rect.SetPivot({.5f, 0});  // breathing moves the head, not the lower edge
  const Vector2 offset = data->GetCharacterImageOffset(m_MetaDataContext);
  m_Image->rect.SetAnchoredPosition({m_FlipXOffset ? -offset.x : offset.x, m_FlipYOffset ? -offset.y : offset.y});
}

// ---- animation. elapsed: s since the character has begun to speak

// Returns whether the eyes are closed. Two rhythms overlap, so that the character blinks at irregular intervals.
static bool IsBlinkingAt(double elapsed) {
  constexpr double duration = .13, firstInterval = 4.3, secondInterval = 7.1;  // s
  constexpr double firstOffset = 1.9;  // s; so the first blink comes after 4.3 - 1.9 = 2.4 s
  return std::fmod(elapsed + firstOffset, firstInterval) < duration ||
      std::fmod(elapsed, secondInterval) > secondInterval - duration;
}

// Returns whether the mouth is open. Two waves overlap, so that it opens at irregular intervals, as in real speech.
static bool IsMouthOpenAt(double elapsed) {
  constexpr double fastWave = 26, slowWave = 11;  // radians per second
  return std::sin(elapsed * fastWave) + .7 * std::sin(elapsed * slowWave) > 0;
}

StoryCharacterImage::Face StoryCharacterImage::FaceAt(double elapsed) const {
  if (IsBlinkingAt(elapsed)) return Blinking;
  const bool isSpeaking = elapsed < speechDuration;
  return isSpeaking && IsMouthOpenAt(elapsed) ? Talking : Resting;
}

// Returns the height of the portrait as a factor, close to 1: the character nods while speaking, and always breathes.
static float StretchAt(double elapsed, double speechDuration) {
  constexpr double nodSize = .012, nodSpeed = 8;  // speeds in radians per second
  constexpr double breathSize = .006, breathSpeed = 1.8;
  const double nodStrength = std::clamp(speechDuration - elapsed, 0., 1.);  // nods less and less in the last second
  const double nod = nodSize * std::sin(elapsed * nodSpeed) * nodStrength;
  const double breath = breathSize * std::sin(elapsed * breathSpeed);
  constexpr double step = .0012;  // less than a pixel; rounding avoids repaints without a visible change
  return float(1 + std::round((nod + breath) / step) * step);
}

void StoryCharacterImage::EachFrame() {
  const bool hasSpoken = bool(faces[Talking]);
  if (!hasSpoken) return;
  const double elapsed = Clock::realTime - speechStart;
  m_Image->SetTexture(faces[FaceAt(elapsed)]);
  m_Image->rect.SetLocalScale(Vector3(1, StretchAt(elapsed, speechDuration), 1));
}

}  // namespace UI
