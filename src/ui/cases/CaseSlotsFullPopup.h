#pragma once
#include "toolkit/framework/MessagePopup.h"

class KovraToggle;

// Warns before a race that no slot is free for the case it may win. The player can do without the warning from then on.
class CaseSlotsFullPopup : public UI::Popups::MessagePopup {
 public:
  static engine::Ref<CaseSlotsFullPopup> ShowCaseSlotsFullPopup(ClosedCallback callback);  // none when one is open
  void Initialise(const DMessageData* message, int64_t endTime, const Params& extraParams, ClosedCallback callback) override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnToggle(engine::Ref<KovraToggle> pressed);
  engine::Ref<KovraToggle> toggle;
};
