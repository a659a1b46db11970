#include "engine/core/Random.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Names.h"

// The player's personal data: name, picture, age, country, consent, and texts that the game stores here and the server doesn't
// interpret.
namespace server {
namespace {

constexpr const char* guest = "Guest";  // name until the player chooses one
constexpr int ownPictures = 1;          // value of "avatarSource" that stands for the game's own pictures

Value& PlayerProfile(Call& call) { return call.Section("profile"); }  // AddToProfile sends each of its members to the game

const std::string& NamePart(const char* list, int64_t id) {  // id: from 1 on; "" if there is no such part
  static const std::string none;
  return id < 1 ? none : NameParts()[list][size_t(id - 1)].AsText();
}

// Returns a player's name. Several players may choose the same words: from the second player on, the name ends with a number.
std::string FullName(int64_t first, int64_t last, int64_t version) {
  return NamePart("first", first) + NamePart("last", last) + (version > 1 ? std::to_string(version) : "");
}
// Returns the mark by which the name is listed. No two players have the same mark, see Listing.
std::string NameMark(const std::string& name) { return "name " + name; }

// Returns the first version of this name that no other player has.
int64_t FreeVersion(const Call& call, int64_t first, int64_t last) {
  const auto isTaken = [&](const std::string& name) {
    const int64_t owner = call.transaction.OwnerOf(NameMark(name));
    return owner && owner != call.PlayerId();
  };
  int64_t version = 1;
  while (isTaken(FullName(first, last, version))) ++version;
  return version;
}

void OfferNames(Call& call) {
  constexpr int namesInPage = 10;
  const int64_t firstCount = int64_t(NameParts()["first"].Count()), lastCount = int64_t(NameParts()["last"].Count());
  if (!firstCount || !lastCount) throw Refusal(ErrorCode::UNKNOWN_ERROR, "there are no names to choose from");
  const int64_t maxPage = firstCount * lastCount;  // more pages than there are, but few enough to avoid an overflow below
  const int64_t page = std::clamp<int64_t>(call.Number("page"), 1, maxPage);
  Value::List names;
  for (int i = 0; i < namesInPage; ++i) {
    // A name consists of two words. The index goes through all pairs: in each round, every first word appears once, each time with
    // another second word. The shift makes neighbouring names differ in both words.
    const int64_t index = call.account["namesBegin"].AsLong() + (page - 1) * namesInPage + i;
    const int64_t round = index / firstCount, firstWord = index % firstCount;
    const int64_t shift = firstWord * 5;
    const int64_t first = 1 + firstWord;
    const int64_t last = 1 + (round + shift) % lastCount;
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
  PlayerProfile(call).Set("avatarSource", ownPictures);
}

void SetCountry(Call& call) {
  if (!Table::Of("ui/Countries").Find(call.Text("countryCode"))) throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown country");
  PlayerProfile(call).Set("country", call.Text("countryCode"));
  for (auto key : {"country", "language", "adServe"})  // the game reads these together
    call.response.Set(key, PlayerProfile(call)[key]);
}

// Stores whether push messages are enabled, but not the device's token, since the server sends no such messages.
void SetPush(Call& call) {
  const bool isOn = call.Number("push") == 1;  // "push" is 1 for on, 2 for off
  PlayerProfile(call).Set("userSettingsPushNotifications", isOn ? 1 : 0);
}

// Stores the player's consent. The game sends -1 for a setting that stays as it is.
void SetConsent(Call& call) {
  for (auto key : {"consentedToTerms", "seenUnderageShopMessage"}) {
    if (call.parameters[key].IsNumber() && call.parameters[key].AsLong() >= 0)
      PlayerProfile(call).EditMap()["gdprSettings"].Set(key, call.parameters[key]);
  }
  call.response.Set("gdprSettings", PlayerProfile(call)["gdprSettings"]);
}

// Stores texts that the game keeps in the player's account. Runs before each call, since any call may carry such texts. The game
// sends a text again until the response returns it unchanged.
void StoreTexts(Call& call) {
  if (!call.parameters["data"].IsMap()) return;
  Value::Map stored;
  for (auto& [id, text] : call.parameters["data"].AsMap())
    if (text.IsText()) stored[id] = call.Section("data").Set(id, text);
  call.response.Set("data", std::move(stored));
}

void RefusePassword(Call&) {
  throw Refusal(ErrorCode::UNKNOWN_ERROR, "players are identified by their device; passwords aren't supported");
}

// Returns the rules by which the game shows adverts (ServerAds in the game).
Value AdvertSettings() {
  return Value::Map{{"id", 1}, {"enabled", 1},
      {"set",
          Value::Map{{"minSecondsBetweenAds", 90}, {"showAdsVersus", 1}, {"showAdsChallenges", 1}, {"showAdsEvents", 1},
              {"showAdsMissions", 1}, {"showAdsSeriesEvents", 1}, {"showAdsChainEvents", 1}}}};
}

void InitAccount(Call& call) {
  PlayerProfile(call) = Value::Map{{"displayName", guest}, {"nameSource", 0}, {"age", call.parameters["age"].AsLong()},
      {"avatarSource", ownPictures}, {"avatar", 1}, {"image", ""}, {"hasFacebook", ""}, {"hasGooglePlay", ""}, {"hasApple", ""},
      {"language", nullptr}, {"country", ""}, {"gdprSettings", Value::Map{{"consentedToTerms", 0}, {"seenUnderageShopMessage", 0}}},
      {"userSettingsPushNotifications", 1}, {"adServe", AdvertSettings()}};
  SetConsent(call);
  call.Section("data") = Value::Map{};
  const auto random = engine::SecureRandom(2);  // otherwise the first player of each new server would be offered the same names
  call.account.Set("namesBegin", random[0] << 8 | random[1]);
}

void AddToProfile(Call& call) {
  for (auto& [key, value] : PlayerProfile(call).AsMap()) call.response.Set(key, value);
  if (!call.IsSet("hideMisc")) call.response.Set("data", call.account["data"]);
}

void AddToListing(const Value& account, Listing& listing) {
  const Value& profile = account["profile"];
  if (const std::string& name = profile["displayName"].AsText(); name != guest) listing.marks.insert(NameMark(name));
}

const CallGroup account(
    {.calls = {{"nameReserve", OfferNames}, {"profileSetName", SetName}, {"profileSetAvatar", SetAvatar},
         {"profileSetCountry", SetCountry}, {"profileSettings", SetPush}, {"profileSetGDPRSettings", SetConsent},
         {"profileSetPassword", RefusePassword}, {"sessionLogin", RefusePassword}},
        .initAccount = InitAccount,
        .addToProfile = AddToProfile,
        .beforeCall = StoreTexts,
        .addToListing = AddToListing});

}  // namespace
}  // namespace server
