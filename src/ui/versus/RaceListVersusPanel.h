#pragma once
#include "ui/versus/RaceListVersusLeagueItem.h"
#include "ui/widgets/InfiniteScrollers.h"
#include "ui/widgets/PaginationModule.h"

namespace UI::Home {

// The leagues of the versus races, a card for each, to swipe through.
class RaceListVersusPanel : public engine::RectPart {
 public:
  void Initialize();                                   // as the profile says, with the player's league in front
  void ScrollToCurrentLeague() { m_Scroller->FocusOnItem(CurrentLeague()); }
  void ScrollToCurrentLeagueWithInt() { m_Scroller->InstantFocusOnItem(CurrentLeague()); }
  void PlayUnlockReveal();                             // versus races are open from now on
  engine::Ref<RaceListVersusLeagueItem> GetCurrentVersusLeagueItem() const { return m_Scroller->GetItem<RaceListVersusLeagueItem>(m_Scroller->CurrentIndex()); }
  void AtCreation() override;
  void AtDestruction() override;
  void AtResized() override;
  void Declare(engine::Declaration& d) override;

 private:
  static int CurrentLeague();                          // index
  void FitItems();
  void OnLanguageChanged() { m_Scroller->ForceRefreshData(); }
  void OnFocusChanged() { m_Pagination->SetPageIndex(m_Scroller->CurrentScrollIndex()); }
  engine::Ref<InfiniteSwipeScroller> m_Scroller;
  engine::Ref<PaginationModule> m_Pagination;
  engine::Ref<RaceListVersusLeagueItem> itemTemplate;
};

}  // namespace UI::Home
