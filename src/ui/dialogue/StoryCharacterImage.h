#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/data/dialogue/DStoryCharacter.h"

namespace UI {

// The portrait of a story character, with an offset for the panel that shows it. A speaking character moves the mouth and nods,
// then breathes and blinks.
class StoryCharacterImage : public engine::RectPart {
 public:
  using eMood = DStoryCharacter::eMood;
  void Bind(Row<DStoryCharacter> character, eMood mood = eMood::Calm);  // null: empty
  void Speak(size_t letterCount);                                       // animates the mouth for a text of this length
  void LoadImage();    // needed only if the template sets m_LoadImageOnBinding to false; otherwise Bind calls it
  void UnloadImage();  // called by Bind(nullptr), unless the template disables that
  bool IsImageLoaded() const { return bool(faces[Resting]); }
  // The place where the portrait is shown, such as a panel with a low frame. It determines the portrait's offset, which each
  // character can define in a file "<character>_<context>.json".
  void SetOffsetContext(const std::string& to);
  engine::Ref<engine::RawImage> Image() const { return m_Image; }

  void EachFrame() override;
  void AtDestruction() override { UnloadImage(); }
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateOffset();
  Row<DStoryCharacter> data;
  eMood mood = eMood::Calm;
  enum Face { Resting, Talking, Blinking, FaceCount };
  engine::Ref<engine::Texture> faces[FaceCount];  // Talking, Blinking: null before the first Speak
  double speechStart = 0;                         // s of real time
  double speechDuration = 0;                      // s
  std::string m_MetaDataContext;                  // see SetOffsetContext
  bool m_FlipXOffset = false;                     // mirrors the offset horizontally
  bool m_FlipYOffset = false;                     // mirrors the offset vertically
  bool m_LoadImageOnBinding = true;
  bool m_UnloadImageOnUnbinding = true;
  engine::Ref<engine::RawImage> m_Image;
};

}  // namespace UI
