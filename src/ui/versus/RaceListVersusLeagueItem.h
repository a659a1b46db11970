#pragma once
#include <optional>
#include "engine/animation/Tween.h"
#include "engine/core/Routine.h"
#include "engine/interface/Controls.h"
#include "engine/render/Texture.h"
#include "game/race/modes/DVersus.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/lists/BaseScrollerItem.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/versus/LeagueChange.h"

class DynamicHeadline;
class ProgressBar;
class VersusInfo;
class VersusPoints;
class VersusTierIcon;

namespace UI {
class ShineBorderImage;
}

namespace UI::Home {

// The card of a versus league. The card of the player's league shows the points, the best car and the race button. Cards of higher
// leagues show the points that are required, and the prize, except for the best league that the player has been in. Cards of lower
// leagues show the bonus.
// After a race, the card of the league that the player was in animates the change. "Respect" and "score" in names mean the player's
// points, "perks" the league's bonus: the cards that it adds to each case.
//   RaceListVersusLeagueItem.cpp        contents and buttons
//   RaceListVersusLeagueItemChange.cpp  animations of changed points, a change of league, and a claimed prize
class RaceListVersusLeagueItem : public BaseScrollerItem {
 public:
  // Completed  below the player's league
  // Current    the player's league
  // Locked     above the player's league
  // Reached    the best league that the player has been in, above the current one
  // Claim      its prize can be claimed
  // Claimed    its prize has just been claimed
  // Previous   the player's league before the last race, until its card has animated the change
  ENUM_IN_CLASS(State, Completed, Current, Locked, Reached, Claim, Claimed, Previous)
  static void PrepareCar();  // prepares the car's picture for the home screen
  engine::Ref<KovraButton> RaceButton() const { return raceButton; }
  engine::Ref<KovraButton> LeaderboardButton() const { return leaderboardButton; }

  void PlayChange();  // animates the result of the last race, once; no-op if another card has to do it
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
  Row<DCase> PrizeCase() const;                 // may be null
  std::optional<int> NextLeaguePoints() const;  // empty for the last league

  void CheckState();  // reads state and points from the profile
  State FindState(const LeagueChange& change) const;
  bool IsAbovePlayer() const { return state == State::Locked || state == State::Reached; }
  bool HasLockedLook() const { return IsAbovePlayer() || state == State::Claim; }
  bool AnimatesChange() const;  // true for the one card that animates the last race's result
  int PointsBeforeRace() const { return score - scoreChange; }
  int InitialPoints() const { return AnimatesChange() ? PointsBeforeRace() : score; }  // shown until the animation begins

  void ShowBackground();              // the game's own picture until that of the server has arrived
  void SetTier();                     // name and badge of the league
  void SetInfo();                     // points and buttons
  void SetProgress();                 // the bar, or the points that are required
  void UpdateTab();                   // colours the tab at the top of the card
  void SetPrizes();                   // shows the prize and the bonus of the league, or hides them
  void PlaceBonus(bool isOnlyBonus);  // the bonus stands beside the prize, or alone in the corner
  void ShowPrizeCase();
  void ShowCar();  // the player's best car
  void Track(const char* button) const;
  void OnPrizeClaimed(Row<DServerCall> item, int error);

  // ---- animation of the last race's result
  engine::Routine PlayChangeWhenVisible();  // waits until nothing covers the card
  void StopChange();                        // stops the animation and unlocks the input
  void OnOrientationChanged(bool);
  void OnPointsShown();
  void TransitionToNextLeague();
  void AnimateClaimed();  // flashes the card after its prize was claimed

  Row<DVersus> versus;
  engine::Shared<VersusInfo> info;  // null until the server has sent it
  int index = 0;                    // of the league
  int score = 0;                    // the player's points
  int scoreChange = 0;              // by the last race
  State state = State::Locked;
  LeagueProgress progress = LeagueProgress::None;  // change of league by the last race
  std::optional<UIInputLockScope> inputLock;       // during a change of league
  engine::Ref<engine::Tween> leagueTransition;
  engine::Ref<engine::RunningRoutine> changeRoutine;

  // ---- the league
  engine::Ref<engine::RawImage> background;
  engine::Ref<engine::Image> tab;
  engine::Ref<engine::TextLabel> leagueIndex;
  engine::Ref<engine::TextLabel> leagueNameLabel;
  engine::Ref<engine::TextLabel> versusTitle;  // not changed by code
  engine::Ref<engine::TextLabel> multiplayerTitle;
  engine::Ref<VersusTierIcon> tierIcon;
  engine::Ref<engine::Image> tierInfoIcon;
  engine::Ref<KovraButton> tierButton;
  engine::Ref<DynamicHeadline> leagueMastered;

  // ---- the player's points, car and buttons
  engine::Ref<engine::RectTransform> respectContainer;
  engine::Ref<VersusPoints> points;
  engine::Ref<ProgressBar> respectProgress;
  engine::Ref<engine::Image> respectStaticFill;  // background of the bar
  engine::Ref<engine::Image> respectFlash;
  engine::Ref<engine::TextLabel> respectMaxLabel;
  engine::Ref<engine::RawImage> carImage;
  engine::Ref<KovraButton> raceButton;
  engine::Ref<KovraButton> leaderboardButton;

  // ---- a league that hasn't been reached
  engine::Ref<engine::Image> lockedOverlay;
  engine::Ref<engine::RectTransform> unlockInfo;
  engine::Ref<engine::TextLabel> unlockLabel;

  // ---- prize and bonus
  engine::Ref<engine::RectTransform> prizesContainer;
  engine::Ref<engine::RectTransform> prizesInnerContainer;
  engine::Ref<engine::RectTransform> caseContainer;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::TextLabel> caseDescriptionLabel;
  engine::Ref<engine::RectTransform> plusContainer;
  engine::Ref<engine::RectTransform> perksContainer;
  engine::Ref<engine::RectTransform> perksCompletedContainer;
  engine::Ref<engine::TextLabel> perksPercentageLabel;
  engine::Ref<engine::TextLabel> perksDescriptionLabel;
  engine::Ref<KovraButton> perksButton;
  engine::Ref<KovraButton> claimButton;
  engine::Ref<engine::Image> claimHighlight;
  engine::Ref<ShineBorderImage> shineBorder;
};

}  // namespace UI::Home
