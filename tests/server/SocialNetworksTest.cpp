/*
 * Sends session calls to a test server and checks, from its answers and error codes, how a linked
 * account is added, removed and used from a second device.
 */
#include "game/profile/server/LocalAccountProof.h"
#include "tests/server/ServerTest.h"

namespace {

// Players can link their account at a social network, and then continue on other devices.
struct SocialNetworksTest : ServerTest {
  const Value::Map proof = {{"token", LocalAccountProof("Facebook")}};
};

TEST_F(SocialNetworksTest, AccountsCanBeLinkedAndUnlinked) {
  device.Begin();
  device.Call("sessionFacebookLogin", proof);
  EXPECT_NE(device.Call("sessionWhoAmI")["hasFacebook"].AsText(), "") << "the id of the linked account is missing";
  // The answer to the logout itself carries the field, which is empty once nothing is linked.
  EXPECT_EQ(device.Call("sessionFacebookLogout")["hasFacebook"].AsText(), "");
}

TEST_F(SocialNetworksTest, LinkedPlayersContinueOnAnotherDevice) {
  const Value player = device.Begin()["userID"];
  device.Call("sessionFacebookLogin", proof);
  Device tablet(server, "tablet");
  // Without Begin(), the tablet has no player yet, so the userID below can only come from the link
  // that the same proof leads to.
  tablet.Call("sessionInit");
  EXPECT_EQ(tablet.Call("sessionFacebookLogin", proof)["userID"], player);
}

TEST_F(SocialNetworksTest, NothingCanBeLinkedWithoutAPlayer) {
  device.Call("sessionInit");  // a new device without a player
  for (const char* call : {"sessionFacebookLogin", "sessionFacebookLogout"}) {
    device.Call(call, proof);
    EXPECT_EQ(device.error, ErrorCode::ACCOUNT_NOT_LOGGEDIN) << call;
  }
}

}  // namespace
