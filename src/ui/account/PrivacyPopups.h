#pragma once
#include <initializer_list>
#include "engine/interface/Controls.h"
#include "game/data/DData.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/KovraButton.h"

class DExternalLink;

// Popups about data protection and consent.
namespace UI::Popups {

// Makes the links in the text open these pages: the first link the first page, and so on.
void SetUpLinks(engine::Ref<engine::TextLabel> text, std::initializer_list<Row<DExternalLink>> links);

// Base of the popups in which the player consents with a tick and a button. Their text links to the privacy policy, the terms and
// the licence.
class PrivacyTermsBasePopup : public UIPopupBase {
 public:
  bool hasConfirmed() const { return _hasConfirmed; }  // true once the server has stored the player's consent
  void Initialize(const ClosedCallback& popupClosedCallback);
  void OnToggle();
  void OnDeclineClick();
  void OnConsentClick();
  void HandleBackButton() override {}  // the player can't leave without an answer
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateConsentButton();  // enables the button only if the box is ticked

  engine::Ref<engine::TextLabel> confirmationLabel;
  engine::Ref<engine::Toggle> toggle;
  engine::Ref<KovraButton> declineButton;  // null in popups that can't be declined
  engine::Ref<KovraButton> consentButton;
  bool _hasConfirmed = false;
};

// The popup for new players who are old enough to consent.
class PrivacyTermsPopup : public PrivacyTermsBasePopup {
 public:
  static void ShowPrivacyTermsPopup(const ClosedCallback& popupClosedCallback);
};
// The popup for players who link a social network account without having consented before.
class PrivacyTermsNoticeFullPopup : public PrivacyTermsBasePopup {
 public:
  static void ShowTermsNoticeFullPopup(const ClosedCallback& popupClosedCallback);
};

// The popup for players who are too young to consent. Its text has the same links.
class PrivacyUnderagePopup : public UIPopupBase {
 public:
  static void ShowPrivacyUnderagePopup(const ClosedCallback& popupClosedCallback);
  void Initialize(const ClosedCallback& popupClosedCallback);
  void OnContinueClick();
  void HandleBackButton() override {}  // the player has to press the button
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> descriptionLabel;
};

// ---- not opened by the game yet, but by --demo popups:notice and popups:shop

// The popup for players who have consented before, but have to accept changed terms.
class PrivacyTermsNoticePopup : public PrivacyTermsBasePopup {
 public:
  static void ShowPrivacyTermsNoticePopup(const ClosedCallback& popupClosedCallback);
};

// The popup for minors who are about to enter the store.
class PrivacyUnderageShopPopup : public UIPopupBase {
 public:
  static void ShowPrivacyUnderageShopPopup(const ClosedCallback& popupClosedCallback);
  bool hasConfirmed() const { return _hasConfirmed; }
  void Initialize(const ClosedCallback& popupClosedCallback) { OnInitialise(popupClosedCallback); }
  void OnCancelClick();
  void OnProceedClick();
  void Declare(engine::Declaration& d) override;

 private:
  bool _hasConfirmed = false;
};

}  // namespace UI::Popups
