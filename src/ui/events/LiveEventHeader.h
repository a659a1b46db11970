#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/meta/events/LiveEventInfo.h"

class CarRestrictionInfoPanel;
class DynamicHeadlineGroup;
class EventItemTimer;
class HelpShiftInfoButton;

// The header of an event panel: name, tagline, timer, car restrictions and sponsor.
class LiveEventHeader : public engine::RectPart {
 public:
  void Setup(const engine::Shared<LiveEventInfo>& event);
  void ShowHelp(const std::string& article);  // shows the button for help, which opens this article
  void HideHelp();
  void TransitionOut();  // hides the header
  // Fades in parts of an event's panel once the animation of its name has ended.
  static void FadeInAfterName(const std::vector<engine::Ref<engine::CanvasGroup>>& parts);
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetEventName(const LiveEventInfo& event);
  void FitName();  // reduces the size of a cramped name
  void OnOrientationChanged(bool isPortrait);
  void SetupEventTagline(const LiveEventInfo& event);
  void SetEventRestrictions(const engine::Shared<LiveEventInfo>& event);
  void SetupEventTimer(const engine::Shared<LiveEventInfo>& event);
  void SetupSponsor(const LiveEventInfo& event);
  void ReleaseSponsor();

  engine::Ref<EventItemTimer> eventTimer;
  engine::Ref<engine::TextLabel> taglineLabel;
  engine::Ref<engine::TextLabel> nameLabel;
  engine::Ref<HelpShiftInfoButton> infoButton;
  engine::Ref<engine::Image> nameIcon;
  engine::Ref<CarRestrictionInfoPanel> carRestrictionInfoPanel;
  engine::Ref<DynamicHeadlineGroup> headline;
  engine::Ref<engine::SceneObject> blackBoxSponsor;       // frame of the sponsor's logo
  engine::Ref<engine::SceneObject> specialEventSpecific;  // what only a series (DSpecialEvent) shows
  engine::Ref<engine::RawImage> sponsorImage;
  std::vector<engine::Ref<engine::CanvasGroup>> headerObjectsToFadeIn;

  bool isNameCramped = false;           // a long name above car restrictions
  std::optional<float> normalNameSize;  // font size that the template has set for this orientation; empty: not read yet
};
