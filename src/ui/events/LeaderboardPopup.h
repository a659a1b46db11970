#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/interface/Controls.h"
#include "game/meta/events/ChallengeInfo.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "ui/events/LeaderboardRows.h"
#include "ui/events/LeaderboardTab.h"

class KovraButton;
class VersusTierIcon;

namespace UI::Popups {

// The leaderboard of a challenge or a versus league. Two tabs switch between the current and the previous round, or between the
// player's league and the global board. Rows are reused while scrolling; the player's own row always stays visible.
class LeaderboardPopup : public UIPopupBase {
 public:
  // event: the player's data for the challenge or the versus mode; null if the server hasn't sent it yet. round: the current one by
  // default. Returns null if a leaderboard is open already.
  static engine::Ref<LeaderboardPopup> ShowLeaderboardPopup(
      ClosedCallback closed, Row<DGameMode> mode, engine::Shared<EventInfo> event, std::optional<int> round = {});

  void OnPrizesClick();
  void OnTierClick();  // shows all leagues
  void EachFrame() override;
  void AtCreation() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  using Driver = engine::Shared<OpponentLeaderboardData>;
  struct Board {
    std::vector<Driver> drivers;  // null where the server's data is invalid
    Driver player;                // null if the player isn't on the board
    bool isLoaded = false;
  };

  void Initialise(ClosedCallback closed);

  // ---- the header
  void SetInfo();  // calls one of the next two
  void SetVersusInfo();
  void SetChallengeInfo();
  void SetTabs(const std::string& left, const std::string& right);

  // ---- loading
  enum class Side { Left, Right };
  void Show(Side side);
  void LoadLeaderboard(Side side);
  // group: the league or tier whose players are listed
  void RequestLeaderboard(Side side, Row<DServerCall> call, const engine::Value& group, int round);
  void LoadLater(Side side);  // tries again after a moment, since only one request can run at a time
  void OnLeaderboardLoaded(Side side, Row<DServerCall> item, int error);
  Board& BoardOf(Side side) { return side == Side::Left ? leftBoard : rightBoard; }
  Board& SelectedBoard() { return BoardOf(selectedSide); }

  // ---- the list. Each visible row has a card, which is reused while scrolling.
  void ShowEmptyLabel(const std::string& text);  // "": hides it
  void ShowBoard();
  void ClearBoard();
  void UpdateCards();
  void CreateCards();
  void RearrangeCards();
  void PlacePlayerCard();
  void OnOrientationChanged(bool) { firstRow.reset(); }

  engine::Ref<engine::Tween> delayedClear;  // removes the old board if the new one takes long
  Row<DGameMode> gameMode;
  engine::Shared<EventInfo> eventInfo;
  std::optional<int> roundNumberOverride;  // the round that the left tab shows; empty: the current one
  Board leftBoard;
  Board rightBoard;
  Side selectedSide = Side::Left;
  std::optional<int> firstRow;  // index of the first visible driver; empty if the layout has to be updated
  float cardHeight = 0;         // units
  std::vector<engine::Ref<LeaderboardPopupEntry>> cards;
  CountdownTimersManager::Timer timer;

  engine::Ref<engine::TextLabel> leaderboardEmptyLabel;
  engine::Ref<engine::TextLabel> scoreLabel;
  engine::Ref<engine::TextLabel> gameModeInfoText;
  engine::Ref<engine::TextLabel> gameModeTierText;
  engine::Ref<engine::TextLabel> timerText;
  engine::Ref<LeaderboardPopupEntry> leaderboardEntryToClone;
  engine::Ref<LeaderboardPopupEntry> yourLeaderboardEntry;
  engine::Ref<engine::ScrollView> scrollPanel;
  engine::Ref<engine::RectTransform> cardContainer;
  engine::Ref<LeaderboardTab> leftTab;
  engine::Ref<LeaderboardTab> rightTab;
  engine::Ref<engine::Image> metaScoreIcon;
  engine::Ref<engine::SceneObject> timerContainer;
  engine::Ref<VersusTierIcon> tierIcon;
  engine::Ref<KovraButton> prizesButton;
  engine::Ref<KovraButton> closeButton;
};

}  // namespace UI::Popups
