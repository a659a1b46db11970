#include "core/Timers.h"
#include "engine/interface/Template.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/account/AgeGateScreen.h"
#include "ui/account/PrivacyPopups.h"

// The player's name, picture and linked accounts.
struct Identity : Player {
  void StartAsGuest() {
    // hasGooglePlay: id of the linked account; "": none
    StartWith(R"({"displayName": "Guest", "avatarSource": 1, "avatar": 3, "image": "", "hasGooglePlay": ""})");
    EXPECT_TRUE(User().IsGuest());
  }
};

TEST_F(Identity, ThePictureChangesOnceTheServerAgrees) {
  StartAsGuest();
  EXPECT_TRUE(User().UsesInBuiltAvatar());
  EXPECT_EQ(User().InBuiltAvatarID(), 3);
  // The function counts pictures from 0, but their ids begin at 1.
  const auto chooseFifthPicture = [] { return AwaitAnswer([](auto callback) { User().SetInBuiltAvatar(4, callback); }); };
  Refuse("profileSetAvatar", someError);
  EXPECT_EQ(chooseFifthPicture(), someError);
  EXPECT_EQ(User().InBuiltAvatarID(), 3);
  Allow("profileSetAvatar");
  EXPECT_EQ(chooseFifthPicture(), ErrorCode::SUCCESS);
  EXPECT_EQ(User().InBuiltAvatarID(), 5);
}

TEST_F(Identity, AMissingSocialPictureIsNotSent) {
  StartAsGuest();
  EXPECT_EQ(AwaitAnswer([](auto callback) { User().SetSocialAvatar(SocialNetworkID::Facebook, nullptr, callback); }),
      ErrorCode::SOCIAL_IMAGE_NULL);
  EXPECT_TRUE(Sent("profileSetAvatarConnection").IsNone());
}

TEST_F(Identity, GuestsChooseANameAfterTheTraining) {
  StartAsGuest();
  UserTutorialData& tutorials = User().TutorialData();
  EXPECT_FALSE(User().HasPickedUserName());
  EXPECT_FALSE(tutorials.ShouldShowNameSelection());
  tutorials.SetTutorialComplete(Tutorial::Training);
  EXPECT_TRUE(tutorials.ShouldShowNameSelection());

  Answer("profileSetName", R"({"displayName": "Fast Ann"})");
  // The server composes the name from its lists.
  AwaitSuccess([](auto callback) { User().SetGuestName(/*first=*/1, /*last=*/2, /*version=*/3, callback); });
  EXPECT_EQ(User().DisplayName(), "Fast Ann");
  EXPECT_FALSE(tutorials.ShouldShowNameSelection());
}

TEST_F(Identity, NamesOfLinkedAccountsAreRequestedOnce) {
  StartAsGuest();
  // 5: Google Play. Unknown networks and invalid entries are ignored.
  Answer("profileGetConnections", R"({"results": [{"typeID": 5, "display": "ann_g", "image": ""}, {"typeID": 99}, 3]})");
  AwaitSuccess([](auto callback) { User().GetUserNames(callback); });
  EXPECT_EQ(User().GooglePlayUserName(), "ann_g");
  server.ForgetCalls();
  AwaitSuccess([](auto callback) { User().GetUserNames(callback); });
  EXPECT_EQ(server.TakeCalls(), "");
}

TEST_F(Identity, LoggingOutForgetsThePlayerWhateverTheServerAnswers) {
  Start(existingPlayer);
  Refuse("sessionLogout", someError);
  EXPECT_EQ(AwaitAnswer([](auto callback) { User().Logout(callback); }), someError);
  EXPECT_FALSE(User().IsLoggedIn());
  EXPECT_EQ(User().UserID(), 0);
  EXPECT_EQ(User().CountryCode(), "");
  EXPECT_EQ(User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 0);
}

// ---- the age gate, on which a new player signs in

struct AgeGate : Player {
  AgeGate() {
    world::Make<Timers>();
    engine::Templates::Make("ui/UI", nullptr);
    Answer("sessionInit", Value::Map{{"time", sessionStart}});
    UIScreenManager::SwitchScreen(UIScreenType::AgeGate, {.forceIfTransitioning = true, .recordScreenHistory = false});
    EXPECT_TRUE(world::Await([] { return UI::AgeGateScreen::Instance && !UIScreenManager::Transitioning(); }));
  }
  template <class T> static engine::Ref<T> AwaitPopup() {
    const auto popup = [] { return UIPopupManager::Instance()->CurrentPopup().As<T>(); };
    EXPECT_TRUE(world::Await([&] { return bool(popup()); }));
    world::Play(1);  // waits until the popup has opened
    return popup();
  }
  static void ConfirmAge(int age) {
    UI::AgeGateScreen::Instance->SetAge(age);
    UI::AgeGateScreen::Instance->OnPressConfirmAge();
  }
  long SignIns() { return std::ranges::count(server.Log(), "sessionGuest", &GameServerDouble::Request::call); }
};

TEST_F(AgeGate, AFailedSignInIsTriedAgain) {
  Refuse("sessionGuest", someError);
  ConfirmAge(30);
  AwaitPopup<UI::Popups::PrivacyTermsPopup>()->OnDeclineClick();  // signs in without the consent
  const auto failure = AwaitPopup<UI::Popups::MessagePopup>();
  ASSERT_TRUE(failure) << "the failure isn't reported";
  EXPECT_EQ(SignIns(), 1);
  failure->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return SignIns() == 2; }));
}
