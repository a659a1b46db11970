#pragma once
#include "game/meta/events/ChallengeInfo.h"
#include "ui/events/EventPanel.h"

class ChallengeOfferButton;
class LiveEventLeaderboard;
class UIPopupBase;

// The panel of a daily challenge: the leaderboard, the cash that can still be earned today, and the prize once the round is over.
class ChallengeEventPanel : public EventPanel {
 public:
  void OnLeaderboardButtonPressed();
  void OnCalendarButtonPressed();
  void OnUpgradeButtonClicked();
  void OnClaimButtonClicked();
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void ShowEvent() override;
  void ResetUI() override;

 private:
  engine::Shared<ChallengeInfo> Challenge() const { return std::dynamic_pointer_cast<ChallengeInfo>(LiveEventData()); }
  void InitForFTUE();  // for new players, who can't enter yet: shows the garage power that they need
  void SetupClaimUI(const engine::Shared<ChallengeInfo>& challenge);  // shows the prize that the player can claim

  // ---- the challenge's offer: opens once by itself after a race, and is a button from then on
  void ShowChallengeOfferIfAvailable();
  engine::Routine ShowOfferOnChallengePanel();
  engine::Routine OpenOffer();
  void OnChallengeOfferPopupClosed(engine::Ref<UIPopupBase> popup);

  engine::Ref<LiveEventLeaderboard> leaderboard;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::RawImage> claimCharacterOverlayImage;
  engine::Ref<KovraButton> claimButton;
  engine::Ref<KovraButton> upgradeButton;
  engine::Ref<KovraButton> leaderboardButton;
  engine::Ref<KovraButton> carRestrictionsCalendarButton;
  engine::Ref<engine::SceneObject> claimRewardContainer;
  engine::Ref<engine::SceneObject> progressBarContainer;
  engine::Ref<engine::SceneObject> upgradeContainer;
  engine::Ref<engine::SceneObject> claimFilter;            // dims the panel behind the prize
  engine::Ref<engine::SceneObject> phoneNotchClaimFilter;  // dims the strip beside the phone's notch
  engine::Ref<engine::TextLabel> tierLabel;
  engine::Ref<engine::TextLabel> youPlacedOnTheLeaderboardLabel;
  engine::Ref<engine::TextLabel> descriptionLabel;
  engine::Ref<ChallengeOfferButton> challengeOfferButton;
  engine::Ref<engine::RunningRoutine> offerRoutine;
};
