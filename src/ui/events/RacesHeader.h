#pragma once
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/widgets/CountdownTimersManager.h"

class ProgressBar;

// The header of RacesPopup: name, progress and remaining time of the series. Closes the popup when the time is over.
class RacesHeader : public engine::RectPart {
 public:
  void Initialize(const engine::Shared<SpecialEventInfo>& series);
  void Refresh();  // shows the current progress
  void AtDestruction() override { CountdownTimersManager::RemoveTimer(countdown); }
  void Declare(engine::Declaration& d) override;

 private:
  void OnExpired();

  engine::Shared<SpecialEventInfo> series;
  CountdownTimersManager::Timer countdown;
  engine::Ref<engine::RectTransform> nameMask;  // grows when the popup opens, and so uncovers the name
  engine::Ref<engine::TextLabel> nameLabel;
  engine::Ref<engine::TextLabel> progressLabel;
  engine::Ref<engine::TextLabel> timerLabel;
  engine::Ref<ProgressBar> progressBar;
};
