#pragma once
#include "engine/interface/Graphics.h"
#include "toolkit/framework/UIPopupBase.h"

class KovraButton;
class VersusInfo;

namespace UI::Popups {

// Not used by the game yet.
// The invitation to a versus event, which is called a tournament in names.
class VersusEnterPopup : public UIPopupBase {
 public:
  static engine::Ref<VersusEnterPopup> ShowTournamentEnterPopup(const engine::Shared<VersusInfo>& info, ClosedCallback closed);
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> versusName;
  engine::Ref<engine::RawImage> carIconLeft;
  engine::Ref<engine::RawImage> carIconRight;
  engine::Ref<KovraButton> enterButton;
  engine::Ref<KovraButton> closeButton;
};

}  // namespace UI::Popups
