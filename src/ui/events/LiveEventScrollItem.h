#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "game/meta/events/LiveEventInfo.h"

class CarRestrictionInfoPanel;
class EventItemTimer;
class KovraButton;
class LiveEventProgressBar;

// A card for one event in the carousel. Chosen, it rises and shows the button that leads there.
class LiveEventScrollItem : public engine::RectPart {
 public:
  void Init(const engine::Shared<LiveEventInfo>& event);
  void SetLockedForFTUE();  // shown, but not to be entered yet
  const engine::Shared<LiveEventInfo>& LiveEventData() const { return event; }

  bool CanGoToRace() const;
  bool IsSelected() const { return isSelected; }
  void OnSelected(bool selected);
  void FitShape(bool isPortrait);                   // of the screen
  void SetPressable(bool to) { isPressable = to; }  // it looks the same: it is only for a moment
  void SetupProgressBar();
  void PlayRevealAnimation();
  void OnModuleClose();  // stops its countdown

  using ItemCallback = engine::Callback<engine::Ref<LiveEventScrollItem>>;
  ItemCallback OnItemClicked, OnTimerExpired;

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetItemUI();
  void InitBackgrounds();
  void ShowBanner();
  void SetLabels();
  void SetCarRestrictions();
  void SetInternalButton(bool visible);
  void ShowButton(const std::string& label, bool isClaim);
  void Animate(bool up);
  void Rise(bool up);
  void OnButtonPressed() {
    if (isPressable) OnItemClicked(this);
  }
  bool IsOpen() const { return event->IsInProgress() && !event->IsRestrictedByGaragePower(); }
  bool HasPrize() const;
  void ReleasePictures();

  engine::Shared<LiveEventInfo> event;
  engine::Ref<engine::Texture> banner;  // the server's picture; none: the game's own shows
  bool isFTUE = false, isSelected = false, isPressable = true;
  engine::Ref<CarRestrictionInfoPanel> carRestrictionInfoPanel;
  engine::Ref<engine::TextLabel> eventNameLabel, taglineLabel, carRankLabel, labelButton;
  engine::Ref<KovraButton> button, raceButton;
  engine::Ref<engine::RectTransform> dataContainer, gradientBackgroundMask, before, signs;
  engine::Ref<engine::RawImage> gradientBackground, thumbBackground, thumbForeground;
  engine::Ref<engine::SceneObject> claimGlow, claimBGButton, openBGButton, garageLockElement;
  engine::Ref<EventItemTimer> eventTimer;
  engine::Ref<LiveEventProgressBar> eventProgressBar;
  std::array<engine::Ref<engine::Tween>, 4> rising;
  float restrictionsAtRest = 0;  // units
};
