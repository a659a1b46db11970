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
  void Init(const engine::Shared<LiveEventInfo>& event);
  const engine::Shared<LiveEventInfo>& LiveEventData() const { return event; }

  bool CanGoToRace() const;  // true if the selected card has a button that enters the event
  bool IsSelected() const { return isSelected; }
  void OnSelected(bool selected);                   // false: another card was selected
  void FitToOrientation(bool isPortrait);           // adapts the size
  void SetPressable(bool to) { isPressable = to; }  // without a change of look, since it is only for a moment
  void SetupProgressBar();
  void PlayRevealAnimation();
  void OnModuleClose();  // stops its countdown

  using ItemCallback = engine::Callback<engine::Ref<LiveEventScrollItem>>;
  ItemCallback OnItemClicked;
  ItemCallback OnTimerExpired;  // the event has begun or ended

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetItemUI();         // fills the whole card
  void SetLockedForFTUE();  // for new players: shows a lock instead of the countdown
  void InitBackgrounds();
  const char* BorderName() const;
  void ShowBanner();
  void SetLabels();
  void SetCarRestrictions();
  void SetInternalButton(bool visible);  // shows the button that enters the event, or the progress bar in its place
  std::string ButtonLabel() const;
  void Animate(bool selected);
  void SetRaised(bool isRaised);
  void OnButtonPressed();
  // Returns true if the event is running, and the player's garage power is sufficient.
  bool CanBeEntered() const { return event->IsInProgress() && !event->IsRestrictedByGaragePower(); }
  void ReleasePictures();

  engine::Shared<LiveEventInfo> event;
  engine::Ref<engine::Texture> banner;  // the last picture from the server; EventImages owns it, so the card mustn't unload it
  bool isFTUE = false;                  // locked for a new player
  bool isSelected = false;
  bool isPressable = true;
  engine::Ref<CarRestrictionInfoPanel> carRestrictionInfoPanel;
  engine::Ref<engine::TextLabel> eventNameLabel;
  engine::Ref<engine::TextLabel> taglineLabel;
  engine::Ref<engine::TextLabel> carRankLabel;
  engine::Ref<engine::RectTransform> dataContainer;    // the texts and the progress bar
  engine::Ref<engine::SceneObject> garageLockElement;  // the lock for players with too little garage power

  // ---- the picture
  engine::Ref<engine::RawImage> thumbBackground;
  engine::Ref<engine::RawImage> thumbForeground;
  engine::Ref<engine::RectTransform> before;  // in front of the background: a car, for example, which rises with the card
  engine::Ref<engine::RectTransform> signs;   // timer and lock, in front of everything else
  engine::Ref<engine::RectTransform> gradientBackgroundMask;
  engine::Ref<engine::RawImage> gradientBackground;  // the border of the selected card, with a rotating sheen

  // ---- buttons
  engine::Ref<KovraButton> button;                 // the whole card
  engine::Ref<KovraButton> raceButton;             // enters the event
  engine::Ref<engine::TextLabel> labelButton;      // the text on raceButton
  engine::Ref<engine::SceneObject> openBGButton;   // the background of raceButton
  engine::Ref<engine::SceneObject> claimBGButton;  // the background of raceButton if a prize can be claimed
  engine::Ref<engine::SceneObject> claimGlow;
  engine::Ref<EventItemTimer> eventTimer;
  engine::Ref<LiveEventProgressBar> eventProgressBar;
  std::array<engine::Ref<engine::Tween>, 4> riseTweens;
  float restrictionsBaseY = 0;  // y of carRestrictionInfoPanel in units, while the card isn't raised
};
