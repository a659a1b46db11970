#include "toolkit/framework/MessagePopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
#include "toolkit/widgets/TranslationElement.h"

using namespace engine;

REGISTER(UnhandledErrorMessage);

namespace UI::Popups {

REGISTER(MessagePopup);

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
    const DMessageData* message, int64_t endTime, ClosedCallback callback, const Params& params) {
  Ref<MessagePopup> popup = UIPopupManager::CreatePopup<MessagePopup>(UIPopupType::Message);
  if (popup) popup->Initialise(message, endTime, params, std::move(callback));
  else CouldNotCreatePopup(callback);
  return popup;
}

void MessagePopup::Initialise(const DMessageData* message, int64_t endTime, const Params& params, ClosedCallback callback) {
  enum Part { Title, Body, Confirm, Cancel, Other };
  messageData = message;
  auto getText = [&](Part part, bool english = false) { return message->GetCopySplit(part, english); };
  auto getFilledText = [&](Part part) { return params.empty() ? getText(part) : DCopy::GetListVars(getText(part), params); };
  if (title) title->SetText(getFilledText(Title));
  trackingTitleText = message->id;
  if (body) body->SetText(getFilledText(Body));
  auto setUp = [&](Part part, Ref<SceneObject> button, Ref<TextLabel> caption, std::string& tracking) {
    const bool isPresent = !getText(part).empty();
    if (isPresent && caption) caption->SetText(getText(part));
    if (isPresent) tracking = getText(part, /*english=*/true);
    if (button && part != Confirm) button->SetActive(isPresent);
  };
  setUp(Confirm, confirmButton, confirmText, trackingConfirmText);
  setUp(Cancel, cancelButton, cancelText, trackingCancelText);
  setUp(Other, otherButton, otherText, trackingOtherText);

  using Kind = DMessageData::eMessageType;
  const bool isWarning = message->messageType == Kind::Warning;
  if (alertIcon) alertIcon->object->SetActive(isWarning || message->messageType == Kind::Alert);
  if (isWarning && confirmButton) confirmButton->Get<KovraButton>()->SetReturnKey(KovraButton::ReturnKeyUse::OnlyChosen);
  if (caseIcon) caseIcon->object->SetActive(message->messageType == Kind::CaseAlert);
  if (canResize && Screen::IsPortrait()) Resize();
  ResponsiveOrientationTrigger::OnChanged.Add<&MessagePopup::OnOrientationChanged>(this);
  OnInitialise(std::move(callback));
  if (endTime < 1) CountdownTimersManager::RemoveTimer(timer);
  else
    CountdownTimersManager::SetTimer(timer, endTime,
        {.onTimerUpdated = To<&MessagePopup::OnCountdown>(this), .onTimerExpired = To<&MessagePopup::OnCancelPressed>(this)});
  if (message->messageType == Kind::Alert && getText(Title) == "Unhandled Error") Track_Alerts(*message, params);
}

void MessagePopup::OnCountdown(float seconds, int64_t) {
  if (body) body->SetText(DCopy::GetVars(messageData->DescriptionSplit(), StringHelpers::FormatTimeGreatestDHMSNoBold(seconds)));
}

void MessagePopup::Resize() {
  if (!content || !panel) return;
  Rebuild(content);
  // In units: the texts begin below the title and a case's picture, and end above the buttons.
  const float y = messageData->messageType == DMessageData::eMessageType::CaseAlert ? -290 : -130;
  content->SetAnchoredPosition({content->AnchoredPosition().x, y});
  panel->SetSizeDelta({panel->SizeDelta().x, content->Height() - y + 125});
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
  if (IsClosing()) return;  // only the first answer counts; the back key or the timeout may send another
  if (title || caption) Track(trackingTitleText, "Press", tracking);
  response = answer;
  ClosePopup();
}

void MessagePopup::ButtonClose() {
  if (title) Track(trackingTitleText, "Close", "");
  OnPopupClosed();
}

void MessagePopup::OnPopupClosed() {
  CountdownTimersManager::RemoveTimer(timer);
  UIPopupBase::OnPopupClosed();
}

void MessagePopup::HandleBackButton() {
  if (cancelButton && cancelButton->IsSwitchedOn()) OnCancelPressed();
  else OnConfirmPressed();
}

void MessagePopup::Track_Alerts(const DMessageData& message, const Params& params) {
  const std::string text = params.empty() ? message.DescriptionSplit() : DCopy::GetListVars(message.DescriptionSplit(), params);
  const size_t end = text.find('\n');
  if (end == text.npos) return;
  const std::string secondLine = text.substr(end + 1, text.find('\n', end + 1) - end - 1);
  if (secondLine.find("Error") != secondLine.npos) Track("Alert", "Error", secondLine);
}

}  // namespace UI::Popups

// ---- the banner

void UnhandledErrorMessage::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(errorText);
  CALL(OnPressed);
}

static constexpr float hiddenY = -150;       // units; below the screen
static constexpr float slideDuration = .5f;  // s
static constexpr float bannerDuration = 10;  // s

void UnhandledErrorMessage::SlideIn() {
  object->SetActive(true);
  object->SetAsLastSibling();
  RectTransform& rect = RectOf(*object);
  rect.SetAnchoredPosition({rect.AnchoredPosition().x, hiddenY});
  Tween::KillAll(&rect);
  Tween::AnchorMoveY(&rect, 0, slideDuration)->OnComplete(To<&UnhandledErrorMessage::Wait>(this));
}
void UnhandledErrorMessage::Wait() {
  Tween::Delay(bannerDuration, To<&UnhandledErrorMessage::SlideOut>(this))->SetUnscaled()->SetTarget(&RectOf(*object));
}
void UnhandledErrorMessage::SlideOut() {
  if (!object->IsActive()) return;
  Tween::KillAll(&RectOf(*object));
  Tween::AnchorMoveY(&RectOf(*object), hiddenY, slideDuration)->OnComplete(To<&UnhandledErrorMessage::Hide>(this));
}

void UnhandledErrorMessage::SetError(int error, const std::string& message, const DCopy* copy) {
  errorText->SetTranslationID(copy->id, /*refresh=*/false);
  errorText->SetParams(/*startIndex=*/0, {std::to_string(error), message});
  SlideIn();
}
