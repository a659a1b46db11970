#pragma once
#include "toolkit/lists/InfiniteScrollers.h"
#include "ui/versus/RaceListVersusLeagueItem.h"
#include "ui/versus/RaceListVersusPagination.h"

namespace UI::Home {

// The leagues of the versus mode, as cards to swipe through. After a race, the panel first shows the league in which the player was
// before. Its card animates the change.
class RaceListVersusPanel : public engine::RectPart {
 public:
  void Initialize();  // fills the panel with data from the player's profile
  void ScrollToCurrentLeague() { m_Scroller->FocusOnItem(PlayersLeague()); }
  void ScrollToCurrentLeagueWithInt();  // takes no number, in spite of its name: jumps there, unless a card animates a change
  void PlayUnlockReveal();              // shown to players who have just unlocked versus races
  // Returns the card in view, which may be that of another league than the player's.
  engine::Ref<RaceListVersusLeagueItem> GetCurrentVersusLeagueItem() const {
    return m_Scroller->GetItem<RaceListVersusLeagueItem>(m_Scroller->CurrentIndex());
  }
  void AtCreation() override;
  void AtResized() override;
  void AtDisable() override { OnRevealUnlockAnimationComplete(); }
  void Declare(engine::Declaration& d) override;

 private:
  static int PlayersLeague();  // index of the player's league, from 0
  void FitItems();
  void OnProfileUpdated();
  void OnRevealUnlockAnimationComplete();  // also stops the animation if it is still running
  void RefreshCards() { m_Scroller->ForceRefreshData(); }
  void OnFocusChanged() { m_Pagination->SetIndex(m_Scroller->CurrentScrollIndex()); }

  engine::Ref<InfiniteSwipeScroller> m_Scroller;
  engine::Ref<RaceListVersusPagination> m_Pagination;
  engine::Ref<engine::RectTransform> m_UnlockRevealElements;
  engine::Ref<RaceListVersusLeagueItem> itemTemplate;
  engine::Ref<engine::Tween> revealTween;
};

}  // namespace UI::Home
