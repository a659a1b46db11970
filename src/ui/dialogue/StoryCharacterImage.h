#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/dialogue/DStoryCharacter.h"

namespace UI {

// The portrait of a character of the story, shifted so that it sits well in the panel that shows it.
class StoryCharacterImage : public engine::RectPart {
 public:
  void Bind(Row<DStoryCharacter> character);       // none: empty
  void SetMetaDataContext(const std::string& to);  // where it is shown; each place may shift each portrait
  engine::Ref<engine::RawImage> Image() const { return m_Image; }

  void AtDestruction() override { Bind(nullptr); }
  void Declare(engine::Declaration& d) override;

 private:
  void Place();
  Row<DStoryCharacter> data;
  std::string m_MetaDataContext;
  engine::Ref<engine::RawImage> m_Image;
};

}  // namespace UI
