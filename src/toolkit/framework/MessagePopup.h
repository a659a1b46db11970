#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Pointers.h"
#include "engine/interface/Button.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"

class DCopy;
class DMessageData;

namespace UI::Popups {

// Shows the player a message: a row of the message sheet with values filled in, up to three buttons, an icon by its kind, and an
// optional countdown. When the callback runs, Response() tells which button was pressed.
class MessagePopup : public UIPopupBase {
 public:
  ENUM_IN_CLASS(MessageResponse, Cancel, Confirm, Other)
  using Params = std::vector<std::string>;

  // Shows a message. Returns null, without calling back, if another message is open.
  static engine::Ref<MessagePopup> ShowMessagePopup(
      engine::Row<DMessageData> message, ClosedCallback popupClosedCallback, const Params& extraParams = {}) {
    return ShowMessagePopupWithTimer(message, 0, std::move(popupClosedCallback), extraParams);
  }
  // endTime: ticks of the server's clock, at which the popup closes as if the player had cancelled. The message's text shows the
  // remaining time in place of {0}, so extraParams only fill the title.
  static engine::Ref<MessagePopup> ShowMessagePopupWithTimer(
      engine::Row<DMessageData> message, int64_t endTime, ClosedCallback popupClosedCallback, const Params& extraParams = {});

  // Fills the popup. Subclasses without a message row call OnInitialise instead.
  virtual void Initialise(engine::Row<DMessageData> message, int64_t endTime, const Params& extraParams, ClosedCallback callback);
  virtual void OnConfirmPressed() { Answer(MessageResponse::Confirm, trackingConfirmText, confirmText); }
  virtual void OnCancelPressed() { Answer(MessageResponse::Cancel, trackingCancelText, cancelText); }
  void OnOtherPressed() { Answer(MessageResponse::Other, trackingOtherText, otherText); }
  void ButtonClose();     // closes without an animation and without an answer, which counts as Cancel
  virtual void Resize();  // fits the panel to its texts
  MessageResponse Response() const { return response; }

  void OnPopupClosed() override;
  void HandleBackButton() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void Track_Alerts(const DMessageData& message, const Params& extraParams);  // reports an error message to analytics

  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> body;
  engine::Ref<engine::TextLabel> confirmText;
  engine::Ref<engine::TextLabel> cancelText;
  engine::Ref<engine::TextLabel> otherText;
  engine::Ref<engine::RectTransform> content;
  engine::Ref<engine::RectTransform> alertIcon;
  engine::Ref<engine::RectTransform> caseIcon;
  engine::Ref<engine::SceneObject> confirmButton;
  engine::Ref<engine::SceneObject> cancelButton;
  engine::Ref<engine::SceneObject> otherButton;
  bool canResize = true;  // the panel grows with its texts if the screen is in portrait format

  // For analytics
  std::string trackingTitleText;    // id of the message
  std::string trackingConfirmText;  // English captions of the buttons
  std::string trackingCancelText;
  std::string trackingOtherText;

 private:
  void SetUpButtons();
  void SetUpIcons();
  void Answer(MessageResponse answer, const std::string& tracking, engine::Ref<engine::TextLabel> caption);
  void OnCountdown(float seconds, int64_t ticks);
  void OnOrientationChanged(bool isPortrait);

  MessageResponse response = MessageResponse::Cancel;
  engine::Row<DMessageData> messageData;
  CountdownTimersManager::Timer timer;
};

}  // namespace UI::Popups
