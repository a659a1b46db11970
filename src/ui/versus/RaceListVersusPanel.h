#pragma once
#include "ui/versus/RaceListVersusLeagueItem.h"

namespace UI::Home {

// The leagues of the versus races, with the player's own in front.
class RaceListVersusPanel : public engine::RectPart {
 public:
  void Initialize();                                   // as the profile says
  void PlayUnlockReveal();                             // versus races are open from now on
  void ScrollToCurrentLeague() { Initialize(); }
  void ScrollToCurrentLeagueWithInt() { Initialize(); }
  engine::Ref<RaceListVersusLeagueItem> GetCurrentVersusLeagueItem() const { return item; }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<RaceListVersusLeagueItem> item;
};

}  // namespace UI::Home
