#include "ui/account/PrivacyPopups.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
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

// storage key; false: the player mustn't be signed in to the back end
static constexpr const char* silentSignInKey = "PlayFabTrack";

template <class T> static void Show(UIPopupType type, const UIPopupBase::ClosedCallback& callback) {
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
    const auto openLink = [link] {
      Data_Common::Tracking().Event_GDPR_View()->LogEvent({.label = {link->URL()}});
      link->LinkOut();
    };
    selector->SetLinkPressedAction({text.Get(), openLink}, index);
    ++index;
  }
}
static void SetUpLinks(Ref<TextLabel> text) {
  auto& links = Data_Common::ExternalLinks();
  SetUpLinks(text, {links.Legal_Privacy(), links.Legal_Terms(), links.Legal_EULA()});
}

// Returns true if the server has accepted the consent, so that the popup can close.
static bool IsConsentAccepted(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error == ErrorCode::SUCCESS) return true;
  ShowUnhandledError(item.Get(), error);
  return false;
}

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
  SetUpLinks(confirmationLabel);
  toggle->SetValue(false);
  UpdateConsentButton();
}

void PrivacyTermsBasePopup::OnToggle() {
  UpdateConsentButton();
  Data_Audio::sounds().UISmallClick()->Play();
}
void PrivacyTermsBasePopup::UpdateConsentButton() {
  consentButton->SetInteractable(toggle->Value());
  if (auto group = consentButton->object->Get<CanvasGroup>()) group->SetAlpha(toggle->Value() ? 1 : .6f);
}

void PrivacyTermsBasePopup::OnDeclineClick() {
  _hasConfirmed = false;
  Data_Common::Tracking().Event_GDPR_Decline()->LogEvent();
  ClosePopup();
}

void PrivacyTermsBasePopup::OnConsentClick() {
  Data_Common::Tracking().Event_GDPR_Accept()->LogEvent();
  Storage::Set(silentSignInKey, true);
  _hasConfirmed = true;
  Spinner::Show();
  Storage::User().SettingsData().SetGDPRConsent(
      {.hasConsentedTerms = true, .hasSeenUnderageShopMessage = UserSettingsData::GDPR_HasSeenUnderageShopMessage()},
      To<&PrivacyTermsBasePopup::OnConsentReturned>(this));
}
void PrivacyTermsBasePopup::OnConsentReturned(Row<DServerCall> item, int error) {
  if (IsConsentAccepted(item, error) && !IsDestroyed()) ClosePopup();
}

// ---- minors

void PrivacyUnderagePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(descriptionLabel);
  CALL(OnContinueClick);
}

void PrivacyUnderagePopup::Initialize(const ClosedCallback& popupClosedCallback) {
  OnInitialise(popupClosedCallback);
  SetUpLinks(descriptionLabel);
}

void PrivacyUnderagePopup::OnContinueClick() {
  Data_Common::Tracking().Event_GDPR_Decline()->LogEvent();
  Storage::Set(silentSignInKey, false);
  ClosePopup();
}

void PrivacyUnderageShopPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  CALL(OnCancelClick);
  CALL(OnProceedClick);
}
void PrivacyUnderageShopPopup::OnCancelClick() {
  _hasConfirmed = false;
  ClosePopup();
}
void PrivacyUnderageShopPopup::OnProceedClick() {
  _hasConfirmed = true;
  Spinner::Show();
  Storage::User().SettingsData().SetGDPRConsent(
      {.hasConsentedTerms = UserSettingsData::GDPR_HasConsented(), .hasSeenUnderageShopMessage = true},
      To<&PrivacyUnderageShopPopup::OnConsentReturned>(this));
}
void PrivacyUnderageShopPopup::OnConsentReturned(Row<DServerCall> item, int error) {
  if (IsConsentAccepted(item, error) && !IsDestroyed()) ClosePopup();
}

}  // namespace UI::Popups
