#pragma once
#include "engine/interface/Graphics.h"
#include "game/meta/events/LiveEventInfo.h"

class CarRestrictionInfoPanel;
class DynamicHeadlineGroup;
class EventItemTimer;
class HelpShiftInfoButton;

// The top of an event's panel: its name and what it is about, its time, who may race, and who pays for it.
class LiveEventHeader : public engine::RectPart {
 public:
  void Setup(const engine::Shared<LiveEventInfo>& event);
  void ShowHelp(const std::string& article);  // "": nothing is written about it
  void TransitionOut();
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnTurned(bool) { FitName(); }
  void SetEventName(const LiveEventInfo& event);
  void FitName();
  void SetupEventTagline(const LiveEventInfo& event);
  void SetEventRestrictions(const engine::Shared<LiveEventInfo>& event);
  void SetupEventTimer(const engine::Shared<LiveEventInfo>& event);
  void SetupSponsor(const LiveEventInfo& event);
  void ReleaseSponsor();
  void FadeInParts();

  engine::Ref<EventItemTimer> eventTimer;
  engine::Ref<engine::TextLabel> taglineLabel, nameLabel;
  engine::Ref<HelpShiftInfoButton> infoButton;
  engine::Ref<engine::Image> nameIcon;
  engine::Ref<CarRestrictionInfoPanel> carRestrictionInfoPanel;
  engine::Ref<DynamicHeadlineGroup> headline;
  engine::Ref<engine::SceneObject> blackBoxSponsor, specialEventSpecific;
  engine::Ref<engine::RawImage> sponsorImage;
  std::vector<engine::Ref<engine::CanvasGroup>> headerObjectsToFadeIn;  // once the name has been read
  bool isNameCramped = false;                                           // long, above restrictions
  float usualNameSize = 0, nameSize = 0;  // the latter was set last: another one is the template's, for a new shape
};
