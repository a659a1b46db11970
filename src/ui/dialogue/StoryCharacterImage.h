#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/data/dialogue/DStoryCharacter.h"

namespace UI {

// The portrait of a story character. A speaking character moves the mouth and nods; afterwards, it only breathes and blinks.
class StoryCharacterImage : public engine::RectPart {
 public:
  using eMood = DStoryCharacter::eMood;
  void Bind(Row<DStoryCharacter> character, eMood mood = eMood::Calm);  // shows the character; null: nobody
  void Speak(size_t letterCount);                                       // animates the mouth for a text of this length
  // Names the place where the portrait is shown, such as a panel with a low frame. Each character can define an offset for it in a
  // file "<character>_<context>.json".
  void SetOffsetContext(const std::string& to);
  engine::Ref<engine::RawImage> Image() const { return m_Image; }

  // Bind calls these, unless the template disables that by m_LoadImageOnBinding or m_UnloadImageOnUnbinding.
  void LoadImage();
  void UnloadImage();
  bool IsImageLoaded() const { return bool(faces[Resting]); }

  void EachFrame() override;
  void AtDestruction() override { UnloadImage(); }
  void Declare(engine::Declaration& d) override;

 private:
  enum Face { Resting, Talking, Blinking, FaceCount };
  Face FaceAt(double elapsed) const;  // elapsed: s since the character has begun to speak
  void UpdateOffset();

  Row<DStoryCharacter> data;
  eMood mood = eMood::Calm;
  engine::Ref<engine::Texture> faces[FaceCount];  // Talking, Blinking: null before the first Speak
  double speechStart = 0;                         // s of real time
  double speechDuration = 0;                      // s

  // ---- set by the template
  engine::Ref<engine::RawImage> m_Image;
  std::string m_MetaDataContext;  // see SetOffsetContext
  bool m_FlipXOffset = false;     // mirrors the offset horizontally
  bool m_FlipYOffset = false;     // mirrors the offset vertically
  bool m_LoadImageOnBinding = true;
  bool m_UnloadImageOnUnbinding = true;
};

}  // namespace UI
