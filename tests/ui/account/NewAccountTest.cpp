/*
 * Leads a new player through the age gate, the consent to the terms, the login screen and the
 * choice of a name. Some tests create a single screen or popup and check one rule, others go
 * through the real sequence of screens and check what is stored in the profile. Loops repeat a
 * sequence with different answers, so each round has to undo or leave what the previous one
 * opened. Tests that check sounds initialise the audio manager first.
 */
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/RichTextLinkSelector.h"
#include "ui/account/AgeGateScreen.h"
#include "ui/account/NameGeneratorPopup.h"
#include "ui/account/PrivacyPopups.h"

using namespace engine;
using namespace UI::Popups;

// The questions for a new player: age, consent, and the name after the training.
struct NewAccount : Interface {};

// Tests both sides of the limit: 15 leads to the popup for the underage, 16 to the terms.
TEST_F(NewAccount, PlayersFromSixteenCanConsent) {
  for (auto [age, popupType] : {std::pair{15, UIPopupType::Privacy_Underage}, {16, UIPopupType::Privacy_Terms}}) {
    const auto gate = Create<UI::AgeGateScreen>("screens/AgeGateScreen");
    gate->SetAge(age);
    gate->OnPressConfirmAge();
    EXPECT_TRUE(popups->IsPopupOpen(popupType)) << age;
    // Removes the gate and its popup, so that the second age starts without leftovers of the
    // first.
    gate->object->Destroy();
    UIPopupManager::CloseAllActivePopups();
  }
}

TEST_F(NewAccount, TheTermsCanBeRead) {
  PrivacyTermsPopup::ShowPrivacyTermsPopup({});
  // Replaced after the popup has been shown, so the new address counts only if the link looks it
  // up later.
  Data_Common::ExternalLinks().Legal_Privacy()->android = "page:of privacy";  // an address that no browser opens
  world::Play(.5);
  const Ref<SceneObject> terms = popups->CurrentPopup()->object;
  terms->Get<RichTextLinkSelector>(Scope::Descendants)->object->FindDescendant("link")->Get<KovraButton>()->Press();
  // The address that the link tried to open is found in the log.
  EXPECT_TRUE(logged.Has("page:of privacy"));
}

TEST_F(NewAccount, ConsentNeedsATick) {
  // Needed for the last check, which looks for the sound of the tick.
  KovraAudio::AudioManager::Initialize();
  PrivacyTermsPopup::ShowPrivacyTermsPopup({});
  const Ref<UIPopupBase> terms = popups->CurrentPopup();
  const Ref<KovraButton> consentButton = terms->object->FindDescendant("ConsentButton")->Get<KovraButton>();
  EXPECT_FALSE(consentButton->IsInteractable());
  terms->object->Get<Toggle>(Scope::Descendants)->SetValue(true);
  EXPECT_TRUE(consentButton->IsInteractable());
  EXPECT_TRUE(Data_Audio::sounds().UISmallClick()->IsPlaying());
}

// Moves the slider to several ages, ending with this one. The button that confirms the age is hidden at age 0.
static void ChooseAge(SceneObject& gate, int age) {
  const Ref<SceneObject> nextButton = gate.FindDescendant("NextButton");
  const Ref<Slider> slider = gate.Get<Slider>(Scope::Descendants);
  EXPECT_FALSE(nextButton->IsActive());
  // 0 comes between two other ages to show that the button disappears again after it has been
  // visible.
  for (const int value : {50, 0, age}) {
    // The slider runs from 0 to 1 for 0 to 100 years; 15 is set as 0.15 and has to be displayed as
    // "15".
    slider->SetValue(float(value) / 100);
    EXPECT_EQ(gate.FindDescendant("AgeText")->Get<TextLabel>()->Text(), std::to_string(value));
    EXPECT_EQ(nextButton->IsActive(), value > 0);
  }
}

TEST_F(NewAccount, StoresAgeAndConsent) {
  // Each row is one player. The button is the one to press in the popup that follows the age, and
  // exists in the popup for that age.
  const struct {
    int age;
    const char* button;
    bool consents;
  } answers[] = {
      {15, "ContinueButton", false},  // too young to consent
      {29, "DeclineButton", false},
      {16, "ConsentButton", true},
  };
  for (auto& [age, button, consents] : answers) {
    SCOPED_TRACE(age);
    // Each round needs a user of its own, which the logout at the end of the previous round makes
    // possible.
    AwaitSuccess([](auto done) { Storage::User().InitUserAndServer(done); });
    Go(UIScreenType::AgeGate);
    const Ref<SceneObject> gate = screens->GetCurrentScreenInstance()->object;
    ChooseAge(*gate, age);
    gate->FindDescendant("NextButton")->Get<KovraButton>()->Press();
    world::Play(1);

    const Ref<SceneObject> question = popups->CurrentPopup()->object;
    // The button for consent can't be pressed before the box is ticked.
    if (consents) question->Get<Toggle>(Scope::Descendants)->SetValue(true);
    question->FindDescendant(button)->Get<KovraButton>()->Press();

    // Each of the answers leads on to this screen; a refusal doesn't keep the player out.
    ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::UserStart; }));
    EXPECT_EQ(Storage::User().GetAge(), age);
    EXPECT_EQ(UserSettingsData::GDPR_HasConsented(), consents);
    EXPECT_TRUE(Storage::User().IsLoggedIn());

    // Ends the session, or the next round would go on with this player's age and consent.
    AwaitSuccess([](auto done) { Storage::User().Logout(done); });
    world::Play(1);
  }
}

TEST_F(NewAccount, ContinuesOnceANameIsChosen) {
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  Go(UIScreenType::Login);
  // Cancels first, since this returns to the login screen, where the button can be pressed again.
  // Confirming leaves that screen.
  for (const bool confirms : {false, true}) {
    const Ref<SceneObject> guestButton = screens->GetCurrentScreenInstance()->object->FindDescendant("GuestButton");
    guestButton->Get<KovraButton>(Scope::Descendants)->onClick();
    const auto popup = popups->GetPopupInstance<NameGeneratorPopup>(UIPopupType::NameGenerator);
    ASSERT_TRUE(popup);
    // The popup can be confirmed once its names have arrived.
    ASSERT_TRUE(world::Await([&] { return popup->object->FindDescendant("BtnNext")->IsSwitchedOn(); }));
    world::Play(.5);

    if (confirms) popup->OnPressConfirm();
    else PressEscape();
    ASSERT_TRUE(world::Await([&] { return !popup; }));
    world::Play(1);
    EXPECT_EQ(UIScreenManager::CurrentScreen(), confirms ? UIScreenType::UpdatingContent : UIScreenType::Login);
  }
}

TEST_F(NewAccount, OnlyAdultsAreInvitedToNetworks) {
  SignIn();
  KovraAudio::AudioManager::Initialize();
  // The last age without an invitation and the first one with it.
  for (const int age : {UserData::ConsentingAge - 1, UserData::ConsentingAge}) {
    const bool isAdult = age == UserData::ConsentingAge;
    // Set before the login screen opens, which decides by the age what it shows.
    Storage::User().SetAge(age);
    Go(UIScreenType::Login);
    for (const char* part : {"Facebook", "Body", "Headline"})
      EXPECT_EQ(screens->GetCurrentScreenInstance()->object->FindDescendant(part)->IsActive(), isAdult) << part << " at " << age;
    EXPECT_EQ(Data_Audio::sounds().UIMissionText()->IsPlaying(), isAdult);  // plays while the invitation appears letter by letter
    // Leaves the login screen, so that the next round enters it anew with the other age.
    Go(UIScreenType::Home);
  }
}
