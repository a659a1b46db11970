#include "game/services/SocialLogin.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/Social.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/PlayFabAuthService.h"
#include "game/services/external/SocialNetwork.h"

using engine::Value;
using Outcome = SocialNetwork::Outcome;

static bool IsFacebook(SocialNetworkID network) { return network == SocialNetworkID::Facebook; }
static Value AppID() { return ServerSettings::CurrentServer().facebookKey; }
// For Google Play, the server accepts an access token, a refresh token or a code. The game has a code.
static Value::List GooglePlayProof(const std::string& code) { return {/*accessToken=*/"", /*refreshToken=*/"", code}; }

std::string SocialLogin::GetNameOfSocialNetwork(SocialNetworkID network) {
  switch (network) {
    case SocialNetworkID::Facebook: return UICopy::Social_Facebook()->copy();
    case SocialNetworkID::GameCenter: return UICopy::Social_GameCenter()->copy();
    default: return UICopy::Social_GooglePlay()->copy();
  }
}

std::string SocialLogin::NameOfCurrentGameService() {
  const UserData& user = Storage::User();
  if (user.IsGuest()) return "";
  if (user.HasFacebook()) return GetNameOfSocialNetwork(SocialNetworkID::Facebook);
  return GetNameOfSocialNetwork(user.HasGooglePlay() ? SocialNetworkID::GooglePlay : SocialNetworkID::GameCenter);
}

// ---- signing in. LoginSocial signs the player in to the network. Then ConnectIfFree asks the game's server whether the account
// belongs to another player, and if not, Connect links it. The last response is a profile, which the game loads.

// Returns a function that loads the profile in a response, and then calls the callback.
static delegateLoaded LoadProfileThen(const delegateLoaded& callback) {
  UserData& user = Storage::User();
  return {&user, [&user, callback](Row<DServerCall> item, int error) { user.OnUserDataReturned(item, error, callback); }};
}

// Links the account to the player. If it belongs to another player, the device switches to that one. The response contains the
// whole profile of the player who then uses the device.
static void Connect(SocialNetworkID network, const delegateLoaded& callback) {
  UserData& user = Storage::User();
  auto& calls = Data_Common::ServerCalls();
  const std::string proof = SocialNetwork::Instance().Proof(network);
  const delegateLoaded onConnected(&user, [network, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS && IsFacebook(network)) PlayFabAuthService::AuthenticateFacebook();
    callback(item, error);
  });
  const delegateLoaded onReturned = LoadProfileThen(onConnected);
  if (IsFacebook(network)) return calls.sessionFacebookLogin()->Call(Value::List{proof, AppID()}, onReturned);
  Value::List arguments = GooglePlayProof(proof);
  arguments.push_back(user.DisplayName());
  calls.sessionGooglePlayLogin()->Call(arguments, onReturned);
}

// Returns whether the account belongs to another player. Some servers answer "SAME" instead of "YES" for Google Play.
static bool IsTaken(Row<DServerCall> item) {
  const std::string& exists = item->GetData()["exists"].AsText();
  return exists == "YES" || exists == "SAME";
}

static void ConnectIfFree(SocialNetworkID network, const delegateLoaded& callback) {
  auto& calls = Data_Common::ServerCalls();
  const std::string proof = SocialNetwork::Instance().Proof(network);
  const delegateLoaded onReturned(&Storage::User(), [network, callback](Row<DServerCall> item, int error) {
    if (error != ErrorCode::SUCCESS) return callback(item, error);
    if (!IsTaken(item)) return Connect(network, callback);
    callback(item, IsFacebook(network) ? ErrorCode::WRONG_FACEBOOK_ACCOUNT_ERROR : ErrorCode::WRONG_GOOGLEPLAY_ACCOUNT_ERROR);
  });
  if (IsFacebook(network)) calls.sessionFacebookExists()->Call(Value::List{proof, AppID()}, onReturned);
  else calls.sessionGooglePlayExists()->Call(GooglePlayProof(proof), onReturned);
}

void SocialLogin::LoginSocial(SocialNetworkID network, const delegateLoaded& callback, SocialLoginOptions options) {
  if (network == SocialNetworkID::GameCenter) return callback(nullptr, ErrorCode::PLATFORM_NEEDS_BE_IOS);
  // The names of the errors for minors and for a cancelled login mention Facebook, but these errors apply to all networks.
  if (!Storage::User().IsAdult()) return callback(nullptr, ErrorCode::FACEBOOK_UNDERAGE_ERROR);
  const engine::Callback<Outcome> onSignedIn(&Storage::User(), [network, callback, options](Outcome outcome) {
    if (outcome == Outcome::Cancelled) return callback(nullptr, ErrorCode::FACEBOOK_CANCELLED);
    if (outcome == Outcome::Failed)
      return callback(nullptr, IsFacebook(network) ? ErrorCode::FACEBOOK_CONNECTION_ERROR : ErrorCode::GOOGLEPLAY_CONNECTION_ERROR);
    Data_Common::Tracking().Event_Social_Login()->LogEvent(
        {.label = {std::string(engine::EnumNames<SocialNetworkID>::Of(network))}});
    if (IsFacebook(network)) DTracking::TrackFacebookAttribution();
    if (options.takesOver) Connect(network, callback);
    else ConnectIfFree(network, callback);
  });
  SocialNetwork::Instance().SignIn(network, SocialNetwork::Prompt::Allowed, onSignedIn);
}

// ---- signing out

void SocialLogin::DisconnectSocial(SocialNetworkID network, const delegateLoaded& callback) {
  UserData& user = Storage::User();
  auto& calls = Data_Common::ServerCalls();
  const delegateLoaded onReturned = LoadProfileThen(callback);
  if (network == SocialNetworkID::GameCenter) {  // linked on another platform
    if (!user.HasGameCenter()) return callback(nullptr, ErrorCode::DOES_NOT_HAVE_GAMECENTER_ERROR);
    return calls.sessionAppleLogout()->Call(Value::List(), onReturned);
  }
  Logout(network);  // signs out of the network even if the account isn't linked
  if (IsFacebook(network)) {
    if (!user.HasFacebook()) return callback(nullptr, ErrorCode::DOES_NOT_HAVE_FACEBOOK_ERROR);
    return calls.sessionFacebookLogout()->Call(Value::List{AppID()}, onReturned);
  }
  if (!user.HasGooglePlay()) return callback(nullptr, ErrorCode::DOES_NOT_HAVE_GOOGLEPLAY_ERROR);
  calls.sessionGooglePlayLogout()->Call(Value::List(), onReturned);
}

void SocialLogin::Resume(SocialNetworkID network) {
  if (!SocialNetwork::Instance().IsSignedIn(network)) SocialNetwork::Instance().SignIn(network, SocialNetwork::Prompt::Never, {});
}
void SocialLogin::Logout(SocialNetworkID network) { SocialNetwork::Instance().SignOut(network); }
