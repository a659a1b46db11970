#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/WireFormat.h"
#include "tests/HttpServer.h"
#include "tests/RefusingServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/widgets/RichTextLinkSelector.h"
#include "ui/account/AgeGateScreen.h"
#include "ui/account/NameGeneratorPopup.h"
#include "ui/account/PrivacyPopups.h"

using namespace engine;
using namespace UI::Popups;

// The questions for a new player: name, avatar, age and consent.
struct NewAccount : Interface {
  static void Press(Component& container, const char* part) {  // skips the animation of the button
    container.object->FindDescendant(part)->Get<KovraButton>(Scope::Descendants)->onClick();
  }
  static Ref<NameGeneratorPopup> AskForName(bool backButtonAllowed = false) {  // opens the popup, and waits for the first names
    const auto popup = NameGeneratorPopup::ShowNameGeneratorPopup({}, backButtonAllowed);
    EXPECT_TRUE(world::Await([&] { return popup->object->FindDescendant("BtnNext")->IsSwitchedOn(); }));
    return popup;
  }
  static Ref<TextLabel> NameLabel(Component& popup, const std::string& row) {  // the label that is visible if the row is selected
    return popup.object->FindDescendant(row)->FindDescendant("OnState/Caption")->Get<TextLabel>();
  }
};

TEST_F(NewAccount, HasTheChosenNameAndAvatar) {
  SignIn();
  const auto popup = AskForName();
  Press(*popup, "Name3");
  EXPECT_FALSE(popup->object->FindDescendant("Name1/OnState")->IsActive()) << "two names are selected";
  popup->OnPressMore();
  world::Play(.5);
  PressEscape();
  world::Play(1);
  ASSERT_TRUE(popup) << "the back key closes more than the list of avatars";
  // The popup shows the next avatars of the list beside the one that is chosen here.
  constexpr int anyAvatar = 5;
  popup->object->FindDescendant("Content")->Children()[anyAvatar]->Get<KovraButton>()->onClick();
  Press(*popup, "Face2");
  world::Play(.5);
  EXPECT_GT(RectOf(*popup->object->FindDescendant("Face2/Frame")).LocalScale().x, 1.1f) << "the selected avatar isn't enlarged";
  const std::string name = NameLabel(*popup, "Name3")->Text();
  const Ref<Texture> face = popup->object->FindDescendant("Face2/Frame/Face")->Get<RawImage>()->GetTexture();
  popup->OnPressConfirm();
  ASSERT_TRUE(world::Await([&] { return !popup; }));
  EXPECT_EQ(Storage::User().DisplayName(), name);
  EXPECT_EQ(Assets::LoadInBuiltAvatar(Storage::User().InBuiltAvatarID()), face);
}

TEST_F(NewAccount, LoadingMoreNamesKeepsTheSpinnerOfTheConfirmation) {
  SignIn();
  AskForName();
  const Row<DServerCall> nameRequest = Data_Common::ServerCalls().nameReserve();
  ASSERT_TRUE(IsCallRunning(nameRequest));
  UI::Spinner::Show();  // the confirmation shows the spinner, too
  ASSERT_TRUE(world::Await([&] { return !IsCallRunning(nameRequest); }));
  world::Frames(2);
  EXPECT_TRUE(UI::Spinner::IsVisible());
  UI::Spinner::Hide();
}

TEST_F(NewAccount, NamesScrollFromTheirPreviousPositions) {
  SignIn();
  const auto popup = AskForName();
  world::Play(1);
  const Ref<TextLabel> first = NameLabel(*popup, "Name1"), second = NameLabel(*popup, "Name2");
  const std::string name = second->Text();
  const float previousY = second->rect.Position().y;
  popup->RandomiseNames();
  EXPECT_EQ(first->Text(), name);
  EXPECT_TRUE(first->object->IsActive()) << "the selection doesn't follow the name";
  EXPECT_FALSE(second->object->IsActive());
  EXPECT_NEAR(first->rect.Position().y, previousY, 2);
  world::Play(.5);
  EXPECT_GT(first->rect.Position().y, previousY + 50);
}

// Each new name appears in the third row, and the others move up.
TEST_F(NewAccount, NeverRunsOutOfNewNames) {
  SignIn();
  const auto popup = AskForName(/*backButtonAllowed=*/true);
  const auto name = [&](const char* row) { return NameLabel(*popup, row)->Text(); };
  std::set<std::string> seen{name("Name1"), name("Name2")};
  for (int times = 0; times < 70; ++times) {
    EXPECT_TRUE(seen.insert(name("Name3")).second) << times;
    const std::string third = name("Name3");
    ASSERT_TRUE(world::Await([&] {
      if (name("Name3") == third) popup->RandomiseNames();  // the next names may still be loading
      return name("Name3") != third;
    }));
    EXPECT_EQ(name("Name2"), third);
  }
  PressEscape();
  world::Play(1);
  EXPECT_FALSE(popup) << "the back key doesn't close the popup";
}

