#include "ui/dialogue/HotTipsCarousel.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Character.h"
#include "toolkit/lists/InfiniteScrollers.h"
#include "toolkit/lists/PaginationModule.h"
#include "ui/dialogue/HotTipScrollItem.h"

using namespace engine;

namespace UI {

REGISTER(HotTipsCarousel);

void HotTipsCarousel::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(generalHotTipsAmount);
  FIELD(paginationModule);
  FIELD(scroller);
  FIELD(itemTemplate);
}

void HotTipsCarousel::InitPostRace(HotTipFinder::Car playersCar, const StatsTrackingManager& statsTracking, Row<DRace> raceData,
    const Characters& charactersOverride) {
  // If the car can be upgraded, FindConditionalHotTips returns only the tip about that, and no general tips are added.
  HotTipFinder::Tips tips = HotTipFinder::FindConditionalHotTips(playersCar, statsTracking, raceData);
  if (!HotTipFinder::IsPlayerCarUpgradable(playersCar, raceData)) {
    const auto generalTips = HotTipFinder::FindRandomHotTipsOfType(DHotTip::eHotTipType::General, generalHotTipsAmount);
    tips.insert(tips.end(), generalTips.begin(), generalTips.end());
  }
  OverrideCharacters(tips, charactersOverride);
  Show(tips);
}

void HotTipsCarousel::InitLoadingScreen(const Characters& charactersFilter) {
  Show(HotTipFinder::FindRandomHotTipsOfType(DHotTip::eHotTipType::Funny, /*amount=*/1, charactersFilter));
}

// Gives the tips to these characters in rotation. This changes the rows of the data sheet, so it lasts until the game is closed.
void HotTipsCarousel::OverrideCharacters(const HotTipFinder::Tips& hotTips, const Characters& charactersOverride) {
  if (charactersOverride.empty()) return;
  for (size_t i = 0; i < hotTips.size(); ++i)
    hotTips[i]->character = Data_UI::Character().Item(charactersOverride[i % charactersOverride.size()]);
}

void HotTipsCarousel::Show(const HotTipFinder::Tips& tips) {
  scroller->ManualStart();
  FitItems();
  scroller->SetData(tips);
  scroller->onDragEndCallback = To<&HotTipsCarousel::OnTipShown>(this);

  const bool hasSeveral = tips.size() > 1;
  scroller->BlockAllScrolling(!hasSeveral);
  paginationModule->object->SetActive(hasSeveral);
  paginationModule->SetPageCount(int(tips.size()));

  if (tips.empty()) return;
  scroller->InstantFocusOnItem(HotTipFinder::LongestUnseen(tips));  // otherwise all races of a mode would start with the same tip
  OnTipShown();
}

void HotTipsCarousel::OnTipShown() {
  const int index = scroller->CurrentIndex();
  paginationModule->SetPageIndex(index);
  HotTipFinder::MarkAsSeen(scroller->GetData()[size_t(index)].As<Row<DHotTip>>());
}

void HotTipsCarousel::FitItems() {
  if (!scroller || !itemTemplate) return;
  itemTemplate->rect.SetWidth(rect.Width());
  for (auto& item : scroller->Items()) item->rect.SetWidth(rect.Width());
  if (!scroller->GetData().empty()) scroller->InstantFocusOnItem(scroller->CurrentIndex());
}

}  // namespace UI
