#pragma once
#include "toolkit/lists/BaseScrollerItem.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/StoryCharacterImage.h"

namespace UI {

// A card of the HotTipsCarousel: a character's tip. The tip about upgrades has a button that leads to the garage.
class HotTipScrollItem : public BaseScrollerItem {
 public:
  void GoToGarage();
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  void ShowCharacter(Row<DStoryCharacter> character);

  // ---- set by the template
  engine::Ref<engine::TextLabel> _titleText;
  engine::Ref<engine::Image> _titleBackground;
  engine::Ref<engine::TextLabel> _bodyText;
  engine::Ref<StoryCharacterImage> _characterImage;
  engine::Ref<engine::TextLabel> _characterName;
  engine::Ref<engine::TextLabel> _characterRole;
  engine::Ref<engine::RawImage> _badge;  // emblem of the character's crew
  engine::Ref<KovraButton> _garageButton;
};

}  // namespace UI
