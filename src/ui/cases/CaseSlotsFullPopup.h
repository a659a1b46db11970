#pragma once
#include "toolkit/framework/MessagePopup.h"

class KovraToggle;

// Warns before a race that no slot is free for the case it may win. The player can do without the warning from then on.
class CaseSlotsFullPopup : public UI::Popups::MessagePopup {
 public:
  void OpenWith(const std::any&, ClosedCallback closed) override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnToggle(engine::Ref<KovraToggle> pressed);
  engine::Ref<KovraToggle> toggle;
};
