// Signing in to the hosted service beside the game's own server, see BackEnd.h.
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
  std::string player;              // "" while nobody is signed in
  std::vector<std::string> calls;  // names of the called functions with their arguments, separated by blanks
  Value lastEvent;
  bool IsSignedIn() const override { return !player.empty(); }
  // Answers before it returns, so tests can check the result right after the call. Whatever
  // identifies the player becomes `player`: an id, Facebook's proof or an email address.
  void SignInWithID(const std::string& id, SignInCallback answer) override {
    const SignIn result{player = id};
    answer(&result, nullptr);
  }
  void SignInWithFacebook(const std::string& proof, SignInCallback answer) override { SignInWithID(proof, answer); }
  void SignInWithEmail(const std::string& email, const std::string&, SignInCallback answer) override {
    SignInWithID(email, answer);
  }
  // Like the other methods that only record, this one never runs its callback, so nothing that
  // depends on the callback happens in these tests.
  void AddPassword(const std::string& name, const std::string& email, const std::string& password, DoneCallback) override {
    calls.push_back("password " + name + " " + email + " " + password);
  }
  void SetDisplayName(const std::string& name) override { calls.push_back("name " + name); }
  void Link(Account account, const std::string&, DoneCallback) override {
    calls.push_back("link " + std::string(EnumNames<Account>::Of(account)));
  }
  void Unlink(Account account, const std::string&, DoneCallback) override {
    calls.push_back("unlink " + std::string(EnumNames<Account>::Of(account)));
  }
  void AddServiceID(const std::string& service, const std::string& user) override {
    calls.push_back("service " + service + " " + user);
  }
  void RegisterPush(const std::string&, DoneCallback) override {}
  // Keeps the latest body only, and adds nothing to calls, so events don't disturb the comparisons
  // with the introduction.
  void WriteEvent(const std::string&, const Value& body, DoneCallback) override { lastEvent = body; }
  void Forget() override { player.clear(); }
};

// Reports that an advertising campaign has brought the player.
struct CampaignAttribution : Attribution {
  void Start(const std::string&, bool) override {}
  void SetOnline(bool) override {}
  void Track(const std::string&, double, const std::string&, const std::string&) override {}
  Value Details() const override { return Value::Map{{"campaign", "Summer (4711) Europe"}}; }  // name, id and more
  void ForgetMe() override {}
};

// Gives each test a back end of its own and a player with an id and a name, but without consent.
// Tests that expect a sign-in must store the consent themselves.
struct BackEndSignIn : testing::Test {
  BackEndSignIn() {
    BackEnd::SetInstance(backEnd);
    Storage::Set("account_userID", int64_t(7));
    Storage::Set("account_name", "Ann");
  }
  // The calls after the first sign-in of a device; 7 is the player's id.
  const std::vector<std::string> introduction{"name Ann", "service Norv 7", "link Device"};
  // Although it is declared below the constructor, it is initialized before the constructor's body
  // runs, so SetInstance receives a finished object.
  const std::shared_ptr<RecordingBackEnd> backEnd = std::make_shared<RecordingBackEnd>();
};

TEST_F(BackEndSignIn, NeedsConsent) {
  PlayFabAuthService::SilentlyAuthenticate();
  EXPECT_FALSE(backEnd->IsSignedIn());
  Storage::Set("consentedToTerms", true);
  // The same call as before: a refusal for lack of consent must not prevent a later attempt.
  PlayFabAuthService::SilentlyAuthenticate();
  EXPECT_EQ(backEnd->player, "7");
}

TEST_F(BackEndSignIn, HappensOnce) {
  Storage::Set("consentedToTerms", true);
  for (int i = 0; i < 2; ++i) PlayFabAuthService::SilentlyAuthenticate();
  // Compares the whole list in order, so a repeated, missing or misplaced call would be noticed.
  EXPECT_EQ(backEnd->calls, introduction) << "the second sign-in has repeated the calls";
}

TEST_F(BackEndSignIn, ReportsTheCampaignThatBroughtThePlayer) {
  // Must be in place before the sign-in, during which the event about the campaign is written.
  Attribution::SetInstance(std::make_shared<CampaignAttribution>());
  Storage::Set("consentedToTerms", true);
  PlayFabAuthService::SilentlyAuthenticate();
  // The campaign's text is split at its brackets: "Summer (4711) Europe" gives the name "Summer",
  // without the blank behind it, and the id "4711". The details contain no network, which is why
  // that field is missing below.
  EXPECT_EQ(backEnd->lastEvent["CampaignName"].AsText(), "Summer");
  EXPECT_EQ(backEnd->lastEvent["CampaignID"].AsText(), "4711");
  EXPECT_EQ(backEnd->lastEvent["Network"].AsText(), "null");  // the back end's word for missing values
}

TEST_F(BackEndSignIn, LinksTheSocialAccount) {
  Storage::Set("consentedToTerms", true);
  PlayFabAuthService::AuthenticateFacebook();
  EXPECT_FALSE(backEnd->IsSignedIn()) << "the player was signed in without the network's proof";
  SocialNetwork::Instance().SignIn(SocialNetworkID::Facebook, SocialNetwork::Prompt::Allowed, {});
  // The network's sign-in takes time. Without its proof the remaining steps would mean nothing, so
  // a failure ends the test here.
  ASSERT_TRUE(world::Await([] { return SocialNetwork::Instance().IsSignedIn(SocialNetworkID::Facebook); }));
  Storage::Set("account_facebook", "x");
  PlayFabAuthService::AuthenticateFacebook();
  EXPECT_TRUE(backEnd->IsSignedIn());
  std::vector<std::string> expected = introduction;
  // The link to Facebook comes after the three calls that every first sign-in of a device makes.
  expected.push_back("link Facebook");
  EXPECT_EQ(backEnd->calls, expected);
}

// The steps share one back end, so their order matters. Registering signs in with the player's own
// id and then adds the password, whereas signing in by email passes the address, which
// RecordingBackEnd takes for the player.
TEST_F(BackEndSignIn, SignsInByNameAndPassword) {
  using Service = PlayFabAuthService;
  const Service::Credentials ann{.Email = "ann@home.example", .Username = "Ann", .Password = "secret"};
  Service::Authenticate(Service::Authtypes::RegisterPlayFabAccount, ann);
  EXPECT_FALSE(backEnd->IsSignedIn()) << "a player who hasn't consented was signed in";
  Storage::Set("consentedToTerms", true);
  // Repeats the refused call with the same credentials; only the consent has changed.
  Service::Authenticate(Service::Authtypes::RegisterPlayFabAccount, ann);
  EXPECT_EQ(backEnd->player, "7");
  EXPECT_EQ(backEnd->calls.back(), "password Ann ann@home.example secret");
  Service::Authenticate(Service::Authtypes::EmailAndPassword, ann);
  // The player was signed in as 7 until now, so this also shows that an existing sign-in doesn't
  // block one by email.
  EXPECT_EQ(backEnd->player, "ann@home.example");
  Service::UnlinkSilentAuth();
  EXPECT_EQ(backEnd->calls.back(), "unlink Device");
}
