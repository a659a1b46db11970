#pragma once
#include <string>
#include <vector>
#include "engine/interface/RectTransform.h"
#include "game/meta/missions/HotTipFinder.h"

class InfiniteSwipeScroller;
class PaginationModule;

namespace UI {

class HotTipScrollItem;

// A carousel of tips with pagination dots, shown on the loading screen and after races.
class HotTipsCarousel : public engine::RectPart {
 public:
  using Characters = std::vector<std::string>;  // ids

  // Shows tips that fit the race, and some general tips. If the car can be upgraded, shows only the tip about upgrades.
  // charactersOverride: characters who say the tips instead of the usual characters; not used by the game yet.
  void InitPostRace(HotTipFinder::Car playersCar, const StatsTrackingManager& statsTracking, Row<DRace> raceData,
      const Characters& charactersOverride = {});
  // Shows a single tip, which is just for fun. charactersFilter: only tips by these characters; not used by the game yet.
  void InitLoadingScreen(const Characters& charactersFilter = {});

  void AtResized() override { FitItems(); }
  void Declare(engine::Declaration& d) override;

 private:
  static void OverrideCharacters(const HotTipFinder::Tips& hotTips, const Characters& charactersOverride);
  void Show(const HotTipFinder::Tips& tips);
  void FitItems();    // makes each card as wide as the carousel
  void OnTipShown();  // called when the carousel has stopped at a tip

  // ---- set by the template
  int generalHotTipsAmount = 2;  // number of general tips that are added to those that fit the race
  engine::Ref<PaginationModule> paginationModule;
  engine::Ref<InfiniteSwipeScroller> scroller;
  engine::Ref<HotTipScrollItem> itemTemplate;  // the card that the scroller copies for each tip
};

}  // namespace UI
