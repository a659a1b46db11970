#include "ui/dialogue/StoryCharacterImage.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

namespace UI {

REGISTER(StoryCharacterImage);

void StoryCharacterImage::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Image);
  d.Field("context", m_MetaDataContext);
}

void StoryCharacterImage::Bind(Row<DStoryCharacter> character) {
  m_Image->SetEnabled(bool(character));
  if (std::exchange(data, character) == character) return;
  Assets::UnloadResourcesTexture(m_Image);
  if (character) m_Image->SetTexture(character->GetCharacterImage());
  Place();
}

void StoryCharacterImage::SetMetaDataContext(const std::string& to) {
  if (std::exchange(m_MetaDataContext, to) != to) Place();
}

void StoryCharacterImage::Place() {
  if (!data) return;
  m_Image->rect.Stretch();
  m_Image->rect.SetAnchoredPosition(data->GetCharacterImageOffset(m_MetaDataContext));
}

}  // namespace UI
