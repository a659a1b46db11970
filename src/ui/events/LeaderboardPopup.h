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
class VersusInfo;
class VersusTierIcon;

namespace UI::Popups {

// The leaderboard of a challenge or a versus league. Two tabs switch between the current and the previous round, or between the
// player's league and all leagues.
//   LeaderboardPopup.cpp         header, tabs and buttons
//   LeaderboardPopupLoading.cpp  the requests to the server
//   LeaderboardPopupList.cpp     the scrolling list of drivers
class LeaderboardPopup : public UIPopupBase {
 public:
  // event: the player's data for the challenge or the versus mode; null if the server hasn't sent it yet. round: the current one by
  // default. Returns null if a leaderboard is open already.
  static engine::Ref<LeaderboardPopup> ShowLeaderboardPopup(
      ClosedCallback closed, Row<DGameMode> mode, engine::Shared<EventInfo> event, std::optional<int> round = {});

  void AtCreation() override;
  void EachFrame() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  using Driver = engine::Shared<OpponentLeaderboardData>;
  enum class Side { Left, Right };
  // The contents of a tab.
  struct Board {
    std::vector<Driver> drivers;  // null where the server's data is invalid
    Driver player;                // null if the player isn't on the board
    bool isLoaded = false;
  };

  void Initialise(ClosedCallback closed);
  void Show(Side side);  // selects the tab, and loads its board if necessary
  Board& BoardOf(Side side) { return side == Side::Left ? leftBoard : rightBoard; }
  Board& SelectedBoard() { return BoardOf(selectedSide); }

  Row<DGameMode> gameMode;
  engine::Shared<EventInfo> eventInfo;
  std::optional<int> roundNumberOverride;  // the round that the left tab shows; empty: the current one
  Side selectedSide = Side::Left;
  Board leftBoard;
  Board rightBoard;

  // ---- the header
  void SetInfo();  // calls one of the next two
  void SetVersusInfo();
  void SetChallengeInfo();
  void SetTabs(const std::string& left, const std::string& right);
  void OnPrizesClick();
  void OnTierClick();

  CountdownTimersManager::Timer timer;
  engine::Ref<engine::TextLabel> gameModeInfoText;
  engine::Ref<engine::TextLabel> gameModeTierText;
  engine::Ref<VersusTierIcon> tierIcon;
  engine::Ref<engine::SceneObject> timerContainer;
  engine::Ref<engine::TextLabel> timerText;
  engine::Ref<LeaderboardTab> leftTab;
  engine::Ref<LeaderboardTab> rightTab;
  engine::Ref<engine::Image> metaScoreIcon;
  engine::Ref<engine::TextLabel> scoreLabel;  // heading of the column with the scores
  engine::Ref<KovraButton> prizesButton;
  engine::Ref<KovraButton> closeButton;

  // ---- loading
  void LoadLeaderboard(Side side);  // calls one of the next two, unless there is no event
  void LoadLeague(Side side, const VersusInfo& versus);
  void LoadRound(Side side);
  // group: the league or tier whose players are listed
  void RequestLeaderboard(Side side, Row<DServerCall> call, const std::string& group, int round);
  void LoadLater(Side side);
  void OnLeaderboardLoaded(Side side, Row<DServerCall> item, int error);
  void FinishLoading(Side side);

  void ShowLoadingText();
  void ShowMessage(const std::string& text);  // in place of the list
  void HideMessage();
  engine::Ref<engine::TextLabel> leaderboardEmptyLabel;  // the message
  engine::Ref<engine::Tween> delayedClear;               // removes the previous board if the new one takes long

  // ---- the list
  void ShowBoard();
  void ClearBoard();
  void UpdateCards();
  void CreateCards();
  void RearrangeCards(int newFirstRow);
  void PlacePlayerCard();
  int RowOf(const OpponentLeaderboardData& player);  // from 0

  std::vector<engine::Ref<LeaderboardPopupEntry>> cards;
  std::optional<int> firstRow;  // the first row that has a card; empty: the cards have to be arranged again
  float cardHeight = 0;         // units
  engine::Ref<LeaderboardPopupEntry> leaderboardEntryToClone;
  engine::Ref<LeaderboardPopupEntry> yourLeaderboardEntry;  // the player's own card, which always stays visible
  engine::Ref<engine::ScrollView> scrollPanel;
  engine::Ref<engine::RectTransform> cardContainer;
};

}  // namespace UI::Popups
