#pragma once
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"

class KovraButton;
class ProgressBar;
class RacesChaptersModule;
namespace engine {
class RawImage;
}

// The header of the races popup: name, progress and remaining time of the series.
class RacesHeader : public engine::RectPart {
 public:
  void Initialize(const engine::Shared<SpecialEventInfo>& series);
  void Refresh();  // shows the current progress
  void AtDestruction() override { CountdownTimersManager::RemoveTimer(countdown); }
  void Declare(engine::Declaration& d) override;

 private:
  void OnExpired();
  engine::Shared<SpecialEventInfo> series;
  engine::Ref<engine::RectTransform> nameMask;  // grows when the popup opens, and so uncovers the name
  engine::Ref<engine::TextLabel> nameLabel;
  engine::Ref<engine::TextLabel> progressLabel;
  engine::Ref<engine::TextLabel> timerLabel;
  engine::Ref<ProgressBar> progressBar;
  CountdownTimersManager::Timer countdown;
};

namespace UI::Popups {

// Shows all chapters of a series with their races, up to the car at its end.
class RacesPopup : public UIPopupBase {
 public:
  static engine::Ref<RacesPopup> ShowRacesPopup(Row<DSpecialEvent> event, ClosedCallback closed);
  void OnRaceSkipped();  // called by RacesLevelTab
  void AtCreation() override;
  void AtDestruction() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> eventBackground;
  engine::Ref<RacesHeader> header;
  engine::Ref<RacesChaptersModule> chapters;
  engine::Ref<KovraButton> closeButton;
};

}  // namespace UI::Popups
