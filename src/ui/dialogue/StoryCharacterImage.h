#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/dialogue/DStoryCharacter.h"

namespace UI {

// The portrait of a character of the story, shifted so that it sits well in the panel that shows it. Who speaks moves their mouth
// for a while and nods, then breathes and blinks.
class StoryCharacterImage : public engine::RectPart {
 public:
  using eMood = DStoryCharacter::eMood;
  void Bind(Row<DStoryCharacter> character, eMood mood = eMood::Calm);  // none: empty
  void Speak(size_t letters);                                           // so many
  void LoadImage();                                                     // who is bound has it at once, unless the template says no
  void UnloadImage();
  bool IsImageLoaded() const { return bool(faces[Rests]); }
  void SetMetaDataContext(const std::string& to);  // where it is shown; each place may shift each portrait
  engine::Ref<engine::RawImage> Image() const { return m_Image; }

  void EachFrame() override;
  void AtDestruction() override { UnloadImage(); }
  void Declare(engine::Declaration& d) override;

 private:
  void Place();
  Row<DStoryCharacter> data;
  eMood mood = eMood::Calm;
  enum Face { Rests, Talks, Blinks, Faces };
  engine::Ref<engine::Texture> faces[Faces];  // the last two once they have spoken
  double spokeAt = 0, speaksFor = 0;          // s
  std::string m_MetaDataContext;
  bool m_FlipXOffset = false, m_FlipYOffset = false;  // shifted the other way
  bool m_LoadImageOnBinding = true, m_UnloadImageOnUnbinding = true;
  engine::Ref<engine::RawImage> m_Image;
};

}  // namespace UI
