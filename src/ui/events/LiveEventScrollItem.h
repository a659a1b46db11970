#pragma once
#include <array>
#include <string>
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "game/meta/events/LiveEventInfo.h"

class CarRestrictionInfoPanel;
class EventItemTimer;
class KovraButton;
class LiveEventProgressBar;

// The card of an event in the carousel. When selected, it rises and shows the button that enters the event.
class LiveEventScrollItem : public engine::RectPart {
 public:
  void Init(const engine::Shared<LiveEventInfo>& event);  // has to be called first
  const engine::Shared<LiveEventInfo>& LiveEventData() const { return event; }

  bool CanGoToRace() const;  // true if the selected card has a button that enters the event
  bool IsSelected() const { return isSelected; }
  void OnSelected(bool selected);                   // false: another card was selected
  void FitToOrientation(bool isPortrait);           // adapts the size
  void SetPressable(bool to) { isPressable = to; }  // without a change of look, since it is only for a moment
  void SetupProgressBar();                          // shows the current progress
  void PlayRevealAnimation();
  void OnModuleClose();  // stops its countdown

  using ItemCallback = engine::Callback<engine::Ref<LiveEventScrollItem>>;
  ItemCallback OnItemClicked;
  ItemCallback OnTimerExpired;  // the event has begun or ended

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnButtonPressed();
  bool CanBeEntered() const;  // true if the event is running, and the player's garage power is sufficient

  engine::Shared<LiveEventInfo> event;
  bool isFTUE = false;  // locked for a new player
  bool isSelected = false;
  bool isPressable = true;
  engine::Ref<KovraButton> button;  // the whole card

  // ---- contents
  void SetItemUI();         // fills the whole card
  void SetLockedForFTUE();  // shows a lock instead of the countdown, which goes on
  void SetLabels();
  void SetCarRestrictions();
  int RequiredGaragePower() const;

  engine::Ref<engine::RectTransform> dataContainer;  // contains the texts
  engine::Ref<engine::TextLabel> eventNameLabel;
  engine::Ref<engine::TextLabel> taglineLabel;
  engine::Ref<engine::TextLabel> carRankLabel;
  engine::Ref<CarRestrictionInfoPanel> carRestrictionInfoPanel;
  engine::Ref<EventItemTimer> eventTimer;
  engine::Ref<engine::SceneObject> garageLockElement;  // the lock for players with too little garage power

  // ---- pictures
  void InitBackgrounds();  // loads them
  void ReleasePictures();
  void ShowBanner();
  const char* BorderName() const;

  engine::Ref<engine::RawImage> thumbBackground;
  engine::Ref<engine::RawImage> thumbForeground;
  engine::Ref<engine::RawImage> gradientBackground;  // the border of the selected card, with a rotating sheen
  engine::Ref<engine::RectTransform> gradientBackgroundMask;

  // ---- the raised card
  // How far parts of the card have moved from their usual places, in units; y points up.
  struct Offsets {
    float cardY = 0;
    float foregroundY = 0;  // in addition to cardY
    float restrictionsY = 0;
    float signsX = 0;
  };
  Offsets RaisedOffsets() const;
  void SetRaised(bool isRaised);
  void Animate(bool selected);

  engine::Ref<engine::RectTransform> before;  // contains thumbForeground: a car, for example
  engine::Ref<engine::RectTransform> signs;   // timer and lock, in front of everything else
  float restrictionsBaseY = 0;                // y of carRestrictionInfoPanel in units, while the card isn't raised
  std::array<engine::Ref<engine::Tween>, 4> riseTweens;

  // ---- the button that enters the event, or the progress bar in its place
  void SetInternalButton(bool visible);
  std::string ButtonLabel() const;
  void UpdateProgressBar();  // shows the bar where there is room for it

  engine::Ref<KovraButton> raceButton;
  engine::Ref<engine::TextLabel> labelButton;      // text of raceButton
  engine::Ref<engine::SceneObject> openBGButton;   // background of raceButton
  engine::Ref<engine::SceneObject> claimBGButton;  // background of raceButton if a prize can be claimed
  engine::Ref<engine::SceneObject> claimGlow;
  engine::Ref<LiveEventProgressBar> eventProgressBar;
};
