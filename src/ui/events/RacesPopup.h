#pragma once
#include "toolkit/framework/UIPopupBase.h"

class DSpecialEvent;
class KovraButton;
class RacesChaptersModule;
class RacesHeader;
namespace engine {
class RawImage;
}

namespace UI::Popups {

// Shows all chapters of a series with their races, up to the car at its end.
class RacesPopup : public UIPopupBase {
 public:
  // Returns null if the popup is open already, or if the server hasn't sent the series yet.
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
