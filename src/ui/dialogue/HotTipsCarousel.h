#pragma once
#include <string>
#include <vector>
#include "game/meta/missions/HotTipFinder.h"
#include "toolkit/lists/BaseScrollerItem.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/StoryCharacterImage.h"

class InfiniteSwipeScroller;
class PaginationModule;

namespace UI {

// A card with a character's tip. The tip about upgrades has a button that leads to the garage.
class HotTipScrollItem : public BaseScrollerItem {
 public:
  void GoToGarage();
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  engine::Ref<engine::TextLabel> _titleText;
  engine::Ref<engine::TextLabel> _characterName;
  engine::Ref<engine::TextLabel> _characterRole;
  engine::Ref<engine::TextLabel> _bodyText;
  engine::Ref<engine::Image> _titleBackground;
  engine::Ref<StoryCharacterImage> _characterImage;
  engine::Ref<engine::RawImage> _badge;  // emblem of the character's crew
  engine::Ref<KovraButton> _garageButton;
};

// A carousel of tips with pagination dots.
class HotTipsCarousel : public engine::RectPart {
 public:
  using Characters = std::vector<std::string>;  // ids

  // Shows tips that fit the race, and some general ones. If the car can be upgraded, shows only the tip about upgrades.
  // charactersOverride: characters who say the tips instead of the usual ones; not used by the game yet.
  void InitPostRace(HotTipFinder::Car playersCar, const StatsTrackingManager& statsTracking, Row<DRace> raceData,
      const Characters& charactersOverride = {});
  // Shows a single tip, which is just for fun. charactersFilter: only tips by these characters; not used by the game yet.
  void InitLoadingScreen(const Characters& charactersFilter = {});
  void AtResized() override { FitItems(); }
  void Declare(engine::Declaration& d) override;

 private:
  // Gives the tips to these characters in rotation. This changes the rows themselves, so it lasts until the game is closed.
  static void OverrideCharacters(const HotTipFinder::Tips& hotTips, const Characters& charactersOverride);
  void Show(const HotTipFinder::Tips& tips);
  void FitItems();    // makes each card as wide as the carousel
  void OnTipShown();  // called when the carousel has stopped at a tip

  // ---- set by the template
  int generalHotTipsAmount = 2;  // number of general tips that are added to those that fit the race
  engine::Ref<PaginationModule> paginationModule;
  engine::Ref<InfiniteSwipeScroller> scroller;
  engine::Ref<HotTipScrollItem> itemTemplate;
};

}  // namespace UI
