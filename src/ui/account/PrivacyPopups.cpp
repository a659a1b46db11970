/*
 * Shows the popups about consent and age, and stores the player's answers. Each of the static
 * functions creates its popup through the Show template, which passes on the closed callback.
 * Accepting goes through the server: the spinner appears, SetGDPRConsent sends the answer, and
 * CloseOnceStored sets the confirmed flag and closes the popup only on success. Declining or
 * cancelling closes the popup at once, without a server call.
 */
#include "ui/account/PrivacyPopups.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/PlayFabAuthService.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/RichTextLinkSelector.h"

using namespace engine;

namespace UI::Popups {

REGISTER(PrivacyTermsPopup);
REGISTER(PrivacyTermsNoticePopup);
REGISTER(PrivacyTermsNoticeFullPopup);
REGISTER(PrivacyUnderagePopup);
REGISTER(PrivacyUnderageShopPopup);

// The popups differ only in their class and type.
template <class T> static void Show(UIPopupType type, const UIPopupBase::ClosedCallback& callback) {
  // If no popup could be created, nothing is shown and the callback isn't called, so callers can't
  // rely on it.
  if (Ref<T> popup = UIPopupManager::CreatePopup<T>(type)) popup->Initialize(callback);
}

void PrivacyTermsPopup::ShowPrivacyTermsPopup(const ClosedCallback& callback) {
  Show<PrivacyTermsPopup>(UIPopupType::Privacy_Terms, callback);
}

void PrivacyTermsNoticePopup::ShowPrivacyTermsNoticePopup(const ClosedCallback& callback) {
  Show<PrivacyTermsNoticePopup>(UIPopupType::Privacy_TermsNotice, callback);
}

void PrivacyTermsNoticeFullPopup::ShowTermsNoticeFullPopup(const ClosedCallback& callback) {
  Show<PrivacyTermsNoticeFullPopup>(UIPopupType::Privacy_TermsNoticeFull, callback);
}

void PrivacyUnderagePopup::ShowPrivacyUnderagePopup(const ClosedCallback& callback) {
  Show<PrivacyUnderagePopup>(UIPopupType::Privacy_Underage, callback);
}

void PrivacyUnderageShopPopup::ShowPrivacyUnderageShopPopup(const ClosedCallback& callback) {
  Show<PrivacyUnderageShopPopup>(UIPopupType::Privacy_UnderageShop, callback);
}

void SetUpLinks(Ref<TextLabel> text, std::initializer_list<Row<DExternalLink>> links) {
  const Ref<RichTextLinkSelector> selector = RichTextLinkSelector::SetupLinkSelector(text->object);
  int index = 0;
  for (const Row<DExternalLink> link : links) {
    // The row is captured by value, because the loop variable is long gone when the player presses
    // the link.
    const auto openLink = [link] {
      Data_Common::Tracking().Event_GDPR_View()->LogEvent({.label = {link->URL()}});
      link->LinkOut();
    };
    selector->SetLinkPressedAction({text.Get(), openLink}, index);
    ++index;
  }
}

static void SetUpLegalLinks(Ref<TextLabel> text) {
  auto& links = Data_Common::ExternalLinks();
  // The order has to match the order of the links in the text of each popup that uses this
  // function. Otherwise a link would open the wrong page.
  SetUpLinks(text, {links.Legal_Privacy(), links.Legal_Terms(), links.Legal_EULA()});
}

// Returns the callback for a server call that stores the player's decision. It closes the popup, or reports the error, so that the
// player can try again. hasConfirmed: a field of the popup; it stays valid, since the callback keeps the popup's memory.
static delegateLoaded CloseOnceStored(UIPopupBase* popup, bool& hasConfirmed) {
  return To(popup, [popup, &hasConfirmed](Row<DServerCall> item, int error) {
    // Comes before the checks, so that the spinner also goes away after an error or when the popup
    // no longer exists.
    Spinner::Hide();
    if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item.Get(), error);
    if (popup->IsDestroyed()) return;
    // Set before the popup closes, so that the closed callback can already read it through
    // hasConfirmed().
    hasConfirmed = true;
    popup->ClosePopup();
  });
}

