#pragma once
#include <deque>
#include <string>
#include <vector>
#include "engine/interface/Controls.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/missions/MissionGift.h"
#include "ui/missions/MissionItem.h"
#include "ui/results/CurrencyShowerController.h"
#include "ui/results/RewardCards.h"

namespace UI::Popups {

// The player's mission board: the missions, the case that stars earn, and the free gifts of the day. Missions are started, claimed
// and skipped here. If a mission belongs to another game mode, the board closes, and the caller opens that mode.
//   MissionPopup.cpp       the list: beginning, claiming and skipping
//   MissionPopupCase.cpp   the case for stars, gifts, and the card that shows what was won
class MissionPopup : public UIPopupBase {
 public:
  static engine::Ref<MissionPopup> ShowMissionsPopup(ClosedCallback closed);  // null if the board is open already

  void OnClaimMissionCasePressed();
  void ButtonClose();
  void OnPopupClosed() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  using Item = engine::Ref<MissionItem>;
  using Mission = engine::Shared<MissionData>;

  // ---- missions
  void RefreshAllMissionItems();
  void OnUpdateMissionsServerComplete(Row<DServerCall> item, int error);
  void ShowMissions();
  void ShowNextRefresh();  // shows when new missions will arrive
  Item AddItem();
  Item FindOrAddItem(const Mission& mission);  // null for a claimed mission without an item
  void OnMissionSelected(Item item);
  void SetupMissionStart(const Mission& mission);
  void StartRaceOf(const Mission& mission);
  void LeadToGameModeOf(const Mission& mission);  // closes the board; the caller then opens the mode
  void LeadToGoalOf(const DMission& row);         // closes the board, and opens the garage for missions about cars
  // What the player gets for a claimed mission. It is read before the server call, since the answer may replace the mission by the
  // next one.
  struct Claim {
    Item item;
    std::string missionId;
    int gold = 0;
    int stars = 0;
    int cards = 0;
    Row<DRewardable> card;
  };
  void ClaimMission(Item item);
  void OnMissionClaimed(const Claim& claim, Row<DServerCall> call, int error);
  void ShowWonStarsAndCard(const Claim& claim);
  void CloseGap(Item removedItem);  // moves the items below it up
  void FreezeList(bool freeze);     // disables layout and scrolling, so that items can be animated
  void SkipMission(Item item);
  static void Track(const std::string& action, const std::vector<std::string>& labels);
  static void TrackReward(int gold);

  // ---- the case for stars
  void SetupMissionCase();
  void OnStarCoinReachedStarBar(CurrencyShowerController::CoinData coin);
  void OnMissionCaseClaimed(Row<DServerCall> item, int error);

  // ---- gifts
  void RefreshDailyGifts();
  void OnFreeGiftPressed(int slot);
  void OnFreeGiftClaimed(DFreeGift& gift, int slot);
  void OnGiftsTimerExpired();

  // ---- cards that were won
  // Shows the card, after the player has seen all earlier cards. delay: in s; only applies if there are no earlier cards.
  void AnimateSingleCardClaim(Row<DRewardable> reward, int amount, float delay = 0);
  void ShowWonCard(float delay = 0);
  void OnWonCardSeen();

  std::vector<Item> items;  // created so far; those without a mission are inactive
  Item missionItem;         // template for the items
  Item skippedMissionItem;  // the item of a skipped mission, which will show the next one
  Mission pendingMission;   // the mission that is being claimed, until the server has answered
  int leavingCount = 0;     // number of claimed items that still fade out, or whose gap closes

  engine::Ref<engine::SceneObject> missionsTimerContainer;
  engine::Ref<engine::SceneObject> giftsTimerContainer;
  engine::Ref<engine::SceneObject> nextMissionItem;  // the last item, shown while there is room for another mission
  engine::Ref<engine::TextLabel> missionsTimerText;
  engine::Ref<engine::TextLabel> nextMissionText;
  engine::Ref<engine::TextLabel> giftsTimerText;
  engine::Ref<engine::TextLabel> objectiveText;
  engine::Ref<engine::RawImage> missionCaseImage;
  engine::Ref<engine::Image> missionCaseClaimGlow;
  engine::Ref<ProgressBar> missionCaseProgressBar;
  engine::Ref<KovraButton> missionCaseClaimButton;
  engine::Ref<engine::ScrollView> scroller;
  std::vector<engine::Ref<MissionGift>> giftItems;
  engine::Ref<engine::CanvasGroup> rewardCardContainer;
  engine::Ref<RewardCardView2D> rewardCard;
  std::deque<RewardItem> wonCards;  // the first one is being shown
  CountdownTimersManager::Timer missionsTimer;
  CountdownTimersManager::Timer nextMissionTimer;
  CountdownTimersManager::Timer giftsTimer;
};

}  // namespace UI::Popups
