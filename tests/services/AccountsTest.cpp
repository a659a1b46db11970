/*
 * Signs players in as guests, links them to social networks, switches between accounts and
 * delivers paid purchases, partly by direct calls and partly through the popups that a player
 * would use. The fixture Accounts turns the asynchronous calls into ones that wait and return an
 * error code; ConnectedAccount and PaidPurchases build their situations on it. At any time one
 * player is signed in, and User() means that one, so whatever a test needs to know about an
 * earlier player must be saved before the switch.
 */
#include "engine/storage/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/services/SocialLogin.h"
#include "game/services/external/SocialNetwork.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/account/NameGeneratorPopup.h"
#include "ui/settings/SettingsPopup.h"
#include "ui/store/Purchases.h"

using namespace engine;
using Network = SocialNetworkID;

constexpr int startGold = 100;  // gold that a new player has

struct Accounts : Interface {
  // Connects the player to an account of a social network, and returns the error code. Also sets accountOwner.
  int Login(Network network, const SocialLoginOptions& options = {}) {
    // Blocks until done is called, and returns the error code that done receives.
    return AwaitAnswer([&](const delegateLoaded& done) {
      // Stands between the server's answer and done, because the data of the call is wanted as
      // well as its error code. It is stored before done ends the wait. Without a call,
      // accountOwner becomes empty instead of keeping the data of an earlier login.
      const auto keepAnswer = [this, done](Row<DServerCall> call, int error) {
        accountOwner = call ? call->GetData() : Value();
        done(call, error);
      };
      SocialLogin::LoginSocial(network, delegateLoaded(this, keepAnswer), options);
    });
  }
  static int Disconnect(Network network) {
    return AwaitAnswer([&](auto done) { SocialLogin::DisconnectSocial(network, done); });
  }
  // Signs out, and in again as a new guest on the same device.
  void SignInAsAnother() {
    // The logout has to succeed first; the sign-in that follows then creates a player with another
    // UserID.
    AwaitSuccess([](auto done) { User().Logout(done); });
    SignIn();
  }
  static UserData& User() { return Storage::User(); }
  Value accountOwner;  // after Login: data of the player to whom the account belongs
};

TEST_F(Accounts, APlayerCanConnectAndDisconnectNetworks) {
  SignIn();
  for (const Network network : {Network::Facebook, Network::GooglePlay}) EXPECT_EQ(Login(network), ErrorCode::SUCCESS);
  EXPECT_TRUE(User().HasFacebook());
  EXPECT_TRUE(User().HasGooglePlay());
  EXPECT_EQ(Disconnect(Network::GooglePlay), ErrorCode::SUCCESS);
  EXPECT_FALSE(User().HasGooglePlay());
  // Disconnecting has two sides: the player's data no longer names the network, and the network
  // itself is signed out.
  EXPECT_FALSE(SocialNetwork::Instance().IsSignedIn(Network::GooglePlay));
  SignInAsAnother();
  // Another guest can link the same account now. If it still belonged to the first player, this
  // login would be refused as in the next test.
  EXPECT_EQ(Login(Network::GooglePlay), ErrorCode::SUCCESS) << "a disconnected account still belongs to its first player";
}

TEST_F(Accounts, ASocialAccountRestoresItsPlayer) {
  SignIn();
  const int64_t first = User().UserID();
  EXPECT_EQ(Login(Network::Facebook), ErrorCode::SUCCESS);
  SignInAsAnother();
  const int64_t second = User().UserID();
  EXPECT_NE(second, first);
  // Without takesOver, a login with somebody else's account is refused. The answer still carries
  // the owner's data, which the next line reads, and the current player stays signed in.
  EXPECT_EQ(Login(Network::Facebook), ErrorCode::WRONG_FACEBOOK_ACCOUNT_ERROR);
  EXPECT_EQ(accountOwner["c_Gold"].AsInt(), startGold);
  EXPECT_EQ(User().UserID(), second);
  // With takesOver, the same login succeeds and makes the owner the current player. The guest
  // isn't merged into the owner: the UserID is the first one again.
  EXPECT_EQ(Login(Network::Facebook, {.takesOver = true}), ErrorCode::SUCCESS);
  EXPECT_EQ(User().UserID(), first);
  EXPECT_TRUE(User().DidSwapUser());
  EXPECT_EQ(Disconnect(Network::Facebook), ErrorCode::SUCCESS);
  EXPECT_FALSE(User().HasFacebook());
}

