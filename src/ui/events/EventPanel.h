#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/meta/events/LiveEventInfo.h"

class HomeLiveEventsModule;
class KovraButton;
class LiveEventHeader;
class LiveEventProgressBar;

// The panel of the selected event in the Events tab. Each kind of event has its own subclass; header, background, car, character,
// entry restrictions and the sponsor's link are common to all.
class EventPanel : public engine::RectPart {
 public:
  void Init(const engine::Shared<LiveEventInfo>& event);  // shows the event
  const engine::Shared<LiveEventInfo>& LiveEventData() const { return event; }
  void FadeIn(float duration);         // s
  void TransitionOut(float duration);  // fades out the panel, and hides its header at once; duration: s

  void OnSocialMediaButtonPressed();
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  // Init calls these, one after the other.
  virtual void ResetUI();        // hides all optional parts
  virtual void ShowEvent() = 0;  // shows the pictures, and the optional parts that the event needs

  // ---- for ShowEvent
  void SetBackground(const std::string& fileNameRoot);       // the picture fileNameRoot + "_Background"
  void SetCarOverlay(const std::string& fileNameRoot);       // the picture fileNameRoot + "_CarOverlay"
  void SetCharacterOverlay(const std::string& characterId);  // "": no character
  void ShowGaragePowerRestriction(int garagePowerRequired);
  void SetupSponsorSocialLink(const std::string& url, const std::string& socialCopy);  // hidden if either is ""

  engine::Ref<HomeLiveEventsModule> EventsTab() const;  // the tab that contains this panel
  engine::Ref<LiveEventHeader> eventHeader;
  engine::Ref<LiveEventProgressBar> progressBar;  // null if this kind of event has no progress bar

 private:
  engine::Shared<LiveEventInfo> event;
  engine::Ref<engine::SceneObject> garageRestrictionContainer;
  engine::Ref<engine::TextLabel> garageRestrictionLabel;      // a sentence with the required garage power
  engine::Ref<engine::TextLabel> garageLogoRestrictionLabel;  // the number alone, on an icon
  engine::Ref<engine::TextLabel> socialMediaLabel;
  engine::Ref<KovraButton> socialMediaButton;
  std::string socialMediaURL;
  std::vector<engine::Ref<engine::CanvasGroup>> objectsToFadeIn;  // parts that fade in after the event's name

  // ---- pictures
  void OnBackgroundLoaded(const std::string& name, engine::Ref<engine::Texture> texture);
  void ShowBackground();

  std::string backgroundName;  // of the current event
  engine::Ref<engine::RawImage> carOverlayImage;
  engine::Ref<engine::RawImage> characterOverlayImage;
  // The pictures of earlier events by name. They are kept, since players switch back and forth between events.
  std::map<std::string, engine::Ref<engine::Texture>> backgrounds;
  std::map<std::string, engine::Ref<engine::Texture>> carOverlays;
};
