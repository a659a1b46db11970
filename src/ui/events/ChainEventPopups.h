#pragma once
#include <string>
#include "game/meta/events/ChainEventInfo.h"
#include "toolkit/framework/UIPopupBase.h"

class DynamicHeadlineGroup;
class HelpShiftInfoButton;
class KovraButton;
class LiveEventProgressBar;
namespace engine {
class RawImage;
class TextLabel;
}  // namespace engine

namespace UI::Popups {

// A character invites the player to a chain event, and says what it is about. The button shows what it costs to join.
class ChainEventEntryPopup : public UIPopupBase {
 public:
  static engine::Ref<ChainEventEntryPopup> ShowChainEventEntryPopup(engine::Shared<ChainEventInfo> chain, ClosedCallback closed);
  bool HasJoined() const { return hasJoined; }
  void OnJoinButtonPressed();
  void OnSocialMediaButtonPressed();
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(ClosedCallback closed);
  void ShowEntryCost();
  void OnJoined(Row<DServerCall> item, int error);

  engine::Shared<ChainEventInfo> chain;
  bool hasJoined = false;
  engine::Ref<engine::RawImage> characterImage;
  engine::Ref<engine::SceneObject> sponsor;  // frame of the logo
  engine::Ref<engine::RawImage> sponsorLogo;
  engine::Ref<engine::TextLabel> titleLabel;
  engine::Ref<engine::TextLabel> textLabel;
  engine::Ref<engine::TextLabel> joinCostLabel;
  engine::Ref<engine::TextLabel> socialMediaLabel;
  engine::Ref<KovraButton> joinButton;
  engine::Ref<KovraButton> closeButton;
  engine::Ref<KovraButton> socialMediaButton;
  engine::Ref<HelpShiftInfoButton> infoButton;
};

// Shown at the end of a chain event: the player's total score, and the case that it has won.
class ChainEventCompletePopup : public UIPopupBase {
 public:
  static engine::Ref<ChainEventCompletePopup> ShowChainEventCompletePopup(
      engine::Shared<ChainEventInfo> chain, ClosedCallback closed);
  void OnClaimClicked();
  void OnSocialMediaButtonPressed();
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(ClosedCallback closed);
  void SetHeadline(bool isPortrait);
  void OnOrientationChanged(bool isPortrait);
  std::string IncompleteText() const;

  engine::Shared<ChainEventInfo> chain;
  engine::Ref<engine::RawImage> background;
  engine::Ref<engine::RawImage> character;
  engine::Ref<engine::RawImage> car;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::RawImage> sponsorLogo;
  engine::Ref<DynamicHeadlineGroup> headline;
  engine::Ref<engine::TextLabel> headlineLabelTop;
  engine::Ref<engine::TextLabel> headlineLabelBot;
  engine::Ref<engine::TextLabel> messageLabel;
  engine::Ref<engine::TextLabel> socialMediaLabel;
  engine::Ref<LiveEventProgressBar> liveEventProgressBar;
  engine::Ref<KovraButton> claimButton;
  engine::Ref<KovraButton> continueButton;  // closes the popup; not shown by the game yet
  engine::Ref<KovraButton> socialMediaButton;
};

}  // namespace UI::Popups