// Tests a sign-in that the player cancels, and one whose proof the server rejects.
TEST_F(Accounts, AFailedSignInChangesNothing) {
  // Answers at once, without any window. The test changes outcome between the logins, which is why
  // it keeps its own pointer to the network.
  struct FailingNetwork : SocialNetwork {
    Outcome outcome = Outcome::Cancelled;
    void SignIn(Network, Prompt, Callback<Outcome> answer) override { answer(outcome); }
    bool IsSignedIn(Network) const override { return true; }
    std::string Proof(Network) const override { return "I am Ann"; }
    void SignOut(Network) override {}
  };
  const auto failing = std::make_shared<FailingNetwork>();
  // Replaces the network before the first sign-in, so that no step of this test reaches the usual
  // one.
  SocialNetwork::SetInstance(failing);
  SignIn();
  EXPECT_EQ(Login(Network::Facebook), ErrorCode::FACEBOOK_CANCELLED);
  UI::Popups::SettingsPopup::ShowSettingsPopup({});
  world::Play(1);
  // Fails in the same way as the login above, but through the button in the settings, which has to
  // tell the player about it.
  SceneObject::Find("Facebook")->Get<KovraButton>()->Press();
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); })) << "no message explains the failure";
  // From here on the network reports success, so the errors come from what follows: first the
  // proof, then the player's age.
  failing->outcome = SocialNetwork::Outcome::SignedIn;
  EXPECT_EQ(Login(Network::Facebook, {.takesOver = true}), ErrorCode::FACEBOOK_CONNECTION_ERROR);
  User().SetAge(15);
  // The proof is still the rejected one, but the age decides first. Set any earlier, the age would
  // hide the error that the previous login expects.
  EXPECT_EQ(Login(Network::Facebook, {.takesOver = true}), ErrorCode::FACEBOOK_UNDERAGE_ERROR);
  EXPECT_TRUE(User().IsGuest());
}

TEST_F(Interface, NamesLoadWhenTheirPopupIsOpenedAgain) {
  using UI::Popups::NameGeneratorPopup;
  SignIn();
  ASSERT_TRUE(NameGeneratorPopup::ShowNameGeneratorPopup(/*callback=*/{}, /*backButtonAllowed=*/false));
  UIPopupManager::CloseAllActivePopups();  // closes the popup before the names have loaded
  const Ref<NameGeneratorPopup> popup = NameGeneratorPopup::ShowNameGeneratorPopup(/*callback=*/{}, /*backButtonAllowed=*/false);
  ASSERT_TRUE(popup);
  // The button stays off until there are names to choose from. The first popup was closed while
  // they were loading, so this one mustn't rely on that interrupted request.
  EXPECT_TRUE(world::Await([&] { return popup->object->FindDescendant("BtnNext")->IsSwitchedOn(); }));
}

// Fixture: the player is a guest, and tries to link a social account that another player already uses.
struct ConnectedAccount : Accounts {
  // The order matters: the owner gets a car and a name, and links Facebook last, before a guest
  // takes over the device. The tests then begin as this guest, with a Facebook account that is
  // already taken.
  ConnectedAccount() {
    SignIn();
    owner = User().UserID();
    AwaitSuccess([](auto done) { User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), done); });
    AwaitSuccess([](auto done) { User().SetGuestName(/*first=*/2, /*second=*/3, /*version=*/1, done); });
    // Must be read here, since User() is the guest by the time the popup shows the owner's name.
    ownerName = User().DisplayName();
    EXPECT_EQ(Login(Network::Facebook), ErrorCode::SUCCESS);
    SignInAsAnother();
    guest = User().UserID();
  }
  // Waits until the popup is open, and then lets another second pass before the test uses it.
  Ref<UI::Popups::MessagePopup> AwaitPopup(UIPopupType type) const {
    EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(type); }));
    world::Play(1);
    return popups->GetPopupInstance<UI::Popups::MessagePopup>(type);
  }
  void ChooseTheOwnersAccountInSettings() {
    UI::Popups::SettingsPopup::ShowSettingsPopup({});
    world::Play(1);
    SceneObject::Find("Facebook")->Get<KovraButton>()->Press();
    // This choice appears because the account belongs to another player. Its "OtherInfo" part
    // describes the owner, not the guest.
    const auto choice = AwaitPopup(UIPopupType::SocialLogin);
    const auto other = choice->object->FindDescendant("OtherInfo");
    EXPECT_EQ(TextOf(other, "Name"), ownerName);
    EXPECT_EQ(TextOf(other, "Gold"), std::to_string(startGold));
    EXPECT_THAT(TextOf(other, "Cars"), testing::StartsWith("1/"));  // the player has one of the game's cars
    EXPECT_EQ(TextOf(other, "Caption"), "Facebook");
    EXPECT_TRUE(other->FindDescendant("LastPlayed")->IsActive());
    choice->OnConfirmPressed();
  }
  int64_t owner;
  int64_t guest;
  std::string ownerName;
};

