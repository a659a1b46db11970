#pragma once
#include "engine/interface/Controls.h"
#include "game/data/DData.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/KovraButton.h"

class DExternalLink;
class DServerCall;

// What the player is told about data, and asked to agree to. Each popup has a text with links to the policy, the terms and the
// licence; the callback reads hasConfirmed where it matters.
namespace UI::Popups {

void SetUpLinks(engine::Ref<engine::TextLabel> text, std::initializer_list<Row<DExternalLink>> to);  // its links, in their order

// Consent is given with a tick and a button.
class PrivacyTermsBasePopup : public UIPopupBase {
 public:
  bool hasConfirmed() const { return _hasConfirmed; }
  void Initialize(const ClosedCallback& popupClosedCallback);
  void OnToggle();
  void OnDeclineClick();
  void OnConsentClick();
  void HandleBackButton() override {}  // it wants an answer
  void Declare(engine::Declaration& d) override;

 private:
  void ShowConsent();  // as the tick stands
  void OnConsentReturned(Row<DServerCall> item, int error);
  engine::Ref<engine::TextLabel> confirmationLabel;
  engine::Ref<engine::Toggle> toggle;
  engine::Ref<KovraButton> declineButton, consentButton;  // the first may be absent
  bool _hasConfirmed = false;
};

class PrivacyTermsPopup : public PrivacyTermsBasePopup {
 public:
  static void ShowPrivacyTermsPopup(const ClosedCallback& popupClosedCallback);
};
// Nothing in the game opens this one.
class PrivacyTermsNoticePopup : public PrivacyTermsBasePopup {
 public:
  static void ShowPrivacyTermsNoticePopup(const ClosedCallback& popupClosedCallback);
};
class PrivacyTermsNoticeFullPopup : public PrivacyTermsBasePopup {
 public:
  static void ShowTermsNoticeFullPopup(const ClosedCallback& popupClosedCallback);
};

// For those who are too young to agree.
class PrivacyUnderagePopup : public UIPopupBase {
 public:
  static void ShowPrivacyUnderagePopup(const ClosedCallback& popupClosedCallback);
  void Initialize(const ClosedCallback& popupClosedCallback);
  void OnContinueClick();
  void HandleBackButton() override {}
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> descriptionLabel;
};

// Before they enter the store. Nothing in the game opens it.
class PrivacyUnderageShopPopup : public UIPopupBase {
 public:
  static void ShowPrivacyUnderageShopPopup(const ClosedCallback& popupClosedCallback);
  bool hasConfirmed() const { return _hasConfirmed; }
  void Initialize(const ClosedCallback& popupClosedCallback) { OnInitialise(popupClosedCallback); }
  void OnCancelClick();
  void OnProceedClick();
  void Declare(engine::Declaration& d) override;

 private:
  void OnConsentReturned(Row<DServerCall> item, int error);
  bool _hasConfirmed = false;
};

}  // namespace UI::Popups
