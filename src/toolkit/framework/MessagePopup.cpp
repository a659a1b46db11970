/*
 * Fills a popup from a row of the message sheet and turns what the player does into an answer.
 * Initialise sets the texts, buttons, icons and the optional countdown. A button press, the back
 * key and the end of the countdown lead to Answer, which stores the response and closes the popup;
 * ButtonClose goes around it. The row stays in messageData, since later countdown updates and
 * rotations read it again.
 */
#include "toolkit/framework/MessagePopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Popups {

using Kind = DMessageData::eMessageType;

REGISTER(MessagePopup);

// Optional references may be missing from a template, so the methods below test them before use.
void MessagePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  OPTIONAL(title);
  OPTIONAL(body);
  OPTIONAL(content);
  FIELD(canResize);
  OPTIONAL(alertIcon);
  OPTIONAL(caseIcon);
  OPTIONAL(confirmButton);
  OPTIONAL(cancelButton);
  OPTIONAL(otherButton);
  OPTIONAL(confirmText);
  OPTIONAL(cancelText);
  OPTIONAL(otherText);
  CALL(OnConfirmPressed);
  CALL(OnCancelPressed);
  CALL(OnOtherPressed);
  CALL(ButtonClose);
}

Ref<MessagePopup> MessagePopup::ShowMessagePopupWithTimer(
    engine::Row<DMessageData> message, int64_t endTime, ClosedCallback callback, const Params& params) {
  Ref<MessagePopup> popup = UIPopupManager::CreatePopup<MessagePopup>(UIPopupType::Message);
  if (popup) popup->Initialise(message, endTime, params, std::move(callback));
  return popup;
}

void MessagePopup::Initialise(engine::Row<DMessageData> message, int64_t endTime, const Params& params, ClosedCallback callback) {
  // Has to come first: SetUpButtons, SetUpIcons, Resize and OnCountdown read the row from here.
  messageData = message;
  trackingTitleText = message->id;
  const auto fill = [&](const std::string& text) { return params.empty() ? text : DCopy::GetListVars(text, params); };
  if (title) title->SetText(fill(message->Title()));
  if (body) body->SetText(fill(message->Body()));
  SetUpButtons();
  SetUpIcons();
  // Only after the texts are set, since Resize measures the content.
  if (canResize && IsPortrait()) Resize();
  ResponsiveOrientationTrigger::OnChanged.Add<&MessagePopup::OnOrientationChanged>(this);
  OnInitialise(std::move(callback));
  const bool hasCountdown = endTime > 0;
  if (hasCountdown) {
    // The end of the countdown is handled like a press of the cancel button.
    CountdownTimersManager::SetTimer(timer, endTime,
        {.onTimerUpdated = To<&MessagePopup::OnCountdown>(this), .onTimerExpired = To<&MessagePopup::OnCancelPressed>(this)});
  } else CountdownTimersManager::RemoveTimer(timer);
  if (message == Data_UI::MessagePopup().Error_Unhandled_Dev()) Track_Alerts(*message, params);
}

// Shows the buttons for which the message has a text. The button that confirms is always shown.
void MessagePopup::SetUpButtons() {
  const auto setUp = [&](Ref<SceneObject> button, Ref<TextLabel> caption, const std::string& text) {
    if (button && button != confirmButton) button->SetActive(!text.empty());
    // A caption without a text keeps what it had, which matters for the confirm button, as that
    // one isn't hidden.
    if (caption && !text.empty()) caption->SetText(text);
  };
  setUp(confirmButton, confirmText, messageData->Confirm());
  setUp(cancelButton, cancelText, messageData->Cancel());
  setUp(otherButton, otherText, messageData->Other());
  trackingConfirmText = messageData->enConfirm();
  trackingCancelText = messageData->enCancel();
  trackingOtherText = messageData->enOther();
  // Confirming a warning costs something, so the Return key must not do it by accident.
  if (messageData->messageType == Kind::Warning && confirmButton)
    confirmButton->Get<KovraButton>()->SetReturnKey(KovraButton::ReturnKeyUse::OnlyChosen);
}