TEST_F(ConnectedAccount, AGuestIsWarnedBeforeLosingProgress) {
  // Gives the guest progress to lose. Without it, the game would switch at once, as it does for
  // the beginner in the next test, and no warning would appear.
  User().TutorialData().SetAllTutorialsAsCompleted();
  ChooseTheOwnersAccountInSettings();
  AwaitPopup(UIPopupType::Message)->OnCancelPressed();  // the guest's account couldn't be restored
  world::Play(1);
  EXPECT_EQ(User().UserID(), guest);
}

TEST_F(ConnectedAccount, ABeginnerSwitchesWithoutAWarning) {
  // This tutorial isn't complete, so there is nothing to lose.
  User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, 0, {.forceIfLess = true});
  // Gives the guest a screen to which the back key could return after the switch.
  Go(UIScreenType::Home);
  ChooseTheOwnersAccountInSettings();
  const auto hasSwitched = [&] {
    // Waits for both, because the test goes on to press the back key on the screen that follows
    // the switch.
    return User().UserID() == owner && UIScreenManager::CurrentScreen() == UIScreenType::UpdatingContent;
  };
  EXPECT_TRUE(world::Await(hasSwitched));
  world::Play(1);
  Back();
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::UpdatingContent) << "the back key leads to a screen of the guest";
  EXPECT_FALSE(User().TutorialData().IsInRestrictedTutorial()) << "a returning player has to repeat the tutorial";
}

// Purchases that the player has paid for, but the server hasn't delivered yet.
struct PaidPurchases : Accounts {
  // Pay only completes the payment, and GoldAfterDelivery claims it. Between the two a test can
  // change the player, or start with a purchase that was stored in another way.
  const Row<DGoldPack> pack = Data_Common::GoldPacks().Item("GoldPack_005");
  void Pay() const {
    Purchases::Buy(pack, {});
    world::Play(1);
    SceneObject::Find("ConfirmButton")->Get<KovraButton>()->Press();
    world::Play(1);
  }
  static int GoldAfterDelivery() {
    // The claim also succeeds if there is nothing to deliver, so only the gold shows whether a
    // purchase has arrived.
    EXPECT_EQ(AwaitAnswer([](auto done) { Purchases::Claim(done); }), ErrorCode::SUCCESS);
    return User().Gold();
  }
};

TEST_F(PaidPurchases, BelongToThePlayerWhoPaid) {
  // The account's owner pays.
  SignIn();
  // The account must be linked before the logout, as it is the guest's way to the owner later.
  EXPECT_EQ(Login(Network::Facebook), ErrorCode::SUCCESS);
  Pay();

  // A guest, who doesn't get the owner's purchase, pays as well, and then switches to the owner's account.
  SignInAsAnother();
  EXPECT_EQ(GoldAfterDelivery(), startGold);
  Pay();
  EXPECT_EQ(Login(Network::Facebook, {.takesOver = true}), ErrorCode::SUCCESS);
  // The owner's 100 gold and both packs: the one paid before the logout, and the one that the
  // guest paid. The guest's own 100 gold isn't added.
  EXPECT_EQ(GoldAfterDelivery(), startGold + 2 * pack->gold)
      << "the guest's purchase is lost: it should have moved to the account, since nobody can return to the guest";
}

TEST_F(PaidPurchases, AreDeliveredAfterAnUpdateOfTheGame) {
  SignIn();
  // Each entry holds nothing but the SKU of the pack, with no player to whom it belongs. The
  // current player gets it.
  const Value formatOfAnEarlierVersion = Value::Map{{"1234", pack->iap->SKU()}};
  Settings::SetText("practiceStore", WriteJson(formatOfAnEarlierVersion));
  EXPECT_EQ(GoldAfterDelivery(), startGold + pack->gold);
}
