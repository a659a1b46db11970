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

constexpr int startGold = 100;  // of a new player

struct Accounts : Interface {
  // Connects the player to an account of a social network. `answer` then has the data of the player who owns the account.
  int Login(Network network, const SocialLoginOptions& options = {}) {
    return AwaitAnswer([&](auto done) {
      SocialLogin::LoginSocial(network,
          delegateLoaded(this,
              [this, done](Row<DServerCall> item, int error) {
                answer = item ? item->GetData() : Value();
                done(item, error);
              }),
          options);
    });
  }
  static UserData& user() { return Storage::User(); }
  Value answer;
};

TEST_F(Accounts, ASocialAccountRestoresItsPlayer) {
  SignIn();
  const int64_t first = user().UserID();
  for (const Network network : {Network::Facebook, Network::GooglePlay}) EXPECT_EQ(Login(network), ErrorCode::SUCCESS);
  EXPECT_TRUE(user().HasFacebook());
  EXPECT_TRUE(user().HasGooglePlay());
  EXPECT_EQ(AwaitAnswer([](auto done) { SocialLogin::DisconnectSocial(Network::GooglePlay, done); }), ErrorCode::SUCCESS);
  EXPECT_FALSE(user().HasGooglePlay());
  EXPECT_FALSE(SocialNetwork::Instance().IsSignedIn(Network::GooglePlay));

  AwaitAnswer([&](auto done) { user().Logout(done); });  // another player on the same device
  SignIn();
  const int64_t second = user().UserID();
  EXPECT_NE(second, first);
  EXPECT_EQ(Login(Network::GooglePlay), ErrorCode::SUCCESS);  // the account is free again
  EXPECT_EQ(Login(Network::Facebook), ErrorCode::WRONG_FACEBOOK_ACCOUNT_ERROR);
  EXPECT_EQ(answer["c_Gold"].AsInt(), startGold);
  EXPECT_EQ(user().UserID(), second);
  EXPECT_EQ(Login(Network::Facebook, {.takesOver = true}), ErrorCode::SUCCESS);
  EXPECT_EQ(user().UserID(), first);
  EXPECT_TRUE(user().DidSwapUser());
  EXPECT_EQ(AwaitAnswer([](auto done) { SocialLogin::DisconnectSocial(Network::Facebook, done); }), ErrorCode::SUCCESS);
  EXPECT_FALSE(user().HasFacebook());
}

// Tests a sign-in that the player cancels, and one whose proof the server rejects.
TEST_F(Accounts, AFailedSignInChangesNothing) {
  struct FailingNetwork : SocialNetwork {
    Outcome outcome = Outcome::Cancelled;
    void SignIn(Network, Prompt, Callback<Outcome> answer) override { answer(outcome); }
    bool IsSignedIn(Network) const override { return true; }
    std::string Proof(Network) const override { return "I am Ann"; }
    void SignOut(Network) override {}
  };
  const auto failing = std::make_shared<FailingNetwork>();
  SocialNetwork::SetInstance(failing);
  SignIn();
  EXPECT_EQ(Login(Network::Facebook), ErrorCode::FACEBOOK_CANCELLED);
  UI::Popups::SettingsPopup::ShowSettingsPopup({});
  world::Play(1);
  SceneObject::Find("Facebook")->Get<KovraButton>()->Press();
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); })) << "no message explains the failure";
  failing->outcome = SocialNetwork::Outcome::SignedIn;
  EXPECT_EQ(Login(Network::Facebook, {.takesOver = true}), ErrorCode::FACEBOOK_CONNECTION_ERROR);
  user().SetAge(15);
  EXPECT_EQ(Login(Network::Facebook, {.takesOver = true}), ErrorCode::FACEBOOK_UNDERAGE_ERROR);
  EXPECT_TRUE(user().IsGuest());
}

TEST_F(Interface, NamesLoadWhenTheirPopupIsOpenedAgain) {
  using UI::Popups::NameGeneratorPopup;
  SignIn();
  ASSERT_TRUE(NameGeneratorPopup::ShowNameGeneratorPopup({}, false));
  UIPopupManager::CloseAllActivePopups();  // before the names have loaded
  const Ref<NameGeneratorPopup> popup = NameGeneratorPopup::ShowNameGeneratorPopup({}, false);
  ASSERT_TRUE(popup);
  EXPECT_TRUE(world::Await([&] { return popup->object->FindDescendant("BtnNext")->IsSwitchedOn(); }));
}