void MessagePopup::SetUpIcons() {
  const Kind kind = messageData->messageType;
  // Warning and Alert share an icon, CaseAlert has its own, and other kinds show neither.
  if (alertIcon) alertIcon->object->SetActive(kind == Kind::Warning || kind == Kind::Alert);
  if (caseIcon) caseIcon->object->SetActive(kind == Kind::CaseAlert);
}

void MessagePopup::OnCountdown(float seconds, int64_t) {
  // Starts from the row's text each time, because the label no longer contains {0} once a time is
  // filled in.
  if (body) body->SetText(DCopy::GetVars(messageData->DescriptionSplit(), StringHelpers::FormatTimeGreatestDHMSNoBold(seconds)));
}

void MessagePopup::Resize() {
  if (!content || !panel) return;
  // Updates the layout first, so that Height() below takes the new texts into account.
  LayOutAll(content);
  // Heights in units, as in the template of the panel.
  constexpr float titleHeight = 130, titleAndCaseHeight = 290, buttonsHeight = 125;
  const bool hasCase = messageData->messageType == Kind::CaseAlert;
  const float top = hasCase ? titleAndCaseHeight : titleHeight;
  content->SetAnchoredPosition({content->AnchoredPosition().x, -top});
  // Content of 200 units gives 130 + 200 + 125 = 455, or 290 + 200 + 125 = 615 with a case.
  panel->SetSizeDelta({panel->SizeDelta().x, top + content->Height() + buttonsHeight});
}

void MessagePopup::OnOrientationChanged(bool isPortrait) {  // landscape uses the template's own layout
  if (canResize && isPortrait) Resize();
}

// ---- answers

static void Track(const std::string& category, const std::string& action, const std::string& label) {
  Data_Common::Tracking().Event_Popup()->LogEvent(
      {.category = {category}, .action = {action}, .label = label.empty() ? std::vector<std::string>() : std::vector{label}});
}

void MessagePopup::Answer(MessageResponse answer, const std::string& tracking, Ref<TextLabel> caption) {
  if (IsClosing()) return;                 // only the first answer counts; the back key or the timeout may send another
  const bool hasTexts = title || caption;  // popups without these texts, such as SharePopup, report to analytics themselves
  if (hasTexts) Track(trackingTitleText, "Press", tracking);
  // Set before closing, so that the callback finds the answer in Response().
  response = answer;
  ClosePopup();
}

// Doesn't go through Answer, so response keeps its initial value, Cancel.
void MessagePopup::ButtonClose() {
  if (title) Track(trackingTitleText, "Close", "");
  OnPopupClosed();  // without the closing animation
}

void MessagePopup::OnPopupClosed() {
  // Stops the countdown, so that it can't change the text or cancel after the popup has closed.
  CountdownTimersManager::RemoveTimer(timer);
  UIPopupBase::OnPopupClosed();
}

// SetUpButtons switches the cancel button off if the message has no text for it; the back key then
// confirms.
void MessagePopup::HandleBackButton() {
  if (cancelButton && cancelButton->IsSwitchedOn()) OnCancelPressed();
  else OnConfirmPressed();
}

// Error messages have the error's number in the second line of their text. Reports that line to analytics.
void MessagePopup::Track_Alerts(const DMessageData& message, const Params& params) {
  const std::string text = params.empty() ? message.DescriptionSplit() : DCopy::GetListVars(message.DescriptionSplit(), params);
  const size_t end = text.find('\n');
  if (end == text.npos) return;
  // "Sorry\nError 12\nRetry" has line breaks at 5 and 14, so this takes 14 - 5 - 1 = 8 characters
  // from 6: "Error 12". Without a second line break the count is huge, and substr stops at the end
  // of the text.
  const std::string secondLine = text.substr(end + 1, text.find('\n', end + 1) - end - 1);
  if (secondLine.find("Error") != secondLine.npos) Track("Alert", "Error", secondLine);
}

}  // namespace UI::Popups
