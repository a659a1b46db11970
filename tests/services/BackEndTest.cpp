#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/PlayFabAuthService.h"
#include "game/services/external/AnalyticsServices.h"
#include "game/services/external/BackEnd.h"
#include "game/services/external/SocialNetwork.h"
#include "tests/World.h"

using namespace engine;

// Records the calls that it receives.
struct RecordingBackEnd : BackEnd {
  std::string player, calls;
  Value adjust;
  bool IsSignedIn() const override { return !player.empty(); }
  void SignInWithID(const std::string& id, SignInCallback answer) override {
    const SignIn result{player = id};
    answer(&result, nullptr);
  }
  void SignInWithFacebook(const std::string& proof, SignInCallback answer) override { SignInWithID(proof, answer); }
  void SignInWithEmail(const std::string& email, const std::string&, SignInCallback answer) override {
    SignInWithID(email, answer);
  }
  void AddPassword(const std::string& name, const std::string& email, const std::string& password, DoneCallback) override {
    calls += name + "/" + email + "/" + password + " ";
  }
  void SetDisplayName(const std::string& name) override { calls += name + " "; }
  void Link(Account account, const std::string&, DoneCallback) override {
    calls += std::string(engine::EnumNames<Account>::Of(account)) + " ";
  }
  void Unlink(Account account, const std::string&, DoneCallback) override {
    calls += "no " + std::string(engine::EnumNames<Account>::Of(account)) + " ";
  }
  void AddServiceID(const std::string& service, const std::string& user) override { calls += service + user + " "; }
  void RegisterPush(const std::string&, DoneCallback) override {}
  void WriteEvent(const std::string&, const Value& body, DoneCallback) override { adjust = body; }
  void Forget() override { player.clear(); }
};
// Reports that an advertising campaign has brought the player.
struct CampaignAttribution : Attribution {
  void Start(const std::string&, bool) override {}
  void SetOnline(bool) override {}
  void Track(const std::string&, double, const std::string&, const std::string&) override {}
  Value Details() const override { return Value::Map{{"campaign", "Big Summer (4711)"}}; }
  void ForgetMe() override {}
};

struct BackEndSignIn : testing::Test {
  BackEndSignIn() {
    BackEnd::SetInstance(backEnd);
    Storage::Set("account_userID", int64_t(7));
    Storage::Set("account_name", "Ann");
  }
  const std::shared_ptr<RecordingBackEnd> backEnd = std::make_shared<RecordingBackEnd>();
};

TEST_F(BackEndSignIn, NeedsConsent) {
  Attribution::SetInstance(std::make_shared<CampaignAttribution>());
  PlayFabAuthService::SilentlyAuthenticate();
  EXPECT_FALSE(backEnd->IsSignedIn());
  Storage::Set("consentedToTerms", true);
  PlayFabAuthService::SilentlyAuthenticate();
  PlayFabAuthService::SilentlyAuthenticate();
  EXPECT_EQ(backEnd->player, "7");
  EXPECT_EQ(backEnd->calls, "Ann Norv7 Device ");  // only once
  EXPECT_EQ(backEnd->adjust["CampaignName"].AsText(), "Big Summer");
  EXPECT_EQ(backEnd->adjust["CampaignID"].AsText(), "4711");
  EXPECT_EQ(backEnd->adjust["Network"].AsText(), "null");
}

TEST_F(BackEndSignIn, LinksTheSocialAccount) {
  Storage::Set("consentedToTerms", true);
  PlayFabAuthService::AuthenticateFacebook();
  EXPECT_FALSE(backEnd->IsSignedIn());  // the player isn't signed in to the network
  SocialNetwork::Instance().SignIn(SocialNetworkID::Facebook, SocialNetwork::Prompt::Allowed, {});
  world::Await([] { return SocialNetwork::Instance().IsSignedIn(SocialNetworkID::Facebook); });
  Storage::Set("account_facebook", "x");
  PlayFabAuthService::AuthenticateFacebook();
  EXPECT_TRUE(backEnd->IsSignedIn());
  EXPECT_EQ(backEnd->calls, "Ann Norv7 Device Facebook ");
}

TEST_F(BackEndSignIn, SignsInByNameAndPassword) {
  using Service = PlayFabAuthService;
  const Service::Credentials ann{.Email = "ann@home.example", .Username = "Ann", .Password = "secret"};
  Service::Authenticate(Service::Authtypes::RegisterPlayFabAccount, ann);
  EXPECT_FALSE(backEnd->IsSignedIn()) << "players who haven't consented aren't signed in";
  Storage::Set("consentedToTerms", true);
  Service::Authenticate(Service::Authtypes::RegisterPlayFabAccount, ann);
  EXPECT_EQ(backEnd->player, "7");
  EXPECT_TRUE(backEnd->calls.ends_with("Ann/ann@home.example/secret ")) << backEnd->calls;
  Service::Authenticate(Service::Authtypes::EmailAndPassword, ann);
  EXPECT_EQ(backEnd->player, "ann@home.example");
  Service::UnlinkSilentAuth();
  EXPECT_TRUE(backEnd->calls.ends_with("no Device "));
}