// The popup drops old names when it has more than MaxNames, but not those that the player hasn't seen.
TEST_F(NewAccount, ShowsTheFirstNamesOfALargePage) {
  HttpServer server;
  server.Put("/.*", [](const httplib::Request& request, httplib::Response& response) {
    Value::List names;
    for (int i = 0; i < NameGeneratorPopup::MaxNames + 1; ++i) names.push_back(Value::Map{{"display", "Fox" + std::to_string(i)}});
    const std::string session = request.get_header_value(WireFormat::sessionHeader);
    const Value answer = Value::Map{{"status", "ok"}, {"results", names}};
    response.set_content(WriteJson(Value::Map{{"p", WireFormat::Seal(answer, session)}}), WireFormat::contentType);
  });
  server.Start();
  Storage::ServerSettings().SetServerURL(server.Address() + "/");
  const auto popup = AskForName();
  EXPECT_EQ(NameLabel(*popup, "Name1")->Text(), "Fox0");
}

TEST_F(NewAccount, ContinuesWithoutANameIfTheServerHasNone) {
  const RefusingServer refusing;
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  const auto popup = NameGeneratorPopup::ShowNameGeneratorPopup(/*callback=*/{}, /*backButtonAllowed=*/false);
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  EXPECT_TRUE(popup);
  popups->GetPopupInstance<MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return !popup; }));
}

TEST_F(NewAccount, PlayersFromSixteenCanConsent) {
  for (auto [age, popupType] : {std::pair{15, UIPopupType::Privacy_Underage}, {16, UIPopupType::Privacy_Terms}}) {
    const auto gate = Create<UI::AgeGateScreen>("screens/AgeGateScreen");
    gate->SetAge(age);
    gate->OnPressConfirmAge();
    EXPECT_TRUE(popups->IsPopupOpen(popupType)) << age;
    gate->object->Destroy();
    UIPopupManager::CloseAllActivePopups();
  }
}

TEST_F(NewAccount, TheTermsCanBeRead) {
  PrivacyTermsPopup::ShowPrivacyTermsPopup({});
  Data_Common::ExternalLinks().Legal_Privacy()->android = "page:of privacy";  // an address that no browser opens
  world::Play(.5);
  const Ref<SceneObject> terms = popups->CurrentPopup()->object;
  terms->Get<RichTextLinkSelector>(Scope::Descendants)->object->FindDescendant("link")->Get<KovraButton>()->Press();
  EXPECT_TRUE(logged.Has("page:of privacy"));
}

TEST_F(NewAccount, ConsentNeedsATick) {
  KovraAudio::AudioManager::Initialize();
  PrivacyTermsPopup::ShowPrivacyTermsPopup({});
  const Ref<UIPopupBase> terms = popups->CurrentPopup();
  const Ref<KovraButton> consentButton = terms->object->FindDescendant("ConsentButton")->Get<KovraButton>();
  EXPECT_FALSE(consentButton->IsInteractable());
  terms->object->Get<Toggle>(Scope::Descendants)->SetValue(true);
  EXPECT_TRUE(consentButton->IsInteractable());
  EXPECT_TRUE(Data_Audio::sounds().UISmallClick()->IsPlaying());
}

TEST_F(NewAccount, StoresAgeAndConsent) {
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
    AwaitSuccess([](auto done) { Storage::User().InitUserAndServer(done); });
    Go(UIScreenType::AgeGate);
    const Ref<SceneObject> gate = screens->GetCurrentScreenInstance()->object, next = gate->FindDescendant("NextButton");
    const Ref<Slider> slider = gate->Get<Slider>(Scope::Descendants);
    EXPECT_FALSE(next->IsActive());
    for (const int value : {50, 0, age}) {
      slider->SetValue(float(value) / 100);
      EXPECT_EQ(gate->FindDescendant("AgeText")->Get<TextLabel>()->Text(), std::to_string(value));
      EXPECT_EQ(next->IsActive(), value > 0);
    }
    next->Get<KovraButton>()->Press();
    world::Play(1);
    const Ref<SceneObject> question = popups->CurrentPopup()->object;
    if (consents) question->Get<Toggle>(Scope::Descendants)->SetValue(true);
    question->FindDescendant(button)->Get<KovraButton>()->Press();
    ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::UserStart; }));
    EXPECT_EQ(Storage::User().GetAge(), age);
    EXPECT_EQ(UserSettingsData::GDPR_HasConsented(), consents);
    EXPECT_TRUE(Storage::User().IsLoggedIn());
    AwaitSuccess([](auto done) { Storage::User().Logout(done); });
    world::Play(1);
  }
}

TEST_F(NewAccount, ContinuesOnceANameIsChosen) {
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  Go(UIScreenType::Login);
  for (const bool confirms : {false, true}) {
    Press(*screens->GetCurrentScreenInstance(), "GuestButton");
    const auto popup = popups->GetPopupInstance<NameGeneratorPopup>(UIPopupType::NameGenerator);
    ASSERT_TRUE(popup);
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
  for (const int age : {15, 16}) {
    Storage::User().SetAge(age);
    Go(UIScreenType::Login);
    for (const char* part : {"Facebook", "Body", "Headline"})
      EXPECT_EQ(screens->GetCurrentScreenInstance()->object->FindDescendant(part)->IsActive(), age == 16) << part << " at " << age;
    EXPECT_EQ(Data_Audio::sounds().UIMissionText()->IsPlaying(), age == 16);  // the invitation is typed
    Go(UIScreenType::Home);
  }
}
