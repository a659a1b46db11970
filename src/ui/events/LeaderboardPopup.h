#pragma once
#include "engine/interface/Controls.h"
#include "game/meta/events/ChallengeInfo.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "ui/events/LeaderboardRows.h"

class KovraButton;
class VersusTierIcon;

// One of two tabs that exclude each other.
class LeaderboardTab : public engine::RectPart {
 public:
  void Setup(const std::string& label, bool selected, engine::Callback<> onPressed);
  void Select(bool selected);
  bool IsSelected() const { return selected; }
  void ShowButtonImage(bool show, const std::string& sprite = "");  // "": the one it has
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnPressed();
  engine::Ref<engine::TextLabel> buttonLabel;
  engine::Ref<engine::Image> buttonImage;
  engine::Ref<KovraButton> button;
  engine::Callback<> onPressed;
  bool selected = false, ImageAlwaysActive = false;  // also while another one is selected
};

namespace UI::Popups {

// Everybody who takes part in a challenge or a league: this round and the last one, or the player's league and all of them. A few
// rows are used again and again while the list scrolls; the player's own one always stays in view.
class LeaderboardPopup : public UIPopupBase {
 public:
  // Without a round it is the one that runs. None when a board is open already.
  static engine::Ref<LeaderboardPopup> ShowLeaderboardPopup(
      ClosedCallback closed, Row<DGameMode> mode, engine::Shared<EventInfo> event, int round = -1);

  void OnPrizesClick();
  void OnTierClick();  // all leagues
  void EachFrame() override;
  void AtCreation() override;
  void AtDestruction() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  using Driver = engine::Shared<OpponentLeaderboardData>;
  struct Board {
    std::vector<Driver> drivers;  // some may be none
    Driver player;                // none: not on it
    bool isLoaded = false;
  };

  void Initialise(ClosedCallback closed);
  void SetInfo();
  void SetTabs(const std::string& left, const std::string& right);
  void SetVersusInfo();
  void SetChallengeInfo();
  void Show(bool left);
  void LoadLeaderboard(bool left);
  void LoadLater(bool left);
  void OnLeaderboardLoaded(bool left, Row<DServerCall> item, int error);
  void ShowEmptyLabel(const std::string& text);  // "": hides it
  void ShowBoard();
  void ClearBoard();
  void PlaceCards();
  bool MakeCards();  // true: there are more
  void RearrangeCards();
  void PlacePlayerCard();
  void OnShapeChanged(bool) { firstRow = -1; }
  Board& Current() { return isLeft ? leftBoard : rightBoard; }

  engine::Ref<engine::Tween> clearing;
  Row<DGameMode> gameMode;
  engine::Shared<EventInfo> eventInfo;
  int roundNumberOverride = -1;
  Board leftBoard, rightBoard;
  bool isLeft = true;
  int firstRow = -1;     // of those that are shown now
  float cardHeight = 0;  // units
  std::vector<engine::Ref<LeaderboardPopupEntry>> cards;
  CountdownTimersManager::Timer timer;

  engine::Ref<engine::TextLabel> leaderboardEmptyLabel, scoreLabel, gameModeInfoText, gameModeTierText, timerText;
  engine::Ref<LeaderboardPopupEntry> leaderboardEntryToClone, yourLeaderboardEntry;
  engine::Ref<engine::ScrollView> scrollPanel;
  engine::Ref<engine::RectTransform> cardContainer;
  engine::Ref<LeaderboardTab> leftTab, rightTab;
  engine::Ref<engine::Image> metaScoreIcon;
  engine::Ref<engine::SceneObject> timerContainer;
  engine::Ref<VersusTierIcon> tierIcon;
  engine::Ref<KovraButton> prizesButton, closeButton;
};

}  // namespace UI::Popups
