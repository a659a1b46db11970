#include "game/data/sheets/ui/Copy/Settings.h"
#include "game/profile/UserSettingsData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/account/PrivacyPopups.h"
#include "ui/settings/SettingsPopup.h"

using namespace engine;
using namespace UI::Popups;

// A guest who hasn't agreed to the terms, with the settings open.
struct Networks : Interface {
  Networks() {
    SignIn();
    WithdrawConsent();
    SettingsPopup::ShowSettingsPopup({});
    world::Play(1);
  }
  static void WithdrawConsent() {
    AwaitSuccess([](auto answer) {
      Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = false, .hasSeenUnderageShopMessage = false}, answer);
    });
  }
  Ref<UIPopupBase> Press(const char* network, UIPopupType expectedPopup) {
    SceneObject::Find(network)->Get<KovraButton>()->Press();
    EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(expectedPopup); }));
    world::Play(1);
    return popups->CurrentPopup();
  }
  static std::string ButtonText(const char* network) {
    return SceneObject::Find(network)->FindDescendant("Value")->Get<TextLabel>()->Text();
  }
};

TEST_F(Networks, CanBeLinkedWithConsentAndUnlinkedAfterAConfirmation) {
  const std::string linkText = UICopy::Settings_User_Login()->copy(), unlinkText = UICopy::Settings_User_Disconnect()->copy();
  const UserData& user = Storage::User();
  for (const std::string name : {"Facebook", "GooglePlay"}) {
    SCOPED_TRACE(name);
    const char* const network = name.c_str();
    const auto isLinked = [&] { return name == "Facebook" ? user.HasFacebook() : user.HasGooglePlay(); };
    WithdrawConsent();
    for (const bool agrees : {false, true}) {
      const auto terms = Press(network, UIPopupType::Privacy_TermsNoticeFull).As<PrivacyTermsNoticeFullPopup>();
      if (agrees) terms->object->Get<Toggle>(Scope::Descendants)->SetValue(true);
      terms->object->FindDescendant(agrees ? "ConsentButton" : "DeclineButton")->Get<KovraButton>()->Press();
      ASSERT_TRUE(world::Await([&] { return !terms && isLinked() == agrees; }));
      EXPECT_EQ(UserSettingsData::GDPR_HasConsented(), agrees);
      EXPECT_TRUE(world::Await([&] { return ButtonText(network) == (agrees ? unlinkText : linkText); }, 3)) << agrees;
    }
    for (const bool confirms : {false, true}) {  // unlinking turns the player into a guest
      const auto confirmation = Press(network, UIPopupType::Message).As<MessagePopup>();
      if (confirms) confirmation->OnConfirmPressed();
      else confirmation->OnCancelPressed();
      world::Play(1);
      ASSERT_TRUE(world::Await([&] { return isLinked() != confirms; }));
      EXPECT_EQ(ButtonText(network), confirms ? linkText : unlinkText);
    }
    // After the first unlinking, the player has to choose a name.
    const bool isNamed = user.HasPickedUserName();
    world::Play(1);
    ASSERT_EQ(popups->IsPopupOpen(UIPopupType::NameGenerator), !isNamed);
    if (!isNamed) {
      popups->CurrentPopup()->ClosePopup();
      AwaitSuccess([](auto answer) { Storage::User().SetGuestName(1, 2, 1, answer); });
      world::Play(1);
    }
  }
}
