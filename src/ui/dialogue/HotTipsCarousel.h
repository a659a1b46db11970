#pragma once
#include "game/meta/missions/HotTipFinder.h"
#include "toolkit/lists/BaseScrollerItem.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/StoryCharacterImage.h"

class InfiniteSwipeScroller;
class PaginationModule;

namespace UI {

// A hint as a card: who gives it, and what they say. The one about upgrades leads to the garage.
class HotTipScrollItem : public BaseScrollerItem {
 public:
  void GoToGarage();
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  engine::Ref<engine::TextLabel> _titleText, _characterName, _characterRole, _bodyText;
  engine::Ref<engine::Image> _titleBackground;
  engine::Ref<StoryCharacterImage> _characterImage;
  engine::Ref<engine::RawImage> _badge;  // of their crew
  engine::Ref<KovraButton> _garageButton;
};

// Hints to swipe through, with a dot for each.
class HotTipsCarousel : public engine::RectPart {
 public:
  using Characters = std::vector<std::string>;  // ids

  void InitPostRace(HotTipFinder::Car playersCar, const StatsTrackingManager& statsTracking, Row<DRace> raceData,
      const Characters& charactersOverride = {});
  void InitLoadingScreen(const Characters& charactersFilter = {});  // one, for fun
  void AtResized() override { FitItems(); }
  void Declare(engine::Declaration& d) override;

 private:
  static void OverrideCharacters(const HotTipFinder::Tips& hotTips, const Characters& charactersOverride);  // in turn
  void Show(const HotTipFinder::Tips& tips);
  void FitItems();  // a card is as wide as the carousel
  void OnDragEnd();
  int generalHotTipsAmount = 2;  // beside those that fit the race
  engine::Ref<PaginationModule> paginationModule;
  engine::Ref<InfiniteSwipeScroller> scroller;
  engine::Ref<HotTipScrollItem> itemTemplate;
};

}  // namespace UI
