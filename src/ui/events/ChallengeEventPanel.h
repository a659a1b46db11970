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
  void ShowPictures(const ChallengeInfo& challenge);

  engine::Ref<engine::TextLabel> tierLabel;
  engine::Ref<engine::SceneObject> progressBarContainer;
  engine::Ref<LiveEventLeaderboard> leaderboard;
  engine::Ref<KovraButton> leaderboardButton;
  engine::Ref<KovraButton> carRestrictionsCalendarButton;

  // ---- while the player can't enter
  void InitForFTUE();  // for new players
  void ShowRequiredGaragePower(int garagePower);

  engine::Ref<engine::SceneObject> upgradeContainer;  // contains upgradeButton
  engine::Ref<KovraButton> upgradeButton;             // leads to the garage
  engine::Ref<engine::TextLabel> descriptionLabel;    // for new players; has no text yet

  // ---- the prize, once the round is over
  void SetupClaimUI(const engine::Shared<ChallengeInfo>& challenge);

  engine::Ref<engine::SceneObject> claimRewardContainer;
  engine::Ref<engine::SceneObject> claimFilter;            // dims the panel behind the prize
  engine::Ref<engine::SceneObject> phoneNotchClaimFilter;  // dims the strip beside the phone's notch
  engine::Ref<engine::RawImage> claimCharacterOverlayImage;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::TextLabel> youPlacedOnTheLeaderboardLabel;
  engine::Ref<KovraButton> claimButton;

  // ---- the challenge's offer: opens once by itself after a race, and is a button from then on
  void ShowChallengeOfferIfAvailable();
  engine::Routine ShowOfferOnChallengePanel();  // as a button
  engine::Routine OpenOffer();                  // as a popup
  void OnChallengeOfferPopupClosed(engine::Ref<UIPopupBase> popup);

  engine::Ref<ChallengeOfferButton> challengeOfferButton;
  engine::Ref<engine::RunningRoutine> offerRoutine;  // runs ShowOfferOnChallengePanel or OpenOffer
};
