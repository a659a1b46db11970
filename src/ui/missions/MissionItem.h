#pragma once
#include "engine/core/Callback.h"
#include "engine/interface/Controls.h"
#include "game/meta/missions/MissionData.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIExtension.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/dialogue/StoryCharacterImage.h"

namespace UI::Popups {

// One of the player's missions on the board: the character who gives it, its objective, progress and rewards.
class MissionItem : public ComponentCachedRectTransform {
 public:
  using Handler = engine::Callback<engine::Ref<MissionItem>>;
  Handler onPressedCallback, onSkipCallback;

  void SetData(engine::Shared<MissionData> mission);  // shows the mission's current state
  const engine::Shared<MissionData>& Mission() const { return mission; }
  std::string MissionId() const { return mission ? mission->Mission()->id : ""; }
  engine::Ref<engine::RectTransform> Rewards() const { return &rewards->rect; }

  void AtEnable() override { ResponsiveOrientationTrigger::OnChanged.Add<&MissionItem::TriggerResponse>(this); }
  void AtDisable() override { ResponsiveOrientationTrigger::OnChanged.Remove<&MissionItem::TriggerResponse>(this); }
  void AtDestruction() override;
  void AnimateFadeIn();
  void AnimateDisappear(engine::Callback<> onComplete);
  void AnimateGoRight(engine::Callback<> onComplete);
  void AnimateComesFromLeft();
  void OnPressed();  // before the tutorial's first mission, asks whether notifications may be sent
  void OnSkipPressed() { onSkipCallback(this); }
  void Declare(engine::Declaration& d) override;

 private:
  void ShowMode();
  std::pair<std::string, std::string> Mode() const;  // its name and the sprite of its icon; "" for none
  void ShowRewards();
  void ShowProgress();
  void TriggerResponse(bool isPortrait);  // in landscape, a completed mission only shows its rewards
  engine::Ref<engine::CanvasGroup> Group() const { return rect.parts.group; }

  engine::Shared<MissionData> mission;
  engine::Ref<engine::Image> border, raceModeIcon, cardIcon;
  engine::Ref<engine::RawImage> background;
  engine::Ref<engine::TextLabel> title, objective, raceModeText, rewards, cardsAmount, skipLabel;
  engine::Ref<StoryCharacterImage> character;
  engine::Ref<ProgressBar> progressBar;
  engine::Ref<engine::SceneObject> fakeClaimButton, skipButton;  // fakeClaimButton: a picture, since the whole item is the button
  engine::Color inProgressColor = engine::Color::Hex(0x165580), completeColor = engine::Color::Hex(0xFBC800);
};

}  // namespace UI::Popups
