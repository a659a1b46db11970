#include "game/profile/server/LocalAccountProof.h"
#include "tests/server/Device.h"

namespace {

struct SocialNetworksTest : ServerTest {
  const Value proof = Value::Map{{"token", LocalAccountProof("Facebook")}};
};

TEST_F(SocialNetworksTest, CanBeUnlinked) {
  device.Begin();
  device.Call("sessionFacebookLogin", proof);
  EXPECT_NE(device.Call("sessionWhoAmI")["hasFacebook"].AsText(), "") << "the id of the linked account is missing";
  EXPECT_EQ(device.Call("sessionFacebookLogout")["hasFacebook"].AsText(), "");
}

TEST_F(SocialNetworksTest, CantBeLinkedWithoutAPlayer) {
  device.Call("sessionInit", Value::Map{{"l", "en"}});  // a new device, whose player hasn't begun yet
  for (const char* call : {"sessionFacebookLogin", "sessionFacebookLogout"}) {
    device.Call(call, proof);
    EXPECT_EQ(device.error, ErrorCode::ACCOUNT_NOT_LOGGEDIN) << call;
  }
}

TEST_F(SocialNetworksTest, ContinueThePlayerOnAnotherDevice) {
  device.Call("sessionInit", Value::Map{{"l", "en"}});
  Device tablet(server, "tablet");
  const Value player = tablet.Begin()["userID"];
  tablet.Call("sessionFacebookLogin", proof);
  EXPECT_EQ(device.Call("sessionFacebookLogin", proof)["userID"], player);
}

}  // namespace