// Goes through the settings when the network's account belongs to another player.
TEST_F(Accounts, ThePlayerChoosesBetweenTwoAccounts) {
  SignIn();
  const int64_t first = user().UserID();
  AwaitAnswer([](auto done) { user().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), done); });
  AwaitAnswer([](auto done) { user().SetGuestName(/*first=*/2, /*second=*/3, /*avatar=*/1, done); });
  const std::string name = user().DisplayName();
  EXPECT_EQ(Login(Network::Facebook), ErrorCode::SUCCESS);
  AwaitAnswer([&](auto done) { user().Logout(done); });
  SignIn();
  const int64_t guest = user().UserID();
  UI::Popups::SettingsPopup::ShowSettingsPopup({});
  world::Play(1);
  const auto awaitPopup = [&](UIPopupType type) {
    EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(type); }));
    world::Play(1);
    return popups->GetPopupInstance<UI::Popups::MessagePopup>(type);
  };
  const auto chooseOtherAccount = [&] {
    SceneObject::Find("Facebook")->Get<KovraButton>()->Press();
    const auto choice = awaitPopup(UIPopupType::SocialLogin);
    const auto other = choice->object->FindDescendant("OtherInfo");
    const auto text = [&](const char* label) { return other->FindDescendant(label)->Get<TextLabel>()->Text(); };
    EXPECT_EQ(text("Name"), name);
    EXPECT_EQ(text("Gold"), std::to_string(startGold));
    EXPECT_THAT(text("Cars"), testing::StartsWith("1/"));  // of all cars of the game
    EXPECT_EQ(text("Caption"), "Facebook");
    EXPECT_TRUE(other->FindDescendant("LastPlayed")->IsActive());
    choice->OnConfirmPressed();
  };
  user().TutorialData().SetAllTutorialsAsCompleted();
  chooseOtherAccount();
  awaitPopup(UIPopupType::Message)->OnCancelPressed();  // asked because the guest's account couldn't be restored
  world::Play(1);
  EXPECT_EQ(user().UserID(), guest);
  user().TutorialData().SetTutorialProgress(
      Tutorial::EndlessTakedown, 0, {.forceIfLess = true});  // a beginner isn't asked, having nothing to lose
  Go(UIScreenType::Home);
  UI::Popups::SettingsPopup::ShowSettingsPopup({});
  world::Play(1);
  chooseOtherAccount();
  EXPECT_TRUE(
      world::Await([&] { return user().UserID() == first && UIScreenManager::CurrentScreen() == UIScreenType::UpdatingContent; }));
  world::Play(1);
  Back();
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::UpdatingContent) << "the back key leads to a screen of the guest";
  EXPECT_FALSE(user().TutorialData().IsInRestrictedTutorial()) << "a returning player has to repeat the tutorial";
}

// A player has paid, but the server hasn't delivered yet when another player signs in.
TEST_F(Accounts, PurchasesBelongToThePlayerWhoPaid) {
  const Row<DGoldPack> pack = Data_Common::GoldPacks().Item("GoldPack_005");
  const auto pay = [&] {
    Purchases::Buy(pack, {});
    world::Play(1);
    SceneObject::Find("ConfirmButton")->Get<KovraButton>()->Press();
    world::Play(1);
  };
  const auto goldAfterDelivery = [] {
    EXPECT_EQ(AwaitAnswer([](auto done) { Purchases::Claim(done); }), ErrorCode::SUCCESS);
    return user().Gold();
  };
  SignIn();
  EXPECT_EQ(Login(Network::Facebook), ErrorCode::SUCCESS);
  Settings::SetText("practiceStore", WriteJson(Value::Map{{"1234", pack->iap->SKU()}}));  // the format of an earlier version
  EXPECT_EQ(goldAfterDelivery(), startGold + pack->gold);
  pay();
  AwaitAnswer([&](auto done) { user().Logout(done); });
  SignIn();
  EXPECT_EQ(goldAfterDelivery(), startGold);
  pay();
  EXPECT_EQ(Login(Network::Facebook, {.takesOver = true}), ErrorCode::SUCCESS);
  EXPECT_EQ(goldAfterDelivery(), startGold + 3 * pack->gold)
      << "the guest's purchase moves to the account, since nobody can return to the guest";
}
