/*
 * Links a guest's account to networks and unlinks it again, by pressing the buttons of the
 * settings popup. The fixture opens the settings once, and each test goes through the table of
 * networks with the same user, so consent, links and the chosen name carry over from one network
 * to the next. The tests therefore set the consent that they need, and leave each network in a
 * state from which the next one can start.
 */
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

// The settings of a guest who hasn't agreed to the terms.
struct Networks : Interface {
  Networks() {
    SignIn();
    WithdrawConsent();
    SettingsPopup::ShowSettingsPopup({});
    world::Play(1);
  }

  static void WithdrawConsent() { StoreConsent(false); }
  static void StoreConsent(bool hasConsented) {
    AwaitSuccess([&](auto answer) {
      Storage::User().SettingsData().SetGDPRConsent(
          {.hasConsentedTerms = hasConsented, .hasSeenUnderageShopMessage = false}, answer);
    });
  }

  // Presses the network's button, and waits for the popup that it opens.
  Ref<UIPopupBase> PressAndAwait(const char* network, UIPopupType expectedPopup) {
    // The result has the base type, so callers cast it to the popup that they expect.
    SceneObject::Find(network)->Get<KovraButton>()->Press();
    EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(expectedPopup); }));
    world::Play(1);
    return popups->CurrentPopup();
  }

  static std::string ButtonText(const char* network) {
    return SceneObject::Find(network)->FindDescendant("Value")->Get<TextLabel>()->Text();
  }

  // Without a network, the player is a guest and has to choose a name, but only the first time.
  void ChooseNameIfMissing() {
    // Noted first, because it decides whether the popup for the name has to appear.
    const bool hasName = Storage::User().HasPickedUserName();
    world::Play(1);
    ASSERT_EQ(popups->IsPopupOpen(UIPopupType::NameGenerator), !hasName);
    if (hasName) return;
    popups->CurrentPopup()->ClosePopup();
    // Stores a name without the popup, so that the next call finds one and expects no question.
    AwaitSuccess([](auto answer) { Storage::User().SetGuestName(/*firstID=*/1, /*lastID=*/2, /*versionID=*/1, answer); });
    world::Play(1);
  }
};

// Both tests run through this table. The pointer to a member function lets one loop query a
// different method for each network.
constexpr struct Network {
  const char* button;
  bool (UserData::*isLinked)() const;
  bool IsLinked() const { return (Storage::User().*isLinked)(); }
} networks[] = {
    {"Facebook", &UserData::HasFacebook},
    {"GooglePlay", &UserData::HasGooglePlay},
};

// Functions rather than constants, so that the sheet is read when a test runs and not during
// static initialisation.
static std::string LinkText() { return UICopy::Settings_User_Login()->copy(); }
static std::string UnlinkText() { return UICopy::Settings_User_Disconnect()->copy(); }

TEST_F(Networks, AreOnlyLinkedWithConsent) {
  for (const Network& network : networks) {
    SCOPED_TRACE(network.button);
    // The previous network ended with consent, and with it a press would link at once instead of
    // showing the terms.
    WithdrawConsent();
    // Declines first: this leaves the network unlinked, so the second press has to ask again.
    for (const bool agrees : {false, true}) {
      const auto terms = PressAndAwait(network.button, UIPopupType::Privacy_TermsNoticeFull).As<PrivacyTermsNoticeFullPopup>();
      if (agrees) terms->object->Get<Toggle>(Scope::Descendants)->SetValue(true);
      terms->object->FindDescendant(agrees ? "ConsentButton" : "DeclineButton")->Get<KovraButton>()->Press();

      // Waits for both the end of the popup and the state of the link, as they needn't change in
      // the same frame.
      ASSERT_TRUE(world::Await([&] { return !terms && network.IsLinked() == agrees; }));
      EXPECT_EQ(UserSettingsData::GDPR_HasConsented(), agrees);
      const std::string expectedText = agrees ? UnlinkText() : LinkText();
      EXPECT_TRUE(world::Await([&] { return ButtonText(network.button) == expectedText; }, 3)) << agrees;
    }
  }
}

TEST_F(Networks, AreUnlinkedAfterAConfirmation) {
  StoreConsent(true);
  for (const Network& network : networks) {
    SCOPED_TRACE(network.button);
    SceneObject::Find(network.button)->Get<KovraButton>()->Press();  // with consent, a press links the network at once
    ASSERT_TRUE(world::Await([&] { return network.IsLinked() && ButtonText(network.button) == UnlinkText(); }));
    world::Play(1);

    // Cancels first, because the link has to survive for the second round.
    for (const bool confirms : {false, true}) {
      const auto confirmation = PressAndAwait(network.button, UIPopupType::Message).As<MessagePopup>();
      if (confirms) confirmation->OnConfirmPressed();
      else confirmation->OnCancelPressed();
      // After a cancellation the condition below holds from the start, so this pause is what gives
      // a wrong unlinking time to show.
      world::Play(1);
      ASSERT_TRUE(world::Await([&] { return network.IsLinked() != confirms; }));
      EXPECT_EQ(ButtonText(network.button), confirms ? LinkText() : UnlinkText());
    }
    // An ASSERT leaves only the method that contains it, so its failure has to be passed on here.
    ASSERT_NO_FATAL_FAILURE(ChooseNameIfMissing());
  }
}
