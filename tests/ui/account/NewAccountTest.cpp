#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/HttpServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "ui/account/AgeGateScreen.h"
#include "ui/account/NameGeneratorPopup.h"
#include "ui/account/PrivacyPopups.h"

using namespace engine;
using namespace UI::Popups;

// What a new player is asked.
struct NewAccount : Interface {
  static void Press(Component& in, const char* part) { in.object->Nearest(part)->Get<KovraButton>(Reach::Below)->onClick(); }
};

TEST_F(NewAccount, HasTheNameAndTheFaceThatWereChosen) {
  SignIn();
  const auto popup = NameGeneratorPopup::ShowNameGeneratorPopup({}, false);
  ASSERT_TRUE(world::Await([&] { return popup->object->Nearest("BtnNext")->IsSwitchedOn(); }));
  Press(*popup, "Name3");
  EXPECT_FALSE(popup->object->Nearest("Name1/OnState")->IsActive()) << "only one is chosen";
  popup->object->Nearest("Content")->Children()[5]->Get<KovraButton>()->onClick();  // of all faces; the next ones stand beside it
  Press(*popup, "Face2");
  const std::string name = popup->object->Nearest("Name3/OnState/Caption")->Get<TextLabel>()->Text();
  const Ref<Texture> face = popup->object->Nearest("Face2/Frame/Face")->Get<RawImage>()->GetTexture();
  world::Play(.5);  // it closes only once it has opened, and the server may be quicker
  popup->OnPressConfirm();
  ASSERT_TRUE(world::Await([&] { return !popup; }));
  EXPECT_EQ(Storage::User().DisplayName(), name);
  EXPECT_EQ(Assets::LoadInBuiltAvatar(Storage::User().InBuiltAvatarID()), face);
}

TEST_F(NewAccount, MoreNamesComeWithoutASignThatTheChoiceIsKnown) {
  SignIn();
  const auto popup = NameGeneratorPopup::ShowNameGeneratorPopup({}, false);
  ASSERT_TRUE(world::Await([&] { return popup->object->Nearest("BtnNext")->IsSwitchedOn(); }));
  const Row<DServerCall> more = Data_Common::ServerCalls().nameReserve();
  ASSERT_FALSE(more->CanStartCall());
  UI::Spinner::Show(false, nullptr);  // as the choice does
  ASSERT_TRUE(world::Await([&] { return more->CanStartCall(); }));
  world::Frames(2);
  EXPECT_TRUE(UI::Spinner::IsVisible());
  UI::Spinner::Hide();
}

TEST_F(NewAccount, OtherNamesRollInFromWhereTheyStood) {
  SignIn();
  const auto popup = NameGeneratorPopup::ShowNameGeneratorPopup({}, false);
  ASSERT_TRUE(world::Await([&] { return popup->object->Nearest("BtnNext")->IsSwitchedOn(); }));
  world::Play(1);
  const auto chosen = [&](const char* row) { return popup->object->Nearest(row)->Get<TextLabel>(Reach::Below); };
  const Ref<TextLabel> second = chosen("Name2/OnState/Caption"), first = chosen("Name1/OnState/Caption");
  const std::string name = second->Text();
  const float stood = second->rect.Position().y;
  popup->RandomiseNames();
  EXPECT_EQ(first->Text(), name);
  EXPECT_NEAR(first->rect.Position().y, stood, 2);
  world::Play(.5);
  EXPECT_GT(first->rect.Position().y, stood + 50);
}

TEST_F(NewAccount, GoesOnWithoutANameWhereNoneCanBeHad) {
  HttpServer failing;
  failing.Put("/.*", [](const httplib::Request&, httplib::Response& reply) {
    reply.set_content(R"({"error": 0, "message": "there are no names"})", "text/plain");
  });
  failing.Start();
  Storage::ServerSettings().SetServerURL(failing.Address() + "/");
  const auto popup = NameGeneratorPopup::ShowNameGeneratorPopup({}, false);
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  EXPECT_TRUE(popup);
  popups->GetPopupInstance<MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return !popup; }));
}

TEST_F(NewAccount, WhoIsOldEnoughMayAgreeToTheTermsWithATick) {
  for (auto [age, asked] : {std::pair{15, UIPopupType::Privacy_Underage}, {16, UIPopupType::Privacy_Terms}}) {
    const auto gate = Place<UI::AgeGateScreen>("screens/AgeGateScreen");
    gate->SetAge(age);
    gate->OnPressConfirmAge();
    EXPECT_TRUE(popups->IsPopupOpen(asked)) << age;
    gate->object->Destroy();
    if (asked != UIPopupType::Privacy_Terms) UIPopupManager::CloseAllActivePopups();
  }
  const auto terms = popups->GetPopupInstance<PrivacyTermsPopup>(UIPopupType::Privacy_Terms);
  const Ref<KovraButton> agree = terms->object->Nearest("ConsentButton")->Get<KovraButton>();
  EXPECT_FALSE(agree->IsInteractable());
  KovraAudio::AudioManager::Initialize();
  terms->object->Get<Toggle>(Reach::Below)->SetValue(true);
  EXPECT_TRUE(agree->IsInteractable());
  EXPECT_TRUE(Data_Audio::sounds().UISmallClick()->IsPlaying());
}

TEST_F(NewAccount, OnlyAdultsAreInvitedToNetworks) {
  SignIn();
  KovraAudio::AudioManager::Initialize();
  for (const int age : {15, 16}) {
    Storage::User().SetAge(age);
    Go(UIScreenType::Login);
    for (const char* part : {"Facebook", "Body", "Headline"})
      EXPECT_EQ(screens->GetCurrentScreenInstance()->object->Nearest(part)->IsActive(), age == 16) << part << " at " << age;
    EXPECT_EQ(Data_Audio::sounds().UIMissionText()->IsPlaying(), age == 16);  // the invitation is typed
    Go(UIScreenType::Home);
  }
}
