#pragma once
#include <any>
#include "toolkit/framework/MessagePopup.h"

class KovraToggle;

// Warns before a race that no slot is free for the case that the race may award. The player can turn the warning off.
class CaseSlotsFullPopup : public UI::Popups::MessagePopup {
 public:
  void OpenWith(const std::any& /*unused*/, ClosedCallback closed) override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnToggle(engine::Ref<KovraToggle> pressed);
  engine::Ref<KovraToggle> toggle;
};
