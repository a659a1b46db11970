#include "engine/core/Random.h"
#include "game/profile/server/LocalAccountProof.h"
#include "server/Call.h"
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Names.h"

// The player's personal data: name, picture, age, language, consent, and texts that the game stores here and the server doesn't
// interpret.
namespace server {
namespace {

constexpr int namesInPage = 10, guestAvatarSource = 1;  // the latter stands for the game's own pictures
constexpr const char* guest = "Guest";                  // name until the player chooses one

Value& PlayerProfile(Call& call) { return call.Section("profile"); }  // copied into the profile's response

const std::string& NamePart(const char* list, int64_t id) {  // ids begin with 1; "" for others
  return NameParts()[list][size_t(id) - 1].AsText();
}

// Several players may choose the same words: from the second on, the name ends with a number.
std::string FullName(int64_t first, int64_t last, int64_t version) {
  return NamePart("first", first) + NamePart("last", last) + (version > 1 ? std::to_string(version) : "");
}
std::string NameMark(const std::string& name) { return "name " + name; }
int64_t FreeVersion(const Call& call, int64_t first, int64_t last) {
  const auto isTaken = [&](const std::string& name) {
    const int64_t owner = call.transaction.OwnerOf(NameMark(name));
    return owner && owner != call.account["userID"].AsLong();
  };
  int64_t version = 1;
  while (isTaken(FullName(first, last, version))) ++version;
  return version;
}

void OfferNames(Call& call) {
  const int64_t firstCount = int64_t(NameParts()["first"].Count()), lastCount = int64_t(NameParts()["last"].Count());
  if (!firstCount || !lastCount) throw Refusal(ErrorCode::UNKNOWN_ERROR, "there are no names to choose from");
  const int64_t page = std::clamp<int64_t>(call.Number("page"), 1, firstCount * lastCount);
  Value::List names;
  for (int i = 0; i < namesInPage; ++i) {
    const int64_t index = call.account["namesBegin"].AsLong() + (page - 1) * namesInPage + i;
    const int64_t first = 1 + index % firstCount;
    const int64_t last = 1 + (index / firstCount + index * 5) % lastCount;  // so that neighbours differ in both words
    const int64_t version = FreeVersion(call, first, last);
    names.push_back(
        Value::Map{{"display", FullName(first, last, version)}, {"firstID", first}, {"lastID", last}, {"versionID", version}});
  }
  call.response.Set("results", std::move(names));
}

void SetName(Call& call) {
  const int64_t first = call.Number("firstID"), last = call.Number("lastID");
  if (NamePart("first", first).empty() || NamePart("last", last).empty()) throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown name");
  PlayerProfile(call).Set("displayName", FullName(first, last, FreeVersion(call, first, last)));
  CallGroup::RespondWithProfile(call);
}

void SetAvatar(Call& call) {
  if (call.Number("avatar") < 1) throw Refusal(ErrorCode::UNKNOWN_ERROR, "avatar numbers start at 1");
  PlayerProfile(call).Set("avatar", call.Number("avatar"));
  PlayerProfile(call).Set("avatarSource", guestAvatarSource);
}

void SetCountry(Call& call) {
  if (!Table::Of("ui/Countries").Find(call.Text("countryCode"))) throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown country");
  PlayerProfile(call).Set("country", call.Text("countryCode"));
  for (auto key : {"country", "language", "adServe"}) call.response.Set(key, PlayerProfile(call)[key]);
}

// The server sends no push messages, so it doesn't store the device's token.
void SetPush(Call& call) { PlayerProfile(call).Set("userSettingsPushNotifications", call.Number("push") == 1 ? 1 : 0); }

void SetConsent(Call& call) {
  for (auto key : {"consentedToTerms", "seenUnderageShopMessage"}) {
    if (call.parameters[key].IsNumber() && call.parameters[key].AsLong() >= 0)
      PlayerProfile(call).EditMap()["gdprSettings"].Set(key, call.parameters[key]);
  }
  call.response.Set("gdprSettings", PlayerProfile(call)["gdprSettings"]);
}

// ---- accounts of other networks. None is connected: the server accepts only the game's test accounts, and no unproven claims.
struct Network {
  int type;
  // profileKey holds the account's id; proofKey is the parameter that proves who the player is there.
  const char *name, *profileKey, *proofKey;
  int errorCode;
};
constexpr Network networks[] = {{4, "Facebook", "hasFacebook", "token", ErrorCode::FACEBOOK_CONNECTION_ERROR},
    {5, "GooglePlay", "hasGooglePlay", "code", ErrorCode::GOOGLEPLAY_TOKEN_ERROR}};
const Network& NetworkOf(const Call& call) { return networks[call.name.find("Google") != std::string::npos]; }

// Returns the id of the player's account there. The proof itself isn't stored.
std::string VerifyNetworkAccount(const Call& call) {
  const Network& network = NetworkOf(call);
  const std::string& proof = call.Text(network.proofKey);
  if (proof.empty() || proof != LocalAccountProof(network.name))
    throw Refusal(network.errorCode, "this server can't verify accounts of social networks");
  return engine::ToHex(engine::Sha256(proof)).substr(0, 16);
}
std::string NameMark(const Network& network, const std::string& accountId) { return std::string(network.name) + " " + accountId; }
const Value& OtherOwner(const Call& call, const std::string& accountId) {  // none if nobody has it, or the player
  const int64_t owner = call.transaction.OwnerOf(NameMark(NetworkOf(call), accountId));
  return call.transaction.Account(owner == call.account["userID"].AsLong() ? 0 : owner);
}

void Exists(Call& call) {
  const Value& owner = OtherOwner(call, VerifyNetworkAccount(call));
  call.response.Set("exists", owner.IsNone() ? "NO" : "YES");
  if (owner.IsNone()) return;
  const Value& profile = owner["profile"];
  for (auto& [name, value] : {std::pair("userDisplayName", "displayName"), {"userUseAvatar", "avatarSource"},
           {"userAvatar", "avatar"}, {"userAvatarImage", "image"}})
    call.response.Set(name, profile[value]);
  call.response.Set("userLastConnected", owner["connected"].AsLong());
  call.response.Set("versus", owner["versus"]);
  call.response.Set("carCount", int64_t(owner["cars"].Count()));
  for (const char* item : {"c_Level", "c_Cash", "c_Gold"}) call.response.Set(item, owner["items"][item].AsLong());
}

// If another player is linked to the network's account, this device switches to that player.
void Link(Call& call) {
  const std::string accountId = VerifyNetworkAccount(call);
  if (const int64_t id = OtherOwner(call, accountId)["userID"].AsLong()) {
    call.transaction.SetAccount(call.account["userID"].AsLong(), call.account);
    call.account = call.transaction.Account(id);
    call.account.Set("device", call.device);
    call.transaction.LinkDevice(call.device, id);
  } else {
    PlayerProfile(call).Set(NetworkOf(call).profileKey, accountId);
  }
  CallGroup::RespondWithProfile(call);
}
void Unlink(Call& call) {
  PlayerProfile(call).Set(NetworkOf(call).profileKey, "");
  CallGroup::RespondWithProfile(call);
}
void GetConnections(Call& call) {
  Value::List connections;
  for (auto& network : networks)
    if (!PlayerProfile(call)[network.profileKey].AsText().empty())
      connections.push_back(Value::Map{{"typeID", network.type}, {"display", PlayerProfile(call)["displayName"]}, {"image", ""}});
  call.response.Set("results", std::move(connections));
}
void RefusePicture(Call&) { throw Refusal(ErrorCode::UNKNOWN_ERROR, "no social network provides a picture of the player"); }
void NothingLinked(Call& call) { CallGroup::RespondWithProfile(call); }
void RefusePassword(Call&) {
  throw Refusal(ErrorCode::UNKNOWN_ERROR, "players are identified by their device; passwords aren't supported");
}

// The game repeats a text until the response returns it unchanged.
void StoreTexts(Call& call) {
  if (!call.parameters["data"].IsMap()) return;
  Value::Map stored;
  for (auto& [id, text] : call.parameters["data"].AsMap())
    if (text.IsText()) stored[id] = call.Section("data").Set(id, text);
  call.response.Set("data", std::move(stored));
}

void InitAccount(Call& call) {
  PlayerProfile(call) = Value::Map{{"displayName", guest}, {"nameSource", 0}, {"age", call.parameters["age"].AsLong()},
      {"avatarSource", guestAvatarSource}, {"avatar", 1}, {"image", ""}, {"hasFacebook", ""}, {"hasGooglePlay", ""},
      {"hasApple", ""}, {"language", nullptr}, {"country", ""},
      {"gdprSettings", Value::Map{{"consentedToTerms", 0}, {"seenUnderageShopMessage", 0}}}, {"userSettingsPushNotifications", 1},
      {"adServe",
          Value::Map{{"id", 1}, {"enabled", 1},
              {"set",
                  Value::Map{{"minSecondsBetweenAds", 90}, {"showAdsVersus", 1}, {"showAdsChallenges", 1}, {"showAdsEvents", 1},
                      {"showAdsMissions", 1}, {"showAdsSeriesEvents", 1}, {"showAdsChainEvents", 1}}}}}};
  SetConsent(call);
  call.Section("data") = Value::Map{};
  const auto random = engine::SecureRandom(2);  // otherwise the first player of each new server would be offered the same names
  call.Section("namesBegin") = random[0] << 8 | random[1];
}

void AddToProfile(Call& call) {
  for (auto& [key, value] : PlayerProfile(call).AsMap()) call.response.Set(key, value);
  if (!call.IsSet("hideMisc")) call.response.Set("data", call.account["data"]);
}

void AddToListing(const Value& account, Listing& listing) {
  const Value& profile = account["profile"];
  if (const std::string& name = profile["displayName"].AsText(); name != guest) listing.marks.insert(NameMark(name));
  for (auto& network : networks)
    if (const std::string& accountId = profile[network.profileKey].AsText(); !accountId.empty())
      listing.marks.insert(NameMark(network, accountId));
}

const CallGroup account(
    {.calls = {{"nameReserve", OfferNames}, {"profileSetName", SetName}, {"profileSetAvatar", SetAvatar},
         {"profileSetCountry", SetCountry}, {"profileSettings", SetPush}, {"profileSetGDPRSettings", SetConsent},
         {"profileGetConnections", GetConnections}, {"profileSetAvatarConnection", RefusePicture},
         {"profileSetPassword", RefusePassword}, {"sessionLogin", RefusePassword}, {"sessionFacebookExists", Exists},
         {"sessionFacebookLogin", Link}, {"sessionFacebookLogout", Unlink}, {"sessionGooglePlayExists", Exists},
         {"sessionGooglePlayLogin", Link}, {"sessionGooglePlayLogout", Unlink}, {"sessionAppleLogout", NothingLinked}},
        .initAccount = InitAccount,
        .addToProfile = AddToProfile,
        .beforeCall = StoreTexts,
        .addToListing = AddToListing});

}  // namespace
}  // namespace server
