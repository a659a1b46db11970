#pragma once
#include "toolkit/lists/InfiniteScrollers.h"
#include "ui/versus/RaceListVersusLeagueItem.h"
#include "ui/versus/RaceListVersusPagination.h"

namespace UI::Home {

// The leagues of the versus races, a card for each, to swipe through. After a race the league that the player was in comes
// first, since its card plays what has changed.
class RaceListVersusPanel : public engine::RectPart {
 public:
  void Initialize();  // as the profile says
  void ScrollToCurrentLeague() { m_Scroller->FocusOnItem(CurrentLeague()); }
  void ScrollToCurrentLeagueWithInt();  // at once, unless a card plays a change
  void PlayUnlockReveal();              // versus races are open from now on
  engine::Ref<RaceListVersusLeagueItem> GetCurrentVersusLeagueItem() const {
    return m_Scroller->GetItem<RaceListVersusLeagueItem>(m_Scroller->CurrentIndex());
  }
  void AtCreation() override;
  void AtDestruction() override;
  void AtResized() override;
  void AtDisable() override { OnRevealUnlockAnimationComplete(); }
  void Declare(engine::Declaration& d) override;

 private:
  static int CurrentLeague();  // index
  void FitItems();
  void OnProfileTold();
  void OnRevealUnlockAnimationComplete();
  void FillCardsAnew() { m_Scroller->ForceRefreshData(); }
  void OnFocusChanged() { m_Pagination->SetIndex(m_Scroller->CurrentScrollIndex()); }
  engine::Ref<InfiniteSwipeScroller> m_Scroller;
  engine::Ref<RaceListVersusPagination> m_Pagination;
  engine::Ref<engine::RectTransform> m_UnlockRevealElements;
  engine::Ref<RaceListVersusLeagueItem> itemTemplate;
  engine::Ref<engine::Tween> reveal;
};

}  // namespace UI::Home
