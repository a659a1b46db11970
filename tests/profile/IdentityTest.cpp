// The player's name, picture and linked accounts.
#include "game/profile/UserGarageData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

// Test fixture: a player without a chosen name or a linked account.
struct Guest : Player {
  // Picture 3 is the starting point that the picture tests below compare with.
  Guest() { StartWith(R"({"displayName": "Guest", "avatarSource": 1, "avatar": 3, "image": ""})"); }
};

// ---- picture

TEST_F(Guest, HasOneOfTheGamesPictures) {
  EXPECT_TRUE(User().UsesInBuiltAvatar());
  EXPECT_EQ(User().InBuiltAvatarID(), 3);
}

// One player goes through both outcomes, the refusal first: the picture must still be 3 from the
// fixture, so it can't have changed before the answer came. After the server agrees, index 4 gives
// id 5.
TEST_F(Guest, ChangesThePictureOnceTheServerAgrees) {
  // The function counts pictures from 0, but their ids begin at 1.
  const auto chooseFifthPicture = [] { return AwaitAnswer([](auto callback) { User().SetInBuiltAvatar(4, callback); }); };
  Refuse("profileSetAvatar", someError);
  EXPECT_EQ(chooseFifthPicture(), someError);
  EXPECT_EQ(User().InBuiltAvatarID(), 3);
  Allow("profileSetAvatar");
  EXPECT_EQ(chooseFifthPicture(), ErrorCode::SUCCESS);
  EXPECT_EQ(User().InBuiltAvatarID(), 5);
}

// The null picture is turned down with an error code of its own, and no request may reach the
// server.
TEST_F(Guest, CannotChooseAMissingSocialPicture) {
  EXPECT_EQ(AwaitAnswer([](auto callback) { User().SetSocialAvatar(SocialNetworkID::Facebook, nullptr, callback); }),
      ErrorCode::SOCIAL_IMAGE_NULL);
  EXPECT_TRUE(Sent("profileSetAvatarConnection").IsNone());
}

// ---- name

TEST_F(Guest, IsAskedForANameAfterTheTraining) {
  EXPECT_TRUE(User().IsGuest());
  EXPECT_FALSE(User().HasPickedUserName());
  UserTutorialData& tutorials = User().TutorialData();
  // Lacking a name isn't enough to be asked for one; the training has to be complete as well.
  EXPECT_FALSE(tutorials.ShouldShowNameSelection());
  tutorials.SetTutorialComplete(Tutorial::Training);
  EXPECT_TRUE(tutorials.ShouldShowNameSelection());
}

TEST_F(Guest, GetsTheNameThatTheServerComposes) {
  // Without the completed training, the name selection would stay hidden anyway and the last check
  // would prove nothing.
  User().TutorialData().SetTutorialComplete(Tutorial::Training);
  Answer("profileSetName", R"({"displayName": "Fast Ann"})");
  AwaitSuccess([](auto callback) { User().SetGuestName(/*first=*/1, /*last=*/2, /*version=*/3, callback); });
  EXPECT_EQ(User().DisplayName(), "Fast Ann");
  EXPECT_FALSE(User().TutorialData().ShouldShowNameSelection()) << "the player is asked for a name again";
}

// ---- accounts

TEST_F(Guest, RequestsTheNamesOfLinkedAccountsOnce) {
  // 5: Google Play. Unknown networks and invalid entries are ignored.
  Answer("profileGetConnections", R"({"results": [{"typeID": 5, "display": "ann_g", "image": ""}, {"typeID": 99}, 3]})");
  AwaitSuccess([](auto callback) { User().GetUserNames(callback); });
  EXPECT_EQ(User().GooglePlayUserName(), "ann_g");
  // The first request is removed from the record, so a call found below can only come from the
  // second GetUserNames.
  server.ForgetCalls();
  AwaitSuccess([](auto callback) { User().GetUserNames(callback); });
  EXPECT_EQ(server.TakeCalls(), "");
}

// This starts from the existing player instead of the guest. The caller still gets the server's
// error, but the local login, user ID, country and cars are cleared regardless.
TEST_F(Player, IsForgottenAfterLoggingOutEvenIfTheServerRefuses) {
  Start(existingPlayer);
  Refuse("sessionLogout", someError);
  EXPECT_EQ(AwaitAnswer([](auto callback) { User().Logout(callback); }), someError);
  EXPECT_FALSE(User().IsLoggedIn());
  EXPECT_EQ(User().UserID(), 0);
  EXPECT_EQ(User().CountryCode(), "");
  // Loaned cars are counted too, so that neither kind can be left behind.
  EXPECT_EQ(User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include), 0);
}
