#pragma once
#include "engine/animation/Tween.h"
#include "engine/core/Routine.h"
#include "engine/interface/Controls.h"
#include "engine/render/Texture.h"
#include "game/race/modes/DVersus.h"
#include "toolkit/lists/BaseScrollerItem.h"
#include "toolkit/widgets/KovraButton.h"

class DynamicHeadline;
class ProgressBar;
class VersusInfo;
class VersusPoints;
class VersusTierIcon;

namespace UI {
class ShineBorderImage;
}

namespace UI::Home {

// The card of one league: how far the player is in it, and the way into its next race; or its prize, or what it takes to get
// there. After a race the card of the league that the player was in plays what has changed.
//   RaceListVersusLeagueItem.cpp        what it shows, and its buttons
//   RaceListVersusLeagueItemChange.cpp  points that come and go, a league that is left, a prize that was claimed
class RaceListVersusLeagueItem : public BaseScrollerItem {
 public:
  ENUM_IN_CLASS(State, Completed, Current, Locked, Reached, Claim, Claimed, Previous)
  ENUM_IN_CLASS(LeagueProgress, None, Up, Down)
  static void PrepareCar();  // its picture, which home will show first
  engine::Ref<KovraButton> RaceButton() const { return raceButton; }
  engine::Ref<KovraButton> LeaderboardButton() const { return leaderboardButton; }

  void PlayChange();  // what the last race did, if this is its card: once
  bool IsPlayingChange() const;

  void OnRaceClick();
  void OnClaimClick();
  void OnLeaderboardClick();
  void OnLeaguesClick();
  void OnPerksClick();
  void OnFocused() override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  Row<DVersusLeague> League() const { return Data<Row<DVersusLeague>>(); }
  Row<DCase> PrizeCase() const;  // none
  void CheckState();
  bool PlaysTheChange() const { return state == (progress == LeagueProgress::None ? State::Current : State::Previous); }
  int PointsToBegin() const { return PlaysTheChange() ? score - scoreChange : score; }
  int NextLeaguePoints() const;  // -1: it is the last one
  bool IsShut() const { return state == State::Locked || state == State::Reached || state == State::Claim; }
  void SetTier();
  void SetInfo();
  void SetProgress();
  void UpdateTab();
  void SetPrizes();
  void ShowCar();  // the player's strongest one, ready to go
  void Track(const char* button) const;
  void OnShapeChanged(bool);
  void OnPrizeClaimed(Row<DServerCall> item, int error);

  // ---- the change
  engine::Routine PlayChangeOnceSeen();  // nothing lies over the card any more
  void StopChange();                     // and gives the input back
  void HoldInput(bool to);
  void OnPointsShown();
  void TransitionToNextLeague();
  void AnimateClaimed();

  Row<DVersus> versus;
  engine::Shared<VersusInfo> info;  // none: the server has told nothing yet
  int index = 0, score = 0, scoreChange = 0;
  State state = State::Locked;
  LeagueProgress progress = LeagueProgress::None;  // by the last race
  bool holdsInput = false;
  engine::Ref<engine::Tween> leaving;
  engine::Ref<engine::RunningRoutine> waiting;

  engine::Ref<engine::RawImage> background, carImage, caseImage;
  engine::Ref<engine::Image> lockedOverlay, tab, tierInfoIcon, respectStaticFill, respectFlash, claimHighlight;
  engine::Ref<engine::TextLabel> leagueIndex, leagueNameLabel, versusTitle, multiplayerTitle, respectMaxLabel, unlockLabel,
      perksPercentageLabel, perksDescriptionLabel, caseDescriptionLabel;
  engine::Ref<VersusTierIcon> tierIcon;
  engine::Ref<DynamicHeadline> leagueMastered;
  engine::Ref<ProgressBar> respectProgress;
  engine::Ref<VersusPoints> points;
  engine::Ref<engine::RectTransform> unlockInfo, respectContainer, prizesContainer, prizesInnerContainer, perksContainer,
      perksCompletedContainer, caseContainer, plusContainer;
  engine::Ref<ShineBorderImage> shineBorder;
  engine::Ref<KovraButton> tierButton, claimButton, raceButton, leaderboardButton, perksButton;
};

}  // namespace UI::Home
