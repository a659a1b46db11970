#pragma once
#include "engine/interface/Graphics.h"
#include "game/meta/events/LiveEventInfo.h"

class KovraButton;
class LiveEventHeader;
class LiveEventProgressBar;

// What the Events tab shows of the event that is chosen. There is one panel for each kind of event; they share the header, the
// place behind them, the car and who invites, what keeps the player out, and the sponsor's link.
class EventPanel : public engine::RectPart {
 public:
  void Init(const engine::Shared<LiveEventInfo>& event);  // binds it and fills it anew
  const engine::Shared<LiveEventInfo>& LiveEventData() const { return event; }
  void FadeIn(float fadeSpeed);  // s
  void TransitionOut(float fadeSpeed);

  void OnSocialMediaButtonPressed();
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  virtual void Fill() = 0;  // with the event; everything that an event may lack is hidden before
  virtual void ResetUI();
  void SetBackground(const std::string& fileNameRoot);
  void SetCarOverlay(const std::string& fileNameRoot);
  void SetCharacterOverlay(const std::string& characterId);  // "": nobody
  void ShowGaragePowerRestriction(int garagePowerRequired);
  void SetupSponsorSocialLink(const std::string& url, const std::string& socialCopy);  // "": there is none

  engine::Ref<LiveEventHeader> eventHeader;
  engine::Ref<LiveEventProgressBar> progressBar;  // none: the kind has none

 private:
  using Textures = std::vector<std::pair<std::string, engine::Ref<engine::Texture>>>;

  void FadeInObjects();

  engine::Shared<LiveEventInfo> event;
  engine::Ref<engine::SceneObject> garageRestrictionContainer;
  engine::Ref<engine::TextLabel> garageRestrictionLabel, garageLogoRestrictionLabel, socialMediaLabel;
  engine::Ref<KovraButton> socialMediaButton;
  engine::Ref<engine::RawImage> carOverlayImage, characterOverlayImage;
  std::vector<engine::Ref<engine::CanvasGroup>> objectsToFadeIn;  // once the rest has been seen; may be none
  std::string socialMediaURL;
  std::string background;             // the one that belongs to the event
  Textures backgrounds, carOverlays;  // by name; kept, since players go to and fro
};
