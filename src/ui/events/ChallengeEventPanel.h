#pragma once
#include "game/meta/events/ChallengeInfo.h"
#include "ui/events/EventPanel.h"

class ChallengeOfferButton;
class LiveEventLeaderboard;
class UIPopupBase;

// A daily challenge: who leads, what there is still to earn today, and the prize once its round is over.
class ChallengeEventPanel : public EventPanel {
 public:
  void InitForFTUE(const engine::Shared<LiveEventInfo>& event);  // the player can't enter it yet: says what it takes
  void OnLeaderboardButtonPressed();
  void OnCalendarButtonPressed();
  void OnUpgradeButtonClicked();
  void OnClaimButtonClicked();
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void Fill() override;
  void ResetUI() override;

 private:
  engine::Shared<ChallengeInfo> Challenge() const { return std::dynamic_pointer_cast<ChallengeInfo>(LiveEventData()); }
  void SetupClaimUI(const engine::Shared<ChallengeInfo>& challenge);

  // ---- an offer: after a race it opens by itself once, later it is a button
  void ShowChallengeOfferIfAvailable();
  engine::Routine ShowOfferOnChallengePanel();
  engine::Routine OpenOffer();
  void OnChallengeOfferPopupClosed(engine::Ref<UIPopupBase> popup);

  engine::Ref<LiveEventLeaderboard> leaderboard;
  engine::Ref<engine::RawImage> caseImage, claimCharacterOverlayImage;
  engine::Ref<KovraButton> claimButton, upgradeButton, leaderboardButton, carRestrictionsCalendarButton;
  engine::Ref<engine::SceneObject> claimRewardContainer, progressBarContainer, upgradeContainer, claimFilter, phoneNotchClaimFilter;
  engine::Ref<engine::TextLabel> tierLabel, youPlacedOnTheLeaderboardLabel, descriptionLabel;
  engine::Ref<ChallengeOfferButton> challengeOfferButton;
  engine::Ref<engine::RunningRoutine> showingOffer;
};
