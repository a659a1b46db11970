#pragma once
#include <string>
#include "engine/core/Callback.h"
#include "engine/interface/Controls.h"
#include "game/meta/missions/MissionData.h"
#include "toolkit/framework/ComponentCachedRectTransform.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/dialogue/StoryCharacterImage.h"

namespace UI::Popups {

std::string RaceIcon(const DRace& race);  // sprite for the race's mode

// One of the player's missions on the board: the character who gives it, its objective, progress and rewards.
class MissionItem : public ComponentCachedRectTransform {
 public:
  using Handler = engine::Callback<engine::Ref<MissionItem>>;  // called with this item
  Handler onPressedCallback;
  Handler onSkipCallback;

  void SetData(engine::Shared<MissionData> mission);  // shows the mission's state; hides the item if there is nothing to show
  const engine::Shared<MissionData>& Mission() const { return mission; }
  std::string MissionId() const { return mission ? mission->Mission()->id : ""; }
  engine::Ref<engine::RectTransform> Rewards() const { return &rewards->rect; }  // start of the coins that fly to the currency bars

  // ---- animations; onComplete is called at their end
  void AnimateFadeIn();
  void AnimateDisappear(engine::Callback<> onComplete);
  void AnimateGoRight(engine::Callback<> onComplete);
  void AnimateComesFromLeft();

  void OnPressed();  // before the tutorial's first mission, first asks whether the game may send notifications
  void OnSkipPressed() { onSkipCallback(this); }

  void AtEnable() override { ResponsiveOrientationTrigger::OnChanged.Add<&MissionItem::TriggerResponse>(this); }
  void AtDisable() override { ResponsiveOrientationTrigger::OnChanged.Remove<&MissionItem::TriggerResponse>(this); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowMode();
  struct ModeLabel {
    std::string name;
    std::string icon;  // sprite; "" for none
  };
  ModeLabel Mode() const;
  void ShowRewards();
  void ShowCards();
  void ShowProgress();
  void TriggerResponse(bool isPortrait);  // hides the objective of a completed mission while the screen is in landscape
  engine::Ref<engine::CanvasGroup> Group() const { return rect.parts.group; }  // set by the template

  engine::Shared<MissionData> mission;
  engine::Ref<engine::Image> border;
  engine::Ref<engine::Image> raceModeIcon;
  engine::Ref<engine::Image> cardIcon;
  engine::Ref<engine::RawImage> background;
  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> objective;
  engine::Ref<engine::TextLabel> raceModeText;
  engine::Ref<engine::TextLabel> rewards;
  engine::Ref<engine::TextLabel> cardsAmount;
  engine::Ref<engine::TextLabel> skipLabel;
  engine::Ref<StoryCharacterImage> character;
  engine::Ref<ProgressBar> progressBar;
  engine::Ref<engine::SceneObject> fakeClaimButton;  // a picture, since the whole item is the button
  engine::Ref<engine::SceneObject> skipButton;
};

}  // namespace UI::Popups
