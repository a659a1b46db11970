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
  d.Field("context", m_MetaDataContext);
  FIELD(m_FlipXOffset);
  FIELD(m_FlipYOffset);
  FIELD(m_LoadImageOnBinding);
  FIELD(m_UnloadImageOnUnbinding);
}

void StoryCharacterImage::Bind(Row<DStoryCharacter> character, eMood newMood) {
  if (!character && m_UnloadImageOnUnbinding) UnloadImage();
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
  if (!faces[Talking]) faces[Talking] = data->GetCharacterImage(mood, "_Talks");
  if (!faces[Blinking]) faces[Blinking] = data->GetCharacterImage(mood, "_Blinks");
  speechStart = Clock::realTime;
  constexpr double durationPerLetter = .04, maxDuration = 2.6;  // s
  speechDuration = std::min(double(letterCount) * durationPerLetter, maxDuration);
}

// Returns whether the eyes are closed. Two rhythms overlap, so that the character blinks at irregular intervals. elapsed: s
static bool IsBlinkingAt(double elapsed) {
  constexpr double duration = .13, firstInterval = 4.3, firstStart = 1.9, secondInterval = 7.1;  // s
  return std::fmod(elapsed + firstStart, firstInterval) < duration ||
      std::fmod(elapsed, secondInterval) > secondInterval - duration;
}
// Returns whether the mouth is open. It opens at irregular intervals, as in real speech.
static bool IsMouthOpenAt(double elapsed) { return std::sin(elapsed * 26) + .7 * std::sin(elapsed * 11) > 0; }

void StoryCharacterImage::EachFrame() {
  if (!faces[Talking]) return;
  const double elapsed = Clock::realTime - speechStart;
  if (IsBlinkingAt(elapsed)) m_Image->SetTexture(faces[Blinking]);
  else m_Image->SetTexture(faces[elapsed < speechDuration && IsMouthOpenAt(elapsed) ? Talking : Resting]);
  // Fractions by which the portrait is stretched.
  const double nod = .012 * std::sin(elapsed * 8) * std::clamp(speechDuration - elapsed, 0., 1.),
               breath = .006 * std::sin(elapsed * 1.8);
  constexpr double step = .0012;  // less than a pixel; rounding avoids repaints without a visible change
  m_Image->rect.SetLocalScale(Vector3(1, float(1 + std::round((nod + breath) / step) * step), 1));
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

}  // namespace UI
