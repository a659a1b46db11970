#pragma once
#include <vector>
#include "engine/interface/Controls.h"
#include "game/race/modes/DVersus.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/versus/LeagueChange.h"

namespace engine {
class ParticleSystem;
}
class KovraButton;
class ProgressBar;
class VersusInfo;
class VersusPoints;
class VersusTierIcon;

namespace UI::Popups {

// Not used by the game yet.
// The player's league, with an animation of the last race's result, including a change of league. "Respect" in names means the
// player's versus points.
class VersusPopup : public UIPopupBase {
 public:
  static engine::Ref<VersusPopup> ShowVersusPopup(
      Row<DVersus> versus, const engine::Shared<VersusInfo>& info, ClosedCallback closed);
  void OnRaceClick();
  void OnLeaderboardClick();
  void OnLeaguesClick();
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetUp();
  void SetLeague(Row<DVersusLeague> league);  // shows the league's badge, number and name
  void SetProgress(Row<DVersusLeague> league, int currentPoints);

  // ---- animation of a change of league
  void OnPointsShown();  // begins the change of league, if there is one, once the points have been counted
  void TransitionToNextLeague();
  void FlipIcon();            // promotion: flips the badge over to that of the new league
  void FadeIcon();            // relegation: replaces the badge
  void AnimateNewProgress();  // fills the progress bar of the new league

  // ---- buttons
  void OnCloseClick();
  void Track(const char* button) const;

  Row<DVersus> versus;
  engine::Shared<VersusInfo> info;
  int score = 0;                                   // the player's points after the last race
  int scoreChange = 0;                             // points won or lost in the last race
  LeagueProgress progress = LeagueProgress::None;  // whether the last race has changed the league
  Row<DVersusLeague> previousLeague;
  Row<DVersusLeague> currentLeague;
  engine::Ref<engine::CanvasGroup> headerHeadline;      // contains the following two labels
  engine::Ref<engine::TextLabel> headerTagElement;      // "League 01"
  engine::Ref<engine::TextLabel> headerTitle;           // name of the league
  engine::Ref<engine::TextLabel> respectMaxLabel;       // points that the next league requires
  engine::Ref<engine::TextLabel> perksPercentageLabel;  // the league's bonus, such as "+10%"
  engine::Ref<VersusTierIcon> tierIcon;
  engine::Ref<engine::Image> flare;
  engine::Ref<engine::Image> flareTop;
  engine::Ref<engine::Image> respectFlash;
  engine::Ref<engine::RawImage> playerAvatar;
  engine::Ref<engine::RawImage> iconGlow;
  engine::Ref<engine::ParticleSystem> embers;
  engine::Ref<VersusPoints> points;
  engine::Ref<ProgressBar> respectProgress;
  engine::Ref<KovraButton> raceButton;
  engine::Ref<KovraButton> leaderboardButton;
  engine::Ref<KovraButton> leaguesButton;
  engine::Ref<KovraButton> closeButton;
  std::vector<engine::Ref<engine::Tween>> transitionTweens;
};

}  // namespace UI::Popups
