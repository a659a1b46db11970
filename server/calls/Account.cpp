#include "engine/core/Random.h"
#include "game/profile/server/PracticeProof.h"
#include "server/Call.h"
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Names.h"

// The player's personal data: name, picture, age, language, consent, and texts that the game stores here without explaining them.
namespace server {
namespace {

constexpr int namesInPage = 10, guestAvatar = 1;
constexpr const char* guest = "Guest";  // name until the player chooses one

Value& Person(Call& call) { return call.Of("profile"); }  // copied into the profile's answer

const std::string& NamePart(const char* which, int64_t id) {  // ids begin with 1; "" for others
  return NameParts()[which][size_t(id) - 1].AsText();
}

// Several players may choose the same words: from the second on, the name ends with a number.
std::string FullName(int64_t first, int64_t last, int64_t version) {
  return NamePart("first", first) + NamePart("last", last) + (version > 1 ? std::to_string(version) : "");
}
std::string MarkOf(const std::string& name) { return "name " + name; }
int64_t FreeVersion(const Call& call, int64_t first, int64_t last) {
  const auto isTaken = [&](const std::string& name) {
    const int64_t owner = call.state.OwnerOf(MarkOf(name));
    return owner && owner != call.account["userID"].AsLong();
  };
  int64_t version = 1;
  while (isTaken(FullName(first, last, version))) ++version;
  return version;
}

void OfferNames(Call& call) {
  const int64_t firsts = int64_t(NameParts()["first"].Count()), lasts = int64_t(NameParts()["last"].Count());
  if (!firsts || !lasts) throw Refusal(ErrorCode::UNKNOWN_ERROR, "there are no names to choose from");
  const int64_t page = std::clamp<int64_t>(call.Number("page"), 1, firsts * lasts);
  Value::List names;
  for (int i = 0; i < namesInPage; ++i) {
    const int64_t number = call.account["namesBegin"].AsLong() + (page - 1) * namesInPage + i;
    const int64_t first = 1 + number % firsts;
    const int64_t last = 1 + (number / firsts + number * 5) % lasts;
    const int64_t version = FreeVersion(call, first, last);
    names.push_back(
        Value::Map{{"display", FullName(first, last, version)}, {"firstID", first}, {"lastID", last}, {"versionID", version}});
  }
  call.answer.Set("results", std::move(names));
}

void SetName(Call& call) {
  const int64_t first = call.Number("firstID"), last = call.Number("lastID");
  if (NamePart("first", first).empty() || NamePart("last", last).empty())
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "there is no such name");
  Person(call).Set("displayName", FullName(first, last, FreeVersion(call, first, last)));
  Family::AnswerProfile(call);
}

void SetAvatar(Call& call) {
  if (call.Number("avatar") < 1) throw Refusal(ErrorCode::UNKNOWN_ERROR, "avatars count from 1");
  Person(call).Set("avatar", call.Number("avatar"));
  Person(call).Set("avatarSource", guestAvatar);
}

void SetCountry(Call& call) {
  if (!Table::Of("ui/Countries").Find(call.Text("countryCode")))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "there is no such country");
  Person(call).Set("country", call.Text("countryCode"));
  for (auto key : {"country", "language", "adServe"}) call.answer.Set(key, Person(call)[key]);
}

// The server sends no push messages, so it doesn't store the device's token.
void SetPush(Call& call) { Person(call).Set("userSettingsPushNotifications", call.Number("push") == 1 ? 1 : 0); }

void SetConsent(Call& call) {
  for (auto key : {"consentedToTerms", "seenUnderageShopMessage"}) {
    if (call.sent[key].IsNumber() && call.sent[key].AsLong() >= 0) Person(call).EditMap()["gdprSettings"].Set(key, call.sent[key]);
  }
  call.answer.Set("gdprSettings", Person(call)["gdprSettings"]);
}

// ---- accounts of other networks. None is connected: the server accepts only the game's test accounts, and no unproven claims.
struct Network {
  int type;
  const char *name, *key, *proof;
  int refusal;
};
constexpr Network networks[] = {{4, "Facebook", "hasFacebook", "token", ErrorCode::FACEBOOK_CONNECTION_ERROR},
    {5, "GooglePlay", "hasGooglePlay", "code", ErrorCode::GOOGLEPLAY_TOKEN_ERROR}};
const Network& NetworkOf(const Call& call) { return networks[call.name.find("Google") != std::string::npos]; }

// Returns the id of the player's account there. The proof itself isn't stored.
std::string VerifyPerson(const Call& call) {
  const Network& network = NetworkOf(call);
  const std::string& proof = call.Text(network.proof);
  if (proof.empty() || proof != PracticeProof(network.name))
    throw Refusal(network.refusal, "this server can't check accounts of other networks");
  return engine::ToHex(engine::Sha256(proof)).substr(0, 16);
}
std::string MarkOf(const Network& network, const std::string& person) { return std::string(network.name) + " " + person; }
const Value& OtherOwner(const Call& call, const std::string& person) {  // none if nobody has it, or the player
  const int64_t owner = call.state.OwnerOf(MarkOf(NetworkOf(call), person));
  return call.state.Account(owner == call.account["userID"].AsLong() ? 0 : owner);
}

