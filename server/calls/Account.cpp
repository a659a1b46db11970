#include "engine/core/Random.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Names.h"

// The player's personal data: name, picture, age, country, consent, and texts that the game stores here and the server doesn't
// interpret.
namespace server {
namespace {

constexpr int ownPictures = 1;  // value of "avatarSource" that stands for the game's own pictures

Value& PlayerProfile(Call& call) { return call.Section("profile"); }  // AddToProfile sends each of its members to the game

// ---- the player's name

constexpr const char* guest = "Guest";  // name until the player chooses one

// Returns a word of which names consist. list: "first" or "last"; number: from 1 on; "" if there is no such word
std::string NameWord(const char* list, int64_t number) { return number < 1 ? "" : NameParts()[list][size_t(number - 1)].AsText(); }

struct Name {
  int64_t first;        // number of the first word
  int64_t last;         // number of the last word
  int64_t version = 1;  // several players may choose the same words: from the second player on, the name ends with this number

  std::string Text() const {
    return NameWord("first", first) + NameWord("last", last) + (version > 1 ? std::to_string(version) : "");
  }
};

// Returns the mark by which the name is listed. No two players have the same mark, see Listing.
std::string NameMark(const std::string& name) { return "name " + name; }

bool IsTakenByOther(const Call& call, const Name& name) {
  const int64_t owner = call.transaction.OwnerOf(NameMark(name.Text()));
  return owner && owner != call.PlayerId();
}

// Returns the first version of this name that no other player has.
Name FreeName(const Call& call, int64_t first, int64_t last) {
  Name name{.first = first, .last = last};
  while (IsTakenByOther(call, name)) ++name.version;
  return name;
}

// Returns one of the names that the game offers. Successive indices go through all pairs of words: in each round, every first word
// appears once, each time with another second word.
Name OfferedName(const Call& call, int64_t index) {
  const int64_t firstCount = int64_t(NameParts()["first"].Count());
  const int64_t lastCount = int64_t(NameParts()["last"].Count());
  if (!firstCount || !lastCount) throw Refusal(ErrorCode::UNKNOWN_ERROR, "there are no names to choose from");
  const int64_t round = index / firstCount;
  const int64_t firstWord = index % firstCount;
  const int64_t lastWord = (round + firstWord * 5) % lastCount;  // the factor makes neighbouring names differ in both words
  return FreeName(call, 1 + firstWord, 1 + lastWord);
}

void OfferNames(Call& call) {
  constexpr int namesPerPage = 10;
  constexpr int64_t maxPage = 1'000'000;  // avoids an overflow below
  const int64_t page = std::clamp<int64_t>(call.Number("page"), 1, maxPage);
  const int64_t firstIndex = call.account["namesBegin"].AsLong() + (page - 1) * namesPerPage;
  Value::List names;
  for (int i = 0; i < namesPerPage; ++i) {
    const Name name = OfferedName(call, firstIndex + i);
    names.push_back(
        Value::Map{{"display", name.Text()}, {"firstID", name.first}, {"lastID", name.last}, {"versionID", name.version}});
  }
  call.response.Set("results", std::move(names));
}

void SetName(Call& call) {
  const int64_t first = call.Number("firstID"), last = call.Number("lastID");
  if (NameWord("first", first).empty() || NameWord("last", last).empty()) throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown name");
  PlayerProfile(call).Set("displayName", FreeName(call, first, last).Text());
  CallGroup::RespondWithProfile(call);
}

void AddToListing(const Value& account, Listing& listing) {
  const std::string& name = account["profile"]["displayName"].AsText();
  if (name != guest) listing.marks.insert(NameMark(name));
}

// ---- other personal data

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

// Stores texts that the game keeps in the player's account. Runs before each call, since any call may contain such texts. The game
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

// ---- the account

// Returns the rules by which the game shows adverts (ServerAds in the game).
Value AdvertSettings() {
  const Value rules = Value::Map{{"minSecondsBetweenAds", 90}, {"showAdsVersus", 1}, {"showAdsChallenges", 1}, {"showAdsEvents", 1},
      {"showAdsMissions", 1}, {"showAdsSeriesEvents", 1}, {"showAdsChainEvents", 1}};
  return Value::Map{{"id", 1}, {"enabled", 1}, {"set", rules}};
}

void InitAccount(Call& call) {
  const Value consent = Value::Map{{"consentedToTerms", 0}, {"seenUnderageShopMessage", 0}};
  PlayerProfile(call) =
      Value::Map{{"displayName", guest}, {"nameSource", 0}, {"age", call.parameters["age"].AsLong()}, {"avatarSource", ownPictures},
          {"avatar", 1}, {"image", ""}, {"hasFacebook", ""}, {"hasGooglePlay", ""}, {"hasApple", ""}, {"language", nullptr},
          {"country", ""}, {"gdprSettings", consent}, {"userSettingsPushNotifications", 1}, {"adServe", AdvertSettings()}};
  SetConsent(call);
  call.Section("data") = Value::Map{};
  // The index of the first name to offer is random, since the first players of all servers would otherwise get the same names.
  const auto random = engine::SecureRandom(2);
  call.account.Set("namesBegin", random[0] * 256 + random[1]);
}

void AddToProfile(Call& call) {
  for (auto& [key, value] : PlayerProfile(call).AsMap()) call.response.Set(key, value);
  if (!call.IsSet("hideMisc")) call.response.Set("data", call.account["data"]);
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
