#include "engine/net/Ciphers.h"
#include "game/profile/server/LocalAccountProof.h"
#include "server/CallGroup.h"
#include "server/Transaction.h"

// Accounts at social networks, with which players continue on another device. No real network is connected: the server accepts only
// the game's simulated accounts, and no unproven claims.
namespace server {
namespace {

struct Network {
  int type;  // the game's number for this network
  const char* name;
  const char* profileKey;  // member of the profile with the id of the player's account there
  const char* proofKey;    // parameter that proves who the player is there
  int errorCode;           // if the proof is invalid
};
constexpr Network facebook{.type = 4,
    .name = "Facebook",
    .profileKey = "hasFacebook",
    .proofKey = "token",
    .errorCode = ErrorCode::FACEBOOK_CONNECTION_ERROR};
constexpr Network googlePlay{.type = 5,
    .name = "GooglePlay",
    .profileKey = "hasGooglePlay",
    .proofKey = "code",
    .errorCode = ErrorCode::GOOGLEPLAY_TOKEN_ERROR};
constexpr Network networks[] = {facebook, googlePlay};

// The calls have the same parameters for both networks, and differ in their names.
const Network& NetworkOf(const Call& call) { return call.name.starts_with("sessionGooglePlay") ? googlePlay : facebook; }

// Returns an id for the player's account at the social network: a digest of the proof, since the proof itself must not be stored.
std::string VerifyAccount(const Call& call) {
  const Network& network = NetworkOf(call);
  const std::string& proof = call.Text(network.proofKey);
  if (proof.empty() || proof != LocalAccountProof(network.name))
    throw Refusal(network.errorCode, "this server can't verify accounts of social networks");
  return engine::ToHex(engine::Sha256(proof)).substr(0, 16);
}

// Returns the text under which the server lists the owner of a social account.
std::string AccountMark(const Network& network, const std::string& accountId) {
  return std::string(network.name) + " " + accountId;
}

// Returns the document of the player whose profile this social account is linked to; none if that is the caller or no player.
const Value& OtherOwner(const Call& call, const std::string& accountId) {
  static const Value none;
  const int64_t owner = call.transaction.OwnerOf(AccountMark(NetworkOf(call), accountId));
  const bool isOtherPlayer = owner && owner != call.PlayerId();
  return isOtherPlayer ? call.transaction.Account(owner) : none;
}

// Tells the game whether another player is linked to the account, and who.
void AccountExists(Call& call) {
  const Value& owner = OtherOwner(call, VerifyAccount(call));
  call.response.Set("exists", owner.IsNone() ? "NO" : "YES");
  if (owner.IsNone()) return;
  const Value& profile = owner["profile"];
  call.response.Set("userDisplayName", profile["displayName"]);
  call.response.Set("userUseAvatar", profile["avatarSource"]);
  call.response.Set("userAvatar", profile["avatar"]);
  call.response.Set("userAvatarImage", profile["image"]);
  call.response.Set("userLastConnected", owner["connected"].AsLong());
  call.response.Set("versus", owner["versus"]);
  call.response.Set("carCount", int64_t(owner["cars"].Count()));
  for (const char* item : {"c_Level", "c_Cash", "c_Gold"}) call.response.Set(item, owner["items"][item].AsLong());
}

// Switches the device to another player, for this call and all later calls.
void SwitchToPlayer(Call& call, int64_t id) {
  if (call.PlayerId()) call.transaction.SetAccount(call.PlayerId(), call.account);  // keeps what this call has changed so far
  call.account = call.transaction.Account(id);
  call.account.Set("device", call.device);
  call.transaction.LinkDevice(call.device, id);
}

// Links the player to an account at a social network. If another player is linked to it already, this device switches to that
// player.
void Link(Call& call) {
  const std::string accountId = VerifyAccount(call);
  if (const int64_t otherOwner = OtherOwner(call, accountId)["userID"].AsLong()) {
    SwitchToPlayer(call, otherOwner);
  } else {
    call.RequirePlayer();
    call.Section("profile").Set(NetworkOf(call).profileKey, accountId);
  }
  CallGroup::RespondWithProfile(call);
}

void Unlink(Call& call) {
  call.RequirePlayer();
  call.Section("profile").Set(NetworkOf(call).profileKey, "");
  CallGroup::RespondWithProfile(call);
}

// The game offers to unlink an Apple account. Players can't link one, so this only answers with the profile.
void UnlinkApple(Call& call) {
  call.RequirePlayer();
  CallGroup::RespondWithProfile(call);
}

void GetConnections(Call& call) {
  const Value& profile = call.account["profile"];
  Value::List connections;
  for (auto& network : networks)
    if (!profile[network.profileKey].AsText().empty())
      connections.push_back(Value::Map{{"typeID", network.type}, {"display", profile["displayName"]}, {"image", ""}});
  call.response.Set("results", std::move(connections));
}

void RefusePicture(Call&) { throw Refusal(ErrorCode::UNKNOWN_ERROR, "no social network provides a picture of the player"); }

void AddToListing(const Value& account, Listing& listing) {
  for (auto& network : networks)
    if (const std::string& accountId = account["profile"][network.profileKey].AsText(); !accountId.empty())
      listing.marks.insert(AccountMark(network, accountId));
}

const CallGroup socialNetworks(
    {.calls = {{"profileGetConnections", GetConnections}, {"profileSetAvatarConnection", RefusePicture},
         {"sessionFacebookExists", AccountExists}, {"sessionFacebookLogin", Link}, {"sessionFacebookLogout", Unlink},
         {"sessionGooglePlayExists", AccountExists}, {"sessionGooglePlayLogin", Link}, {"sessionGooglePlayLogout", Unlink},
         {"sessionAppleLogout", UnlinkApple}},
        .addToListing = AddToListing});

}  // namespace
}  // namespace server
