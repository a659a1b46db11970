#pragma once
#include "game/profile/server/DServerCall.h"
#include "game/race/modes/DSpecialEvent.h"
#include "toolkit/framework/UIPopupBase.h"

class KovraButton;
class TranslationElement;
namespace engine {
class RawImage;
}

namespace UI::Popups {

// Not used by the game yet.
// Announces that a series has returned, so that the player can try again to win its car. Meanwhile, the caller asks the server to
// reset the player's progress in the series, and passes the answer to OnResetReturned. The popup can't be closed before.
class SpecialEventReturnedPopup : public UIPopupBase {
 public:
  static engine::Ref<SpecialEventReturnedPopup> ShowSpecialEventReturnedPopup(Row<DSpecialEvent> series, ClosedCallback closed);
  void OnResetReturned(Row<DServerCall> item, int error);  // item is ignored, and may be null
  void AtCreation() override;
  void AtDestruction() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

  bool WasResetSucessfully() const { return reset == Reset::Successful; }

 private:
  void Resynchronise(int error);  // after a failed reset: asks the server for the state of all series
  void OnSynchronised(Row<DServerCall> item, int error);

  enum class Reset { Pending, Failed, Successful };
  Reset reset = Reset::Pending;
  bool attemptedToLeave = false;  // the player has tried to close the popup before the response
  engine::Ref<engine::RawImage> eventBanner;
  engine::Ref<TranslationElement> titleText;
  engine::Ref<TranslationElement> bodyText;
  engine::Ref<KovraButton> okButton;
};

}  // namespace UI::Popups