// Allows or forbids the sign-in to PlayFab, a hosted service that the game uses in addition to its own server.
static void AllowHostedSignIn(bool isAllowed) { Storage::Set(PlayFabAuthService::IsSignInAllowedKey, isAllowed); }

// ---- consent

void PrivacyTermsBasePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(confirmationLabel);
  FIELD(toggle);
  OPTIONAL(declineButton);
  FIELD(consentButton);
  CALL(OnToggle);
  CALL(OnDeclineClick);
  CALL(OnConsentClick);
}

void PrivacyTermsBasePopup::Initialize(const ClosedCallback& popupClosedCallback) {
  OnInitialise(popupClosedCallback);
  SetUpLegalLinks(confirmationLabel);
  // The box starts without a tick, whatever the template has set, so that consent is an act of the
  // player. The button is then updated to match.
  toggle->SetValue(false);
  UpdateConsentButton();
}

void PrivacyTermsBasePopup::OnToggle() {
  UpdateConsentButton();
  Data_Audio::sounds().UISmallClick()->Play();
}

void PrivacyTermsBasePopup::UpdateConsentButton() {
  const bool isTicked = toggle->Value();
  consentButton->SetInteractable(isTicked);
  // The CanvasGroup is optional: without it the button is still disabled, but not dimmed here.
  if (auto group = consentButton->object->Get<CanvasGroup>()) group->SetAlpha(isTicked ? 1 : .6f);
}

void PrivacyTermsBasePopup::OnDeclineClick() {
  _hasConfirmed = false;  // nothing has to be stored: until players consent, they count as having declined
  Data_Common::Tracking().Event_GDPR_Decline()->LogEvent();
  ClosePopup();
}

void PrivacyTermsBasePopup::OnConsentClick() {
  Data_Common::Tracking().Event_GDPR_Accept()->LogEvent();
  AllowHostedSignIn(true);
  Spinner::Show();
  // Both flags are sent together. The shop flag is passed on with its present value, so that
  // consenting doesn't reset it.
  Storage::User().SettingsData().SetGDPRConsent(
      {.hasConsentedTerms = true, .hasSeenUnderageShopMessage = UserSettingsData::GDPR_HasSeenUnderageShopMessage()},
      CloseOnceStored(this, _hasConfirmed));
}

// ---- minors

void PrivacyUnderagePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(descriptionLabel);
  CALL(OnContinueClick);
}

void PrivacyUnderagePopup::Initialize(const ClosedCallback& popupClosedCallback) {
  OnInitialise(popupClosedCallback);
  SetUpLegalLinks(descriptionLabel);
}

// Minors can't consent, so they count as having declined.
void PrivacyUnderagePopup::OnContinueClick() {
  Data_Common::Tracking().Event_GDPR_Decline()->LogEvent();
  // Replaces a permission that an earlier consent may have left in the storage.
  AllowHostedSignIn(false);
  ClosePopup();
}

void PrivacyUnderageShopPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  CALL(OnCancelClick);
  CALL(OnProceedClick);
}

void PrivacyUnderageShopPopup::OnCancelClick() {
  // Nothing is sent, so the shop message doesn't become marked as seen.
  _hasConfirmed = false;
  ClosePopup();
}

void PrivacyUnderageShopPopup::OnProceedClick() {
  Spinner::Show();
  // The reverse of OnConsentClick: here the shop flag is set, and the consent is passed on with
  // its present value. Having seen the message therefore doesn't count as consent.
  Storage::User().SettingsData().SetGDPRConsent(
      {.hasConsentedTerms = UserSettingsData::GDPR_HasConsented(), .hasSeenUnderageShopMessage = true},
      CloseOnceStored(this, _hasConfirmed));
}

}  // namespace UI::Popups