void Exists(Call& call) {
  const Value& owner = OtherOwner(call, VerifyPerson(call));
  call.answer.Set("exists", owner.IsNone() ? "NO" : "YES");
  if (owner.IsNone()) return;
  const Value& person = owner["profile"];
  for (auto& [name, value] : {std::pair("userDisplayName", "displayName"), {"userUseAvatar", "avatarSource"},
           {"userAvatar", "avatar"}, {"userAvatarImage", "image"}})
    call.answer.Set(name, person[value]);
  call.answer.Set("userLastConnected", owner["connected"].AsLong());
  call.answer.Set("versus", owner["versus"]);
  call.answer.Set("carCount", int64_t(owner["cars"].Count()));
  for (const char* item : {"c_Level", "c_Cash", "c_Gold"}) call.answer.Set(item, owner["items"][item].AsLong());
}

// If another player is linked to the network's account, this device switches to that player.
void Link(Call& call) {
  const std::string person = VerifyPerson(call);
  if (const int64_t id = OtherOwner(call, person)["userID"].AsLong()) {
    call.state.Keep(call.account["userID"].AsLong(), call.account);
    call.account = call.state.Account(id);
    call.account.Set("device", call.device);
    call.state.Attach(call.device, id);
  } else {
    Person(call).Set(NetworkOf(call).key, person);
  }
  Family::AnswerProfile(call);
}
void Unlink(Call& call) {
  Person(call).Set(NetworkOf(call).key, "");
  Family::AnswerProfile(call);
}
void GetConnections(Call& call) {
  Value::List linked;
  for (auto& network : networks)
    if (!Person(call)[network.key].AsText().empty())
      linked.push_back(Value::Map{{"typeID", network.type}, {"display", Person(call)["displayName"]}, {"image", ""}});
  call.answer.Set("results", std::move(linked));
}
void RefusePicture(Call&) { throw Refusal(ErrorCode::UNKNOWN_ERROR, "no network has a picture of the player"); }
void NothingLinked(Call& call) { Family::AnswerProfile(call); }
void RefusePassword(Call&) { throw Refusal(ErrorCode::UNKNOWN_ERROR, "players are known by their device, not by a password"); }

// The game repeats a text until the answer returns it unchanged.
void KeepTexts(Call& call) {
  if (!call.sent["data"].IsMap()) return;
  Value::Map kept;
  for (auto& [id, text] : call.sent["data"].AsMap())
    if (text.IsText()) kept[id] = call.Of("data").Set(id, text);
  call.answer.Set("data", std::move(kept));
}

void Begin(Call& call) {
  Person(call) = Value::Map{{"displayName", guest}, {"nameSource", 0}, {"age", call.sent["age"].AsLong()},
      {"avatarSource", guestAvatar}, {"avatar", 1}, {"image", ""}, {"hasFacebook", ""}, {"hasGooglePlay", ""}, {"hasApple", ""},
      {"language", nullptr}, {"country", ""}, {"gdprSettings", Value::Map{{"consentedToTerms", 0}, {"seenUnderageShopMessage", 0}}},
      {"userSettingsPushNotifications", 1},
      {"adServe",
          Value::Map{{"id", 1}, {"enabled", 1},
              {"set",
                  Value::Map{{"minSecondsBetweenAds", 90}, {"showAdsVersus", 1}, {"showAdsChallenges", 1}, {"showAdsEvents", 1},
                      {"showAdsMissions", 1}, {"showAdsSeriesEvents", 1}, {"showAdsChainEvents", 1}}}}}};
  SetConsent(call);
  call.Of("data") = Value::Map{};
  const auto random = engine::SecureRandom(2);  // otherwise the first player of each new server would be offered the same names
  call.Of("namesBegin") = random[0] << 8 | random[1];
}

void Profile(Call& call) {
  for (auto& [key, value] : Person(call).AsMap()) call.answer.Set(key, value);
  if (!call.Is("hideMisc")) call.answer.Set("data", call.account["data"]);
}

void List(const Value& account, Listing& listing) {
  const Value& person = account["profile"];
  if (const std::string& name = person["displayName"].AsText(); name != guest) listing.marks.insert(MarkOf(name));
  for (auto& network : networks)
    if (const std::string& known = person[network.key].AsText(); !known.empty()) listing.marks.insert(MarkOf(network, known));
}

const Family account(
    {.calls = {{"nameReserve", OfferNames}, {"profileSetName", SetName}, {"profileSetAvatar", SetAvatar},
         {"profileSetCountry", SetCountry}, {"profileSettings", SetPush}, {"profileSetGDPRSettings", SetConsent},
         {"profileGetConnections", GetConnections}, {"profileSetAvatarConnection", RefusePicture},
         {"profileSetPassword", RefusePassword}, {"sessionLogin", RefusePassword}, {"sessionFacebookExists", Exists},
         {"sessionFacebookLogin", Link}, {"sessionFacebookLogout", Unlink}, {"sessionGooglePlayExists", Exists},
         {"sessionGooglePlayLogin", Link}, {"sessionGooglePlayLogout", Unlink}, {"sessionAppleLogout", NothingLinked}},
        .begin = Begin,
        .profile = Profile,
        .before = KeepTexts,
        .lists = List});

}  // namespace
}  // namespace server
