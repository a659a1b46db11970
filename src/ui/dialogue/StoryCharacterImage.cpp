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

void StoryCharacterImage::EachFrame() {
  if (!faces[Talking]) return;
  constexpr double blinkDuration = .13;  // s
  const double elapsed = Clock::realTime - speechStart;
  // Two rhythms overlap, so that the character doesn't blink like a clock.
  const bool isBlinking = std::fmod(elapsed + 1.9, 4.3) < blinkDuration || std::fmod(elapsed, 7.1) > 7.1 - blinkDuration;
  // The mouth moves in irregular intervals, like words.
  const bool isTalking = elapsed < speechDuration && std::sin(elapsed * 26) + .7 * std::sin(elapsed * 11) > 0;
  if (isBlinking) m_Image->SetTexture(faces[Blinking]);
  else m_Image->SetTexture(faces[isTalking ? Talking : Resting]);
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
