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

struct Identity : Player {
  void StartAsGuest() {
    Start(R"({"userID": 7, "time": 1800000000, "displayName": "Guest", "avatarSource": 1, "avatar": 3, "image": "",
        "hasGooglePlay": ""})");
    EXPECT_TRUE(user().IsGuest());
  }
};

TEST_F(Identity, ThePictureChangesOnceTheServerAgrees) {
  StartAsGuest();
  EXPECT_TRUE(user().UsesInBuiltAvatar());
  EXPECT_EQ(user().InBuiltAvatarID(), 3);
  const auto chooseFifthPicture = [] { return AwaitAnswer([](auto callback) { user().SetInBuiltAvatar(4, nullptr, callback); }); };
  Refuse("profileSetAvatar", 700);
  EXPECT_EQ(chooseFifthPicture(), 700);
  EXPECT_EQ(user().InBuiltAvatarID(), 3);
  Allow("profileSetAvatar");
  EXPECT_EQ(chooseFifthPicture(), ErrorCode::SUCCESS);
  EXPECT_EQ(user().InBuiltAvatarID(), 5);
}

TEST_F(Identity, AMissingSocialPictureIsNotSent) {
  StartAsGuest();
  EXPECT_EQ(AwaitAnswer([](auto callback) { user().SetSocialAvatar(SocialNetworkID::Facebook, nullptr, callback); }),
      ErrorCode::SOCIAL_IMAGE_NULL);
  EXPECT_TRUE(Sent("profileSetAvatarConnection").IsNone());
}

TEST_F(Identity, GuestsChooseANameAfterTheTraining) {
  StartAsGuest();
  UserTutorialData& tutorials = user().TutorialData();
  EXPECT_FALSE(user().HasPickedUserName());
  EXPECT_FALSE(tutorials.ShouldShowNameSelection());
  tutorials.SetTutorialComplete(Tutorial::Training);
  EXPECT_TRUE(tutorials.ShouldShowNameSelection());

  Answer("profileSetName", R"({"displayName": "Fast Ann", "time": 1800000000})");
  EXPECT_EQ(AwaitAnswer([](auto callback) { user().SetGuestName(1, 2, 3, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(user().DisplayName(), "Fast Ann");
  EXPECT_FALSE(tutorials.ShouldShowNameSelection());
}

TEST_F(Identity, NamesOfLinkedAccountsAreRequestedOnce) {
  StartAsGuest();
  Answer("profileGetConnections", R"({"results": [{"typeID": 5, "display": "ann_g", "image": ""}, {"typeID": 99}, 3]})");
  EXPECT_EQ(AwaitAnswer([](auto callback) { user().GetUserNames(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(user().GooglePlayUserName(), "ann_g");
  server.Calls();
  EXPECT_EQ(AwaitAnswer([](auto callback) { user().GetUserNames(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls(), "");
}

TEST_F(Identity, LoggingOutForgetsThePlayerWhateverTheServerAnswers) {
  Start(existingPlayer);
  Refuse("sessionLogout", 500);
  EXPECT_EQ(AwaitAnswer([](auto callback) { user().Logout(callback); }), 500);
  EXPECT_FALSE(user().IsLoggedIn());
  EXPECT_EQ(user().UserID(), 0);
  EXPECT_EQ(user().CountryCode(), "");
  EXPECT_EQ(user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 0);
}

TEST_F(Identity, AFailedSignInAtTheAgeGateIsTriedAgain) {
  world::Make<Timers>();
  engine::Templates::Make("ui/UI", nullptr);
  const auto signIns = [&] { return std::ranges::count(server.Log(), "sessionGuest", &GameServerDouble::Request::call); };
  const auto popup = [] { return UIPopupManager::Instance()->CurrentPopup(); };
  Answer("sessionInit", R"({"time": 1800000000})");
  Refuse("sessionGuest", 700);
  UIScreenManager::SwitchScreen(UIScreenType::AgeGate, {.forceIfTransitioning = true, .recordScreenHistory = false});
  ASSERT_TRUE(world::Await([] { return UI::AgeGateScreen::Instance && !UIScreenManager::Transitioning(); }));
  UI::AgeGateScreen::Instance->SetAge(30);
  UI::AgeGateScreen::Instance->OnPressConfirmAge();

  ASSERT_TRUE(world::Await([&] { return popup().As<UI::Popups::PrivacyTermsPopup>(); }));
  world::Play(1);
  popup().As<UI::Popups::PrivacyTermsPopup>()->OnDeclineClick();  // signs in without the consent

  ASSERT_TRUE(world::Await([&] { return popup().As<UI::Popups::MessagePopup>(); })) << "the failure isn't reported";
  EXPECT_EQ(signIns(), 1);
  world::Play(1);
  popup().As<UI::Popups::MessagePopup>()->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return signIns() == 2; }));
}
