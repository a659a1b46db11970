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

// Announces that a series has returned, with a second chance to win its car. The caller asks the server to reset the series, and
// passes the response to OnResetReturned; the popup stays open until then. Currently only a demo opens it.
class SpecialEventReturnedPopup : public UIPopupBase {
 public:
  static engine::Ref<SpecialEventReturnedPopup> ShowSpecialEventReturnedPopup(Row<DSpecialEvent> series, ClosedCallback closed);
  void OnResetReturned(Row<DServerCall> item, int error);
  void AtCreation() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool WasResetSucessfully() const { return wasResetSuccessfully; }

 private:
  void OnSynchronised(Row<DServerCall> item, int error);

  bool resetCallComplete = false;  // the server has responded
  bool wasResetSuccessfully = false;
  bool attemptedToLeave = false;  // the player has tried to close the popup before the response
  engine::Ref<engine::RawImage> eventBanner;
  engine::Ref<TranslationElement> titleText;
  engine::Ref<TranslationElement> bodyText;
  engine::Ref<KovraButton> okButton;
};

}  // namespace UI::Popups
