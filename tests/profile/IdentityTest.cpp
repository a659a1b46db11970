#include "core/Timers.h"
#include "engine/core/Random.h"
#include "engine/interface/Template.h"
#include "engine/storage/Files.h"
#include "game/profile/FavouritePreset.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/account/AgeGateScreen.h"
#include "ui/account/PrivacyPopups.h"

using engine::Owned, engine::Texture;

struct Identity : Player {};

TEST_F(Identity, NameAndPictureChangeOnceTheServerAgrees) {
  Start(
      R"({"userID": 7, "time": 1800000000, "displayName": "Guest", "avatarSource": 1, "avatar": 3, "image": "", "hasGooglePlay": ""})");
  EXPECT_TRUE(user().IsGuest());
  EXPECT_FALSE(user().HasPickedUserName());
  EXPECT_TRUE(user().UsesInBuiltAvatar());
  EXPECT_EQ(user().InBuiltAvatarID(), 3);
  Refuse("profileSetAvatar", 700);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().SetInBuiltAvatar(4, nullptr, callback); }), 700);
  EXPECT_EQ(user().InBuiltAvatarID(), 3);
  UserTutorialData& lessons = user().TutorialData();
  EXPECT_FALSE(lessons.ShouldShowNameSelection()) << "first comes a race";
  lessons.SetTutorialComplete(Tutorial::Training);
  EXPECT_TRUE(lessons.ShouldShowNameSelection());
  Answer("profileSetName", R"({"displayName": "Fast Ann", "time": 1800000000})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().SetGuestName(1, 2, 3, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(user().DisplayName(), "Fast Ann");
  EXPECT_FALSE(lessons.ShouldShowNameSelection());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().SetSocialAvatar(SocialNetworkID::Facebook, nullptr, callback); }),
      ErrorCode::SOCIAL_IMAGE_NULL);

  Answer("profileGetConnections", R"({"results": [{"typeID": 5, "display": "ann_g", "image": ""}, {"typeID": 99}, 3]})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().GetUserNames(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(user().GooglePlayUserName(), "ann_g");
  server.Calls();
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().GetUserNames(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls(), "") << "the names are known";
}

TEST_F(Identity, LoggingOutForgetsThePlayer) {
  Start(existingPlayer);
  Refuse("sessionLogout", 500);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().Logout(callback); }), 500);
  EXPECT_FALSE(user().IsLoggedIn());
  EXPECT_EQ(user().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include) + int(user().UserID()), 0);
  EXPECT_EQ(user().CountryCode(), "");
}

TEST(FavouritePreset, HasItsPictureInAFile) {
  const auto car = engine::MakeShared<UserCarData>("g1", "civic");
  const Owned<Texture> good = Texture::Create(256, 256);
  for (uint32_t& pixel : good->pixels) pixel = engine::RandomGenerator(int(&pixel - good->pixels.data())).Next();
  const UserCarData::Descriptor look = car->CarCustomiseData();
  FavouritePreset::SaveThumbnail(look, good.get());
  FavouritePreset favourite(look);
  EXPECT_EQ(favourite.GetThumbnail()->Width(), 256);
  favourite.DeleteThumbnail();
  EXPECT_FALSE(engine::Files::Exists(FavouritePreset::FavouriteThumbsFilePath(look)));
  EXPECT_TRUE(FavouritePreset::CarThumbFilename("Car=suv;Paint=red").starts_with("suv_"));
}

TEST_F(Identity, AFailedSignInAtTheAgeGateIsTriedAgain) {
  world::Make<Timers>();
  engine::Templates::Make("ui/UI", nullptr);
  const auto popups = UIPopupManager::Instance();
  const auto signIns = [&] { return std::ranges::count(server.Log(), "sessionGuest", &GameServerDouble::Request::call); };
  Answer("sessionInit", R"({"time": 1800000000})");
  Refuse("sessionGuest", 700);
  UIScreenManager::SwitchScreen(UIScreenType::AgeGate, {.forceIfTransitioning = true, .recordScreenHistory = false});
  ASSERT_TRUE(world::Await([] { return UI::AgeGateScreen::Instance && !UIScreenManager::Transitioning(); }));
  UI::AgeGateScreen::Instance->SetAge(30);
  UI::AgeGateScreen::Instance->OnPressConfirmAge();
  ASSERT_TRUE(world::Await([&] { return popups->CurrentPopup().As<UI::Popups::PrivacyTermsPopup>(); }));
  world::Play(1);
  popups->CurrentPopup().As<UI::Popups::PrivacyTermsPopup>()->OnDeclineClick();
  ASSERT_TRUE(world::Await([&] { return popups->CurrentPopup().As<UI::Popups::MessagePopup>(); }));
  EXPECT_EQ(signIns(), 1);
  world::Play(1);
  popups->CurrentPopup().As<UI::Popups::MessagePopup>()->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return signIns() == 2; }));
}
